// Decides when a take ends by itself: the learner has spoken and is silent now, has not spoken at all, or has no time
// left.

import { clamp } from '../../../core/values/numbers';

const VOICE_LEVEL = 0.018;
/** Milliseconds. After a late timer, one loud moment must not count as a long one. */
const LONGEST_CREDIT = 100;
const HEARD_AFTER = 200;
const SILENCE_AFTER_READING = 1400;
/** Learners pause for breath, or look at the next words. The more of the text they have read, the sooner they are done. */
const SILENCE_AFTER_FIRST_WORD = 3200;
/** For each character of the text, in a usual reading. The subtitle may stand far longer. */
const VOICE_IN_READING = 60;
const SILENCE_WITHOUT_SPEECH = 6000;

export interface VoiceActivity {
  speechMs: number;
  lastSoundMs: number;
  lastTickMs: number;
  heard: boolean;
  /** Empty while the take goes on. */
  stop: 'limit' | 'spoken' | 'silent' | '';
}

interface Sentence {
  text: string;
  limitMs: number;
}

const stopReason = (
  { speechMs, lastSoundMs, lastTickMs: elapsedMs, heard }: Omit<VoiceActivity, 'stop'>,
  { text, limitMs }: Sentence,
): VoiceActivity['stop'] => {
  if (elapsedMs >= limitMs) return 'limit';
  if (!heard) return elapsedMs >= SILENCE_WITHOUT_SPEECH ? 'silent' : '';
  const read = Math.min(1, speechMs / (text.length * VOICE_IN_READING));
  const patience = SILENCE_AFTER_FIRST_WORD + read * (SILENCE_AFTER_READING - SILENCE_AFTER_FIRST_WORD);
  return elapsedMs - lastSoundMs >= patience ? 'spoken' : '';
};

/** `rms` is the level of the latest window of samples, from 0 to 1. */
export const advanceVoice = (
  before: Partial<VoiceActivity>,
  rms: number,
  elapsedMs: number,
  sentence: Sentence,
): VoiceActivity => {
  const voiced = rms >= VOICE_LEVEL;
  const credit = voiced ? clamp(elapsedMs - (before.lastTickMs ?? 0), 0, LONGEST_CREDIT) : 0;
  const speechMs = (before.speechMs ?? 0) + credit;
  const lastSoundMs = voiced ? elapsedMs : (before.lastSoundMs ?? 0);
  const heard = before.heard === true || speechMs >= HEARD_AFTER;
  const voice = { speechMs, lastSoundMs, lastTickMs: elapsedMs, heard };
  return { ...voice, stop: stopReason(voice, sentence) };
};
