// Plays the original of one sentence to its end. After a stall or an error it tries once more, with a new address.

import { tracePractice } from '../../../core/diagnostics';
import { clearMediaResume, mediaProgressTimeout } from '../../../core/media/media_elements';
import { isCancelled } from '../../../core/session/transport';
import type { ExcerptRange } from '../../../player/excerpt';
import { HAS_METADATA, HAS_PICTURE } from '../../../player/media_waits';
import { isPermissionRefused } from '../../recording/microphone';
import { waitForPhase, waitWithin } from '../../phase_waits';
import type { PictureSwitch } from './picture_tracks';

const POLL = 50;
/**
 * Seconds. For a cue that starts at 11, an element at 11.03 stays where it is, and one at 11.05 is
 * sent back.
 */
const SEEK_TOLERANCE = 0.04;
/**
 * Seconds. The position is only sampled at each poll, so a cue that ends at 13 counts as played
 * from 12.965 on.
 */
const END_LEAD = 0.035;
const SMALLEST_ADVANCE = 0.02;
const PICTURE_FALLBACK_AFTER = 1500;
const RECOVERY_LIMIT = 8000;
const LOADING_FAILED = '原声加载失败，请检查网络后继续。';

export interface OriginalOptions {
  media: HTMLMediaElement;
  rate: number;
  /** The sentence's place in the round, for the diagnostics. */
  index: number;
  picture: PictureSwitch;
  freshAddress?: () => Promise<string>;
  /** Called without a label when the original simply plays. */
  onLabel: (label?: string) => void;
}

/** Ends what the host was doing with the element, which the engine controls from now on. */
const takeOver = (media: HTMLMediaElement): void => {
  clearMediaResume(media);
  Object.assign(media.dataset, { restorePending: 'false', userRequestedPlay: 'true' });
  delete media.dataset.recoveryResumeAt;
  delete media.dataset.recoveryShouldPlay;
};

/** Leaves the media paused in any case. */
export const playOriginal = (cue: ExcerptRange, signal: AbortSignal, options: OriginalOptions): Promise<void> =>
  waitWithin(signal, (wait) => {
    const { media, rate, index, picture, freshAddress, onLabel } = options;
    const requestedAt = performance.now();
    // Moves only from unused to running to used, so a sentence gets one recovery at most.
    let recovery: 'unused' | 'running' | 'used' = 'unused';
    // Numbers the calls of play(). A result that comes back under an older number is ignored.
    let playRequests = 0;
    let positioned = false;
    let started = false;
    let advanced = false;
    let lastPosition = cue.start;
    let lastAdvanceAt = Date.now();

    // Runs at the beginning and again at every loadedmetadata, since an element without metadata
    // cannot be placed yet. Only the first placement after a load restarts the stall clock.
    const seekToCue = () => {
      picture.switchOff();
      // A new address sets the element back to its default rate.
      media.playbackRate = rate;
      if (media.readyState < HAS_METADATA) return;
      if (media.seeking || Math.abs(media.currentTime - cue.start) > SEEK_TOLERANCE) media.currentTime = cue.start;
      if (!positioned) lastAdvanceAt = Date.now();
      positioned = true;
      lastPosition = cue.start;
    };

    // A first request that was cancelled is made again as number 2. If that one is cancelled too,
    // it counts as a failed load.
    const requestPlay = async () => {
      const request = (playRequests += 1);
      try {
        await media.play();
        if (request === playRequests) started = true;
      } catch (failure) {
        if (wait.isSettled() || request !== playRequests) return;
        // The first request was cut short by a load that was still under way.
        if (isCancelled(failure) && request === 1) void requestPlay();
        else if (isPermissionRefused(failure)) wait.reject(new Error('浏览器暂停了自动播放，请点击继续。'));
        else recoverOrFail(LOADING_FAILED);
      }
    };

    const recover = async () => {
      recovery = 'running';
      // The pause below can make a pending play() fail. The new number marks that failure as
      // outdated, so it is not taken for a second fault.
      playRequests += 1;
      onLabel('原声连接中断，正在重新连接本句…');
      tracePractice('continuous-original-recovery', { index });
      media.pause();
      const address =
        freshAddress && (await waitForPhase(freshAddress(), signal, RECOVERY_LIMIT, '原声连接恢复超时，请稍后重试。'));
      // The phase may have ended while the address was being fetched. Going on would load and play
      // media that nobody waits for.
      if (wait.isSettled()) return;
      if (address && address !== media.getAttribute('src')) media.src = address;
      positioned = false;
      started = false;
      lastPosition = cue.start;
      lastAdvanceAt = Date.now();
      media.load();
      // Set only after load(). Until then poll stands still and further failures are dropped; from
      // here on, a failure rejects the wait.
      recovery = 'used';
      void requestPlay();
    };

    const recoverOrFail = (text: string) => {
      if (recovery === 'unused') recover().catch(wait.reject);
      else if (recovery === 'used') wait.reject(new Error(text));
    };

    // An exception inside a media event listener would not reach the wait, so it is turned into a
    // recovery or a rejection here.
    const guarded = (work: () => void) => () => {
      try {
        work();
      } catch {
        recoverOrFail(LOADING_FAILED);
      }
    };

    // Steps of 0.02 seconds or less leave lastPosition alone, so slow progress adds up until it
    // counts. From 11, a position of 11.01 changes nothing and 11.05 restarts the stall clock.
    // Real progress also sets started, even if play() has not resolved yet.
    const noteProgress = () => {
      const running = positioned && !media.seeking && !media.paused && media.readyState >= HAS_PICTURE;
      if (!running || media.currentTime <= lastPosition + SMALLEST_ADVANCE) return;
      const latencyMs = Math.round(performance.now() - requestedAt);
      if (!advanced) tracePractice('continuous-original-advance', { index, latencyMs });
      advanced = true;
      started = true;
      lastPosition = media.currentTime;
      lastAdvanceAt = Date.now();
    };

    const poll = () => {
      if (recovery === 'running') return;
      noteProgress();
      const stillFor = Date.now() - lastAdvanceAt;
      // Giving the picture back does not restart the stall clock. If the media still does not
      // move, the same silence goes on to count towards the recovery below.
      if (picture.isOff() && stillFor > PICTURE_FALLBACK_AFTER) {
        picture.keepOn();
        tracePractice('continuous-video-track-fallback', { index });
      }
      // The end is tested before the stall, so media that stands still at the end of the cue
      // counts as finished.
      if (positioned && started && !media.seeking && media.currentTime >= cue.end - END_LEAD) wait.resolve();
      else if (stillFor > mediaProgressTimeout(media, recovery === 'used')) {
        recoverOrFail('原声播放暂时停住了，请点击继续重试本句。');
      }
    };

    // After an error the element must load again before it can play. That load drops the metadata,
    // so seekToCue leaves the placement to the loadedmetadata listener.
    const begin = () => {
      media.pause();
      if (media.error) media.load();
      seekToCue();
      window.__qlwAudioRuntime?.preparePlayback();
      void requestPlay();
    };

    takeOver(media);
    tracePractice('continuous-original-request', { index });
    wait.listen(media, 'error', () => recoverOrFail(LOADING_FAILED));
    wait.listen(media, 'waiting', () => onLabel('原声正在缓冲，可暂停或重试本句…'));
    wait.listen(media, 'loadedmetadata', guarded(seekToCue));
    wait.listen(media, 'playing', () => {
      started = true;
      onLabel();
    });
    wait.every(POLL, poll);
    wait.add(() => media.pause());
    guarded(begin)();
  });
