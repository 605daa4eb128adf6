// Starts one recording at a time. Some web views refuse to stream a recording that they play well once it is
// downloaded, so one of our own origin that will not start is downloaded.

import { createLifetime, createSlot, type Dispose, type Lifetime } from '../../core/lifetime';
import { claimForeground } from '../../core/media/audio_runtime';
import { releaseMediaElement } from '../../core/media/media_elements';
import { cancellation, fetchWithin } from '../../core/session/transport';
import { playMediaWithTimeout } from '../../player/media_waits';

const LOAD_LIMIT = 10_000;
const RECORDINGS_VERSION = '20261206';

export interface Playback {
  audio: HTMLAudioElement;
  /** Ends when the playback is stopped or another takes its place. */
  lifetime: Lifetime;
  started: Promise<void>;
}

export interface RecordingPlayer {
  /** Call it inside the tap. `onReload` is told when the download begins. */
  play: (address: string, onReload: () => void) => Playback;
  stop: Dispose;
  /** Drops what was downloaded. */
  forget: Dispose;
}

const download = (address: string, signal: AbortSignal): Promise<Blob> => {
  const request: RequestInit = { signal, credentials: 'same-origin', cache: 'no-store', redirect: 'error' };
  return fetchWithin(address, request, LOAD_LIMIT, async (reply) => {
    const isAudio = reply.status === 200 && /^audio\//i.test(reply.headers.get('content-type') ?? '');
    const sound = isAudio ? await reply.blob() : undefined;
    if (!sound?.size) throw new Error('测评原声暂时无法载入。');
    return sound;
  });
};

const hasTapExpired = (): boolean =>
  (navigator as { userActivation?: { isActive: boolean } }).userActivation?.isActive === false;

export const createRecordingPlayer = (): RecordingPlayer => {
  const current = createSlot();
  let downloaded: { address: string; sound: Blob } | undefined;

  const start = async (audio: HTMLAudioElement, lifetime: Lifetime, url: URL, onReload: () => void) => {
    const isOwn = url.origin === location.origin && /^https?:$/.test(url.protocol);
    if (isOwn && !url.search) url.searchParams.set('v', RECORDINGS_VERSION);
    const load = (sound: Blob) => {
      const address = URL.createObjectURL(sound);
      lifetime.add(() => URL.revokeObjectURL(address));
      audio.src = address;
    };

    if (downloaded?.address !== url.href) downloaded = undefined;
    if (downloaded) load(downloaded.sound);
    else audio.src = url.href;
    window.__qlwAudioRuntime?.preparePlayback();
    try {
      return await playMediaWithTimeout(audio, LOAD_LIMIT);
    } catch (failure) {
      if (lifetime.ended || !isOwn || downloaded) throw failure;
    }

    onReload();
    releaseMediaElement(audio);
    const sound = await download(url.href, lifetime.signal);
    if (lifetime.ended) throw cancellation('播放已取消');
    downloaded = { address: url.href, sound };
    load(sound);
    if (hasTapExpired()) throw new DOMException('请点击播放已准备好的原声。', 'NotAllowedError');
    return playMediaWithTimeout(audio, LOAD_LIMIT);
  };

  return {
    play: (address, onReload) => {
      claimForeground();
      const audio = new Audio();
      const lifetime = createLifetime();
      lifetime.add(() => releaseMediaElement(audio));
      // The audio runtime only pauses elements in the document, and this one is not.
      lifetime.listen(window, 'qlw:media-interrupted bcn:foreground-audio bcn:recording-start', () => audio.pause());
      current.hold(lifetime.end);
      const started = (async () => start(audio, lifetime, new URL(address, location.href), onReload))();
      return { audio, lifetime, started };
    },
    stop: current.clear,
    forget: () => (downloaded = undefined),
  };
};
