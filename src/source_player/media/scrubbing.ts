// Seeks by the seek bars. Each waits a moment for the next one, so that a drag needs only one authorisation.

import { createSlot } from '../../core/lifetime';
import type { Player } from '../player_record';
import { mediaErrors, type MediaEngine, type SeekTarget } from './engine';

const DEBOUNCE = 180;
const RETRY_WINDOW = 15_000;

export const createScrubbing = ({ video, state, signals, lifetime }: Player, engine: MediaEngine) => {
  const debounce = createSlot();
  let queuedTime: number | undefined;
  /** The last seek, until it has been tried a second time. */
  let started: (SeekTarget & { at: number }) | undefined;

  const forget = () => {
    debounce.clear();
    queuedTime = undefined;
    started = undefined;
  };

  const queue = (time: number) => {
    const begin = () => {
      const play = engine.isRunning();
      queuedTime = undefined;
      void engine.seekTo(time, { play, record: true });
      started = { time, play, at: performance.now() };
    };
    queuedTime = time;
    debounce.hold(lifetime.after(DEBOUNCE, begin));
    signals.changed.announce();
  };

  /** A far jump may need data from an address that has lapsed. Says whether the seek is being tried again. */
  const retry = (): boolean => {
    const code = video.error?.code;
    const lapsed = code === mediaErrors.network || code === mediaErrors.unsupported;
    if (!lapsed || !state.authorization || !started?.play || performance.now() - started.at > RETRY_WINDOW)
      return false;
    void engine.seekTo(started.time);
    return true;
  };

  signals.seekStarted.listen(forget);
  signals.halted.listen(forget);
  signals.practiceStopped.listen(({ preservePlayback }) => preservePlayback || forget());

  return { queue, retry, queuedTime: () => queuedTime };
};

export type Scrubbing = ReturnType<typeof createScrubbing>;
