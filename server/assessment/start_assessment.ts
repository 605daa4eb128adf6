// The addresses of the start assessment. Of an open attempt, only the current question leaves the server, without its
// right answer and the text of its recording.

import * as v from 'valibot';
import { profileComplete } from '../../src/accounts/profile/profile_tables';
import type { AssessmentQuestion } from '../../src/assessment/start/attempt';
import type { AssessmentDomain } from '../../src/core/learning/assessment_result';
import { beijingDay } from '../../src/core/values/beijing_days';
import { profileOf } from '../accounts/profiles';
import { notFound, Refusal } from '../core/failures';
import { requireLearner } from '../core/guard';
import { identifier, readBody, revision } from '../core/input';
import type { Owner } from '../core/records';
import type { RouteFamily, Services } from '../core/services';
import { QUESTION_COUNT, readyFrom } from './adaptation';
import { actionSchema, actOn, beginAttempt, canReplay } from './answering';
import {
  attemptRecords,
  attemptsOf,
  currentTask,
  groupsIn,
  isOpen,
  OPTION_IDS,
  optionTexts,
  tasksOf,
  type Attempt,
  type Group,
  type Task,
} from './attempt';
import { bandLabels, itemOf, recordings } from './bank/bank';
import { plannedCounts } from './evaluation';
import { readPlaylist, savePlaylist, savePlaylistSchema } from './playlists';

const address = '/api/v3/assessment';

/**
 * The literal lets no unconfirmed profile through. The revision says which state of the profile
 * was confirmed, and `start` compares it with the stored one.
 */
const confirmation = { profileRevision: revision, profileConfirmed: v.literal(true) };
/**
 * The revision shows which state of the attempt the sender saw, and the operation id lets a repeat
 * be recognised.
 */
const operation = { attemptId: identifier, revision, operationId: identifier };

const startSchema = v.union([
  v.object({ action: v.literal('start'), ...confirmation }),
  v.object({ action: v.literal('restart'), ...confirmation, ...operation }),
]);
const stepSchema = v.intersect([actionSchema, v.object({ ...operation, questionId: identifier })]);
/**
 * `answer` tells the parsed shapes apart by their keys: `profileRevision`, then `questionId`, then
 * `rows`. Valibot's objects drop undeclared keys, so a stray `questionId` does not turn a read
 * into a step.
 */
const requestSchema = v.union([
  startSchema,
  stepSchema,
  v.object({ action: v.picklist(['read', 'recommendation-read']), attemptId: identifier }),
  savePlaylistSchema,
]);

/**
 * Names each field that goes out instead of copying the task or the item. The item's first option
 * is the right one and `order` tells where it stands, so copying either would give the answer
 * away. Option ids name places: with order [2, 0, 3, 1] the right option stands second and is sent
 * as `b`.
 */
const publicQuestion = (task: Task, { domain, band }: Group): AssessmentQuestion => {
  const item = itemOf(task.itemId);
  return {
    id: item.id,
    domain,
    bandLabel: bandLabels[domain][band]!,
    prompt: item.prompt,
    options: optionTexts(task).map((text, place) => ({ id: OPTION_IDS[place]!, text })),
    ...('lines' in item ? { audio: recordings.audioOf(item.id) } : { passage: item.passage }),
    heard: task.heard ?? false,
    firstSelected: task.first ?? null,
    supportedSelected: task.supported ?? null,
    replayedSinceFirst: task.replayed ?? false,
    canReplay: canReplay(task),
    playing: task.playingSince !== undefined,
    interrupted: task.interrupted ?? false,
    familiar: task.familiar ?? false,
  };
};

/**
 * The completion is spread into the reply, so its fields appear only once the attempt is finished.
 * Spreading undefined adds nothing.
 */
const publicAttempt = (attempt: Attempt) => {
  const answeredIn = (groups: Group[]) => tasksOf(groups).filter(({ done }) => done).length;
  const progressIn = (domain: AssessmentDomain) => ({ answered: answeredIn(groupsIn(attempt, domain)) });
  // False for an abandoned or finished attempt and undefined without a task. Both become a null
  // question.
  const task = isOpen(attempt) && currentTask(attempt);
  // The current task belongs to the newest group, which supplies its domain and band.
  const group = attempt.groups.at(-1)!;
  return {
    id: attempt.id,
    revision: attempt.revision,
    createdAt: attempt.createdAt,
    answered: answeredIn(attempt.groups),
    maximum: QUESTION_COUNT,
    planned: plannedCounts,
    progress: { listening: progressIn('listening'), reading: progressIn('reading') },
    question: task ? publicQuestion(task, group) : null,
    profileSnapshot: attempt.profile,
    profileRevision: attempt.profile.revision,
    complete: attempt.completion !== undefined,
    abandoned: attempt.abandoned ?? false,
    ...attempt.completion,
    recommendationStateVersion: 1,
  };
};

const availability = (attempts: Attempt[], now: number) => {
  // `readyFrom` gives back the very `now` it was passed when enough questions are free, and
  // otherwise a later time. The equality below therefore needs one reading of the clock for both.
  const from = readyFrom(attempts, now);
  const canStart = from === now;
  const [, month, day] = beijingDay(from).split('-').map(Number);
  const wait = `新题暂时不够，${month} 月 ${day} 日起可以再测。已有报告和计划不受影响。`;
  return { canStart, notice: canStart ? '题库已准备好。每题作答后立即保存。' : wait };
};

const conflict = () => new Refusal(409, 'ASSESSMENT_CONFLICT', '测评进度已在别处更新，请恢复最新进度。');

/**
 * All checks come before the first write, so a refused restart leaves the open attempt as it was.
 */
const start = ({ store, now }: Services, owner: Owner, request: v.InferOutput<typeof startSchema>): Attempt => {
  const attempts = attemptsOf(store, owner);
  const open = attempts.findLast(isOpen);
  const restart = request.action === 'restart' ? request : undefined;
  // A start has no operation id. If it is sent again, the attempt that it began has no answers yet.
  if (open && (restart ? open.operationIds.includes(restart.operationId) : open.revision === 1)) return open;
  // Covers both actions. Without an open attempt a plain start compares undefined with undefined
  // and passes. With one at revision 3 it conflicts, and a restart passes only if it names that
  // attempt and that revision.
  if (open?.id !== restart?.attemptId || open?.revision !== restart?.revision) throw conflict();

  const profile = profileOf(store, owner);
  if (!profile || !profileComplete(profile)) throw new Refusal(400, 'PROFILE_REQUIRED', '请先完善学习者资料。');
  // The profile was changed after the learner confirmed it, so it has to be confirmed again.
  if (profile.revision !== request.profileRevision) throw conflict();
  const { canStart, notice } = availability(attempts, now());
  if (!canStart) throw new Refusal(403, 'ASSESSMENT_UNAVAILABLE', notice);

  const records = attemptRecords(store, owner);
  // Stored as a copy with a higher revision. The answers stay on record, but further steps are
  // refused because the attempt is no longer open.
  if (open) records.put(open.id, { ...open, abandoned: true, revision: open.revision + 1 });
  // Keeping the restart's id here is what lets the same request, sent again, return this attempt.
  const attempt = { ...beginAttempt(profile, attempts, now()), operationIds: restart ? [restart.operationId] : [] };
  records.put(attempt.id, attempt);
  return attempt;
};

/** An operation that arrives twice is carried out once. */
const step = ({ store, now }: Services, owner: Owner, attempt: Attempt, request: v.InferOutput<typeof stepSchema>) => {
  // Must come before the check of the revision: the first delivery has already moved the attempt
  // on, so a repeat would otherwise be refused as a conflict.
  if (attempt.operationIds.includes(request.operationId)) return attempt;
  // A device that still shows an earlier question or revision fails here, so its answer cannot
  // land on a question it did not display.
  const isCurrent = request.revision === attempt.revision && request.questionId === currentTask(attempt)?.itemId;
  if (!isOpen(attempt) || !isCurrent) throw conflict();
  // Changes the attempt in place and throws if the step is not allowed. Then neither the operation
  // id nor the attempt is stored, and the same request can be tried again later.
  actOn(attempt, request, attemptsOf(store, owner), now());
  attempt.operationIds.push(request.operationId);
  attemptRecords(store, owner).put(attempt.id, attempt);
  return attempt;
};

const answer = (services: Services, owner: Owner, request: v.InferOutput<typeof requestSchema>) => {
  // Comes first because a plain start names no attempt to look up.
  if ('profileRevision' in request) return publicAttempt(start(services, owner, request));
  const attempt = attemptRecords(services.store, owner).get(request.attemptId);
  if (!attempt) throw notFound();
  if ('questionId' in request) return publicAttempt(step(services, owner, attempt, request));
  if (request.action === 'read') return publicAttempt(attempt);
  // A playlist belongs to a finished attempt. Before that, reading and saving both answer as if
  // nothing were there.
  if (!attempt.completion) throw notFound();
  return 'rows' in request
    ? savePlaylist(services.store, owner, request)
    : readPlaylist(services.store, owner, attempt.id);
};

export const startAssessmentRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;

  app.get(address, (request) => {
    const attempts = attemptsOf(store, requireLearner(services, request));
    // The list and the offer come from the same attempts, so they cannot disagree within a reply.
    return { attempts: attempts.map(publicAttempt), newAssessment: availability(attempts, now()) };
  });

  app.post(address, (request) => {
    const owner = requireLearner(services, request);
    const body = readBody(request, requestSchema);
    // The reading, the checks and the writes share one transaction. A restart writes two records,
    // the abandoned attempt and the new one, which must not be stored one without the other.
    return store.transaction(() => answer(services, owner, body));
  });

  recordings.routes(app, services);
};
