// The one English voice of the page. It speaks through the first of four routes that is open: the caller's clip, a
// built-in recording, the Android host, the web view's speech synthesis.

import { createLifetime, listen, type Dispose, type Lifetime } from '../core/lifetime';
import { claimForeground } from '../core/media/audio_runtime';
import { releaseMediaElement } from '../core/media/media_elements';
import { onSpeechEnd } from '../core/media/speech_end';
import { asRecord, asText } from '../core/values/outside';
import { failureMessage } from '../core/session/transport';
import { recordingFiles } from './recordings';

/** When a voice is stopped from outside, neither `onEnd` nor `onError` is called. */
export interface SpeechOptions {
  onEnd?: () => void;
  /** The message is written for the learner. */
  onError?: (failure: { message: string }) => void;
  /** 0.8, 1 or 1.2; any other plays at 1. */
  rate?: number;
  /** A clip to play in place of the text. */
  assetUrl?: string;
}

interface Voice {
  id: string;
  text: string;
  rate: number;
  lifetime: Lifetime;
  /** Only the first call counts. With a message the voice has failed. */
  end: (message?: string) => void;
}

const LONGEST_TEXT = 300;
const TIME_LIMIT = 45_000;
const RATES = [0.8, 1, 1.2];
const HOST_FAILED = '离线发音暂时未能生成，请重试。';
const NO_VOICE = '此设备暂无可用英语语音。';

let sequence = 0;
let stopCurrent: Dispose | undefined;

/** The reason why nothing can be heard. Empty if there is none. */
export const audioOutputIssue = (): string => {
  try {
    return window.BcnVoice?.mediaVolume() === 0 ? '手机媒体音量为 0，请按音量键调高后重试。' : '';
  } catch {
    return '';
  }
};

export const stopEnglishAudio = (): void => {
  if (!stopCurrent) return;
  stopCurrent();
  window.dispatchEvent(new Event('bcn:speech-stopped'));
};

export const installEnglishSpeech = (): Dispose =>
  listen(window, 'qlw:media-interrupted bcn:foreground-audio pagehide', stopEnglishAudio);

const playClip = ({ rate, lifetime, end }: Voice, address: string): void => {
  const audio = new Audio(address);
  audio.playbackRate = rate;
  lifetime.listen(audio, 'ended', () => end());
  lifetime.listen(audio, 'error', () => end('发音文件未能加载，请重试。'));
  lifetime.add(() => releaseMediaElement(audio));
  audio.play().catch((refusal: unknown) => end(failureMessage(refusal, '声音未能开始播放，请再点一次。')));
};

const playHostWav = (voice: Voice, base64: string): void => {
  let bytes: Uint8Array<ArrayBuffer>;
  try {
    bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  } catch {
    return voice.end('离线发音未能读取，请重试。');
  }
  const address = URL.createObjectURL(new Blob([bytes], { type: 'audio/wav' }));
  playClip(voice, address);
  voice.lifetime.add(() => URL.revokeObjectURL(address));
};

const speakThroughHost = (voice: Voice): void => {
  voice.lifetime.listen(window, 'bcn:voice', ({ detail }: CustomEvent<unknown>) => {
    const { id, state, audio } = asRecord(detail);
    if (id !== voice.id) return;
    if (state === 'audio') playHostWav(voice, asText(audio));
    else if (state === 'done') voice.end();
    else if (state === 'error') voice.end(HOST_FAILED);
  });
  try {
    window.BcnVoice?.speak(voice.id, voice.text);
  } catch (failure) {
    voice.end(failureMessage(failure, HOST_FAILED));
  }
};

const stopHost = (id: string): void => {
  try {
    window.BcnVoice?.stop(id);
  } catch {
    // If the host cannot be reached, it is not speaking either.
  }
};

const synthesise = ({ text, rate, lifetime, end }: Voice): void => {
  const utterance = Object.assign(new SpeechSynthesisUtterance(text), { lang: 'en-US', rate });
  const english = speechSynthesis.getVoices().find(({ lang }) => /^en[-_]/i.test(lang));
  if (english) utterance.voice = english;
  onSpeechEnd(utterance, (heard) => end(heard ? undefined : NO_VOICE));
  utterance.onerror = () => end(NO_VOICE);
  lifetime.add(() => speechSynthesis.cancel());
  speechSynthesis.speak(utterance);
};

const startVoice = (text: string, { onEnd, onError, rate = 1 }: SpeechOptions): Voice => {
  const lifetime = createLifetime();
  const id = `bcn${(sequence += 1)}`;
  const stop = () => {
    if (stopCurrent === stop) stopCurrent = undefined;
    lifetime.end();
    stopHost(id);
  };
  const end = (message?: string) => {
    if (lifetime.ended) return;
    stop();
    if (message) onError?.({ message });
    else onEnd?.();
  };
  stopCurrent = stop;
  lifetime.after(TIME_LIMIT, () => end('声音未能播放完成，请检查媒体音量后重试。'));
  return { id, text, rate: RATES.includes(rate) ? rate : 1, lifetime, end };
};

/** Speaks a word or a short sentence, and stops the voice that was speaking. A blank text only stops it. */
export const playEnglish = (written: string, options: SpeechOptions = {}): void => {
  stopEnglishAudio();
  const text = written.trim();
  if (!text) return;
  const message = audioOutputIssue() || (text.length > LONGEST_TEXT ? '请选一个单词或较短的句子朗读。' : '');
  if (message) return options.onError?.({ message });

  claimForeground();
  const voice = startVoice(text, options);
  window.__qlwAudioRuntime?.preparePlayback();
  const recording = recordingFiles.get(text.toLowerCase());
  if (options.assetUrl) playClip(voice, options.assetUrl);
  else if (recording) playClip(voice, `/assets/word-audio/${recording}`);
  else if (window.BcnVoice?.speak) speakThroughHost(voice);
  else if (window.speechSynthesis) synthesise(voice);
  else voice.end('此设备暂无英语朗读能力；起步词仍可离线听音。');
};
