// Which subtitle cues can be shadowed, and with which one a session starts.

import { isSpoken } from '../../player/cue_lists';
import { cueRange, type CueTimes } from '../../player/excerpt';

const SHORTEST = 0.35;
const LONGEST = 20;
const MOST_CHARACTERS = 500;
const TOLERATED_OVERLAP = 0.1;
/** Differences of decimal times are not exact: 1.45 − 1.1 is less than 0.35. */
const ROUNDING = 1e-9;

export interface SourceCue extends CueTimes {
  text?: string;
  en?: string;
  zh?: string;
  /** "fallback" marks a generated line in place of missing subtitles. */
  sourceLanguage?: string;
}

export interface PracticeCue extends SourceCue {
  /** The cue's place in the source list, in which the dropped cues also count. */
  cueIndex: number;
  en: string;
}

const isSentence = ({ start, end, en, sourceLanguage }: PracticeCue): boolean =>
  sourceLanguage !== 'fallback' &&
  sourceLanguage !== 'zh' &&
  end - start >= SHORTEST - ROUNDING &&
  end - start <= LONGEST + ROUNDING &&
  en.length <= MOST_CHARACTERS &&
  isSpoken(en);

/** Of two cues that overlap, the earlier one is kept. */
export const practiceCues = (cues: readonly SourceCue[] = []): PracticeCue[] => {
  const accepted: PracticeCue[] = [];
  let freeFrom = -Infinity;
  cues.forEach((source, cueIndex) => {
    const range = cueRange(source);
    const cue = range && { ...source, ...range, cueIndex, en: (source.en || source.text || '').trim() };
    if (!cue || !isSentence(cue) || cue.start < freeFrom) return;
    accepted.push(cue);
    freeFrom = cue.end - TOLERATED_OVERLAP - ROUNDING;
  });
  return accepted;
};

/**
 * The index in `cues` of the wanted sentence or the next one that can be shadowed, else of the one at `time`, else 0.
 */
export const startPosition = (cues: readonly PracticeCue[], time = 0, cueIndex = -1): number => {
  const wanted = Number.isInteger(cueIndex) && cueIndex >= 0 ? cues.findIndex((cue) => cue.cueIndex >= cueIndex) : -1;
  const atTime = cues.findIndex(({ end }) => end > time);
  return wanted >= 0 ? wanted : Math.max(0, atTime);
};
