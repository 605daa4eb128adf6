// The key words of single episodes. Each is tied to its subtitle lines, and offered only while those are unchanged.

import { courseMediaIssue } from '../catalogue/media_issues';
import { deepFreeze } from '../core/values/frozen';
import { cleanLabel } from '../core/values/labels';
import { lazy } from '../core/values/lazy';
import { videoWordPackRows } from './content/video_word_packs';

/** One sense of a word in its sentence. */
export interface VideoWord {
  readonly id: string;
  /** The word as it is taught. The sentence may have another form of it. */
  readonly term: string;
  readonly senseId: string;
  /** The sentence begins with this cue, and has `cueCount` cues. */
  readonly cueIndex: number;
  readonly cueCount: number;
  readonly start: number;
  readonly end: number;
  readonly sentence: string;
  readonly translation: string;
  readonly contextMeaning: string;
  readonly partOfSpeech: string;
  readonly wordLevel: number;
  readonly levelReason: string;
  readonly gradeStatus: string;
  readonly exampleSentence: string;
  readonly exampleTranslation: string;
  readonly usageNote: string;
  /** Four choices, of which the first is right. */
  readonly meaningOptions: readonly string[];
  readonly practiceSentence: string;
  readonly practiceTranslation: string;
}

export interface VideoWordPack {
  readonly id: string;
  readonly courseId: string;
  readonly title: string;
  readonly channel: string;
  /** "learn" or "kids". */
  readonly sourceSystem: string;
  /** The section of the library: "L0" to "L4", or "slow". */
  readonly discoveryLevel: string;
  readonly contentVersion: string;
  readonly wordGradePolicy: string;
  /** The transcript against which the pack was written. No code reads it. */
  readonly review: object;
  readonly words: readonly VideoWord[];
}

/** An English cue with the Chinese line that belongs to it. */
interface TranslatedCue {
  start: number;
  end: number;
  en?: string;
  text?: string;
  zh?: string;
}

// Milliseconds. In seconds, a difference such as 4.06 - 4 would come out just below the limit.
const START_TOLERANCE = 60;
const END_TOLERANCE = 120;

/** Without a word, the answer is about the whole pack. */
export const videoWordSourceAvailable = (pack: VideoWordPack | null | undefined, word?: VideoWord): boolean => {
  const issue = courseMediaIssue(pack?.sourceSystem, pack?.courseId);
  if (issue?.excludeFromRecommendations) return false;
  if (!issue?.needsSentenceTimingReview || !word) return true;
  return word.start >= 0 && word.end > word.start && word.end <= issue.mediaDurationSeconds;
};

export const videoWordPacks = lazy((): readonly VideoWordPack[] => {
  const packs = JSON.parse(videoWordPackRows) as VideoWordPack[];
  return deepFreeze(packs.filter((pack) => videoWordSourceAvailable(pack)));
});

export const getVideoWordPack = (courseId: string | null | undefined): VideoWordPack | null =>
  videoWordPacks().find((pack) => pack.courseId === courseId) ?? null;

const isWithin = (tolerance: number, one: number, other: number): boolean =>
  Math.round(Math.abs(one - other) * 1000) < tolerance;

const spell = (texts: (string | undefined)[], wanted: string): boolean =>
  cleanLabel(texts.join(' ')) === cleanLabel(wanted);

const standsIn = (cues: readonly TranslatedCue[], word: VideoWord): boolean => {
  const first = cues.findIndex(({ start }) => isWithin(START_TOLERANCE, start, word.start));
  const count = word.cueCount || 1;
  const run = first < 0 ? [] : cues.slice(first, first + count);
  if (run.length < count || !isWithin(END_TOLERANCE, run[count - 1]!.end, word.end)) return false;
  const english = run.map(({ en, text }) => en || text);
  const chinese = run.map(({ zh }) => zh);
  return spell(english, word.sentence) && spell(chinese, word.translation);
};

export const videoPackMatchesCues = (pack: VideoWordPack | null, cues: readonly TranslatedCue[] = []): boolean =>
  pack !== null &&
  cues.length > 0 &&
  videoWordSourceAvailable(pack) &&
  pack.words.every((word) => videoWordSourceAvailable(pack, word) && standsIn(cues, word));
