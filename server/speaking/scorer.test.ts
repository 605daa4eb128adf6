/*
 * Puts synthesised speech, generated noise and malformed files through the scorer and checks the
 * marks or the refusal that comes back. The tests of real speech and of refused takes share one
 * scorer with its default worker, closed after the last test. The tests of the queue and of a
 * crash hand createScorer a fake aligner instead, which fixes the queue length and the outcome of
 * a job.
 */
import { afterAll, describe, expect, test, vi } from 'vitest';
import { assessmentServiceFailure } from '../../src/speaking/scoring/assessment_failures';
import type { Refusal } from '../core/failures';
import { samplesOfWav, speakText } from '../words/voice';
import { createScorer, tokensOf, type Aligner } from './scorer';
import { silence, spokenWav, wavOf } from './test_speech';

const sentence = 'We keep bees on the roof of our school.';
const scorer = createScorer(() => {});
afterAll(scorer.close);

/**
 * With one argument the spoken text is also the expected one, so the reading is right by
 * construction.
 */
const scoreOf = async (said: string, reference = said, kind: 'sentence' | 'word' = 'sentence') =>
  scorer.score('a', await spokenWav(said), reference, kind);

/** The same on every run. */
const noise = (seconds: number, loudness: (time: number) => number) => {
  // The seed stays between 1 and 2^31 - 2, so its product with 48,271 is below 2^53 and exact, and
  // seed / 2^30 - 1 lies between -1 and 1. A seed of 0 would stay 0 and give a constant instead of
  // noise.
  let seed = 1;
  return silence(seconds).map(
    (_, at) => ((seed = (seed * 48_271) % 2_147_483_647) / 2 ** 30 - 1) * loudness(at / 16_000),
  );
};

describe('the score of real speech', { timeout: 120_000 }, () => {
  test('is high for the right sentence, and holds only what was measured', async () => {
    const { scores, words = [] } = await scoreOf(sentence);
    expect(scores.overall).toBeGreaterThan(85);
    expect(Object.keys(scores)).toEqual(['overall', 'accuracy', 'fluency', 'completeness']);
    expect(words.map(({ text }) => text).join(' ')).toBe(sentence.slice(0, -1));
    expect(words[2]?.phonemes.map(({ text }) => text)).toEqual(['b', 'iː', 'z']);
  });

  test('is low for another sentence', async () => {
    expect((await scoreOf('My brother plays the violin every morning.', sentence)).scores.overall).toBeLessThan(45);
  });

  test('marks the words that were left out', async () => {
    const { scores, words = [] } = await scoreOf('We keep bees on the roof.', sentence);
    expect(words.filter(({ errorType }) => errorType === 'Omission').map(({ text }) => text)).toContain('school');
    expect(words.at(-1)).not.toHaveProperty('accuracy');
    expect(scores.completeness).toBeLessThan(90);
    // The overall score is accuracy times completeness / 100, times 0.7 + 0.003 * fluency, which
    // is at most 1. So it cannot exceed the completeness, here 67 if just the last three of nine
    // words are missing.
    expect(scores.overall).toBeLessThanOrEqual(scores.completeness!);
  });

  test('grows with the part that was read, wherever the take was cut off', async () => {
    const text = 'My brother plays the violin every morning before breakfast.';
    const speech = Array.from(samplesOfWav(speakText(text)), (sample) => sample / 32_768);
    for (const share of [0.45, 0.65, 0.75, 0.85]) {
      const take = await wavOf([...silence(0.5), ...speech.slice(0, speech.length * share)]);
      const { scores } = await scorer.score('a', take, text, 'sentence');
      expect(scores.overall).toBeGreaterThan(100 * share - 10);
      expect(scores.overall).toBeLessThan(100 * share + 20);
    }
  });

  test('misses no laugh and no aside of a subtitle', async () => {
    const { scores, words = [] } = await scoreOf(
      sentence,
      'We keep bees (laughs) on the roof (up there) of our school.',
    );
    // The reference has 12 tokens, of which 9 are spoken. Counted in full that would be 75, but
    // unheard words from parentheses are dropped before scoring.
    expect(scores.completeness).toBe(100);
    expect(words.map(({ text }) => text).join(' ')).toBe(sentence.slice(0, -1));
  });

  test('marks the one word that was wrong', async () => {
    const { words = [] } = await scoreOf('We keep dogs on the roof of our school.', sentence);
    expect(words.filter(({ errorType }) => errorType !== 'None').map(({ text }) => text)).toEqual(['bees']);
  });

  test('covers numbers, accents and unknown names, and no sign reaches the grammar', async () => {
    const written = 'Zorblat’s café <paid> $5.50 in 1999; (forty-two) | 25% 你好';
    const { scores } = await scoreOf("Zorblat's cafe paid $5.50 in 1999, forty-two, 25%", written);
    expect(scores.overall).toBeGreaterThan(75);
    expect(scores.completeness).toBe(100);
  });

  test('tells a single word from another', async () => {
    const { scores } = await scoreOf('garden', 'garden', 'word');
    expect(Object.keys(scores)).toEqual(['overall', 'accuracy']);
    expect(scores.overall).toBeGreaterThan(80);
    expect((await scoreOf('fish', 'garden', 'word')).scores.overall).toBeLessThan(40);
  });

  test('is no lower for who waits in a noisy room before reading', async () => {
    const text = 'When the water was level on both sides, the gates opened easily.';
    const speech = [...silence(6), ...Array.from(samplesOfWav(speakText(text)), (sample) => sample / 32_768)];
    // Must last at least as long as the six seconds of waiting and the reading together, or the
    // sum below becomes NaN.
    const room = noise(12, () => 0.02);
    const take = await wavOf(speech.map((sample, at) => sample + room[at]!));
    expect((await scorer.score('a', take, text, 'sentence')).scores.overall).toBeGreaterThan(85);
  });

  test('is that of a quiet voice also after a slammed door', async () => {
    const text = 'Yes, please.';
    // 262,144 is 8 * 32,768, so this voice has an eighth of the usual amplitude, 18 dB less.
    const voice = Array.from(samplesOfWav(speakText(text)), (sample) => sample / 262_144);
    // The slam peaks at 0.7 s with 0.901 and has decayed to about 0.019 when the voice starts at 2
    // s.
    const door = noise(5, (time) => (time < 0.7 ? 0.001 : 0.9 * Math.exp(2.1 - 3 * time) + 0.001));
    const take = await wavOf([...silence(2), ...voice, ...silence(1.4)].map((sample, at) => sample + door[at]!));
    expect((await scorer.score('a', take, text, 'sentence')).scores.overall).toBeGreaterThan(50);
  });

  test('is not given to noise that begins during the take', async () => {
    // The quiet first second gives the rise in level that holdsSpeech asks for, about 43 dB, so
    // the refusal has to come after the alignment.
    const take = await wavOf(noise(4, (time) => (time < 1 ? 0.001 : 0.15)));
    await expect(scorer.score('a', take, sentence, 'sentence')).rejects.toMatchObject({ code: 'NO_SPEECH' });
  });

  test('is low, but not refused, for a quick wrong word in a noisy room', async () => {
    const voice = samplesOfWav(speakText('sick', 0.6));
    // The voice starts after 8000 samples, half a second. Before and after it the index finds
    // nothing, and only noise remains.
    const take = await wavOf(noise(2, () => 0.03).map((sample, at) => sample + (voice[at - 8000] ?? 0) / 32_768));
    expect((await scorer.score('a', take, 'sack', 'word')).scores.overall).toBeLessThan(40);
  });

  test('is not given to noise that passes for speech by its loudness', async () => {
    const pulses = await wavOf(noise(2, (time) => (time % 0.5 < 0.25 ? 0.3 : 0.001)));
    // Both a refusal for lack of speech and a low score will do. Any other refusal counts as 100
    // and fails the test.
    const overall = await scorer.score('a', pulses, 'a', 'word').then(
      ({ scores }) => scores.overall,
      ({ code }: Refusal) => (code === 'NO_SPEECH' ? 0 : 100),
    );
    expect(overall).toBeLessThan(30);
  });
});

const speech = () => spokenWav('We keep bees.');

// Without a fourth entry the text is "a". The form and length of the recording are checked first,
// then the number of tokens, then the loudness, so silence of 31 seconds is too long rather than
// without speech. The click fills three frames, and holdsSpeech looks at the fifth loudest. The
// 200 words exceed the limit of 80 tokens, while the 12 long numbers do not and are refused only
// when the aligner returns null.
test.for<[string, () => Promise<Buffer>, string, string?]>([
  ['silence', () => wavOf(silence(2)), 'NO_SPEECH'],
  ['steady noise', () => wavOf(noise(2, () => 0.2)), 'NO_SPEECH'],
  ['a click', () => wavOf(noise(2, (time) => (time < 0.05 ? 0.5 : 0))), 'NO_SPEECH'],
  ['a tenth of a second', () => wavOf(silence(0.1)), 'AUDIO_TOO_SHORT'],
  ['31 seconds', () => wavOf(silence(31)), 'AUDIO_TOO_LONG'],
  ['another sample rate', () => wavOf(silence(2), 48_000), 'AUDIO_INVALID'],
  ['bytes that are no WAV', async () => Buffer.alloc(9000, 7), 'AUDIO_INVALID'],
  ['a WAV that was cut off', async () => (await speech()).subarray(0, 9000), 'AUDIO_INVALID'],
  ['a text of signs', speech, 'TEXT_UNFIT', '♪ … ♪'],
  ['a text without English', speech, 'TEXT_UNFIT', '你好'],
  ['more words than fit into a take', speech, 'TEXT_UNFIT', 'a '.repeat(200)],
  ['more sounds than fit into a take', speech, 'TEXT_UNFIT', '777777777 '.repeat(12)],
])('%s is refused, without switching scoring off in the app', async ([, wav, code, text = 'a']) => {
  // Turns the rejection into a value, so that the app's own check can be run on the same refusal.
  const refusal: unknown = await scorer.score('a', await wav(), text, 'word').catch((failure: unknown) => failure);
  expect(refusal).toMatchObject({ status: 422, code });
  expect(assessmentServiceFailure(refusal, 'word')).toBeNull();
});

test.for<[string, Partial<Aligner>, object]>([
  ['a full queue', { waiting: 12 }, { status: 429, details: { retryAfter: 6 } }],
  ['a worker that fails', { run: () => Promise.reject(new Error('crashed')) }, { status: 503, code: 'SCORER_FAILED' }],
])('%s has a line of its own', async ([, behaviour, refusal]) => {
  // The take and text must be valid here, since the checks before the queue would otherwise refuse
  // with 422.
  const troubled = createScorer(() => {}, { waiting: 0, run: vi.fn(), close: vi.fn(), ...behaviour });
  await expect(troubled.score('a', await speech(), 'We keep bees.', 'sentence')).rejects.toMatchObject(refusal);
});

test('a family reads on three devices at once, and leaves the other places in the queue to the rest', async () => {
  // Jobs that never finish keep their places, and the constant waiting of 0 rules out the limit of
  // the whole queue.
  const run = vi.fn(() => new Promise<never>(() => {}));
  const crowded = createScorer(() => {}, { waiting: 0, run, close: vi.fn() });
  const take = await speech();
  const send = (accountId: string) => crowded.score(accountId, take, 'We keep bees.', 'sentence');
  // These promises never settle, so they are not awaited. Each call takes its place before it
  // returns.
  for (let device = 0; device < 3; device += 1) void send('a');
  await expect(send('a')).rejects.toMatchObject({ status: 429, details: { retryAfter: 6 } });
  void send('b');
  // Three for the first account and one for the second. The refused take never reached the
  // aligner.
  expect(run).toHaveBeenCalledTimes(4);
});

test('a text is cut into the words that are spoken', () => {
  // A single hyphen or an apostrophe inside a word stays, while a dash or three dots divide. A
  // dollar sign survives only in front and a percent sign only at the end.
  expect(tokensOf('[Music] “Well—it’s well-known...so,” $5 (25%)!')).toEqual([
    'Well',
    'it’s',
    'well-known',
    'so',
    '$5',
    '25%',
  ]);
});
