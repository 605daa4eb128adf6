// Word levels from 0 to 4: the level of a saved card, and the level at which a learner's new words begin.

import type { WordFit, WordSkillRecord } from '../../accounts/journal/word_values';
import type { LearnerProfileReply } from '../../accounts/profile/learner_profile';
import { DAY } from '../../core/values/beijing_days';
import { dayOf } from '../../core/values/device_days';
import { cleanLabel } from '../../core/values/labels';
import { assessmentDomains, isBand, TOP_BAND } from '../../core/learning/assessment_result';
import { lazy, remembered } from '../../core/values/lazy';
import { firstOfEach } from '../../core/values/lists';
import { eligibleRecommendationResult, namedBand, recommendationEvidence } from '../../plans/starting_point';
import { coreWords } from '../../words/content/core_words';
import { videoWordPacks, type VideoWord, type VideoWordPack } from '../../words/video_packs';
import type { WordCard } from '../../words/word_card';
import { hasSettled, memorySkills } from './word_memory';
import { sightingsOf, spelling, type WordRow } from './word_rows';

/** How long the learner's feedback on the difficulty counts. */
export const FEEDBACK_LIFE = 7 * DAY;

/** How far back practice and watching count. */
export const RECENT_PAST = 30 * DAY;

const ENOUGH_TO_RISE = 5;
const ENOUGH_TO_FALL = 3;

export type LevelFacts = Pick<LearnerProfileReply, 'profile' | 'latestCompletedAssessment'>;

interface StartingLevel {
  level: number;
  /** The level before practice and feedback have moved it. */
  baseline: number;
  /** The reason, as a sentence for the learner. */
  reason: string;
  /** Whether the level comes from an assessment. */
  corroborated: boolean;
}

type GradedWord = WordCard & { wordLevel: number; senseId: string };

export const graded = <Word extends WordCard>(word: Word): word is Word & GradedWord =>
  isBand(word.wordLevel) && word.gradeStatus === 'reviewed' && !!word.senseId?.trim() && !!word.levelReason?.trim();

/** Adds the ids under which the word is saved as a card. */
export const packWord = ({ id, courseId }: VideoWordPack, word: VideoWord) => ({
  ...word,
  courseId,
  videoPackId: id,
  videoWordId: word.id,
});

/** Texts that are only equal on cards of the same authored word. */
const identitiesOf = ({ senseId, coreWordId, videoPackId, videoWordId }: WordCard): string[] =>
  [
    senseId && `sense ${senseId}`,
    coreWordId && `core ${coreWordId}`,
    videoPackId && videoWordId && `video ${videoPackId} ${videoWordId}`,
  ].filter((identity): identity is string => !!identity);

/** Every authored word, core words first. */
const wordRegister = lazy(() => {
  const packWords = videoWordPacks().flatMap((pack) => pack.words.map((word) => packWord(pack, word)));
  const words: WordCard[] = [...coreWords(), ...packWords];
  const byTerm = new Map<string, GradedWord[]>();
  for (const word of words.filter(graded)) {
    byTerm.set(spelling(word.term), [...(byTerm.get(spelling(word.term)) ?? []), word]);
  }
  return { byTerm, identities: new Set(words.flatMap(identitiesOf)) };
});

const isSameLine = (sighting: WordCard, word: WordCard): boolean =>
  sighting.courseId === word.courseId &&
  sighting.cueIndex === word.cueIndex &&
  Math.abs((sighting.start ?? NaN) - (word.start ?? NaN)) < 0.02 &&
  cleanLabel(sighting.sentence) === cleanLabel(word.sentence);

/**
 * The authored words that a card stands for. They are found by the card's ids, or else by the line from which it was
 * saved.
 */
export const registeredMatches = (card: WordCard): GradedWord[] => {
  const namesakes = wordRegister().byTerm.get(spelling(card.term)) ?? [];
  const candidates = namesakes.filter(({ senseId }) => !card.senseId || senseId === card.senseId);
  const same = candidates.filter((word) => identitiesOf(word).some((id) => identitiesOf(card).includes(id)));
  if (same.length > 0) return same;
  return candidates.filter((word) => word.videoPackId && sightingsOf(card).some((seen) => isSameLine(seen, word)));
};

export const reviewedWordLevel = remembered((card: WordCard): number | undefined => {
  const matches = registeredMatches(card);
  if (matches.length > 0) return Math.min(...matches.map(({ wordLevel }) => wordLevel));
  // If a card falsely claims to be an authored word, its level cannot be trusted either.
  const posesAsAuthored = identitiesOf(card).some((id) => wordRegister().identities.has(id));
  return !posesAsAuthored && graded(card) ? card.wordLevel : undefined;
});

export const senseOf = ({ card }: WordRow): string => card.senseId || card.id;

const keepsFailing = ({ attempts, failures, lastOutcome, firstAt, lastAt }: WordSkillRecord): boolean =>
  attempts >= 3 && failures >= 2 && lastOutcome === 'again' && lastAt - firstAt >= DAY;

const isFrom = ({ card }: WordRow, level: number): boolean => (reviewedWordLevel(card) ?? -1) >= level;

/** The levels in the order in which a learner meets their words: the own, the harder ones, and last the easier ones. */
export const levelsFrom = (own: number): number[] => {
  const levels = Array.from({ length: TOP_BAND + 1 }, (_, level) => level);
  return [...levels.slice(own), ...levels.slice(0, own).reverse()];
};

/** While enough words of a level have settled, including their sound, and `isDone` says so, the next level begins. */
const climbFrom = (level: number, rows: WordRow[], isDone: (level: number) => boolean): number => {
  const settled = rows.filter(
    (row) => isFrom(row, level) && memorySkills(row.value).listening && hasSettled(row.value),
  );
  const climbs = firstOfEach(settled, senseOf).length >= ENOUGH_TO_RISE && isDone(level);
  return climbs && level < TOP_BAND ? climbFrom(level + 1, settled, isDone) : level;
};

/** Whether several words of the level or above have lately failed on different days. */
const isTooHard = (level: number, rows: WordRow[], now: number): boolean => {
  const failing = rows.filter((row) => {
    const { lastAt = 0 } = row.value.memory ?? {};
    const isRecent = lastAt <= now && now - lastAt <= RECENT_PAST;
    return isRecent && isFrom(row, level) && Object.values(memorySkills(row.value)).some(keepsFailing);
  });
  return firstOfEach(failing, senseOf).length >= ENOUGH_TO_FALL;
};

export const freshFeedback = (fit: WordFit | undefined, now: number): WordFit | undefined =>
  fit && fit.at <= now && now - fit.at <= FEEDBACK_LIFE ? fit : undefined;

const assessedLevel = (facts: LevelFacts | undefined, now: number): StartingLevel | undefined => {
  const assessment = facts?.latestCompletedAssessment;
  if (!assessment?.id.trim() || !(Date.parse(assessment.completedAt) <= now)) return undefined;
  const { result, retained } = recommendationEvidence(assessment.result, now);
  if (!eligibleRecommendationResult(result)) return undefined;
  const level = Math.min(...assessmentDomains.map((domain) => result.domains[domain]?.practiceBand ?? 0));
  const reason = retained
    ? `本次新题难度覆盖不足，仍按 ${dayOf(retained.completedAt)} 的有效测评依据，从 L${level} 词义继续练习。`
    : `按本次听力与阅读的多次任务表现，先从 L${level} 词义开始。`;
  return { level, baseline: level, reason, corroborated: true };
};

const reportedLevel = (englishLevel: string | undefined): StartingLevel => {
  const level = namedBand(englishLevel) ?? 0;
  const fromScratch = englishLevel === 'beginner' ? '按你填写的初学基础，从 L0 开始。' : '先从 L0 的 3 个基础词试起。';
  const reason = level > 0 ? `先按自报基础试学 L${level}，再用练习表现调整。` : fromScratch;
  return { level, baseline: level, reason, corroborated: false };
};

interface Standing {
  facts: LevelFacts | undefined;
  rows: WordRow[];
  fit: WordFit | undefined;
  now: number;
  /** Whether words of the level are left that the learner has not met. */
  hasNewWords: (level: number) => boolean;
}

/**
 * Starts with the level of the assessment, or else of the learner's own estimate. Practice and feedback move it from
 * there.
 */
export const resolveWordLevel = ({ facts, rows, fit, now, hasNewWords }: Standing): StartingLevel => {
  const baseline = assessedLevel(facts, now) ?? reportedLevel(facts?.profile?.englishLevel);
  const feedback = freshFeedback(fit, now);
  const mayRise = feedback?.difficulty === 'easy' && climbFrom(baseline.level, rows, () => true) > baseline.level;
  const wished = mayRise ? Math.min(TOP_BAND, feedback.level + 1) : 0;
  const reached = Math.max(
    wished,
    climbFrom(baseline.level, rows, (level) => !hasNewWords(level)),
  );
  // Just after a climb, the learner is still learning words of the level below.
  const tooHard = isTooHard(Math.max(baseline.level, reached - 1), rows, now);
  const oneLower = Math.max(0, reached - 1);

  if (feedback?.difficulty === 'hard') {
    const level = tooHard ? oneLower : Math.max(oneLower, Math.min(reached, feedback.level - 1));
    return { ...baseline, level, reason: `按这次“有点难”的反馈，新词暂从 L${level} 试起。` };
  }
  if (tooHard) return { ...baseline, level: oneLower, reason: '近期多个词在不同日期仍有困难，新词暂降一档。' };
  if (reached === baseline.level) return baseline;
  return { ...baseline, level: reached, reason: '多个词已在不同日子里独立答对，先试高一档新词。' };
};
