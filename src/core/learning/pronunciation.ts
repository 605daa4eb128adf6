// Pronunciation scores as the server sends them: the result of one take, and the records of a learner's practice.

import { asList, asNumber, asRecord, asText, isOneOf, isRecord, type JsonRecord } from '../values/outside';

export type PracticeKind = 'sentence' | 'word';

/** What scores lower is worth another try. */
export const GOOD_FROM = 80;

/** In the order in which the views show them. */
export const dimensions = [
  { key: 'accuracy', label: '准确度' },
  { key: 'fluency', label: '流利度' },
  { key: 'completeness', label: '完整度' },
  { key: 'standard', label: '标准度' },
  { key: 'prosody', label: '语调节奏' },
] as const;

const WORD_ERRORS = ['None', 'Omission', 'Insertion', 'Mispronunciation'] as const;

/** A dimension that the service did not measure is absent. */
export type Scores = { overall: number } & Partial<Record<(typeof dimensions)[number]['key'], number>>;

export interface ScoredWord {
  text: string;
  accuracy?: number;
  errorType: (typeof WORD_ERRORS)[number];
  phonemes: { text: string; accuracy?: number }[];
}

export interface PronunciationResult {
  scores: Scores;
  words?: ScoredWord[];
}

/** All attempts at one sentence, or at one word of it. */
export interface PronunciationRecord {
  /** The id at the source, or that of the legacy list. */
  courseId: string;
  courseTitle: string;
  cueIndex: number;
  kind: PracticeKind;
  /** In a record of a word, the word. */
  sentence: string;
  translation: string;
  start: number;
  attempts: number;
  bestScore?: number;
  latestScore?: number;
  /** ISO text. */
  lastPracticedAt: string;
}

/** A sentence has one record, and so has each of its words. */
export const isSamePractice = (one: PronunciationRecord, other: PronunciationRecord): boolean =>
  one.courseId === other.courseId &&
  one.cueIndex === other.cueIndex &&
  one.kind === other.kind &&
  (one.kind === 'sentence' || one.sentence === other.sentence);

export interface PronunciationSummary {
  practicedSentences: number;
  totalAttempts: number;
  averageBestScore: number;
  /** ISO text. */
  latestPracticedAt: string;
}

export interface PronunciationReply {
  kind: PracticeKind;
  result: PronunciationResult;
  record?: PronunciationRecord;
  summary?: PronunciationSummary;
}

/** A text that spells a number is no score. */
export const validScore = (score: unknown): score is number => typeof score === 'number' && score >= 0 && score <= 100;

const asScore = (score: unknown) => (validScore(score) ? score : undefined);

export const asPracticeKind = (kind: unknown): PracticeKind => (kind === 'word' ? 'word' : 'sentence');

const readWord = ({ text, accuracy, errorType, phonemes }: JsonRecord): ScoredWord => ({
  text: asText(text),
  accuracy: asScore(accuracy),
  errorType: isOneOf(WORD_ERRORS, errorType) ? errorType : 'None',
  phonemes: asList(phonemes)
    .filter(isRecord)
    .map((phoneme) => ({ text: asText(phoneme.text), accuracy: asScore(phoneme.accuracy) })),
});

/** One score out of range, under whatever name, casts doubt on all the others. */
const readResult = (value: unknown): PronunciationResult | undefined => {
  const { scores, words } = asRecord(value);
  const given = Object.entries(asRecord(scores)).filter(([, score]) => score !== null && score !== undefined);
  if (!validScore(asRecord(scores).overall) || !given.every(([, score]) => validScore(score))) return undefined;
  return { scores: Object.fromEntries(given) as Scores, words: asList(words).filter(isRecord).map(readWord) };
};

const readRecord = (record: JsonRecord): PronunciationRecord => ({
  courseId: asText(record.courseId),
  courseTitle: asText(record.courseTitle),
  cueIndex: asNumber(record.cueIndex),
  kind: asPracticeKind(record.kind),
  sentence: asText(record.sentence),
  translation: asText(record.translation),
  start: Math.max(0, asNumber(record.start)),
  attempts: asNumber(record.attempts),
  bestScore: asScore(record.bestScore),
  latestScore: asScore(record.latestScore),
  lastPracticedAt: asText(record.lastPracticedAt),
});

export const readPronunciationRecords = (records: unknown): PronunciationRecord[] =>
  asList(records).filter(isRecord).map(readRecord);

export const readPronunciationSummary = (summary: unknown): PronunciationSummary | undefined =>
  isRecord(summary)
    ? {
        practicedSentences: asNumber(summary.practicedSentences),
        totalAttempts: asNumber(summary.totalAttempts),
        averageBestScore: asNumber(summary.averageBestScore),
        latestPracticedAt: asText(summary.latestPracticedAt),
      }
    : undefined;

/** Undefined without a valid result. A service may also answer with the bare result. */
export const readPronunciationReply = (value: unknown): PronunciationReply | undefined => {
  const reply = asRecord(value);
  const result = readResult(reply.result ?? reply);
  return (
    result && {
      kind: asPracticeKind(reply.kind),
      result,
      record: isRecord(reply.record) ? readRecord(reply.record) : undefined,
      summary: readPronunciationSummary(reply.summary),
    }
  );
};

/** The dimensions that were measured, with their labels. */
export const measuredDimensions = (scores: Scores): { label: string; value: number }[] =>
  dimensions.flatMap(({ key, label }) => {
    const value = scores[key];
    return validScore(value) ? [{ label, value }] : [];
  });
