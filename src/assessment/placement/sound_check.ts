// The two tones by which the learner checks the device's sound.

import { closeAudioContext, openAudioContext } from '../../core/media/audio_context';

const SILENT = 0.0001;
const LOUD = 0.16;

/** Settles when the tones have been played, and fails when the platform cannot play them. */
export const playSoundCheck = async (): Promise<void> => {
  window.__qlwAudioRuntime?.preparePlayback();
  const context = openAudioContext();
  try {
    await context.resume();
    const start = context.currentTime;
    const tone = context.createOscillator();
    const volume = context.createGain();
    tone.frequency.setValueAtTime(440, start).setValueAtTime(660, start + 0.45);
    volume.gain
      .setValueAtTime(SILENT, start)
      .exponentialRampToValueAtTime(LOUD, start + 0.04)
      .setValueAtTime(LOUD, start + 0.82)
      .exponentialRampToValueAtTime(SILENT, start + 1.05);
    tone.connect(volume).connect(context.destination);
    tone.start();
    tone.stop(start + 1.08);
    await new Promise((resolve) => tone.addEventListener('ended', resolve));
  } finally {
    closeAudioContext(context);
  }
};
