// Plays, pauses and seeks under the rules of the lease. A paused player has no lease, so it asks for a new
// authorisation before it plays on. The loaded media stays if the service names the same address.

import type { StillCounts } from '../../core/late_answers';
import { keepFirstPlace } from '../../core/media/first_place';
import { clearMediaResume } from '../../core/media/media_elements';
import { clamp } from '../../core/values/numbers';
import { asRecord } from '../../core/values/outside';
import { failureStatus, isCancelled } from '../../core/session/transport';
import {
  HAS_METADATA,
  HAS_PICTURE,
  hasDuration,
  playMediaWithTimeout,
  waitForMediaReady,
  type LoadRequest,
} from '../../player/media_waits';
import { stopEnglishAudio } from '../../words/speech';
import type { Player } from '../player_record';
import type { Lease } from '../session/lease';
import type { Positions } from '../session/positions';
import { createFeed } from './feed';

/** A shorter jump is not made, because it would only cause a stutter. */
const NEAR_ENOUGH = 0.08;
const LAST_TARGET_BEFORE_END = 0.05;
const LAST_RESUME_BEFORE_END = 0.2;
/** If less than this is left of the sentence, word practice plays it from its beginning. */
const WORD_RANGE_REST = 0.1;
const LOADING = '正在加载…';
const PLAYING = '正在播放原站内容。';
export const PAUSED = '已暂停，可继续播放。';

/** Codes of `MediaError`. */
export const mediaErrors = { aborted: 1, network: 2, decode: 3, unsupported: 4 };

export const hasRetryableError = ({ error }: HTMLMediaElement): boolean =>
  error !== null && error.code !== mediaErrors.aborted;

export interface SeekTarget {
  time: number;
  play: boolean;
}

interface SeekOptions {
  play?: boolean;
  /** When the seek ends in a pause, the place is saved. */
  record?: boolean;
  /** When the seek ends in a pause, the lease is kept, because the caller is about to play the element. */
  keepLease?: boolean;
  /** The film goes on where it was paused, or where another device has gone on since. */
  resumes?: boolean;
}

interface PendingSeek extends SeekTarget, SeekOptions, LoadRequest {
  play: boolean;
  /** The seek waits for a new address. Events of the element are still about the old one. */
  renewing?: boolean;
}

export const createMediaEngine = (player: Player, { lease, positions }: { lease: Lease; positions: Positions }) => {
  const { video, options, state, signals, lifetime, turns } = player;
  let loadedAddress = '';
  /** The place to go to when the media has its metadata. */
  let resumeTime = 0;
  let pending: PendingSeek | undefined;
  /** The learner has asked for playback and not paused since, whatever state the element is in. */
  let wantsPlayback = false;

  const feed = createFeed(video, {
    onUnsupported: () => {
      const wasPlaying = !video.paused;
      loadSource(loadedAddress, resumeTime);
      if (wasPlaying) video.play().catch(() => undefined);
    },
    onFailure: (failure) => {
      if (!video.paused || lease.isFresh()) signals.failed.announce(failure);
    },
  });

  const isBroken = () => Boolean(video.error) || feed.isSpent();

  const loadSource = (address: string, time: number) => {
    // A paused read-along has left a place to which the element would return.
    clearMediaResume(video);
    loadedAddress = address;
    resumeTime = time;
    feed.load(address);
  };

  const clearSource = () => {
    loadedAddress = '';
    feed.load('');
  };

  const beforeEnd = (time: number, margin: number): number =>
    Math.max(0, hasDuration(video) ? Math.min(time, video.duration - margin) : time);

  const moveTo = (time: number) => {
    if (video.readyState < HAS_METADATA) resumeTime = time;
    else if (Math.abs(video.currentTime - time) > NEAR_ENOUGH) video.currentTime = time;
  };

  const replacePending = (next?: PendingSeek) => {
    const previous = pending;
    pending = next;
    previous?.cancelLoad?.();
  };

  const comeToRest = () => {
    if (wantsPlayback) signals.status.announce(PAUSED);
    wantsPlayback = false;
    if (!state.lent) void lease.release();
    signals.hint.announce('');
    signals.changed.announce();
  };

  /** Stops the film and all that was about to play, and gives the lease back. */
  const halt = () => {
    replacePending();
    signals.halted.announce();
    // Pausing an element without a source makes the browser look for one.
    if (!video.paused) video.pause();
    comeToRest();
  };

  /** Ends a read-along and its seek. */
  const cancelContinuous = () => {
    if (pending) halt();
    signals.mediaReclaimed.announce();
  };

  /** Ends every sound of practice, but not a film that simply plays. With `preservePlayback`, a seek goes on, too. */
  const stopShadow = ({ continuousToo = true, preservePlayback = false } = {}) => {
    if (continuousToo && preservePlayback) signals.mediaReclaimed.announce();
    else if (continuousToo) cancelContinuous();
    state.lineEnd = undefined;
    signals.practiceStopped.announce({ preservePlayback });
  };

  /** Silences the whole player: practice, voice and film. */
  const silence = () => {
    stopShadow();
    stopEnglishAudio();
    halt();
  };

  /** A browser that waits for a tap is no failure. The lease is kept, so that the tap plays at once. */
  const play = async (): Promise<void> => {
    wantsPlayback = true;
    stopEnglishAudio();
    if (video.paused || video.readyState < HAS_PICTURE) signals.hint.announce(LOADING);
    try {
      await playMediaWithTimeout(video);
      signals.hint.announce('');
    } catch (failure) {
      if (asRecord(failure).name !== 'NotAllowedError' || video.error) throw failure;
      wantsPlayback = false;
      signals.status.announce('点画面中央或下方播放按钮开始。');
      signals.hint.announce('轻点 ▶ 开始播放');
      signals.changed.announce();
    }
  };

  const renew = async (seek: PendingSeek, isLive: StillCounts) => {
    seek.renewing = true;
    video.pause();
    if (seek.play) signals.hint.announce(LOADING);
    const reusable = isBroken() || video.ended ? '' : loadedAddress;
    const news = seek.resumes && positions.hasRested() && options.refreshPosition?.();
    const [authorization] = await Promise.all([lease.authorize(isLive, reusable), news]);
    if (!authorization || !isLive()) return;
    if (seek.resumes) seek.time = positions.laterPlace() ?? seek.time;
    seek.renewing = false;
    if (authorization.video === reusable && !isBroken() && video.readyState >= HAS_PICTURE) return moveTo(seek.time);
    const metadata = waitForMediaReady(video, seek);
    loadSource(authorization.video, seek.time);
    await metadata;
  };

  const restAt = async (seek: PendingSeek, isLive: StillCounts) => {
    video.pause();
    await waitForMediaReady(video, seek, true);
    if (!isLive()) return;
    signals.status.announce(PAUSED);
    if (seek.record) positions.save({ forced: true });
    if (!seek.keepLease) comeToRest();
  };

  const keptInWordRange = (time: number, thenPlay: boolean): number => {
    if (!state.wordRange) return time;
    const { start, end } = state.wordRange;
    return thenPlay && time >= end - WORD_RANGE_REST ? start : clamp(time, start, end);
  };

  /** Never fails. Gives up at its next step when there is a newer seek or a halt. */
  const seekTo = async (time: number, { play: thenPlay = true, ...afterwards }: SeekOptions = {}): Promise<void> => {
    if (!state.authorization || state.lent || !Number.isFinite(time)) return;
    const { wordPracticeContext: practised } = options;
    if (practised && !state.wordRange)
      return signals.complaint.announce(`暂时无法定位这句原声，请返回${practised.practice}。`);
    const target = keptInWordRange(beforeEnd(time, LAST_TARGET_BEFORE_END), thenPlay);
    const seek: PendingSeek = { ...afterwards, time: target, play: thenPlay };
    const sameStart = turns.join();
    const isLive = () => pending === seek && sameStart();
    replacePending(seek);
    wantsPlayback = thenPlay;
    signals.seekStarted.announce(seek.time);
    signals.changed.announce();
    try {
      // With a valid lease the film plays before any wait, so that the browser still counts the learner's tap.
      if (lease.isFresh() && !isBroken()) moveTo(seek.time);
      else await renew(seek, isLive);
      if (isLive()) await (thenPlay ? play() : restAt(seek, isLive));
    } catch (failure) {
      if (!isLive()) return;
      if (isCancelled(failure)) halt();
      else signals[failureStatus(failure) ? 'failed' : 'seekFailed'].announce(failure);
    } finally {
      if (pending === seek) {
        pending = undefined;
        signals.changed.announce();
      }
    }
  };

  /** While the element is lent, the borrower deals with its events. Giving it back releases the lease. */
  const setLent = (lent: boolean) => {
    if (lent === (state.lent !== undefined)) return;
    state.lent = lent ? {} : undefined;
    wantsPlayback = false;
    if (lent) replacePending();
    else comeToRest();
  };

  /** An address that may be played now, together with its lease. Undefined when `stillWanted` says no. */
  const playableAddress = async (stillWanted: StillCounts, { renew: anew = false } = {}) =>
    !anew && loadedAddress && lease.isFresh() && !isBroken()
      ? loadedAddress
      : (await lease.authorize(stillWanted))?.video;

  lifetime.add(keepFirstPlace(video));
  lifetime.listen(video, 'loadedmetadata', () => {
    if (resumeTime > 0) video.currentTime = beforeEnd(resumeTime, LAST_RESUME_BEFORE_END);
    resumeTime = 0;
    signals.layoutChanged.announce();
  });

  // Headphones and the system's controls start and stop the element directly.
  lifetime.listen(video, 'play', () => {
    if (video.paused || state.lent) return;
    if (!state.authorization) return video.pause();
    wantsPlayback = true;
    if (!pending && !lease.isFresh()) void seekTo(positions.resumePlaybackTime(), { resumes: true });
  });
  lifetime.listen(video, 'pause', () => {
    const recoveryFollows = hasRetryableError(video) && !video.ended;
    if (video.paused && wantsPlayback && !pending && !recoveryFollows) comeToRest();
  });

  lifetime.listen(video, 'waiting', () => {
    if (!video.paused) signals.hint.announce(LOADING);
  });
  lifetime.listen(video, 'playing', () => {
    signals.hint.announce('');
    if (!video.paused) signals.status.announce(PLAYING);
  });
  lifetime.listen(video, 'durationchange loadedmetadata play playing pause ratechange', () =>
    signals.changed.announce(),
  );

  return {
    feed,
    loadSource,
    moveTo: (time: number) => moveTo(beforeEnd(time, LAST_TARGET_BEFORE_END)),
    clearSource,
    play,
    halt,
    stopShadow,
    cancelContinuous,
    silence,
    seekTo,
    setLent,
    playableAddress,
    loadedAddress: () => loadedAddress,
    pendingSeek: (): Readonly<PendingSeek> | undefined => pending,
    wantsPlayback: () => wantsPlayback,
    /** Whether the film plays, or will when the current seek has arrived or the line is back. */
    isRunning: () => state.awaitsLine || (pending ? pending.play : !video.paused),
    /** Where the film is, or will be when the current seek has arrived. */
    time: () => pending?.time ?? (resumeTime || video.currentTime),
  };
};

export type MediaEngine = ReturnType<typeof createMediaEngine>;
