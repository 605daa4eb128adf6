// The course of an attempt: its start, and the effect of each action on the current question.

import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { HEARD_SHARE } from '../../src/assessment/start/attempt';
import { Refusal } from '../core/failures';
import { drawKeyPlaces, nextGroup } from './adaptation';
import { completedAssessments, currentTask, OPTION_IDS, UNSURE, type Attempt, type Task } from './attempt';
import { itemOf, recordings } from './bank/bank';
import { evaluate } from './evaluation';

/**
 * The three shapes have no action name in common, so the name alone tells which other fields are
 * present. Only the two answers carry `selected`, which is one of the option ids or "unsure".
 */
export const actionSchema = v.union([
  v.object({ action: v.picklist(['first', 'supported']), selected: v.picklist([...OPTION_IDS, UNSURE]) }),
  v.object({ action: v.literal('familiar'), familiar: v.boolean() }),
  v.object({ action: v.picklist(['next', 'unavailable', 'listen-start', 'listen-end', 'audio-issue']) }),
]);

/**
 * Inferred from the schema, so the switch in `changeBy` can narrow on `action`. A new action in
 * the schema also needs a case there.
 */
type Action = v.InferOutput<typeof actionSchema>;

/** The recording can be heard once before the first answer, and once after it. */
export const canReplay = ({ first, replayed }: Task) => first !== undefined && !replayed;

/**
 * Closes the hearing without marking it as heard, so `listen-start` is allowed again.
 * `interrupted` stays true once it is set, even if a later hearing is complete, and `exclusionOf`
 * then leaves the answer out of the tally. A replay that is cut off after the first answer does
 * not set it, so that answer still counts.
 */
const breakOff = ({ first, interrupted }: Task): Partial<Task> => ({
  playingSince: undefined,
  interrupted: interrupted || first === undefined,
});

/**
 * Decides by the server's clock whether enough of the recording can have been played.
 */
const endHearing = (task: Task, began: number, now: number): Partial<Task> => {
  // `now` and `began` are in milliseconds and the duration is in seconds, hence the factor 1000.
  // For a recording of 10 seconds the limit is 10,000 ms times `HEARD_SHARE`. A hearing that ends
  // sooner is treated like one that broke off.
  if (now - began < recordings.audioOf(task.itemId).durationSeconds * HEARD_SHARE * 1000) return breakOff(task);
  // The same line serves both hearings. Before the first answer it stores `replayed: false`, after
  // it `replayed: true`, which closes `canReplay` and opens the `supported` answer.
  return { playingSince: undefined, heard: true, replayed: task.first !== undefined };
};

/** False if the question does not allow the action at the moment. */
const changeBy = (action: Action, task: Task, now: number): Partial<Task> | false => {
  const { first, heard, replayed, supported, playingSince } = task;
  // Only listening items have `lines`; reading items have a `passage` instead.
  const isSpoken = 'lines' in itemOf(task.itemId);
  const isAnswered = first !== undefined;
  const isPlaying = playingSince !== undefined;
  switch (action.action) {
    // A spoken question needs a complete hearing before its answer. A reading question is done
    // with this answer, while a spoken one stays current for the replay and the second answer
    // until `next`.
    case 'first':
      return !isAnswered && (heard || !isSpoken) && { first: action.selected, done: !isSpoken };
    // Accepted once, and only after a complete replay. It does not finish the question, and
    // `tally` goes on judging by `first`.
    case 'supported':
      return replayed === true && supported === undefined && { supported: action.selected };
    // Can be set and taken back until the first answer. After that it is fixed, so that nobody can
    // exclude an answer already given.
    case 'familiar':
      return !isAnswered && { familiar: action.familiar };
    // Matters for spoken questions only, as a reading question is already done when it is
    // answered. An open replay has to end or break off first.
    case 'next':
      return isAnswered && !isPlaying && { done: true };
    // Allowed at any point of a spoken question, even during a hearing. Without a first answer,
    // `exclusionOf` reports the question as "audio-unavailable"; an answer that was already given
    // still counts.
    case 'unavailable':
      return isSpoken && { playingSince: undefined, done: true };
    // After a complete first hearing, the next one has to wait for the first answer. A hearing
    // that was cut off used up nothing, so it can be started again.
    case 'listen-start':
      return isSpoken && !isPlaying && (!heard || canReplay(task)) && { playingSince: now };
    case 'listen-end':
      return isPlaying && endHearing(task, playingSince, now);
    case 'audio-issue':
      return isPlaying && breakOff(task);
  }
};

/** After the last question of a group: draws the next group, or finishes the attempt. */
const moveOn = (attempt: Attempt, earlier: Attempt[], now: number) => {
  // Finds the first unfinished question of all groups, so nothing happens in the middle of a
  // group. A new attempt has no groups and passes straight on to its first draw.
  if (currentTask(attempt)) return;
  // Undefined once both domains have their 12 questions: four single ones and two groups of four.
  // With two domains, the attempt is completed after 24.
  const group = nextGroup(attempt, earlier);
  if (group) attempt.groups.push(group);
  else
    attempt.completion = {
      completedAt: new Date(now).toISOString(),
      result: evaluate(attempt, completedAssessments(earlier)),
    };
};

/**
 * The places of the right options are drawn for the whole attempt before the first group, because
 * `nextGroup` reads them when it sets the order of the options.
 */
export const beginAttempt = (profile: Attempt['profile'], earlier: Attempt[], now: number): Attempt => {
  const createdAt = new Date(now).toISOString();
  const attempt = {
    id: randomUUID(),
    revision: 1,
    createdAt,
    profile,
    keyPlaces: drawKeyPlaces(),
    groups: [],
    operationIds: [],
  };
  // Leaves the attempt with its first question as the current one, so that `actOn` has something
  // to act on.
  moveOn(attempt, earlier, now);
  return attempt;
};

/** Changes the attempt in place. */
export const actOn = (attempt: Attempt, action: Action, earlier: Attempt[], now: number): void => {
  // Undefined when the attempt is completed, since every question is done by then. Any further
  // action is therefore refused below.
  const task = currentTask(attempt);
  const change = task && changeBy(action, task, now);
  // Thrown before anything is changed, so a refused action leaves both the question and the
  // revision as they were.
  if (!task || !change) throw new Refusal(409, 'ASSESSMENT_STEP_REFUSED', '这一步现在不能进行，请恢复最新进度。');
  // The task is the object inside `attempt.groups`, so this changes the attempt itself. A key that
  // is present with the value undefined overwrites too, which is how `playingSince` is cleared.
  Object.assign(task, change);
  // Counts the accepted actions. An attempt begins with revision 1 and has revision 4 after three
  // of them.
  attempt.revision += 1;
  // Has to follow the assignment, because it looks at the `done` that the change may just have
  // set.
  moveOn(attempt, earlier, now);
};
