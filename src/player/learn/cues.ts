// The learn page's sentences: each English cue with its Chinese line, and which of them is spoken at a moment.

import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import { state } from '../../core/state';
import { isEcho, lastCueStarted, sentenceNumbers } from '../cue_lists';
import type { Cue } from '../vtt';

const SHORTEST_DISPLAY = 1.5;
const SAME_START = 0.08;
const NEAR_START = 1.4;
const TIE = 0.001;

export interface LearnCue {
  start: number;
  /** Later than the speech ends, so that a short line can be read. Cues may therefore overlap. */
  end: number;
  /** Where the speech really ends. */
  sourceEnd: number;
  /** "zh" when there is only a Chinese file. */
  sourceLanguage: 'en' | 'zh';
  en: string;
  zh: string;
  /** The number of the sentence as the learner counts. */
  number: number;
  /** The cue only repeats the one before for a moment. It stays in the list, but counts as no sentence. */
  isEcho?: true;
}

/**
 * The cue of the other language that starts nearest, or else the one with the same index. `others` is in time order.
 */
const findBestSubtitleCue = (others: readonly Cue[], { start }: Cue, index: number): Cue | undefined => {
  const atSamePlace = others[index];
  if (atSamePlace && Math.abs(atSamePlace.start - start) < SAME_START) return atSamePlace;

  const reach = NEAR_START + TIE;
  const near = others.slice(lastCueStarted(others, start - reach) + 1, lastCueStarted(others, start + reach) + 1);
  let best = { cue: atSamePlace, distance: NEAR_START };
  for (const cue of near) {
    const distance = Math.abs(cue.start - start);
    const winsTie = cue === atSamePlace && Math.abs(distance - best.distance) < TIE;
    if (distance < best.distance || winsTie) best = { cue, distance };
  }
  return best.cue;
};

export const pairCues = (english: readonly Cue[], chinese: readonly Cue[]): LearnCue[] => {
  const hasEnglish = english.length > 0;
  return (hasEnglish ? english : chinese).map((cue, index, cues) => ({
    start: cue.start,
    end: Math.max(cue.end, cue.start + SHORTEST_DISPLAY),
    sourceEnd: cue.end,
    sourceLanguage: hasEnglish ? 'en' : 'zh',
    en: hasEnglish ? cue.text : '',
    zh: (hasEnglish ? findBestSubtitleCue(chinese, cue, index) : cue)?.text ?? '',
    number: sentenceNumbers(cues)[index]!,
    ...(isEcho(cues, index) && { isEcho: true }),
  }));
};

/** Empty while the sentences load, after a failure, and for a course whose sentences are not loaded. */
export const getCurrentCues = (course: Pick<Course, 'id'> | undefined = currentCourse()): readonly LearnCue[] =>
  course && course.id === state.cuesCourseId ? state.cues : [];

/** The index of the next sentence in the given direction. Lies outside the list when there is none. */
export const neighbourOf = (cues: readonly LearnCue[], index: number, step: 1 | -1): number => {
  let neighbour = index + step;
  while (cues[neighbour]?.isEcho) neighbour += step;
  return neighbour;
};

/** The index of the latest sentence on screen. In a pause it is the one before, and before the first it is -1. */
export const findCueIndexAtTime = (time: number, cues: readonly LearnCue[] = getCurrentCues()): number => {
  const latest = lastCueStarted(cues, time);
  for (let index = latest; index >= 0; index -= 1) {
    if (time < cues[index]!.end && !cues[index]!.isEcho) return index;
  }
  return neighbourOf(cues, latest + 1, -1);
};
