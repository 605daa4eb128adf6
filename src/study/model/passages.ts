// Stretches of an episode that are made of its subtitle rows, and finding a quotation among them.

import type { BilingualRow } from '../../player/cue_lists';
import { holdsWords, wordKey } from './english_words';

/** A longer silence parts two rows that might otherwise be one sentence. */
const LONGEST_PAUSE = 1.2;
export const MOST_ROWS_OF_A_SENTENCE = 5;

export type StudyRow = BilingualRow;

/** Has the members of a row, and may span several. */
export type Passage = BilingualRow;

export const followsClosely = (row: StudyRow, before: StudyRow): boolean => row.start - before.end <= LONGEST_PAUSE;

export const passageOf = (rows: readonly StudyRow[]): Passage => ({
  start: rows[0]!.start,
  end: rows[rows.length - 1]!.end,
  en: rows.map(({ en }) => en).join(' '),
  zh: [...new Set(rows.map(({ zh }) => zh))].filter(Boolean).join(' '),
});

// Every question searches the same rows, and an hour of film has more than a thousand.
const knownKeys = new WeakMap<readonly StudyRow[], string[]>();

export const wordKeysOf = (rows: readonly StudyRow[]): string[] => {
  const keys = knownKeys.get(rows) ?? rows.map(({ en }) => wordKey(en));
  knownKeys.set(rows, keys);
  return keys;
};

/** The fewest rows in a run that hold the quotation word for word; of equally few the earliest. */
export const exactEvidence = (rows: readonly StudyRow[], anchor: string): Passage | undefined => {
  const wanted = wordKey(anchor);
  const opening = wanted.split(' ')[0]!;
  const keys = wordKeysOf(rows);
  // The quotation begins in the first row of the shortest run, so no other row is worth starting from.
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
