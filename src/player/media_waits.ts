// Waiting for a media element, never without end: until it plays, has its metadata, or stands at its position.

import { after, createLifetime, type Dispose } from '../core/lifetime';
import { ApiError } from '../core/session/transport';

const TIME_LIMIT = 20_000;
export const MEDIA_START_TIMEOUT = 'MEDIA_START_TIMEOUT';

/** Values of `readyState`. */
export const HAS_METADATA = 1;
export const HAS_PICTURE = 2;

export const hasDuration = ({ duration }: Pick<HTMLMediaElement, 'duration'>): boolean =>
  Number.isFinite(duration) && duration > 0;

/** The request to play is not withdrawn when the time is up; the caller decides about that. */
export const playMediaWithTimeout = (media: HTMLMediaElement, limit = TIME_LIMIT): Promise<void> =>
  new Promise((resolve, reject) => {
    const playing = media.play();
    const stopTimer = after(limit, () =>
      reject(new ApiError('视频载入超时，请重试。播放位置已保留。', { code: MEDIA_START_TIMEOUT })),
    );
    void playing.then(resolve, reject).then(stopTimer);
  });

export interface LoadRequest {
  /** Holds the way to cancel a wait while one runs. */
  cancelLoad?: Dispose;
}

/** A wait for metadata ignores what is loaded now, since it begins just before the element gets a new address. */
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
