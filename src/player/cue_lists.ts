// Questions to a list of cues: which one holds a moment, and which Chinese belongs to which English.

import { cleanLabel } from '../core/values/labels';
import { hasChinese } from '../core/values/outside';
import { makeCue, type Cue } from './vtt';

/** A Chinese cue belongs to an English one when they share this much of the shorter of the two. */
const PAIRING_SHARE = 0.25;
/** Sounds and songs, as subtitles mark them. */
const UNSPOKEN = /\[[^\]]*\]|\([^)]*\)|♪[^♪]*♪/g;

export interface CueSets {
  en: readonly Cue[];
  zh: readonly Cue[];
  both: readonly Cue[];
}

export type BilingualRow = Omit<Cue, 'text' | 'isTransition'>;

export const hasValidTimes = ({ start, end }: Pick<Cue, 'start' | 'end'>): boolean =>
  Number.isFinite(start) && Number.isFinite(end) && start >= 0 && end > start;

/** Index of the last cue that has started by `time`; -1 before the first. The list is in time order. */
export const lastCueStarted = (cues: readonly Pick<Cue, 'start'>[], time: number): number => {
  let low = 0;
  let high = cues.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (cues[middle]!.start > time) high = middle;
    else low = middle + 1;
  }
  return low - 1;
};

/** Index of the cue on screen at `time`, or -1 in a pause between two cues. */
export const cueAt = (cues: readonly Cue[], time: number): number => {
  const index = lastCueStarted(cues, time);
  return index >= 0 && time < cues[index]!.end ? index : -1;
};

/**
 * Whether the cue is an echo. Machine-made rolling captions repeat each line as a cue of a few milliseconds. Such a cue
 * stays in the list, because stored cards and scores name sentences by their index.
 */
export const isEcho = (cues: readonly Cue[], index: number): boolean => {
  const cue = cues[index];
  return cue?.isTransition === true && cues[index - 1]?.text.includes(cue.text) === true;
};

/** The index itself or, for an echo, that of the nearest sentence in the given direction. */
export const pastEchoes = (cues: readonly Cue[], index: number, step: number = -1): number => {
  let found = index;
  while (isEcho(cues, found)) found += step;
  return found;
};

const numberings = new WeakMap<readonly Cue[], readonly number[]>();

/** The cues' numbers as the learner counts them. An echo has the number of the sentence that it repeats. */
export const sentenceNumbers = (cues: readonly Cue[]): readonly number[] => {
  const known = numberings.get(cues);
  if (known) return known;
  let count = 0;
  const numbers = cues.map((_, index) => (isEcho(cues, index) ? count : (count += 1)));
  numberings.set(cues, numbers);
  return numbers;
};

/** The Chinese line that is on screen in the middle of the English cue. */
export const translationOf = (cue: Cue, chinese: readonly Cue[]): string =>
  chinese[cueAt(chinese, (cue.start + cue.end) / 2)]?.text ?? '';

export const cleanCue = (text: string): string => cleanLabel(text.replace(/<[^>]*>/g, ''));

const hasLetter = (text: string): boolean => /[a-z]/i.test(text);

export const spokenText = (en: string): string => en.replace(UNSPOKEN, '');

/** False for a mere remark of the subtitles, such as "[Music]". */
export const isSpoken = (en: string): boolean => hasLetter(spokenText(en));

const isEnglishLine = (line: string): boolean => hasLetter(line) && !hasChinese(line);

const keepLines = (cues: readonly Cue[], wanted: (line: string) => boolean): Cue[] =>
  cues.map(({ start, end, text }) => makeCue(start, end, text.split(/\r?\n/).filter(wanted).join(' ')));

const byStart = (one: BilingualRow, other: BilingualRow): number => one.start - other.start;

const belongTogether = (one: Cue, other: Cue): boolean => {
  const overlap = Math.min(one.end, other.end) - Math.max(one.start, other.start);
  const shorter = Math.min(one.end - one.start, other.end - other.start);
  return shorter > 0 && overlap / shorter >= PAIRING_SHARE;
};

/** One row for each English cue. A language without a list of its own is taken from the bilingual list. */
export const bilingualRows = ({ en = [], zh = [], both = [] }: Partial<CueSets>): BilingualRow[] => {
  const english = en.length > 0 ? en : keepLines(both, isEnglishLine);
  const chinese = [...(zh.length > 0 ? zh : keepLines(both, hasChinese))].sort(byStart);
  const longest = chinese.reduce((most, { start, end }) => Math.max(most, end - start), 0);
  const rowOf = (cue: Cue): BilingualRow => {
    const near = chinese.slice(lastCueStarted(chinese, cue.start - longest) + 1, lastCueStarted(chinese, cue.end) + 1);
    const texts = near.filter((other) => belongTogether(cue, other)).map(({ text }) => cleanCue(text));
    return {
      start: cue.start,
      end: cue.end,
      en: cleanCue(cue.text),
      zh: [...new Set(texts)].filter(Boolean).join(' '),
    };
  };
  return english
    .filter((cue) => hasValidTimes(cue) && hasLetter(cue.text))
    .map(rowOf)
    .sort(byStart);
};

/** Fills a missing language from the bilingual list. */
export const completeCueSets = (sets: CueSets): CueSets => {
  const { en, zh, both } = sets;
  if (both.length === 0 || (en.length > 0 && zh.length > 0)) return sets;
  const rows = bilingualRows(sets);
  const cuesIn = (language: 'en' | 'zh') =>
    rows.filter((row) => row[language]).map((row) => ({ ...row, text: row[language] }));
  return { en: en.length > 0 ? en : cuesIn('en'), zh: zh.length > 0 ? zh : cuesIn('zh'), both };
};
