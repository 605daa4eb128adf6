// Asks the course service for the AI's comment on a sentence or an answer. There is no local text in its place.

import type { Course } from '../../catalogue/course';
import { rememberOwner } from '../../core/late_answers';
import { asList, asNumber, asText, asTexts, isOneOf, isRecord, type JsonRecord } from '../../core/values/outside';
import { CONTENT_SOURCES } from '../../core/session/account_session';
import { sourceHeaders } from '../../core/session/device';
import { learnerHeaders } from '../../core/session/learner_scope';
import { cancellation, fetchJsonPayload, uncachedRequest } from '../../core/session/transport';

/**
 * A reply that names another provider is refused, even when it has `ok: true` and a feedback
 * record.
 */
export const COACH_PROVIDER = 'deepseek';
const TIME_LIMIT = 70_000;

export type CoachTask =
  | { task: 'sentence'; sentence: string; start: number }
  | { task: 'feedback'; questionId: string; answer: string };

/**
 * Rebuilds the feedback field by field from untyped JSON. Evidence entries that are not records
 * are dropped. The fallback for `start` is NaN, because 0 would look like a real position at the
 * beginning of the text.
 */
const readFeedback = (feedback: JsonRecord) => ({
  encouragementZh: asText(feedback.encouragementZh),
  explanationZh: asText(feedback.explanationZh),
  revisedEn: asText(feedback.revisedEn),
  tipsZh: asTexts(feedback.tipsZh),
  evidence: asList(feedback.evidence)
    .filter(isRecord)
    .map(({ quote, start }) => ({ quote: asText(quote), start: asNumber(start, NaN) })),
});

export type CoachFeedback = ReturnType<typeof readFeedback>;

export type CoachApi = (request: CoachTask & { requestId: string }, signal: AbortSignal) => Promise<CoachFeedback>;

/** Serves the current account and learner. After a change of either, requests fail as cancelled. */
export const createStudyCoachClient = ({ sourceSystem, sourceId }: Course): CoachApi => {
  // Taken once, when the client is made, so a client cannot pass to the next learner.
  const sameOwner = rememberOwner();
  const requireSameOwner = () => {
    if (!sameOwner()) throw cancellation('学习身份已变化');
  };

  return async (request, signal) => {
    // The headers below are read at the time of the call. Without this check an old client would
    // send its question under the new identity.
    requireSameOwner();
    if (!isOneOf(CONTENT_SOURCES, sourceSystem) || !sourceId) throw new Error('请重新打开本期学习。');
    // `courseId` comes after the spread, so it wins over a field of that name in the request.
    const sent = uncachedRequest({ ...sourceHeaders(), ...learnerHeaders() }, { ...request, courseId: sourceId });
    const address = `/api/v3/source/${sourceSystem}/study-coach`;
    const { provider, ok, feedback } = await fetchJsonPayload(address, { ...sent, signal }, TIME_LIMIT);
    // Asked again because the identity may have changed during the wait. It comes before the check
    // of the reply, so such a change ends as a cancellation and not as a service error.
    requireSameOwner();
    if (provider !== COACH_PROVIDER || ok !== true || !isRecord(feedback)) {
      throw new Error('AI 服务未返回有效反馈；不会以本地提示代替 AI 结果。');
    }
    return readFeedback(feedback);
  };
};
