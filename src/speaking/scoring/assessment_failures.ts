// The meaning of a failed scoring request: whether the service lacks something, and the facts that a learner can pass
// on to support.

import type { Course } from '../../catalogue/course';
import type { PracticeKind } from '../../core/learning/pronunciation';
import { asRecord, asText, isOneOf } from '../../core/values/outside';
import { CONTENT_SOURCES } from '../../core/session/account_session';
import { plainBuildTag, plainFailure, plainName, UNKNOWN } from '../../core/session/problem_facts';
import { failureCode, failureStatus } from '../../core/session/transport';
import { isCueIndex } from './reference';

/** How long scoring stays switched off after the service has said that it does not offer it. */
export const GAP_LIFETIME = 5 * 60_000;

export type ScoredCourse = Partial<Pick<Course, 'id' | 'sourceSystem' | 'sourceId'>>;

/** The same recording would be refused again. */
export const refusedTakeCodes = ['NO_SPEECH', 'AUDIO_TOO_SHORT', 'AUDIO_TOO_LONG', 'AUDIO_INVALID'] as const;

interface ServiceGap {
  kinds: PracticeKind[];
  message: string;
}

/** Null for a failure that says nothing about the next request. Takes an error, or the error state made from one. */
export const assessmentServiceFailure = (failure: unknown, kind: PracticeKind = 'sentence'): ServiceGap | null => {
  const status = asRecord(failure).httpStatus ?? failureStatus(failure);
  const code = failureCode(failure);
  const text = asText(asRecord(failure).message);
  if (status === 401 || status === 403) return null;
  if (code.includes('LEARNER_MAPPING_REQUIRED')) {
    return { kinds: [kind], message: '当前学习档案的评分连接尚未完成；录音和回放可正常使用。' };
  }
  if (code.includes('NOT_CONFIGURED') || text.includes('评分服务尚未配置')) {
    return { kinds: ['sentence', 'word'], message: '在线评分服务尚未接通；录音、回放和原声对比可正常使用。' };
  }
  if (code.includes('WORD_ASSESSMENT_NOT_SUPPORTED') || (kind === 'word' && status === 404)) {
    return { kinds: ['word'], message: '单词在线评分尚未接通；可听发音、查释义和录音回放。' };
  }
  const refusesCourse =
    /(ASSESSMENT|PRONUNCIATION).*(NOT_SUPPORTED|UNSUPPORTED)/.test(code) ||
    /本课程来源暂不支持此评分服务|此来源.*评分尚未接通/.test(text);
  return refusesCourse
    ? { kinds: [kind], message: '此类课程的在线评分尚未接通；录音、回放和原声对比可正常使用。' }
    : null;
};

/** Empty for a course whose source scores no recordings. */
export const scoringAddress = ({ sourceSystem }: ScoredCourse, kind: PracticeKind): string | undefined =>
  isOneOf(CONTENT_SOURCES, sourceSystem)
    ? `/api/v3/source/${sourceSystem}/${kind === 'word' ? 'word-pronunciation' : 'pronunciation'}`
    : undefined;

interface FailedRequest {
  course?: ScoredCourse;
  kind?: PracticeKind;
  learner?: string;
  cueIndex?: number;
  error?: unknown;
  frontend?: string;
}

/** Learners send screenshots of this record to support. */
export const assessmentProblemInfo = (request: FailedRequest = {}) => {
  const { course = {}, kind = 'sentence', learner, cueIndex, error, frontend } = request;
  return {
    phase: 'assessment',
    sourceSystem: isOneOf(CONTENT_SOURCES, course.sourceSystem) ? course.sourceSystem : UNKNOWN,
    appCourseId: plainName(course.id),
    sourceId: plainName(course.sourceId),
    endpoint: scoringAddress(course, kind) ?? UNKNOWN,
    kind,
    cueIndex: isCueIndex(cueIndex) ? cueIndex : null,
    learnerScope: learner ? 'selected' : 'primary',
    ...plainFailure(error, 'ASSESSMENT_UNCLASSIFIED'),
    providerCall: 'NOT_VERIFIED',
    frontend: plainBuildTag(frontend),
  };
};

export type AssessmentProblemInfo = ReturnType<typeof assessmentProblemInfo>;
