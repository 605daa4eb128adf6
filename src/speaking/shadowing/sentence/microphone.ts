// The microphone of a shadowing session. It is asked for once. Between the sentences it stays connected but muted, so
// that every take starts at once and nothing else is recorded.

import { tracePractice } from '../../../core/diagnostics';
import { createSlot, listen } from '../../../core/lifetime';
import { closeAudioContext, openAudioContext } from '../../../core/media/audio_context';
import { releaseMediaStream } from '../../../core/media/media_elements';
import { cancellation, failureMessage } from '../../../core/session/transport';
import { failureName, GRANT_LIMIT, isLive, isPermissionRefused, requestMicrophone } from '../../recording/microphone';
import { waitForPhase } from '../../phase_waits';

const RESUME_LIMIT = 8000;
const SUSPEND_LIMIT = 3000;

export interface Capture {
  stream: MediaStream;
  /** For the analysis of the level. */
  context: AudioContext;
}

const isPlainBrowser = (): boolean => !window.__qlwAndroidBridge && !window.webkit?.messageHandlers;

export const recordingFailureLine = (failure: unknown): string => {
  if (isPermissionRefused(failure)) return '请允许麦克风权限，再点击继续跟读。';
  if (failureName(failure) === 'NotSupportedError' && isPlainBrowser()) {
    return '此浏览器无法录音，请使用支持麦克风的浏览器并在 HTTPS 或 localhost 打开。';
  }
  return failureMessage(failure, '暂时无法录音，请检查麦克风后继续。');
};

export const setMuted = (stream: MediaStream | undefined, muted: boolean): void => {
  for (const track of stream?.getAudioTracks() ?? []) track.enabled = !muted;
};

/** If the permission comes after the wait was given up, the stream is released at once. */
const requestStream = async (signal: AbortSignal): Promise<MediaStream> => {
  tracePractice('continuous-capture-request');
  const grant = requestMicrophone();
  try {
    return await waitForPhase(grant, signal, GRANT_LIMIT, '麦克风准备超时，请回应系统授权后重试。');
  } catch (failure) {
    grant.then(releaseMediaStream, () => undefined);
    throw failure;
  }
};

const wake = (context: AudioContext, signal: AbortSignal): Promise<void> =>
  waitForPhase(context.resume(), signal, RESUME_LIMIT, '音频尚未就绪，请点击继续重试。');

/** `onLost` is called when the device goes away during a session. */
export const createMicrophone = (permitted: () => boolean, onLost: () => void = () => {}) => {
  const lossWatch = createSlot();
  let stream: MediaStream | undefined;
  let context: AudioContext | undefined;

  const usableContext = () => (context?.state === 'closed' ? undefined : context);

  const release = () => {
    lossWatch.clear();
    releaseMediaStream(stream);
    closeAudioContext(context);
    stream = undefined;
    context = undefined;
  };

  const acquire = async (signal: AbortSignal): Promise<Capture> => {
    if (stream) release();
    const granted = await requestStream(signal);
    if (signal.aborted || !permitted()) {
      releaseMediaStream(granted);
      throw cancellation();
    }
    stream = granted;
    setMuted(granted, true);
    try {
      const opened = (context = usableContext() ?? openAudioContext());
      await wake(opened, signal);
      const stops = granted.getAudioTracks().map((track) => listen(track, 'ended', onLost, { once: true }));
      lossWatch.hold(() => stops.forEach((stop) => stop()));
      tracePractice('continuous-capture-ready');
      return { stream: granted, context: opened };
    } catch (failure) {
      if (stream === granted) release();
      throw failure;
    }
  };

  return {
    isHeld: () => stream !== undefined,
    isAwake: () => context?.state === 'running',
    mute: () => setMuted(stream, true),
    release,
    /** Returns a live stream, still muted, with a running context. */
    take: async (signal: AbortSignal): Promise<Capture> => {
      const kept = { stream, context: usableContext() };
      if (!kept.stream || !isLive(kept.stream) || !kept.context) return acquire(signal);
      await wake(kept.context, signal);
      return { stream: kept.stream, context: kept.context };
    },
    park: async (signal: AbortSignal): Promise<void> => {
      setMuted(stream, true);
      if (context?.state !== 'running') return;
      await waitForPhase(context.suspend(), signal, SUSPEND_LIMIT, '音频切换超时，请点击继续重试。');
    },
    /** Call it within the learner's tap, since some web views start a context at no other time. */
    prepareAudioContext: () => {
      if (!window.AudioContext) return;
      context = usableContext() ?? openAudioContext();
      context.resume().catch(() => undefined);
    },
  };
};
