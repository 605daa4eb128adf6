// An attempt at the start assessment as the server sends it. The screen only ever reads it.

import * as v from 'valibot';
import { assessmentDomains, readAssessmentResult, type AssessmentResult } from '../../core/learning/assessment_result';
import { isRecord, type JsonRecord } from '../../core/values/outside';
import { brokenReply } from '../../core/session/transport';

/** A recording counts as heard from this share of its declared length on. */
export const HEARD_SHARE = 0.8;

const text = v.nullish(v.string(), '');
const mark = v.nullish(v.boolean(), false);
const count = v.nullish(v.number(), 0);
const choice = v.nullish(v.string(), null);

const questionSchema = v.object({
  id: v.string(),
  domain: v.picklist(assessmentDomains),
  bandLabel: text,
  prompt: v.string(),
  options: v.array(v.object({ id: v.string(), text: v.string() })),
  passage: v.nullish(v.string()),
  audio: v.nullish(v.object({ src: v.string(), durationSeconds: v.number() })),
  heard: mark,
  /** An option id or "unsure". It is locked once given. */
  firstSelected: choice,
  /** The answer after a second hearing. */
  supportedSelected: choice,
  replayedSinceFirst: mark,
  canReplay: mark,
  /** A hearing has begun and was never closed. */
  playing: mark,
  interrupted: mark,
  familiar: mark,
});

const domainProgress = v.object({ answered: count });

const attemptSchema = v.object({
  id: v.string(),
  revision: v.number(),
  createdAt: text,
  completedAt: text,
  answered: count,
  maximum: count,
  /** Absent on an attempt that began under earlier rules. */
  planned: v.nullish(v.object({ listening: count, reading: count })),
  progress: v.nullish(v.object({ listening: domainProgress, reading: domainProgress })),
  question: v.nullish(questionSchema),
  profileSnapshot: v.nullish(v.object({ name: text, age: v.optional(v.number()), goal: text })),
  profileRevision: count,
  coverageNotice: text,
  complete: mark,
  abandoned: mark,
});

export type AssessmentQuestion = v.InferOutput<typeof questionSchema>;

export type AssessmentAttempt = v.InferOutput<typeof attemptSchema> & {
  result?: AssessmentResult;
  /** The server keeps its recommendations. */
  keepsPlaylist: boolean;
};

export type CompletedAttempt = AssessmentAttempt & { result: AssessmentResult };

export const isOpen = ({ complete, abandoned }: AssessmentAttempt): boolean => !complete && !abandoned;

export const isCompleted = (attempt: AssessmentAttempt | undefined): attempt is CompletedAttempt =>
  attempt?.complete === true && attempt.result !== undefined;

const readListedAttempt = (reply: JsonRecord): AssessmentAttempt => {
  const read = v.safeParse(attemptSchema, reply);
  if (!read.success) throw brokenReply();
  const result = isRecord(reply.result) ? readAssessmentResult(reply.result) : undefined;
  return { ...read.output, result, keepsPlaylist: reply.recommendationStateVersion === 1 };
};

/** Throws for a reply that leaves nothing to show. */
export const readAttempt = (reply: JsonRecord): AssessmentAttempt => {
  const attempt = readListedAttempt(reply);
  if (!attempt.abandoned && !(attempt.complete ? attempt.result : attempt.question)) throw brokenReply();
  return attempt;
};

const overviewSchema = v.object({
  attempts: v.array(v.custom<JsonRecord>(isRecord)),
  newAssessment: v.object({ canStart: v.boolean(), notice: text }),
});

export interface Overview {
  /** Newest first. */
  attempts: AssessmentAttempt[];
  availability: { canStart: boolean; notice: string };
}

export const readOverview = (reply: JsonRecord): Overview | undefined => {
  const read = v.safeParse(overviewSchema, reply);
  if (!read.success) return undefined;
  return { attempts: read.output.attempts.map(readListedAttempt).reverse(), availability: read.output.newAssessment };
};
