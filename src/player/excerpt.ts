// Playing exactly one cue's stretch of a media element, once or in a loop.

import { tracePractice } from '../core/diagnostics';
import { createLifetime, createSlot, type Dispose } from '../core/lifetime';
import { listenFirst } from '../core/media/first_listener';
import { asRecord } from '../core/values/outside';
import { hasValidTimes } from './cue_lists';
import { HAS_METADATA } from './media_waits';

const TICK = 50;
const END_LEAD = 0.025;
const STEP_FORWARD = 0.01;
const STEP_BACK = 0.1;

export interface ExcerptRange {
  start: number;
  end: number;
}

export interface CueTimes extends ExcerptRange {
  /** Where the speech really ends, if `end` was stretched to keep the line on screen. */
  sourceEnd?: number | null;
}

type ExcerptResult = 'ended' | 'cancelled' | 'error';
export type ExcerptPhase = 'loading' | 'playing' | ExcerptResult;

interface ExcerptOptions {
  repeat?: boolean;
  /** `error` is empty unless the phase is "error". */
  onState?: (phase: ExcerptPhase, error: string) => void;
  onProgress?: (played: number, length: number) => void;
  stallMs?: number;
}

export interface Excerpt {
  /** Never fails. */
  done: Promise<ExcerptResult>;
  stop: Dispose;
  readonly phase: ExcerptPhase;
}

/** The stretch in which the cue is really spoken. */
export const cueRange = (cue: CueTimes | null | undefined): ExcerptRange | null => {
  const range = cue && { start: cue.start, end: cue.sourceEnd ?? cue.end };
  return range && hasValidTimes(range) ? range : null;
};

export const playsExcerpt = ({ dataset }: HTMLMediaElement): boolean => dataset.lessonExcerpt === 'true';

/**
 * Whether the element stands where an excerpt was played, so that its time says nothing about the film. True from the
 * start of an excerpt until the film is played or moved again.
 */
export const standsAtExcerpt = ({ dataset }: HTMLMediaElement): boolean => dataset.lessonExcerpt !== undefined;

/** Call it when the element plays or seeks for another reason than an excerpt. */
export const forgetExcerpt = (media: HTMLMediaElement): void => {
  if (!playsExcerpt(media)) delete media.dataset.lessonExcerpt;
};

/** Any pause of the element ends the excerpt, and its end never reaches the page's own handling. */
export const playExcerpt = (
  media: HTMLMediaElement | null | undefined,
  range: ExcerptRange | null,
  { repeat = false, onState, onProgress, stallMs = 15_000 }: ExcerptOptions = {},
): Excerpt => {
  if (!media || !range || !hasValidTimes(range)) {
    onState?.('error', '当前字幕没有可用的原声时间范围。');
    return { done: Promise.resolve('error'), stop: () => {}, phase: 'error' };
  }

  const { start, end } = range;
  const lifetime = createLifetime();
  const stallClock = createSlot();
  let phase: ExcerptPhase = 'loading';
  let lastPosition = start;
  let settle: (result: ExcerptResult) => void;
  const done = new Promise<ExcerptResult>((resolve) => (settle = resolve));

  const report = (next: ExcerptPhase, error = '') => {
    phase = next;
    onState?.(next, error);
  };

  const finish = (result: ExcerptResult, error?: string) => {
    if (lifetime.ended) return;
    lifetime.end();
    // The pause event comes later, and must not count as a pause of the film.
    media.dataset.lessonExcerpt = 'over';
    // Otherwise the page would mend a failed excerpt by playing the whole episode.
    media.dataset.userRequestedPlay = 'false';
    media.pause();
    tracePractice('excerpt-finish', { result });
    report(result, error);
    settle(result);
  };

  const restartStallClock = () =>
    stallClock.hold(lifetime.after(stallMs, () => finish('error', '原声加载超时，请检查网络后重试。')));

  const rewind = (failureText = '无法定位本段原声，请重新点击播放。') => {
    restartStallClock();
    try {
      media.currentTime = start;
    } catch {
      finish('error', failureText);
    }
  };

  const play = () => {
    if (lifetime.ended) return;
    try {
      window.__qlwAudioRuntime?.preparePlayback();
      media.play().catch((failure: unknown) => {
        const { name } = asRecord(failure);
        // When the film gets its address, WebKit cuts the request short, and plays all the same.
        if (name === 'AbortError' && !media.paused) return;
        const wantsTap = name === 'NotAllowedError';
        finish('error', wantsTap ? '系统未允许播放，请再次点击原声。' : '原声暂时无法播放，请检查网络后重试。');
      });
    } catch {
      finish('error', '原声暂时无法播放，请重试。');
    }
  };

  const reachEnd = () => {
    if (!repeat) return finish('ended');
    rewind();
    if (media.paused) play();
  };

  const tick = () => {
    if (media.readyState < HAS_METADATA) return;
    const position = media.currentTime;
    if (!media.seeking && position >= end - END_LEAD) return reachEnd();
    if (position > lastPosition + STEP_FORWARD || position < lastPosition - STEP_BACK) restartStallClock();
    lastPosition = position;
    onProgress?.(Math.max(0, position - start), end - start);
  };

  media.pause();
  media.preload = 'auto';
  // An element that has failed plays nothing until it is loaded again.
  if (media.error) media.load();
  lifetime.listen(media, 'loadedmetadata', () => rewind());
  lifetime.listen(media, 'playing seeked', restartStallClock);
  lifetime.listen(media, 'playing', () => report('playing'));
  lifetime.listen(media, 'waiting', () => report('loading'));
  lifetime.listen(media, 'seeked timeupdate', tick);
  lifetime.listen(media, 'error', () => finish('error', '原声加载失败，请重试或稍后返回。'));
  lifetime.listen(media, 'pause', () => {
    if (media.paused && !media.ended) finish('cancelled');
  });
  lifetime.add(
    listenFirst(media, 'ended', (event) => {
      event.stopImmediatePropagation();
      reachEnd();
    }),
  );
  lifetime.every(TICK, tick);

  Object.assign(media.dataset, { lessonExcerpt: 'true', userRequestedPlay: 'true' });
  tracePractice('excerpt-start', { repeat });
  report('loading');
  rewind('当前视频尚未准备好，请加载完成后重试。');
  play();

  return {
    done,
    stop: () => finish('cancelled'),
    get phase() {
      return phase;
    },
  };
};
