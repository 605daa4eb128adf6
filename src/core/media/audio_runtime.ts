// The page's one arbiter of sound and microphone. It silences the page when the learner leaves a view or the app,
// keeps the microphone shut meanwhile, and holds the web view's audio session in the mode that the page needs.

import { findAll } from '../elements';
import { listen } from '../lifetime';
import { releaseKey, releaseMediaStream, type CaptureStream } from './media_elements';
import { announceResumedPlaying } from './resumed_playing';
import { installPointerFocusMark } from '../shell/pointer_mode';
import { tellShell } from '../shell/webkit_shell';

type SessionType = 'auto' | 'playback' | 'play-and-record';

interface Allowances {
  /** Listening may go on behind the lock screen. */
  allowBackgroundAudio: boolean;
  /** Only the route changes, so a retained player may go on. */
  allowRouteVideo: boolean;
}

/** The detail of the window event "qlw:media-interrupted", which is sent just before the media are paused. */
export interface MediaInterruption extends Allowances {
  retainedVideo: HTMLMediaElement | null;
}

interface AudioRuntime {
  suspend: (allowances?: Partial<Allowances>) => void;
  /** Ends a suspension, but starts no sound: each feature decides for itself whether to go on. */
  resume: () => void;
  /** Call it before a sound from outside the document, such as speech or a detached element. */
  preparePlayback: () => void;
  mediaDevices: MediaDevices | undefined;
}

declare global {
  interface Window {
    __qlwAudioRuntime?: AudioRuntime;
    /** The source player's element, when it may go on playing across a route change. */
    __bcnRetainedVideo?: () => HTMLMediaElement | null | undefined;
    /** The bedtime player's element, when it may go on playing across a route change or in the background. */
    __bcnRetainedAudio?: () => HTMLMediaElement | null | undefined;
  }
  interface Navigator {
    audioSession?: { type: SessionType };
  }
}

/** Call it before a voice begins. Films, bedtime listening and other voices give way. */
export const claimForeground = (): void => void window.dispatchEvent(new Event('bcn:foreground-audio'));

const setSessionType = (type: SessionType): void => {
  try {
    if (navigator.audioSession && navigator.audioSession.type !== type) navigator.audioSession.type = type;
  } catch {
    // Without access to the session the web view keeps choosing the mode by itself.
  }
};

const postAudioState = (notice: 'prepare-recording' | 'start' | 'stop'): void => tellShell('quillonAudio', notice);

const abortError = (message: string) => new DOMException(message, 'AbortError');

const hasEnded = (stream: MediaStream): boolean => stream.getTracks().every((track) => track.readyState === 'ended');

/** Pauses every media element that is not spared, and says whether the learner is still listening. */
const silenceDocument = (interruption: MediaInterruption, retainedAudio?: HTMLMediaElement | null): boolean => {
  let listening = false;
  for (const media of findAll<HTMLMediaElement>(document, 'video, audio')) {
    const playsInBackground = media.dataset.backgroundAudio === 'true' && !media.paused;
    if (media === interruption.retainedVideo && media.matches('video')) listening ||= !media.paused;
    // The bedtime audio may be between two episodes, and has to keep its session for the next.
    else if (media === retainedAudio && media.matches('audio')) listening = true;
    else if (interruption.allowBackgroundAudio && playsInBackground) listening = true;
    // Pausing costs an old phone a whole frame, even where nothing plays.
    else if (!media.paused) media.pause();
  }
  return listening;
};

const createAudioRuntime = (): AudioRuntime => {
  const streams = new Set<CaptureStream>();
  let pendingCaptures = 0;
  let suspensions = 0;
  let suspended = false;

  const isAway = () => suspended || document.visibilityState === 'hidden';

  const hasCapture = () => pendingCaptures > 0 || ![...streams].every(hasEnded);

  const restorePlayback = () => {
    if (hasCapture()) return;
    postAudioState('stop');
    setSessionType(isAway() ? 'auto' : 'playback');
  };

  const keepStream = (stream: CaptureStream) => {
    for (const earlier of streams) if (hasEnded(earlier)) streams.delete(earlier);
    streams.add(stream);
    postAudioState('start');
    const release = () => {
      if (hasEnded(stream) && streams.delete(stream)) restorePlayback();
    };
    stream[releaseKey] = release;
    // A track ends by itself when its device goes away or the permission is withdrawn.
    for (const track of stream.getTracks()) listen(track, 'ended', release, { once: true });
  };

  const openMicrophone = async (askPlatform: () => Promise<MediaStream>): Promise<MediaStream> => {
    if (isAway()) throw abortError('应用已暂停，请返回后重试。');
    window.dispatchEvent(new Event('bcn:recording-start'));
    const suspensionsBefore = suspensions;
    pendingCaptures += 1;
    postAudioState('prepare-recording');
    setSessionType('play-and-record');

    let stream: MediaStream | undefined;
    try {
      stream = await askPlatform();
      // The learner may have left and come back while the permission was being asked for.
      if (suspensions !== suspensionsBefore || isAway()) throw abortError('录音请求已取消，请重新开始。');
    } catch (failure) {
      pendingCaptures -= 1;
      releaseMediaStream(stream);
      restorePlayback();
      throw failure;
    }
    pendingCaptures -= 1;
    keepStream(stream);
    return stream;
  };

  const suspend: AudioRuntime['suspend'] = ({ allowBackgroundAudio = false, allowRouteVideo = false } = {}) => {
    suspended = true;
    suspensions += 1;
    const sparesVideo = allowRouteVideo && document.visibilityState === 'visible';
    const retainedVideo = (sparesVideo && window.__bcnRetainedVideo?.()) || null;
    const retainedAudio = allowRouteVideo || allowBackgroundAudio ? window.__bcnRetainedAudio?.() : null;
    const detail: MediaInterruption = { allowBackgroundAudio, allowRouteVideo, retainedVideo };
    window.dispatchEvent(new CustomEvent('qlw:media-interrupted', { detail }));

    const listening = silenceDocument(detail, retainedAudio);
    streams.forEach(releaseMediaStream);
    streams.clear();
    postAudioState('stop');
    setSessionType(listening ? 'playback' : 'auto');
  };

  const resume = () => {
    suspended = false;
    window.dispatchEvent(new Event('qlw:media-resumed'));
  };

  const preparePlayback = () => {
    if (!isAway() && !hasCapture()) setSessionType('playback');
  };

  // The platform's own request is replaced, so that no caller can get past the guard. Insecure pages have none.
  const mediaDevices: MediaDevices | undefined = navigator.mediaDevices;
  if (mediaDevices?.getUserMedia) {
    const askPlatform = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = (constraints) => openMicrophone(() => askPlatform(constraints));
  }

  return { suspend, resume, preparePlayback, mediaDevices };
};

const followPage = ({ suspend, resume, preparePlayback }: AudioRuntime): void => {
  const isVisible = () => document.visibilityState === 'visible';
  const moveToBackground = () => suspend({ allowBackgroundAudio: true });
  const interrupt = (allowances?: Partial<Allowances>) => {
    suspend(allowances);
    if (isVisible()) resume();
  };
  listen(window, 'qlw:native-pause pagehide', () => suspend());
  listen(window, 'qlw:native-listening-background', moveToBackground);
  listen(window, 'qlw:native-resume', resume);
  listen(window, 'qlw:native-interruption', () => interrupt());
  listen(window, 'hashchange', () => interrupt({ allowRouteVideo: true }));
  listen(document, 'visibilitychange', () => (isVisible() ? resume() : moveToBackground()));
  listen(document, 'play', preparePlayback, { capture: true });
};

/** Comes before every feature's listeners, so that sound has stopped when they hear of a route change or a pause. */
export const installAppRuntime = (): AudioRuntime => {
  if (!window.__qlwAudioRuntime) {
    window.__qlwAudioRuntime = createAudioRuntime();
    followPage(window.__qlwAudioRuntime);
    announceResumedPlaying();
    installPointerFocusMark();
  }
  return window.__qlwAudioRuntime;
};
