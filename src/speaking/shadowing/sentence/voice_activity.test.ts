/*
 * Feeds invented level curves to the voice rule, tick by tick, and compares why the take stopped,
 * when, and whether a voice was heard. The expected times depend on the length of the sentence and
 * on the step between ticks.
 */
import { expect, test } from 'vitest';
import { advanceVoice, type VoiceActivity } from './voice_activity';

const sentence = { text: 'Oh no, it is raining again.', limitMs: 12_000 };

const listenUntilStop = (levelAt: (elapsed: number) => number, step = 50) => {
  let voice: Partial<VoiceActivity> = {};
  for (let elapsed = step; !voice.stop; elapsed += step)
    voice = advanceVoice(voice, levelAt(elapsed), elapsed, sentence);
  return [voice.stop, voice.lastTickMs, voice.heard];
};

// The 27 characters make 1620 ms of reading. The fast reader's 1200 ms are 74% of it, which leaves
// a patience of about 1867 ms; the first tick after 3067 is 3100.
test.each<[string, (elapsed: number) => number, unknown[]]>([
  ['silence', () => 0.017, ['silent', 6000, false]],
  ['a cough', (elapsed) => (elapsed <= 150 ? 0.5 : 0), ['silent', 6000, false]],
  ['a quiet sentence', (elapsed) => (elapsed <= 2000 ? 0.018 : 0), ['spoken', 3400, true]],
  ['a fast reader', (elapsed) => (elapsed <= 1200 ? 0.1 : 0), ['spoken', 3100, true]],
  [
    'a breath within',
    (elapsed) => (elapsed <= 600 || (elapsed > 3000 && elapsed <= 5000) ? 0.1 : 0),
    ['spoken', 6400, true],
  ],
  ['the first words alone', (elapsed) => (elapsed <= 400 ? 0.1 : 0), ['spoken', 3200, true]],
  ['speech without end', () => 0.1, ['limit', 12_000, true]],
  ['speech whose silence ends with the limit', (elapsed) => (elapsed <= 10_600 ? 0.1 : 0), ['limit', 12_000, true]],
])('a take of %s ends by itself', (_, levelAt, ending) => {
  expect(listenUntilStop(levelAt)).toEqual(ending);
});

// The sample at 300 ms is credited with 100 ms, below the 200 that count as heard.
test('one loud sample of a late timer is not speech', () => {
  expect(listenUntilStop((elapsed) => (elapsed === 300 ? 0.5 : 0), 300)).toEqual(['silent', 6000, false]);
});
