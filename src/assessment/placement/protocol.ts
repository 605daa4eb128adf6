// What the placement page asks of the server. A reply of the wrong shape fails like a lost one.

import { readCourses } from '../../catalogue/course';
import {
  readPersonalPlan,
  readPlacementResult,
  type PersonalLearningPlan,
} from '../../core/learning/placement_records';
import { readProgressMap } from '../../core/learning/progress_merge';
import { asText, type JsonRecord } from '../../core/values/outside';
import { texts } from '../../core/values/readers';
import { learnerHeaders } from '../../core/session/learner_scope';
import {
  ApiError,
  brokenReply,
  fetchJsonPayload,
  requireJson,
  uncachedRequest,
  UNEXPLAINED_FAILURE,
} from '../../core/session/transport';
import { readBankItems, validatePublicListeningBank, type ListeningBankItem } from './bank';
import type { PlacementAnswer } from './hearing';

const TEST_ADDRESS = './api/assessment/listening';
const PLAN_ADDRESS = './api/learning/personal-plan';

/**
 * What a test is built from: the token goes with every later request about it, and the items are
 * the questions known at its start.
 */
export interface Attempt {
  token: string;
  items: ListeningBankItem[];
}

/** By item id. */
export type Answers = Record<string, PlacementAnswer>;

/**
 * The failure handler sees only what the fetch rejects with; an error thrown by `requireJson`
 * passes by it unchanged.
 */
const assessmentApi = (path: string, body?: object): Promise<JsonRecord> =>
  fetchJsonPayload(path, uncachedRequest(learnerHeaders(), body)).then(requireJson, (failure: unknown) => {
    // Only a failure without an explanation gets a new message, which names the status, as in
    // “（503）” for a 503. Errors that explain themselves keep their own text and type.
    const isUnexplained = failure instanceof ApiError && failure.message === UNEXPLAINED_FAILURE;
    throw isUnexplained ? new Error(`学习档案同步失败（${failure.status}）`) : failure;
  });

/** With a `resumeToken` the server goes on with that attempt, if it is still open. */
export const requestAttempt = async (resumeToken?: string): Promise<Attempt> => {
  const reply = await assessmentApi(`${TEST_ADDRESS}/start`, { resumeToken });
  const attempt = { token: asText(reply.token), items: validatePublicListeningBank(reply.bank) };
  // Without a token no later request could name this attempt, so an empty one fails at once and
  // not after the first answer.
  if (!attempt.token) throw brokenReply();
  return attempt;
};

/**
 * The reply's content is not read. The caller learns only whether the upload succeeded.
 */
export const uploadAnswer = (token: string, itemId: string, answer: PlacementAnswer): Promise<unknown> =>
  assessmentApi(`${TEST_ADDRESS}/answer`, { token, itemId, answer });

/**
 * Sends the answers so far and returns the further questions with the order in which the run is to
 * go on.
 */
export const requestBoundary = async (token: string, answers: Answers) => {
  const reply = await assessmentApi(`${TEST_ADDRESS}/boundary`, { token, answers });
  return { items: readBankItems(reply.boundaryItems), sequence: texts(reply.sequence) };
};

export const requestResult = async (token: string, answers: Answers, elapsedSeconds: number) => {
  const reply = await assessmentApi(`${TEST_ADDRESS}/complete`, { token, answers, elapsedSeconds });
  const result = readPlacementResult(reply.placementResult);
  // The level is what the result screen is about, so a result without one counts as a broken
  // reply. A missing plan does not.
  if (!result?.level) throw brokenReply();
  return { result, plan: readPersonalPlan(reply.personalPlan) };
};

/**
 * Here the plan is the whole purpose of the request, so its absence is a failure, unlike in
 * `requestResult`.
 */
export const requestPlan = async (wishes: object): Promise<PersonalLearningPlan> => {
  const plan = readPersonalPlan((await assessmentApi(PLAN_ADDRESS, wishes)).personalPlan);
  if (!plan) throw brokenReply();
  return plan;
};

/** What the server knows of the learner. All of it may be missing. */
export const requestBackground = async () => {
  // Turns a failed request into an empty reply, from which the readers below take undefined
  // fields.
  const orNothing = (reply: Promise<JsonRecord>) => reply.catch((): JsonRecord => ({}));
  // Each request is caught by itself, so a failed catalogue does not cost the learner's plan or
  // progress, and none of the three can stop the test from opening. The catalogue is asked for
  // without the learner's headers.
  const [catalogue, saved, learned] = await Promise.all([
    orNothing(fetchJsonPayload('./api/courses', uncachedRequest({}))),
    orNothing(assessmentApi(PLAN_ADDRESS)),
    orNothing(assessmentApi('./api/learning/progress')),
  ]);
  return {
    courses: readCourses(catalogue.courses),
    result: readPlacementResult(saved.placementResult),
    plan: readPersonalPlan(saved.personalPlan),
    progress: readProgressMap(learned.progress),
  };
};

/**
 * Derived from the function, so a field added to its return value is known to the screens at once.
 */
export type Background = Awaited<ReturnType<typeof requestBackground>>;
