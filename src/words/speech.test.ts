// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { createLifetime } from '../core/lifetime';
import { installEnglishSpeech, playEnglish, stopEnglishAudio, type SpeechOptions } from './speech';

/** All that the page, the host and the caller hear, in its order. */
let heard: string[];
/**
 * Elements on which `play` was called, kept so that a test can fire `ended` on them by hand.
 */
let clips: HTMLAudioElement[];
let volume: number;

/**
 * The options are spread last, so a case can replace either callback; otherwise both write into
 * `heard`.
 */
const speak = (text: string, options?: SpeechOptions) =>
  playEnglish(text, { onEnd: () => heard.push('end'), onError: ({ message }) => heard.push(message), ...options });

let hostId = '';
/**
 * `more` is spread after the id, which lets a case answer under an id that is not the voice's own.
 */
const hostAnswers = (state: string, more?: object) =>
  window.dispatchEvent(new CustomEvent('bcn:voice', { detail: { id: hostId, state, ...more } }));

beforeEach(() => {
  [heard, clips, volume] = [[], [], 5];
  const lifetime = createLifetime();
  lifetime.add(installEnglishSpeech());
  lifetime.listen(window, 'bcn:foreground-audio bcn:speech-stopped', ({ type }) => heard.push(type));
  vi.useFakeTimers();
  // The mock is async because `playClip` calls `catch` on what `play` returns, and a plain
  // function because it needs the element as `this`. A blob address differs from run to run, so it
  // is logged as "wav".
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLAudioElement) {
    clips.push(this);
    heard.push(`${this.getAttribute('src')?.replace(/^blob:.*/, 'wav')} at ${this.playbackRate}`);
  });
  window.BcnVoice = {
    mediaVolume: () => volume,
    speak: (id, text) => {
      hostId = id;
      heard.push(`host says ${text}`);
    },
    stop: () => {},
  };
  // The current voice is kept in the module and outlives a test, so it is stopped here before the
  // listeners go.
  return () => {
    stopEnglishAudio();
    lifetime.end();
  };
});

// " Hello " is trimmed and lower-cased before the recording is looked up, while "Hello!" keeps its
// sign and goes to the host. A rate of 0.9 is not in the list and plays at 1. "constructor" must
// not find an inherited property.
test.for([
  [' Hello ', { rate: 0.8 }, '/assets/word-audio/hello.mp3 at 0.8'],
  ['I like learning English.', { rate: 0.9 }, '/assets/word-audio/warmup.mp3 at 1'],
  ['hello', { assetUrl: '/clip.mp3' }, '/clip.mp3 at 1'],
  ['Hello! ', {}, 'host says Hello!'],
  ['constructor', {}, 'host says constructor'],
] as const)('"%s" with %j is heard as %s', ([text, options, sound]) => {
  speak(text, options);
  expect(heard).toEqual(['bcn:foreground-audio', sound]);
});

test('a voice that is replaced or interrupted calls nobody back', () => {
  speak('cat');
  speak('dog');
  window.dispatchEvent(new Event('qlw:media-interrupted'));
  // Both clips end late and the time limits are run out. A callback that still fired would leave a
  // line without ".mp3" in `heard`.
  for (const clip of clips) clip.dispatchEvent(new Event('ended'));
  vi.runAllTimers();
  expect(heard.filter((line) => !line.includes('.mp3'))).toEqual(
    ['foreground-audio', 'speech-stopped', 'foreground-audio', 'speech-stopped'].map((name) => `bcn:${name}`),
  );
});

test('a blank text, a long one and a muted phone start no voice', () => {
  speak('  ');
  // One character above the limit of 300. Refused texts return before the foreground is claimed,
  // so no event is heard.
  speak('a'.repeat(301));
  volume = 0;
  speak('cat');
  expect(heard).toEqual(['请选一个单词或较短的句子朗读。', '手机媒体音量为 0，请按音量键调高后重试。']);
});

test.for([
  ['a WAV', () => [hostAnswers('audio', { audio: btoa('RIFF') }), hostAnswers('done')], ['wav at 1', 'end']],
  ['damaged sound', () => hostAnswers('audio', { audio: '%' }), ['离线发音未能读取，请重试。']],
  ['a failure', () => hostAnswers('error'), ['离线发音暂时未能生成，请重试。']],
  ['to another voice', () => hostAnswers('done', { id: 'bcn0' }), ['声音未能播放完成，请检查媒体音量后重试。']],
] as const)('a host that answers %s ends the voice once', ([, answer, outcome]) => {
  // "tide" has no recording and reaches the host. The first two lines heard, the claim and the
  // host's text, are cut off below.
  speak('tide');
  answer();
  // Reaches the time limit exactly. Only the voice that was answered under "bcn0" is still waiting
  // then, since ids start at "bcn1".
  vi.advanceTimersByTime(45_000);
  hostAnswers('done');
  stopEnglishAudio();
  expect(heard.slice(2)).toEqual(outcome);
});

test('without a host the web view speaks, or the learner is told that it cannot', () => {
  delete window.BcnVoice;
  speak('tide');
  expect(heard.pop()).toBe('此设备暂无英语朗读能力；起步词仍可离线听音。');

  // The language test ignores case and takes "_" as well as "-", but needs one of them after "en",
  // so "enm" is passed over.
  const english = { lang: 'EN_gb' };
  const synthesis = { getVoices: () => [{ lang: 'enm' }, english], speak: vi.fn(), cancel: vi.fn() };
  vi.stubGlobal('speechSynthesis', synthesis);
  vi.stubGlobal('SpeechSynthesisUtterance', class {});
  speak('tide', { rate: 1.2 });
  const [utterance] = synthesis.speak.mock.lastCall!;
  expect(utterance).toMatchObject({ lang: 'en-US', rate: 1.2, voice: english });
  // The failure ends the voice's lifetime, and that is what calls `cancel`.
  utterance.onerror();
  expect([heard.pop(), synthesis.cancel.mock.calls.length]).toEqual(['此设备暂无可用英语语音。', 1]);
  vi.unstubAllGlobals();
});
