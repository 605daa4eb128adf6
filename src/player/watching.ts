// What moves the place at which a film goes on, and with it the progress. Both players ask here.

/** Whoever begins before this begins at the film's start. */
export const OPENING = 1;
/** The element may land a hair before the place that it was sent to. */
const LANDING = 0.1;

interface Playing {
  /** The film stands where a sentence was played alone or in a loop, even after that has ended. */
  practised: boolean;
  /** What another screen has had the film opened for; absent when it is watched from its own place. */
  asked?: { start: number; kind: 'passage' | 'sentence' };
  /** The film has been played to its end. */
  ended: boolean;
}

/** A passage counts if it leads from the film's start, or to its end. Whoever came for a sentence has to watch it all. */
export const movesPlace = ({ practised, asked, ended }: Playing): boolean => {
  if (practised) return false;
  if (!asked) return true;
  const fromStart = asked.start < OPENING;
  return asked.kind === 'passage' ? fromStart || ended : fromStart && ended;
};

/** The learner has left what the film was opened for, and gone back to its start. */
export const goesBackToStart = (time: number, askedStart: number): boolean =>
  time < OPENING && time < askedStart - LANDING;
