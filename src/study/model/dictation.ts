// Which stretches of an episode are dictated, the blanks in them, and how a typed answer compares with the subtitles.

import { firstOfEach } from '../../core/values/lists';
import { asNumber, asText, hasChinese, type JsonRecord } from '../../core/values/outside';
import { cueFingerprint } from '../../player/cue_keys';
import { hasValidTimes } from '../../player/cue_lists';
import { normalizedWords, wordKey } from './english_words';
import {
  followsClosely,
  MOST_ROWS_OF_A_SENTENCE,
  passageOf,
  wordKeysOf,
  type Passage,
  type StudyRow,
} from './passages';

export const MOST_ITEMS = 10;
const FEWEST_WORDS = 4;
const MOST_WORDS = 35;
const PHRASE_LENGTH = 4;
const LONGEST_EXCERPT = 20;
const PREPARED_TOLERANCE = 0.08;

const stopWords = new Set(
  'a an the i we you he she it they is are was were be been am and or but to of in on at for with this that'.split(' '),
);

export interface DictationItem extends Passage {
  /** The fingerprint of the item's rows. An answer stays valid until they change. */
  id: string;
  /** Marks a row of subtitles without punctuation, which may not be a whole sentence. */
  kind?: 'excerpt';
}

/** Consecutive rows, with their words. */
interface Run {
  rows: StudyRow[];
  words: string[];
}

const endsSentence = (text: string): boolean => /[.!?]["'”’)]?$/.test(text);

const isNoise = (text: string): boolean => hasChinese(text) || /[[(](?:music|applause|inaudible|laughter)/i.test(text);

const hasRepeatedPhrase = (words: readonly string[]): boolean => {
  if (new Set(words).size === words.length) return false;
  const phrases = words
    .slice(PHRASE_LENGTH - 1)
    .map((_word, first) => words.slice(first, first + PHRASE_LENGTH).join(' '));
  return new Set(phrases).size < phrases.length;
};

const isWorthDictating = ({ rows, words }: Run): boolean =>
  words.length >= FEWEST_WORDS &&
  words.length <= MOST_WORDS &&
  !rows.some(({ en }) => isNoise(en)) &&
  !hasRepeatedPhrase(words);

/** The first, the last, and others at even distances. */
const spreadEvenly = <Item>(items: readonly Item[]): readonly Item[] =>
  items.length <= MOST_ITEMS
    ? items
    : Array.from(
        { length: MOST_ITEMS },
        (_, step) => items[Math.floor((step * (items.length - 1)) / (MOST_ITEMS - 1))]!,
      );

const itemsOf = (runs: readonly Run[]): DictationItem[] => {
  const candidates = firstOfEach(runs.filter(isWorthDictating), ({ words }) => words.join(' '));
  return spreadEvenly(candidates).map(({ rows }) => ({ id: cueFingerprint(rows), ...passageOf(rows) }));
};

const singleRows = (rows: readonly StudyRow[]): Run[] =>
  wordKeysOf(rows).map((key, index) => ({ rows: [rows[index]!], words: key ? key.split(' ') : [] }));

/** Whole sentences. One that is too long is left out completely. */
export const dictationSentences = (rows: readonly StudyRow[]): DictationItem[] => {
  const sentences: Run[] = [];
  let run: Run = { rows: [], words: [] };
  let isTooLong = false;
  for (const single of singleRows(rows)) {
    const row = single.rows[0]!;
    const last = run.rows[run.rows.length - 1];
    run =
      last && followsClosely(row, last) ? { rows: [...run.rows, row], words: [...run.words, ...single.words] } : single;
    isTooLong ||= run.rows.length > MOST_ROWS_OF_A_SENTENCE || run.words.length > MOST_WORDS;
    const ends = endsSentence(row.en);
    if (ends && !isTooLong) sentences.push(run);
    if (ends || isTooLong) run = { rows: [], words: [] };
    isTooLong &&= !ends;
  }
  return itemsOf(sentences);
};

/** For subtitles without punctuation, in which no sentences can be found. */
export const subtitleDictation = (rows: readonly StudyRow[]): DictationItem[] => {
  const short = singleRows(rows).filter(({ rows: [row] }) => row!.end - row!.start <= LONGEST_EXCERPT);
  return itemsOf(short).map((item) => ({ ...item, kind: 'excerpt' }));
};

/** The sentences that the course service has prepared, if the rows have the same words. */
export const preparedDictation = (rows: readonly StudyRow[], prepared: readonly JsonRecord[]): DictationItem[] =>
  prepared.flatMap((sentence) => {
    const start = asNumber(sentence.start, NaN);
    const end = asNumber(sentence.end, NaN);
    const en = asText(sentence.en);
    const span = rows.filter((row) => row.start >= start - PREPARED_TOLERANCE && row.end <= end + PREPARED_TOLERANCE);
    const found = span.length > 0 && passageOf(span);
    const fits =
      found &&
      found.start <= start + PREPARED_TOLERANCE &&
      found.end >= end - PREPARED_TOLERANCE &&
      wordKey(found.en) === wordKey(en);
    return fits ? { id: cueFingerprint(span), start, end, en, zh: asText(sentence.zh) } : [];
  });

export const uniqueSentences = (candidates: readonly DictationItem[]): DictationItem[] =>
  firstOfEach(
    candidates.filter((item) => hasValidTimes(item) && wordKey(item.en)),
    ({ en }) => wordKey(en),
  ).slice(0, MOST_ITEMS);

export interface WordDifference {
  type: 'correct' | 'missing' | 'extra';
  word: string;
}

/** Keyboards write "café" for "cafe" by themselves, and Chinese ones have an apostrophe of their own width. */
export const dictatedWords = (text: string): string[] => normalizedWords(text.normalize('NFKD').replace(/\p{M}/gu, ''));

/** Aligns the words by their longest common subsequence. A wrong word gives a missing one, followed by an extra one. */
export const compareDictation = (expected: string, actual: string) => {
  const wanted = dictatedWords(expected);
  const typed = dictatedWords(actual);
  const table = Array.from({ length: wanted.length + 1 }, () => new Uint16Array(typed.length + 1));
  const common = (row: number, column: number) => table[row]![column]!;
  wanted.forEach((word, row) =>
    typed.forEach((other, column) => {
      table[row + 1]![column + 1] =
        word === other ? common(row, column) + 1 : Math.max(common(row, column + 1), common(row + 1, column));
    }),
  );

  const differences: WordDifference[] = [];
  for (let row = wanted.length, column = typed.length; row > 0 || column > 0;) {
    const isShared = row > 0 && wanted[row - 1] === typed[column - 1];
    const isExtra = !isShared && column > 0 && (row === 0 || common(row, column - 1) >= common(row - 1, column));
    if (isShared || isExtra) column -= 1;
    if (isExtra) differences.unshift({ type: 'extra', word: typed[column]! });
    else differences.unshift({ type: isShared ? 'correct' : 'missing', word: wanted[--row]! });
  }

  const total = wanted.length;
  const matched = common(total, typed.length);
  const correct = total > 0 && matched === total && matched === typed.length;
  const score = total > 0 ? Math.round((100 * matched) / Math.max(total, typed.length)) : 0;
  return { correct, differences, matched, total, score };
};

/** The sentence without up to two of its words. Blank number n stands between the texts n and n + 1. */
export const keywordExercise = ({ en }: Pick<Passage, 'en'>): { texts: string[]; answers: string[] } => {
  const tokens = [...en.matchAll(/[A-Za-z]+(?:['’][A-Za-z]+)*/g)];
  const telling = tokens.filter(([word]) => word.length > 3 && !stopWords.has(word.toLowerCase()));
  const candidates = telling.length > 0 ? telling : tokens;
  const places = new Set([1, 2].map((thirds) => Math.floor((thirds * candidates.length) / 3)));
  const blanks = candidates.filter((_token, place) => places.has(place));
  const cuts = [0, ...blanks.map(({ 0: word, index }) => index + word.length)];
  return {
    texts: cuts.map((cut, place) => en.slice(cut, blanks[place]?.index)),
    answers: blanks.map(([word]) => word),
  };
};
