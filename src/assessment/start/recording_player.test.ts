// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { installEnglishSpeech, playEnglish } from '../../words/speech';
import { createRecordingPlayer } from './recording_player';

// Each sound is started while the one before is still playing, so every step shows a takeover and
// not merely a start.
test('a recording, the warm-up voice and the microphone take turns', () => {
  // The spy still calls the real `play` and records the element of each call, so `sounding` can
  // later ask all of them which are not paused.
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const sounding = () =>
    (played.mock.contexts as HTMLAudioElement[]).filter(({ paused }) => !paused).map(({ src }) => src);
  const player = createRecordingPlayer();
  const playCheck = () => void player.play('/check.mp3', () => {}).started.catch(() => {});
  onTestFinished(installEnglishSpeech());
  onTestFinished(player.stop);

  playCheck();
  playEnglish('Hello', { assetUrl: '/warmup.mp3' });
  expect(sounding()).toEqual([expect.stringContaining('/warmup.mp3')]);
  playCheck();
  expect(sounding()).toEqual([expect.stringContaining('/check.mp3')]);
  window.dispatchEvent(new Event('bcn:recording-start'));
  expect(sounding()).toEqual([]);
});
