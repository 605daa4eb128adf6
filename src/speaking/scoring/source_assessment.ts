// Scores a sentence or a word of a source episode. Remembers for a while where the service does not offer that.

import { ownerMark, type OwnerMark } from '../../core/late_answers';
import { asPracticeKind, type PracticeKind } from '../../core/learning/pronunciation';
import { asRecord, asText, type JsonRecord } from '../../core/values/outside';
import { deviceHeaders } from '../../core/session/device';
import {
  ApiError,
  cancellation,
  failureCode,
  failureStatus,
  fetchJsonPayload,
  uncachedRequest,
} from '../../core/session/transport';
import { blobToBase64, recordedBlobToAssessmentWav } from '../recording/assessment_audio';
import {
  assessmentProblemInfo,
  assessmentServiceFailure,
  GAP_LIFETIME,
  scoringAddress,
  type ScoredCourse,
} from './assessment_failures';

const REQUEST_LIMIT = 75_000;

export interface AssessmentRequest {
  /** The recording as the recorder has made it. */
  blob: Blob;
  durationMs: number;
  courseId: string;
  cueIndex: number;
  referenceText: string;
  start: number;
  translation: string;
  kind?: 'word';
}

/** Resolves to the unchanged reply. */
export type Assess = (request: AssessmentRequest, options: { signal: AbortSignal }) => Promise<JsonRecord>;

export interface AssessmentClient {
  assess: Assess;
  /** The reason why scoring is switched off at the moment. Empty if it isn't. */
  unavailable: (kind?: PracticeKind) => string;
}

type GapMemory = Map<string, { message: string; expires: number }>;

/** Outlives every player, so that the next episode does not ask for what the service does not offer. */
const failures: GapMemory = new Map();

interface ClientOptions extends OwnerMark {
  course: ScoredCourse;
  getContext?: () => OwnerMark;
  convertAudio?: typeof recordedBlobToAssessmentWav;
  request?: typeof fetchJsonPayload;
  now?: () => number;
  store?: GapMemory;
}

export const createSourceAssessmentClient = ({
  course,
  owner,
  learner,
  getContext = ownerMark,
  convertAudio = recordedBlobToAssessmentWav,
  request = fetchJsonPayload,
  now = Date.now,
  store = failures,
}: ClientOptions): AssessmentClient => {
  const gapKey = (kind: PracticeKind) => JSON.stringify([owner, learner, course.sourceSystem, kind]);

  const unavailable = (kind: PracticeKind = 'sentence') => {
    for (const [key, { expires }] of store) if (expires <= now()) store.delete(key);
    return store.get(gapKey(kind))?.message ?? '';
  };

  const explain = (error: unknown, kind: PracticeKind, cueIndex: number) => {
    const gap = assessmentServiceFailure(error, kind);
    if (gap)
      for (const one of gap.kinds) store.set(gapKey(one), { message: gap.message, expires: now() + GAP_LIFETIME });
    const { message, retryAfter } = asRecord(error);
    const facts = { code: failureCode(error), status: failureStatus(error), retryAfter: Number(retryAfter) || 0 };
    const frontend = window.__qlwPackagedFrontend;
    return Object.assign(new ApiError(gap?.message ?? asText(message), facts), {
      assessmentInfo: assessmentProblemInfo({ course, kind, learner, cueIndex, error, frontend }),
    });
  };

  const assess: Assess = async ({ blob, ...fields }, { signal }) => {
    const stopIfOutdated = () => {
      const context = getContext();
      if (signal.aborted || context.owner !== owner || context.learner !== learner) throw cancellation('测评已取消');
    };
    stopIfOutdated();
    const kind = asPracticeKind(fields.kind);
    const address = scoringAddress(course, kind);
    if (!address || !course.sourceId || fields.courseId !== course.sourceId) {
      throw new ApiError('录音与本期课程不匹配，请重新打开本期练习。', { code: 'ASSESSMENT_COURSE_MISMATCH' });
    }
    const gap = unavailable(kind);
    if (gap) throw new ApiError(gap, { code: 'ASSESSMENT_SERVICE_UNAVAILABLE' });

    // Unlike other requests to a source, this one names the learner, who gets the score.
    const headers = { ...deviceHeaders(), 'X-BCN-Source-Request': '1' };
    const audio = await convertAudio(blob, signal);
    const body = { ...fields, audioBase64: await blobToBase64(audio), mimeType: audio.type };
    stopIfOutdated();
    const reply = await request(address, { ...uncachedRequest(headers, body), signal }, REQUEST_LIMIT).catch(
      (failure: unknown) => {
        stopIfOutdated();
        throw explain(failure, kind, fields.cueIndex);
      },
    );
    stopIfOutdated();
    store.delete(gapKey(kind));
    return reply;
  };

  return { assess, unavailable };
};
