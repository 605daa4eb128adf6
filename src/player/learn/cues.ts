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
  /** Stretched so that a short line can be read; cues may overlap therefore. */
  end: number;
  /** Where the speech really ends. */
  sourceEnd: number;
  /** "zh" when only the Chinese file could be had. */
  sourceLanguage: 'en' | 'zh';
  en: string;
  zh: string;
  /** As the learner counts the sentences. */
  number: number;
  /** It only repeats the cue before it for a moment. It keeps its place in the list, but is no sentence. */
  isEcho?: true;
}

/** The cue of the other language that starts nearest, or else the one at the same place. `others` is in time order. */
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

/** Empty while they load, after a failure, and for any course but the loaded one. */
export const getCurrentCues = (course: Pick<Course, 'id'> | undefined = currentCourse()): readonly LearnCue[] =>
  course && course.id === state.cuesCourseId ? state.cues : [];

/** Index of the next sentence in the given direction, which lies outside the list where there is none. */
export const neighbourOf = (cues: readonly LearnCue[], index: number, step: 1 | -1): number => {
  let neighbour = index + step;
  while (cues[neighbour]?.isEcho) neighbour += step;
  return neighbour;
};

/** The latest sentence that is on screen; in a pause, the one before it; -1 before the first. */
export const findCueIndexAtTime = (time: number, cues: readonly LearnCue[] = getCurrentCues()): number => {
  const latest = lastCueStarted(cues, time);
  for (let index = latest; index >= 0; index -= 1) {
    if (time < cues[index]!.end && !cues[index]!.isEcho) return index;
  }
  return neighbourOf(cues, latest + 1, -1);
};
