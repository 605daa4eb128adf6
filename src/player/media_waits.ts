// Waits for a media element to play, to have its metadata or to stand at its position, but never without end.

import { createLifetime, type Dispose } from '../core/lifetime';
import { ApiError } from '../core/session/transport';

const TIME_LIMIT = 20_000;
export const MEDIA_START_TIMEOUT = 'MEDIA_START_TIMEOUT';

/** Values of `readyState`. */
export const HAS_METADATA = 1;
export const HAS_PICTURE = 2;

export const hasDuration = ({ duration }: Pick<HTMLMediaElement, 'duration'>): boolean =>
  Number.isFinite(duration) && duration > 0;

/** When the time is up, the element may still begin to play. The caller decides what to do about that. */
export const playMediaWithTimeout = (media: HTMLMediaElement, limit = TIME_LIMIT): Promise<void> => {
  const watch = createLifetime();
  return new Promise<void>((resolve, reject) => {
    // WebKit may never answer a request to an element that plays already. An event of before a jump is no answer.
    watch.listen(media, 'playing', () => media.paused || media.seeking || resolve());
    watch.after(limit, () =>
      reject(new ApiError('视频载入超时，请重试。播放位置已保留。', { code: MEDIA_START_TIMEOUT })),
    );
    media.play().then(resolve, reject);
  }).finally(watch.end);
};

export interface LoadRequest {
  /** Cancels the wait that is under way. */
  cancelLoad?: Dispose;
}

/** Metadata that is there already is ignored: the wait begins just before the element gets a new address. */
export const waitForMediaReady = (media: HTMLMediaElement, request: LoadRequest, positioned = false): Promise<void> =>
  new Promise((resolve, reject) => {
    const watch = createLifetime();
    const giveUp = (failure: Error) => {
      watch.end();
      reject(failure);
    };
    const check = () => {
      if (positioned ? media.seeking || media.readyState < HAS_PICTURE : media.readyState < HAS_METADATA) return;
      watch.end();
      resolve();
    };
    const cancel = () => giveUp(new DOMException('播放操作已取消', 'AbortError'));

    request.cancelLoad = cancel;
    watch.add(() => {
      if (request.cancelLoad === cancel) request.cancelLoad = undefined;
    });
    watch.listen(media, positioned ? 'seeked loadeddata canplay' : 'loadedmetadata', check);
    watch.listen(media, 'error', () => {
      if (media.error) giveUp(new Error('视频暂时无法载入，请重试。'));
    });
    watch.after(TIME_LIMIT, () => giveUp(new Error('视频载入超时，请检查网络后重试。')));
    if (positioned) check();
  });
