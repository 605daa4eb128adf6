// Reads a step aloud: from its recording where there is one, else with the device's Chinese voice.

import { createTurns } from '../../core/late_answers';
import { shellListener, tellShell } from '../../core/shell/webkit_shell';
import { firstLoginTourVoiceDirectory } from './addresses';
import { firstLoginTourVoiceLines, type TourStep } from './steps';

const speak = ({ id }: TourStep): void =>
  window.speechSynthesis?.speak(
    Object.assign(new SpeechSynthesisUtterance(firstLoginTourVoiceLines[id]), { lang: 'zh-CN', rate: 0.94 }),
  );

const shellPlaysClips = (): boolean => Boolean(window.__qlwPackagedFrontend) && !window.__qlwAndroidBridge;

/** False when the page has to play the clip itself. */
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

  const playVoice = (step: TourStep) => {
    stopVoice();
    window.__qlwAudioRuntime?.preparePlayback();
    if (!step.recordedVoice) return speak(step);
    const carried = window.BcnFirstLoginTourVoice?.[step.id];
    if (carried && handToShell(carried)) return;

    const stillCounts = turns.join();
    const address = carried ?? new URL(`${firstLoginTourVoiceDirectory}/${step.id}.mp3`, document.baseURI).href;
    if (audio.src !== address) audio.src = address;
    audio.currentTime = 0;
    audio.play().catch(() => stillCounts() && speak(step));
  };

  return { playVoice, stopVoice };
};
