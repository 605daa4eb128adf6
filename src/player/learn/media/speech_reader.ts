// The machine voice of the learn page and of the saved word cards. While it speaks, all else is silent.

import { cleanLabel } from '../../../core/values/labels';
import { createSlot, listen } from '../../../core/lifetime';
import { claimForeground } from '../../../core/media/audio_runtime';
import { onSpeechEnd } from '../../../core/media/speech_end';
import { showToast } from '../../../core/shell/toast';
import { state } from '../../../core/state';
import { findWordCardById } from '../../../words/saved_cards';
import { playEnglish, stopEnglishAudio } from '../../../words/speech';
import { getCurrentCues } from '../cues';
import { pauseEpisode } from './pausing';

const readerConfig = { lang: 'en-US', wordRate: 0.78, sentenceRate: 0.88 };
const GOOD_VOICE = /natural|google|microsoft|samantha|daniel|us|uk/i;
const INTERRUPTIONS = 'qlw:media-interrupted bcn:foreground-audio bcn:recording-start';

/** Only watches during a reading, since cancelling the platform's speech also silences every other voice. */
const interruptionWatch = createSlot();

const speechSupported = (): boolean => Boolean(window.speechSynthesis && window.SpeechSynthesisUtterance);

/** Undefined while the platform's list is still empty. The default voice then reads. */
const preferredEnglishVoice = (): SpeechSynthesisVoice | undefined => {
  const english = (speechSynthesis.getVoices?.() ?? []).filter(({ lang }) => /^en[-_]/i.test(lang));
  return english.find(({ name }) => GOOD_VOICE.test(name)) ?? english[0];
};

const reportFailure = (): void => showToast('机器朗读暂不可用，请使用本段原声或稍后重试。');

export const stopReader = (): void => {
  interruptionWatch.clear();
  if (speechSupported()) speechSynthesis.cancel();
  else stopEnglishAudio();
};

/** An Android web view has no voice, but its host has. */
const speakThroughHost = (text: string): void => {
  pauseEpisode();
  playEnglish(text, { rate: 0.8, onError: ({ message }) => showToast(message) });
};

export const speakText = (written = '', { rate = readerConfig.sentenceRate } = {}): void => {
  const text = cleanLabel(written);
  if (!text) return;
  if (!speechSupported() && window.BcnVoice) return speakThroughHost(text);
  if (!speechSupported()) return alert('当前浏览器暂不支持点读发音，请使用最新版 Chrome、Edge 或 Safari。');
  pauseEpisode();
  stopReader();
  claimForeground();

  const utterance = new SpeechSynthesisUtterance(text);
  Object.assign(utterance, {
    lang: readerConfig.lang,
    rate,
    pitch: 1,
    volume: 1,
    voice: preferredEnglishVoice() ?? null,
  });
  const stopWatching = listen(window, INTERRUPTIONS, stopReader);
  interruptionWatch.hold(stopWatching);
  const end = (failed: boolean) => {
    stopWatching();
    if (failed) reportFailure();
  };
  onSpeechEnd(utterance, (heard) => end(!heard));
  utterance.onerror = ({ error }) => end(error !== 'canceled' && error !== 'interrupted');
  try {
    window.__qlwAudioRuntime?.preparePlayback();
    speechSynthesis.speak(utterance);
  } catch {
    reportFailure();
  }
};

/** Without an index, the current sentence, or the first, which the counter names before anything was spoken. */
export const speakCue = (index = Math.max(0, state.activeCue)): void => speakText(getCurrentCues()[index]?.en);

export const speakWord = (term?: string): void => speakText(term, { rate: readerConfig.wordRate });

export const speakWordCardTerm = (cardId: string): void => speakWord(findWordCardById(cardId)?.term);

export const speakWordCardSentence = (cardId: string): void => {
  const card = findWordCardById(cardId);
  if (card?.sentence) speakText(card.sentence);
  else speakWord(card?.term);
};
