// Sound under a locked screen. The Android host keeps a listening session for as long as the page reports its playback.
// Elsewhere the web view's media session shows the title of an audio element, with a pause control.

import { after, createLifetime, createSlot, type Dispose, type Lifetime } from '../../core/lifetime';
import { asRecord, asText } from '../../core/values/outside';
import { APP_NAME } from '../../core/shell/brand';

interface ListeningOptions {
  title: () => string;
  /** Milliseconds; 0 without a sleep timer. */
  remainingSleep?: () => number;
  /** A number that changes whenever the sleep timer does. */
  revision?: () => number;
  /** Whether to keep the session through a pause or an end, such as the gap between two episodes. */
  keepAlive?: () => boolean;
  allowVideo?: boolean;
  /** The host or the lock screen has paused the element, for the reason that the command names. */
  onStop: (command: string) => void;
  onStatus?: (text: string, isFailure: boolean) => void;
}

interface Listening {
  /** Brings the lock screen up to date. Call it every second, and after every change. */
  pulse: () => void;
  dispose: Dispose;
}

type Host = NonNullable<Window['BcnListening']>;

const stopNotices = new Map([
  ['sleep', '定时时间已到，播放已停止。'],
  ['error', '后台播放未能启动，请返回页面重试。'],
]);

/** The next film of a queue may take so long to start. Without a line, its first request takes 20 seconds to fail. */
export const LONGEST_GAP = 30_000;

/**
 * A host may refuse to start a session in the background. So the session of a film that has ended stays for the next
 * film.
 */
const gap = createSlot();
let tokenInGap = '';

/** Whether the session is the one that waits for the next film. Any other has ended, or is another player's. */
export const isWaitingSession = (token: unknown): boolean => tokenInGap !== '' && token === tokenInGap;

const closeGap = (): string => {
  const token = tokenInGap;
  tokenInGap = '';
  gap.clear();
  return token;
};

const endSession = (token: string): void => {
  try {
    window.BcnListening?.stop(token);
  } catch {
    // If the host cannot be reached, it holds no session either.
  }
};

/**
 * When no film follows by itself. The host lets one that the learner opens start a session of its own, and may have given
 * up the old one.
 */
export const endWaitingSession = (): void => {
  const token = closeGap();
  if (token) endSession(token);
};

const newToken = (): string => `listen-${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

const milliseconds = (seconds: number): number => (Number.isFinite(seconds) ? Math.round(seconds * 1000) : 0);

const shouldRun = (media: HTMLMediaElement, { keepAlive }: ListeningOptions): boolean =>
  media.dataset.backgroundAudio === 'true' && ((!media.paused && !media.ended) || keepAlive?.() === true);

const tellHost = (host: Host, media: HTMLMediaElement, options: ListeningOptions, lifetime: Lifetime) => {
  const { title, remainingSleep, revision, keepAlive, allowVideo, onStop, onStatus } = options;
  /** Each session has a token of its own, so that a late command never reaches a newer one. */
  let token = '';
  let active = false;
  /** True until the element plays again. */
  let failed = false;

  const stop = () => {
    if (!active || (keepAlive?.() && !lifetime.ended)) return;
    active = false;
    if (!allowVideo || !media.ended) return endSession(token);
    tokenInGap = token;
    gap.hold(after(LONGEST_GAP, endWaitingSession));
  };

  const startSession = () => {
    const waiting = closeGap();
    if (waiting && !allowVideo) endSession(waiting);
    token = (allowVideo && waiting) || newToken();
    active = true;
  };

  const report = () => {
    const method = media.matches('audio') && 'setAudioState' in host ? 'setAudioState' : 'setState';
    const [position, duration] = [milliseconds(media.currentTime), milliseconds(media.duration)];
    host[method](token, title(), position, duration, Math.max(0, remainingSleep?.() ?? 0), revision?.() ?? 0);
  };

  const pulse = () => {
    if (lifetime.ended || failed) return;
    if (!shouldRun(media, options)) return stop();
    if (!active) startSession();
    try {
      report();
    } catch {
      failed = true;
      stop();
      onStatus?.('后台播放未能启动，请保持此页面播放。', true);
    }
  };

  const obey = ({ detail }: CustomEvent<unknown>) => {
    const command = asText(asRecord(detail).command);
    if (!token || asRecord(detail).token !== token || (command === 'pause' && !active)) return;
    if (command === 'started') return onStatus?.('锁屏收听已开启，可在锁屏上暂停。', false);
    active = false;
    failed ||= command === 'error';
    media.pause();
    onStop(command);
    onStatus?.(stopNotices.get(command) ?? '播放已暂停，返回页面可继续。', command === 'error');
  };

  lifetime.listen(media, 'playing', () => {
    failed = false;
    pulse();
  });
  lifetime.listen(media, 'pause ended', stop);
  lifetime.listen(window, 'bcn:listening', obey);
  lifetime.add(stop);
  return pulse;
};

const showInMediaSession = (media: HTMLMediaElement, options: ListeningOptions, lifetime: Lifetime) => {
  const session = navigator.mediaSession;
  /** The title of our session. Undefined while the web view's session is not ours. */
  let shownTitle: string | undefined;

  const setControls = (handler: (() => void) | null) => {
    session.playbackState = handler ? 'playing' : 'none';
    for (const action of ['pause', 'stop'] as const) {
      try {
        session.setActionHandler(action, handler);
      } catch {
        // Not every web view knows both controls.
      }
    }
  };

  const pause = () => {
    media.pause();
    options.onStop('pause');
  };

  const clear = () => {
    if (shownTitle === undefined) return;
    shownTitle = undefined;
    setControls(null);
    session.metadata = null;
  };

  const pulse = () => {
    if (lifetime.ended || !shouldRun(media, options)) return clear();
    if (shownTitle === undefined) setControls(pause);
    const title = options.title();
    if (title !== shownTitle) session.metadata = new MediaMetadata({ title, artist: APP_NAME });
    shownTitle = title;
  };

  lifetime.listen(media, 'playing pause ended', pulse);
  lifetime.add(clear);
  return pulse;
};

const choosePulse = (media: HTMLMediaElement, options: ListeningOptions, lifetime: Lifetime): (() => void) => {
  const isAudio = media.matches('audio');
  const host = window.BcnListening;
  if (host && (isAudio || options.allowVideo)) return tellHost(host, media, options, lifetime);
  return isAudio && navigator.mediaSession ? showInMediaSession(media, options, lifetime) : () => {};
};

/** `data-background-audio` on the element says whether it may play in the background at all. */
export const backgroundListening = (media: HTMLMediaElement, options: ListeningOptions): Listening => {
  const lifetime = createLifetime();
  return { pulse: choosePulse(media, options, lifetime), dispose: lifetime.end };
};
