// Decides, for both players, what moves the place at which a film goes on, and with it the progress.

import type { Stretch } from './watched_cues';

/** Playing that begins before this second begins at the film's start. */
export const OPENING = 1;
/** How far a slow device may run past the end of a passage. */
export const OVERSHOOT = 0.5;
/** Other screens and the subtitles may round the time of a sentence differently. */
export const SAME_MOMENT = 0.1;

/** Seconds. After so much watching on, the place that the learner has reached takes that of the old one. */
const WATCHED_ON = 60;
/** Seconds of the film between two looks at it: a second of a hidden page at triple speed. A longer step is a jump. */
const LONGEST_STEP = 4;

/**
 * Another screen has opened the film for a part of it, or the film plays on from a practised sentence. Until the visit
 * ends, the old place stands.
 */
export interface Visit {
  start: number;
  /**
   * Where the film stops by itself. Absent for a sentence, which the learner pauses. The same as `start` behind a practised
   * sentence, since nothing more is asked for.
   */
  end?: number;
  /** Seconds that were played beyond the part. */
  watchedOn: number;
  /** Where the film stood at the last look. */
  seenAt: number;
}

export const visitTo = (start: number, end?: number): Visit => ({ start, end, watchedOn: 0, seenAt: start });

/** Whether the film was opened for the visit. */
export const wasAskedFor = (visit: Visit | undefined): boolean => visit !== undefined && visit.end !== visit.start;

/**
 * The visit, if any, when the film plays on from a practised sentence. One that is under way goes on, but behind the saved
 * place only if the film was opened for it.
 */
export const visitFromPractice = (visit: Visit | undefined, time: number, savedPlace: number): Visit | undefined =>
  wasAskedFor(visit) || time < savedPlace ? (visit ?? visitTo(time, time)) : undefined;

/** A sentence that is paused by hand is often paused late, so the one after it still belongs to the visit. */
const endOfPart = ({ start, end }: Visit, sentences: readonly Stretch[]): number => {
  if (end !== undefined || sentences.length === 0) return end ?? start;
  return sentences.find((sentence) => sentence.start > start + SAME_MOMENT)?.end ?? Infinity;
};

/**
 * The visit at another look at the film, or undefined when the learner has watched on for long enough, to the end or over
 * the saved place. Without such a place, any watching on is enough. A film that was watched to its end has its place there.
 */
export const continueVisit = (
  visit: Visit,
  { currentTime: time, seeking, ended }: Pick<HTMLMediaElement, 'currentTime' | 'seeking' | 'ended'>,
  sentences: readonly Stretch[],
  savedPlace = 0,
): Visit | undefined => {
  const step = time - visit.seenAt;
  const isPlayed = !seeking && step > 0 && step < LONGEST_STEP;
  const isBeyond = time < visit.start - SAME_MOMENT || time > endOfPart(visit, sentences) + OVERSHOOT;
  const watchedOn = visit.watchedOn + (isPlayed && isBeyond ? step : 0);
  const playsOverPlace = isPlayed && savedPlace > 0 && visit.seenAt <= savedPlace && time > savedPlace;
  const isEnough = ended || savedPlace === 0 || watchedOn >= WATCHED_ON;
  const isOver = playsOverPlace || (isEnough && watchedOn > 0);
  return isOver ? undefined : { ...visit, watchedOn, seenAt: time };
};

interface Playing {
  /** A sentence was played alone or in a loop, and the film still stands there. */
  practised: boolean;
  /** Absent when the film is watched from its own place. */
  visit?: Visit;
  /** Present when the visit is for more than one sentence. */
  passage?: { reachesOldPlace: boolean };
  /** The film has been played to its end. */
  ended: boolean;
}

/**
 * A passage from the film's start moves the place forward, and one to the film's end moves it there. After a visit for one
 * sentence, the film's end counts if the learner has watched on to it.
 */
export const movesPlace = ({ practised, visit, passage, ended }: Playing): boolean => {
  if (practised) return false;
  if (!visit) return true;
  if (passage) return ended || (visit.start < OPENING && passage.reachesOldPlace);
  return ended && visit.watchedOn > 0;
};
