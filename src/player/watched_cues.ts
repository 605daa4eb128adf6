// Links words to the film: finds the stretch in which a saved word was spoken, and notices the cues that were watched
// from end to end.

import { cleanLabel } from '../core/values/labels';
import { hasValidTimes } from './cue_lists';
import type { Cue } from './vtt';

const START_TOLERANCE = 0.06;
const END_TOLERANCE = 0.12;

export interface Stretch {
  start: number;
  end: number;
}

/** Where a saved word came from. */
interface WordSource {
  start: number;
  end?: number;
  sentence?: string;
}

/** The cues from the first one up to the one that ends at `end`. Empty when none ends there. */
const cuesUntil = (cues: readonly Cue[], end: number): Cue[] => {
  const run = cues.slice(0, cues.findIndex((cue) => cue.end >= end - END_TOLERANCE) + 1);
  const orderly = run.every(
    (cue, index) => cue.end > cue.start && cue.start < end && cue.start >= (run[index - 1] ?? cue).start,
  );
  return orderly && run.some((cue) => Math.abs(cue.end - end) < END_TOLERANCE) ? run : [];
};

/** Undefined when the subtitles no longer have the saved sentence at the saved time. */
export const wordSourceRange = (source: WordSource | undefined, cues: readonly Cue[] = []): Stretch | undefined => {
  if (!source || !(source.start >= 0)) return undefined;
  const { start } = source;
  const savedEnd = source.end !== undefined && source.end > start ? source.end : undefined;
  const sentence = cleanLabel(source.sentence ?? '');

  if (!sentence) {
    const end = savedEnd ?? cues.find((cue) => hasValidTimes(cue) && cue.start <= start + 0.05 && cue.end > start)?.end;
    return end === undefined ? undefined : { start, end };
  }
  const first = cues.findIndex((cue) => Math.abs(cue.start - start) < START_TOLERANCE);
  if (first < 0) return undefined;
  const end = savedEnd ?? cues[first]!.end;
  const spoken = cuesUntil(cues.slice(first), end).map((cue) => cue.en || cue.text);
  return cleanLabel(spoken.join(' ')) === sentence ? { start, end } : undefined;
};

interface PlaybackSample {
  time: number;
  /** Milliseconds of the monotonic clock. */
  wallTime: number;
  playing: boolean;
  seeking?: boolean;
  visible?: boolean;
  rate?: number;
  cues?: readonly Cue[];
}

const hasJumped = (previous: PlaybackSample, { time, wallTime, rate = 1 }: PlaybackSample): boolean => {
  const advance = time - previous.time;
  const elapsed = (wallTime - previous.wallTime) / 1000;
  return advance <= 0 || elapsed <= 0 || elapsed > 2 || advance > Math.max(0.6, elapsed * Math.max(0.5, rate) * 1.8);
};

/** Reports each cue once, when playback has run through it without a break. */
export const createWatchedCueTracker = (onWatched: (cue: Cue, cueIndex: number) => void) => {
  let previous: PlaybackSample | undefined;
  const coveredUntil = new Map<string, number>();
  const reported = new Set<string>();

  const reset = () => {
    previous = undefined;
    coveredUntil.clear();
  };

  /** Whether the step from `from` to `to` has completed the cue. */
  const completes = (cue: Cue, from: number, to: number): boolean => {
    if (!hasValidTimes(cue) || to < cue.start || from >= cue.end) return false;
    const key = `${cue.start}:${cue.end}:${cue.text}`;
    const covered = coveredUntil.get(key) ?? (from <= cue.start + 0.3 ? Math.max(cue.start, from) : undefined);
    if (reported.has(key) || covered === undefined || from > covered + 0.05) return false;
    coveredUntil.set(key, Math.min(to, cue.end));
    if (to < cue.end - 0.03) return false;
    coveredUntil.delete(key);
    reported.add(key);
    return true;
  };

  const sample = (current: PlaybackSample) => {
    const { time, wallTime, playing, seeking, visible = true, cues = [] } = current;
    if (!playing || seeking || !visible || !Number.isFinite(time + wallTime)) return reset();
    const before = previous;
    previous = current;
    if (!before) return;
    if (hasJumped(before, current)) return coveredUntil.clear();
    cues.forEach((cue, index) => {
      try {
        if (completes(cue, before.time, time)) onWatched(cue, index);
      } catch {
        // A failure in counting words must never disturb the film.
      }
    });
  };

  return { reset, sample };
};
