// Reads a step aloud: from its recording where there is one, else with the device's Chinese voice.

import { createTurns } from '../../core/late_answers';
import { onSpeechEnd } from '../../core/media/speech_end';
import { shellListener, tellShell } from '../../core/shell/webkit_shell';
import { firstLoginTourVoiceDirectory } from './addresses';
import type { TourStep } from './steps';

/**
 * A voice for English could not read the text. An empty list proves nothing, since the platform may still be filling
 * it.
 */
const hasNoChineseVoice = (): boolean => {
  const voices = window.speechSynthesis?.getVoices();
  return !voices || (voices.length > 0 && !voices.some(({ lang }) => /^(zh|cmn|yue)/i.test(lang)));
};

const speak = ({ title, text }: TourStep, onSilence: () => void): void => {
  if (hasNoChineseVoice()) return onSilence();
  const line = new SpeechSynthesisUtterance(`${title}。${text}`);
  onSpeechEnd(line, (heard) => heard || onSilence());
  line.onerror = onSilence;
  speechSynthesis.speak(Object.assign(line, { lang: 'zh-CN', rate: 0.94 }));
};

const shellPlaysClips = (): boolean => Boolean(window.__qlwPackagedFrontend) && !window.__qlwAndroidBridge;

/** Whether the app's shell plays the clip. Otherwise the page has to. */
const handToShell = (clip: string): boolean => {
  const listener = shellPlaysClips() ? shellListener('quillonAudio') : undefined;
  try {
    listener?.postMessage(`first-login-tour:${clip.slice(clip.indexOf(',') + 1)}`);
    return listener !== undefined;
  } catch {
    return false;
  }
};

export const createNarration = () => {
  const audio = new Audio();
  const turns = createTurns();

  const stopVoice = () => {
    turns.cancel();
    audio.pause();
    window.speechSynthesis?.cancel();
    if (shellPlaysClips()) tellShell('quillonAudio', 'first-login-tour-stop');
  };

  /** `onResult` is told whether the step can be heard: by its recording, or by a Chinese voice of the device. */
  const playVoice = (step: TourStep, onResult: (heard: boolean) => void) => {
    stopVoice();
    window.__qlwAudioRuntime?.preparePlayback();
    const stillCounts = turns.join();
    const report = (heard: boolean) => stillCounts() && onResult(heard);
    const speakStep = () => stillCounts() && speak(step, () => report(false));
    if (!step.recordedVoice) return void speakStep();
    const carried = window.BcnFirstLoginTourVoice?.[step.id];
    if (carried && handToShell(carried)) return void report(true);

    const address = carried ?? new URL(`${firstLoginTourVoiceDirectory}/${step.id}.mp3`, document.baseURI).href;
    if (audio.src !== address) audio.src = address;
    audio.currentTime = 0;
    audio.play().then(() => report(true), speakStep);
  };

  return { playVoice, stopVoice };
};
