// The episode in the bedtime player's audio element: loading it, where it starts, and when its position is saved.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { hasEnded, sourceResumePosition, type SourcePosition } from '../../core/learning/resume_positions';
import type { Lifetime } from '../../core/lifetime';
import { clamp } from '../../core/values/numbers';
import { HAS_METADATA, hasDuration } from '../../player/media_waits';
import type { AccountHooks } from '../account_hooks';
import { isMediaAddress } from '../session/source_requests';
import type { Track } from './lease';
import type { BedtimeStore } from './store';

const SAVE_INTERVAL = 4000;
const SMALLEST_MOVE = 0.5;
const LAST_START_BEFORE_END = 0.2;

export interface SoundOptions extends Partial<Pick<AccountHooks, 'readCloudPosition' | 'saveCloudPosition'>> {
  media: HTMLAudioElement;
}

export const createBedtimeSound = (options: SoundOptions, store: BedtimeStore, lifetime: Lifetime) => {
  const { media } = options;
  let loaded: Track | undefined;
  /** The place to go to as soon as the duration is known. */
  let pendingStart: number | undefined;
  /** The last saved place, or the one at which playback began. Undefined until the episode has played. */
  let recorded: { time: number; ended: boolean } | undefined;
  let lastSaveAt = 0;

  const holds = (courseId: string): boolean => loaded?.course.id === courseId;

  /** Undefined for an element that has failed, because it has to load again. */
  const reusableAddress = (courseId: string): string | undefined =>
    holds(courseId) && media.readyState >= HAS_METADATA && !media.error ? media.src : undefined;

  const applyPendingStart = () => {
    if (pendingStart === undefined || !hasDuration(media)) return;
    media.currentTime = Math.min(pendingStart, Math.max(0, media.duration - LAST_START_BEFORE_END));
    pendingStart = undefined;
  };

  const load = (track: Track, address: string, fresh: boolean): void => {
    if (!isMediaAddress(address)) throw new Error('本期暂时没有可播放的原声。');
    const reusable = reusableAddress(track.course.id);
    const saved = sourceResumePosition(store.readPosition(track), options.readCloudPosition?.(track.course));
    pendingStart = fresh || saved?.ended ? 0 : (saved?.time ?? (reusable ? media.currentTime : 0));
    recorded = undefined;
    loaded = track;
    if (reusable === new URL(address, location.href).href) return applyPendingStart();
    media.src = address;
    media.load();
  };

  const write = (track: Track, place: Pick<SourcePosition, 'time' | 'duration' | 'ended'>) => {
    const position = { ...place, mode: 'audio', updatedAt: new Date().toISOString() };
    store.writePosition(track, position);
    options.saveCloudPosition?.(track.course, position, track.accountKey);
  };

  const record = () => {
    if (!loaded || !recorded || pendingStart !== undefined || !hasDuration(media)) return;
    const { duration } = media;
    const ended = media.ended || hasEnded({ time: media.currentTime, duration });
    const time = ended ? duration : media.currentTime;
    if (Math.abs(time - recorded.time) < SMALLEST_MOVE && ended === recorded.ended) return;
    recorded = { time, ended };
    write(loaded, { time, duration, ended });
  };

  const save = (): void => {
    if (!media.seeking) record();
  };

  const seekSaved = (seconds: number) => {
    const saved = store.savedPosition();
    if (!saved) return;
    const { courseId: id, sourceSystem, sourceId, accountKey, duration } = saved;
    const time = clamp(seconds || 0, 0, duration);
    write({ course: { id, sourceSystem, sourceId }, accountKey }, { time, duration, ended: false });
  };

  lifetime.listen(media, 'loadedmetadata', applyPendingStart);
  lifetime.listen(media, 'timeupdate', () => {
    if (Math.abs(Date.now() - lastSaveAt) < SAVE_INTERVAL) return;
    lastSaveAt = Date.now();
    save();
  });

  return {
    reusableAddress,
    load,
    save,
    title: (): string | undefined => loaded && fullCourseTitle(loaded.course),
    notePlaying: (): void => {
      recorded ??= { time: media.currentTime, ended: false };
    },
    /** Saved at once, even if the element is still seeking or empty: the next play begins at the saved place. */
    seek: (seconds: number): void => {
      if (!holds(store.list.current)) return seekSaved(seconds);
      if (!hasDuration(media)) return;
      recorded ??= { time: media.currentTime, ended: false };
      media.currentTime = clamp(seconds || 0, 0, media.duration);
      record();
    },
    /** Place and duration of the current episode, which the element may not have loaded yet. */
    progress: (): { time: number; duration: number } => {
      const saved = store.savedPosition();
      const isLoaded = holds(store.list.current);
      const savedTime = saved && !saved.ended ? saved.time : 0;
      return {
        time: isLoaded && pendingStart === undefined ? media.currentTime || 0 : savedTime,
        duration: isLoaded && hasDuration(media) ? media.duration : (saved?.duration ?? 0),
      };
    },
  };
};
