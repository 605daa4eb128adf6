// The result of each practised sentence, and the summary of a round: means, counts and advice.

import { GOOD_FROM, validScore, type PronunciationResult, type Scores } from '../../core/learning/pronunciation';
import { sum } from '../../core/values/numbers';
import type { PracticeCue } from './practice_cues';

const MOST_WEAK = 5;
const MOST_RECOMMENDED = 3;

export type AttemptStatus = 'pending' | 'assessing' | 'scored' | 'failed' | 'unscored' | 'silent' | 'skipped';

/** The scoring queue changes it in place. */
export interface PracticeAttempt extends PracticeCue {
  status: AttemptStatus;
  /** Absent for a skipped sentence. */
  durationMs?: number;
  /** The reason why a take with a voice has no score. */
  error?: string;
  result?: PronunciationResult;
}

export interface PracticeRecommendation {
  cueIndex: number;
  en: string;
  score: number;
  advice: string;
}

/** Of equally weak dimensions, the first one counts. */
const adviceFor = [
  ['accuracy', '先慢听原句，再对照原文练习发音；本提示不代表已定位到具体音素。'],
  ['fluency', '先熟悉句子分组，再连贯地读一遍，不必刻意追求速度。'],
  ['completeness', '对照原文检查是否漏读，再完整读完这句话。'],
] as const;
const GENERAL_ADVICE = '先回听原声，再完整重练；本次没有可用的分项诊断。';

/** The last attempt at each sentence, in the order in which the sentences were first attempted. */
export const latestAttempts = (attempts: readonly PracticeAttempt[]): PracticeAttempt[] => [
  ...new Map(attempts.map((attempt) => [attempt.cueIndex, attempt])).values(),
];

/** The sentences whose last attempt has a valid score. */
export const scoredAttempts = (attempts: readonly PracticeAttempt[]) =>
  latestAttempts(attempts).flatMap((attempt) => {
    const scores = attempt.status === 'scored' ? attempt.result?.scores : undefined;
    return scores && validScore(scores.overall) ? [{ attempt, scores }] : [];
  });

const weakestFirst = (attempts: readonly PracticeAttempt[]) =>
  scoredAttempts(attempts)
    .filter(({ scores }) => scores.overall < GOOD_FROM)
    .sort((one, other) => one.scores.overall - other.scores.overall);

export const summarizeAttempts = (attempts: readonly PracticeAttempt[] = [], total = 0) => {
  const latest = latestAttempts(attempts);
  const scored = scoredAttempts(latest);
  const count = (...statuses: AttemptStatus[]) => latest.filter(({ status }) => statuses.includes(status)).length;
  const mean = (name: 'overall' | 'accuracy' | 'fluency' | 'completeness'): number | null => {
    const values = scored.map(({ scores }) => scores[name]).filter(validScore);
    return values.length > 0 ? Math.round(sum(values) / values.length) : null;
  };
  return {
    total,
    completed: latest.length,
    scored: scored.length,
    pending: count('pending', 'assessing'),
    unavailable: count('failed', 'unscored', 'scored') - scored.length,
    silent: count('silent'),
    skipped: count('skipped'),
    scores: {
      overall: mean('overall'),
      accuracy: mean('accuracy'),
      fluency: mean('fluency'),
      completeness: mean('completeness'),
    },
    weak: weakestFirst(latest)
      .slice(0, MOST_WEAK)
      .map(({ attempt }) => attempt),
  };
};

export type PracticeSummary = ReturnType<typeof summarizeAttempts>;

const adviceOn = (scores: Scores): string => {
  let weakest = { score: Infinity, advice: GENERAL_ADVICE };
  for (const [name, advice] of adviceFor) {
    const score = scores[name];
    if (validScore(score) && score < weakest.score) weakest = { score, advice };
  }
  return weakest.advice;
};

export const practiceRecommendations = (attempts: readonly PracticeAttempt[] = []): PracticeRecommendation[] =>
  weakestFirst(attempts)
    .map(({ attempt: { cueIndex, en }, scores }) => ({ cueIndex, en, score: scores.overall, advice: adviceOn(scores) }))
    .sort((one, other) => one.score - other.score || one.cueIndex - other.cueIndex)
    .slice(0, MOST_RECOMMENDED);
