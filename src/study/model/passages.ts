// Passages of an episode, which consist of subtitle rows, and the search for a quotation in them.

import type { BilingualRow } from '../../player/cue_lists';
import { holdsWords, wordKey } from './english_words';

/** Seconds. After a longer silence, the next row begins a new sentence. */
const LONGEST_PAUSE = 1.2;
export const MOST_ROWS_OF_A_SENTENCE = 5;

export type StudyRow = BilingualRow;

/** Has the members of a row, but may span several. */
export type Passage = BilingualRow;

export const followsClosely = (row: StudyRow, before: StudyRow): boolean => row.start - before.end <= LONGEST_PAUSE;

export const passageOf = (rows: readonly StudyRow[]): Passage => ({
  start: rows[0]!.start,
  end: rows[rows.length - 1]!.end,
  en: rows.map(({ en }) => en).join(' '),
  zh: [...new Set(rows.map(({ zh }) => zh))].filter(Boolean).join(' '),
});

// The keys are kept, because every question searches the same rows, of which an hour of film has more than a thousand.
const knownKeys = new WeakMap<readonly StudyRow[], string[]>();

export const wordKeysOf = (rows: readonly StudyRow[]): string[] => {
  const keys = knownKeys.get(rows) ?? rows.map(({ en }) => wordKey(en));
  knownKeys.set(rows, keys);
  return keys;
};

/** The shortest run of rows that has the quotation word for word. If several are as short, the first. */
export const exactEvidence = (rows: readonly StudyRow[], anchor: string): Passage | undefined => {
  const wanted = wordKey(anchor);
  const opening = wanted.split(' ')[0]!;
  const keys = wordKeysOf(rows);
  // The shortest run begins with the row in which the quotation begins, so only such rows are tried.
  const starts = keys.flatMap((key, index) => (holdsWords(key, opening) ? index : []));
  for (let size = 1; size <= MOST_ROWS_OF_A_SENTENCE; size += 1) {
    for (const first of starts) {
      if (!holdsWords(keys.slice(first, first + size).join(' '), wanted)) continue;
      const run = rows.slice(first, first + size);
      if (run.every((row, index) => index === 0 || followsClosely(row, run[index - 1]!))) return passageOf(run);
    }
  }
  return undefined;
};
