// The `test` of the journeys in which the learner speaks: the browser's microphone plays a file that `say` writes.

import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { silence, spokenWav, wavOf } from '../../../server/speaking/test_speech';
import { test as base, type Device } from './harness';

interface Fixtures {
  microphoneFile: string;
  /** What the microphone hears each time it is opened from now on. The empty text is silence. */
  say: (text: string) => Promise<void>;
}

export const test = base.extend<Fixtures>({
  microphoneFile: [
    // oxlint-disable-next-line no-empty-pattern -- Vitest reads a fixture's needs from this pattern.
    async ({}, use) => {
      const folder = mkdtempSync(join(tmpdir(), 'microphone-'));
      await use(join(folder, 'voice.wav'));
      rmSync(folder, { recursive: true });
    },
    { scope: 'file' },
  ],

  say: ({ microphoneFile }, use) =>
    use(async (text) => writeFileSync(microphoneFile, await (text ? spokenWav(text) : wavOf(silence(1))))),
});

/** Records for about so many seconds. `within` selects one of several recorders. */
export const record = async (
  device: Device,
  { seconds = 5, button = '[data-voice-record]', within = '[data-cue-shadow-practice]' } = {},
): Promise<void> => {
  const recorder = device.locator(`${within} [data-voice-practice]`);
  await recorder.locator(button).click();
  await recorder.locator('[data-voice-stop]').waitFor();
  await recorder.getByText(new RegExp(`正在录音 · [${seconds}-9] /`)).waitFor();
  await recorder.locator('[data-voice-stop]').click();
  await recorder.getByText('录音已就绪').waitFor();
};
