// Decides, for both players, what moves the place at which a film goes on, and with it the progress.

import type { Stretch } from './watched_cues';

/** Playing that begins before this second begins at the film's start. */
export const OPENING = 1;
/** The element may land just before the place that it was sent to. */
const LANDING = 0.1;
/** How far a slow device may run past the end of a passage. */
export const OVERSHOOT = 0.5;
/** Other screens and the subtitles may round the time of a sentence differently. */
export const SAME_MOMENT = 0.1;

interface Playing {
  /** A sentence was played alone or in a loop, and the film still stands there. */
  practised: boolean;
  /** The part for which another screen has opened the film. Absent when the film is watched from its own place. */
  asked?: { start: number; kind: 'passage' | 'sentence' };
  /** The film has been played to its end. */
  ended: boolean;
}

/**
 * A passage counts if it begins at the film's start or was played to the film's end. A visit for one sentence only
 * counts if the whole film was watched.
 */
export const movesPlace = ({ practised, asked, ended }: Playing): boolean => {
  if (practised) return false;
  if (!asked) return true;
  const fromStart = asked.start < OPENING;
  return asked.kind === 'passage' ? fromStart || ended : fromStart && ended;
};

/**
 * Whether the learner watches on from the part that was asked for. The film stops by itself at its `end`. A sentence
 * without one is paused by hand, and often late, so the sentence after it still belongs to the visit.
 */
export const watchesOn = (
  time: number,
  part: { start: number; end?: number },
  sentences: readonly Stretch[],
): boolean => {
  const { start, end = sentences.find((sentence) => sentence.start > start + SAME_MOMENT)?.end ?? Infinity } = part;
  return time > end + OVERSHOOT;
};

/** Whether the learner has gone from the part that was asked for back to the film's start. */
export const goesBackToStart = (time: number, askedStart: number): boolean =>
  time < OPENING && time < askedStart - LANDING;
