// Some Android browsers replace the player of a film that is loaded by its address. They get the film in pieces through
// a media source instead, a little ahead of the playhead.

import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { CONTENT_SOURCES } from '../../core/session/account_session';
import { asRecord } from '../../core/values/outside';
import type { Cutter, Film } from './cutter';
import { loadCutter } from './cutter_loading';
import { readRange } from './ranges';

const BUFFER_AHEAD = 20;
const ENOUGH_FOR_A_SEEK = 0.25;
const RANGE_TOLERANCE = 0.05;
const KEPT_BEHIND = 60;
const TRIM_STEP = 12;
const END_MARGIN = 0.35;

const LISTED_BROWSERS = /MiuiBrowser|MiBrowser|VivoBrowser|HonorBrowser/i;
const BROWSERS_AFTER_A_FAILURE = /HuaweiBrowser|MicroMessenger/i;
const EPISODE_FILE = new RegExp(String.raw`^/api/v3/source/(${CONTENT_SOURCES.join('|')})/asset/[\w-]+$`, 'i');

/** With `fallback`, the film has already failed to play by its address. Then more browsers qualify. */
export const browserProtectedVideo = (address: string, { fallback = false } = {}): boolean => {
  const { userAgent } = navigator;
  const isListed = LISTED_BROWSERS.test(userAgent) || (fallback && BROWSERS_AFTER_A_FAILURE.test(userAgent));
  const isWebSite = document.documentElement.dataset.client === 'web';
  if (!window.MediaSource || !isWebSite || !/Android/i.test(userAgent) || !isListed) return false;
  const { origin, pathname } = new URL(address, location.href);
  return origin === location.origin && EPISODE_FILE.test(pathname);
};

export interface BrowserVideo {
  /** The source for the element. */
  objectUrl: string;
  /** Once it is false, the element has to be loaded again. */
  readonly active: boolean;
  dispose: Dispose;
}

interface BrowserVideoOptions {
  /** Called once at most. With `canUseOriginal`, the file can still be played by its address. */
  onFailure: (failure: unknown, canUseOriginal: boolean) => void;
}

const notSupported = (message = '此视频需要原浏览器播放器。'): Error =>
  Object.assign(new Error(message), { name: 'NotSupportedError' });

const bufferedAhead = ({ buffered, currentTime: time }: HTMLMediaElement): number => {
  for (let range = 0; range < buffered.length; range += 1) {
    if (buffered.start(range) <= time + RANGE_TOLERANCE && buffered.end(range) >= time)
      return buffered.end(range) - time;
  }
  return 0;
};

/** A source buffer takes one operation at a time. After one has failed, none is run and every wait fails. */
const createWriteQueue = (source: MediaSource, buffer: SourceBuffer, isWanted: () => boolean) => {
  let last = Promise.resolve();

  const run = (operation: () => void): Promise<void> => {
    const waiting = createLifetime();
    return new Promise<void>((resolve, reject) => {
      waiting.listen(buffer, 'updateend', () => resolve());
      waiting.listen(source, 'sourceclose', () => resolve());
      waiting.listen(buffer, 'error', () => reject(new Error('视频缓冲区暂时无法写入。')));
      operation();
    }).finally(waiting.end);
  };

  const enqueue = (operation: () => void): void => {
    last = last.then(() => (isWanted() ? run(operation) : undefined));
    // The next caller that waits for the queue gets the failure.
    last.catch(() => undefined);
  };

  return {
    append: (segment: ArrayBuffer) => enqueue(() => buffer.appendBuffer(segment)),
    removeUpTo: (time: number) => enqueue(() => buffer.remove(0, time)),
    drained: () => last,
    isBusy: () => buffer.updating,
  };
};

export const createBrowserVideo = (
  media: HTMLMediaElement,
  address: string,
  { onFailure }: BrowserVideoOptions,
): BrowserVideo => {
  const lifetime = createLifetime();
  const source = new MediaSource();
  const objectUrl = URL.createObjectURL(source);
  /** Reads the file from one position on. A seek ends the reading and its request. */
  const reading = createSlot();
  let cutter: Cutter | undefined;
  /** Set when the film's header has been read. */
  let writes: ReturnType<typeof createWriteQueue> | undefined;
  let position = 0;
  let total = Infinity;
  let positionAfterHeader: number | undefined;
  let trimmedUpTo = 0;
  let flushed = false;

  // After the end of the film, a seek back opens the source again.
  const isAttached = () => !lifetime.ended && source.readyState !== 'closed';

  const fail = (failure: unknown) => {
    if (lifetime.ended) return;
    lifetime.end();
    onFailure(failure, !writes && asRecord(failure).name === 'NotSupportedError');
  };

  const begin = (ready: Cutter, { codecs, hasPicture, duration, isProgressive }: Film) => {
    if (!hasPicture) throw notSupported('浏览器不支持此视频编码。');
    const buffer = source.addSourceBuffer(`video/mp4; codecs="${codecs.join(',')}"`);
    source.duration = duration;
    const description = ready.describe();
    writes = createWriteQueue(source, buffer, isAttached);
    writes.append(description);
    if (!isProgressive) positionAfterHeader = ready.seek(media.currentTime);
    ready.start();
  };

  const trim = () => {
    const limit = media.currentTime - KEPT_BEHIND;
    if (limit - trimmedUpTo <= TRIM_STEP) return;
    trimmedUpTo = limit;
    writes?.removeUpTo(limit);
  };

  const readAhead = async (parser: Cutter, signal: AbortSignal) => {
    const wantsMore = () => position < total && (!writes || bufferedAhead(media) < BUFFER_AHEAD);
    while (!signal.aborted && wantsMore()) {
      const range = await readRange(address, { start: position, total, signal });
      if (signal.aborted) return;
      const afterRange = position + range.bytes.byteLength;
      const wanted = parser.append(range.bytes, position);
      total = range.total;
      position = positionAfterHeader ?? Math.max(afterRange, wanted);
      positionAfterHeader = undefined;
      trim();
      await writes?.drained();
    }
    if (signal.aborted || position < total) return;
    // The whole file has been read, and had no header.
    if (!writes) throw notSupported();
    if (!flushed) parser.flush();
    flushed = true;
    await writes.drained();
    const isAtEnd = media.duration - media.currentTime < END_MARGIN;
    if (!signal.aborted && isAtEnd && source.readyState === 'open' && !writes.isBusy()) source.endOfStream();
  };

  const pump = async () => {
    if (!cutter || reading.filled || !isAttached()) return;
    const run = createLifetime();
    reading.hold(run.end);
    try {
      await readAhead(cutter, run.signal);
    } catch (failure) {
      if (!run.ended) fail(failure);
    }
    if (!run.ended) reading.clear();
  };

  const seek = () => {
    if (!cutter || !writes || bufferedAhead(media) > ENOUGH_FOR_A_SEEK) return;
    const wanted = cutter.seek(media.currentTime);
    if (!(wanted >= 0 && wanted < total)) return;
    reading.clear();
    position = wanted;
    trimmedUpTo = 0;
    flushed = false;
    void pump();
  };

  const open = async () => {
    const { createCutter } = await loadCutter();
    if (!isAttached()) return;
    const created: Cutter = createCutter({
      onReady: (film) => begin(created, film),
      onSegment: (segment) => writes?.append(segment),
      onError: () => {
        throw notSupported();
      },
    });
    cutter = created;
    await pump();
  };

  lifetime.listen(source, 'sourceopen', () => void open().catch(fail), { once: true });
  // The element has been loaded again by other code, which ends the media source for good.
  lifetime.listen(source, 'sourceclose', lifetime.end);
  lifetime.listen(media, 'seeking', seek);
  lifetime.listen(media, 'timeupdate waiting play', () => void pump());
  lifetime.add(() => {
    reading.clear();
    cutter?.stop();
    URL.revokeObjectURL(objectUrl);
  });

  return {
    objectUrl,
    get active() {
      return !lifetime.ended;
    },
    dispose: lifetime.end,
  };
};
