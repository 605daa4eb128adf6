// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { settle } from '../../core/test_clock';
import { blobToBase64, encodeAssessmentWav, recordedBlobToAssessmentWav, type DecodedAudio } from './assessment_audio';
import { steadyAudio } from './test_microphone';

/**
 * The bytes are no real recording. What they decode to is decided by `decodeBy` in each test.
 */
const take = new Blob(['opus'], { type: 'audio/webm' });

/**
 * Stands in for the platform's decoder. The class ignores the rate it is given, so a test can
 * return audio of another rate and reach `resample`.
 */
const decodeBy = (decodeAudioData: () => Promise<DecodedAudio>) =>
  vi.stubGlobal(
    'OfflineAudioContext',
    class {
      decodeAudioData = decodeAudioData;
    },
  );

/**
 * Skips the 44 bytes of the header and reads the rest as 16-bit samples.
 */
const samplesOf = async (wav: Blob) => [...new Int16Array(await wav.arrayBuffer(), 44)];

test('a WAV has the agreed header, and samples that are clamped and truncated', async () => {
  const wav = encodeAssessmentWav([1.5, -1.5, 0.5, -0.5, NaN], 48_000);
  const header = Buffer.from(await wav.arrayBuffer()).toString('hex', 0, 44);
  // Five samples make 10 data bytes: `0a` in the last field, and 36 + 10 = 46, `2e`, in the
  // second.
  expect(header).toBe('524946462e00000057415645666d7420100000000100010080bb00000077010002001000646174610a000000');
  // 0.5 × 32,767 is 16,383.5 and loses its fraction, while -0.5 × 32,768 is exact.
  expect(await samplesOf(wav)).toEqual([32_767, -32_768, 16_383, -16_384, 0]);
});

test('channels are mixed, and another rate becomes 16 kHz', async () => {
  decodeBy(async () => steadyAudio(1, [0.75, -0.25], 44_100));
  // The mean of 0.75 and -0.25 is 0.25, and 0.25 × 32,767 = 8191.75 is truncated.
  expect(await samplesOf(await recordedBlobToAssessmentWav(take))).toEqual(Array(16_000).fill(8191));
  decodeBy(async () => ({ ...steadyAudio(0.000_25, [0], 8000), getChannelData: () => Float32Array.of(0, -1) }));
  // Two frames at 8 kHz become four. They are read at 0, 0.5, 1 and 1.5, and the last position has
  // no right neighbour, so the final frame is repeated.
  expect(await samplesOf(await recordedBlobToAssessmentWav(take))).toEqual([0, -16_384, -32_768, -32_768]);
});

test('a take that cannot be decoded in time goes as it is, but an abort is passed on', async () => {
  decodeBy(() => Promise.reject(new Error('Unable to decode')));
  expect(await recordedBlobToAssessmentWav(take)).toBe(take);

  decodeBy(() => new Promise(() => {}));
  const [slow, abort] = [recordedBlobToAssessmentWav(take), new AbortController()];
  const aborted = recordedBlobToAssessmentWav(take, abort.signal);
  abort.abort();
  await expect(aborted).rejects.toMatchObject({ name: 'AbortError' });
  // This decoder gives no answer, so `slow` can settle only through the decoding limit of 10 s.
  await settle(10_000);
  expect(await slow).toBe(take);
});

test('a megabyte becomes one Base64 text', async () => {
  // The length spans 31 slices and is no multiple of three. Encoding the slices one by one would
  // put padding inside the text.
  const bytes = Uint8Array.from({ length: 1_000_001 }, (_, at) => at % 251);
  expect(await blobToBase64(new Blob([bytes]))).toBe(Buffer.from(bytes).toString('base64'));
});
