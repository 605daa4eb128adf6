// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { listen } from '../../../core/lifetime';
import { state } from '../../../core/state';
import type { WordCard } from '../../../words/word_card';
import { openPage } from '../test_page';
import { speakCue, speakText, speakWordCardSentence, stopReader } from './speech_reader';

/**
 * Each voice is written as its language, a space and its name. The returned array stands for the
 * platform's queue: speaking appends to it, and nothing leaves it until a test or a cancel takes
 * it out.
 */
const installVoices = (...voices: string[]) => {
  const queue: SpeechSynthesisUtterance[] = [];
  // An ordinary function, since an arrow function cannot be called with new. The object it returns
  // becomes the utterance.
  vi.stubGlobal('SpeechSynthesisUtterance', function (text: string) {
    return { text };
  });
  vi.stubGlobal('speechSynthesis', {
    getVoices: () => voices.map((voice) => ({ lang: voice.split(' ')[0], name: voice.split(' ')[1] })),
    speak: (utterance: SpeechSynthesisUtterance) => queue.push(utterance),
    // Empties the same array, so the reference that a test holds stays valid.
    cancel: () => (queue.length = 0),
  });
  return queue;
};

// A bare "en" has no region and is passed over, even with a well-rated name. In the second row
// neither English voice has such a name, so the first is taken. In the third none is left, and the
// platform's default reads.
test.for([
  { voices: ['en Google', 'en-AU Karen', 'en_GB Google'], chosen: 'en_GB' },
  { voices: ['zh-CN Google', 'en-AU Karen', 'en-IE Moira'], chosen: 'en-AU' },
  { voices: ['en Daniel'], chosen: undefined },
])('of $voices, $chosen reads', ({ voices, chosen }) => {
  const queue = installVoices(...voices);
  speakText('Hello');
  expect(queue[0]?.voice?.lang).toBe(chosen);
});

test('a reading pauses the episode and replaces the one before it; a blank one does neither', async () => {
  const queue = installVoices();
  const page = await openPage();
  speakCue();
  expect(queue).toMatchObject([{ text: 'Bees dance.' }]);
  await page.playAt(2);
  // Cleaning leaves nothing of this text, so speakText returns before it pauses the episode.
  speakText(' \n ');
  expect(page.facts.paused).toBe(false);

  speakCue();
  expect([page.facts.paused, queue]).toMatchObject([true, [{ text: 'Bees dance.', rate: 0.88 }]]);
  // An empty sentence makes the card fall back to its term, which is read at the slower rate for
  // words.
  state.wordCards = [{ id: '7', term: 'hive', sentence: '' } as WordCard];
  speakWordCardSentence('7');
  expect(queue).toMatchObject([{ text: 'hive', rate: 0.78 }]);
});

// With no speech synthesis but a BcnVoice present, both reading and stopping take the path through
// the host.
test("where the web view cannot speak, the host's voice reads", async () => {
  vi.stubGlobal('speechSynthesis', undefined);
  const host = { mediaVolume: () => 5, speak: vi.fn(), stop: vi.fn() };
  vi.stubGlobal('BcnVoice', host);
  const page = await openPage();
  await page.playAt(2);
  speakCue();
  expect([page.facts.paused, host.speak.mock.calls]).toEqual([true, [[expect.any(String), 'Bees dance.']]]);
  stopReader();
  expect(host.stop).toHaveBeenCalled();
});

const failed = (error: string) => ({ error }) as SpeechSynthesisErrorEvent;

// An interruption is a normal way to end and stays silent. An end without an error is still
// reported when the platform has no voices, since nothing was heard.
test.for([
  { after: 'an interruption', voices: ['en'], error: 'interrupted', told: false },
  { after: 'a failure', voices: ['en'], error: 'synthesis-failed', told: true },
  { after: 'the end', voices: ['en'], told: false },
  { after: 'an end that no voice has spoken', voices: [], told: true },
])('of a reading, $after is told: $told', ({ voices, error, told }) => {
  // The cases share one document, so a toast from the case before would be mistaken for this
  // one's.
  document.querySelector('.toast')?.remove();
  const queue = installVoices(...voices);
  speakText('Hello');
  if (error) queue[0]!.onerror?.(failed(error));
  else queue[0]!.onend?.({} as SpeechSynthesisEvent);
  const toast = document.querySelector('.toast')?.textContent;
  expect(toast).toBe(told ? '机器朗读暂不可用，请使用本段原声或稍后重试。' : undefined);
});

// The reader itself sends bcn:foreground-audio when it starts, and also ends on it. The queue
// still holds one reading after the start because the reader listens only after its own claim.
test.for(['qlw:media-interrupted', 'bcn:foreground-audio', 'bcn:recording-start'])(
  'a reading makes the other players give way, and ends at %s',
  (type) => {
    const queue = installVoices();
    const giveWay = vi.fn();
    listen(window, 'bcn:foreground-audio', giveWay, { once: true });
    speakText('Hello');
    expect([giveWay.mock.calls.length, queue.length]).toEqual([1, 1]);
    window.dispatchEvent(new Event(type));
    expect(queue).toEqual([]);
  },
);

// The end takes the interruption watch off. If it stayed, the next interruption would cancel the
// whole platform queue, including speech that the reader did not start.
test("a reading that has ended no longer cancels the platform's speech", () => {
  const queue = installVoices();
  speakText('Hello');
  queue.pop()?.onend?.({} as SpeechSynthesisEvent);
  speechSynthesis.speak(new SpeechSynthesisUtterance('欢迎'));
  window.dispatchEvent(new Event('qlw:media-interrupted'));
  expect(queue).toHaveLength(1);
});
