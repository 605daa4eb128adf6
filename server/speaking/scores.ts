// Turns an alignment into scores. The gap of a sound is how much worse it fits than the best free sounds at the same
// time. The factors were fitted to experts' marks for Mandarin-speaking learners. Stress and intonation are not
// measured.

import type { PracticeKind, PronunciationResult, ScoredWord } from '../../src/core/learning/pronunciation';
import { clamp, sum } from '../../src/core/values/numbers';
import type { Alignment, Sound } from './aligner';

const mispronouncedBelow = 50;
const longestBreath = 0.25;

const mean = (values: number[]) => sum(values) / values.length;
const onScale = (score: number) => clamp(score, 0, 100);
const toScore = (score: number) => Math.round(onScale(score));
const endOf = ({ start, duration }: Sound) => start + duration;

const gapOf = (sound: Sound, freeSounds: Sound[]): number => {
  const overlap = (other: Sound) => Math.min(endOf(sound), endOf(other)) - Math.max(sound.start, other.start);
  const freeCost = sum(freeSounds.map((other) => Math.max(0, overlap(other)) * other.cost)) / sound.duration;
  return sound.cost - freeCost;
};

const fluencyOf = (sounds: Sound[]): number => {
  const span = endOf(sounds.at(-1)!) - sounds[0]!.start;
  const pauses = sounds.slice(1).map((sound, index) => sound.start - endOf(sounds[index]!));
  const hesitation = sum(pauses.filter((pause) => pause > longestBreath));
  return onScale(55 + (4 * sounds.length) / span - (60 * hesitation) / span);
};

/** Undefined if no word was heard. */
export const scoreAlignment = (
  { words, pauses, freeSounds }: Alignment,
  kind: PracticeKind,
): PronunciationResult | undefined => {
  const sounds = words.flatMap((word) => word.sounds);
  if (sounds.length === 0 || freeSounds.length === 0) return undefined;
  const gap = (sound: Sound) => gapOf(sound, freeSounds);

  const scoreWords = (scoreOf: (sounds: Sound[]) => number) =>
    words.map(({ text, sounds: own }): ScoredWord => {
      if (own.length === 0) return { text, errorType: 'Omission', phonemes: [] };
      const accuracy = toScore(scoreOf(own));
      const phonemes = own.map((sound) => ({ text: sound.text, accuracy: toScore(100 - 65 * gap(sound)) }));
      return { text, accuracy, errorType: accuracy < mispronouncedBelow ? 'Mispronunciation' : 'None', phonemes };
    });

  if (kind === 'word') {
    // Something short fits into any noise. But then the rest of the noise fits badly as silence, which shows here.
    const rest = sum(pauses.map((pause) => gap(pause) * pause.duration)) / sum(sounds.map(({ duration }) => duration));
    const overall = toScore(100 - 130 * (mean(sounds.map(gap)) + 0.5 * Math.max(0, rest)));
    return { scores: { overall, accuracy: overall }, words: scoreWords(() => overall) };
  }

  const accuracy = onScale(100 - 130 * mean(sounds.map(gap)));
  const completeness = (100 * words.filter((word) => word.sounds.length > 0).length) / words.length;
  const fluency = fluencyOf(sounds);
  return {
    scores: {
      overall: toScore(((accuracy * completeness) / 100) * (0.7 + 0.003 * fluency)),
      accuracy: toScore(accuracy),
      fluency: toScore(fluency),
      completeness: toScore(completeness),
    },
    words: scoreWords((own) => 105 - 100 * mean(own.map(gap))),
  };
};
