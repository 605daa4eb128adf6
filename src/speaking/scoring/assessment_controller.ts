// Has a recorder's latest take scored: one request at a time, and only while take and sentence are still the same.

import { readPronunciationReply, type PronunciationReply } from '../../core/learning/pronunciation';
import { createLifetime, type Lifetime } from '../../core/lifetime';
import { asRecord, type JsonRecord } from '../../core/values/outside';
import { failureCode, failureMessage, failureStatus } from '../../core/session/transport';
import { waitForPhase } from '../phase_waits';
import { LONGEST_TAKE, SHORTEST_TAKE } from '../recording/microphone';
import type { RecorderTake } from '../recording/take_capture';
import type { AssessmentProblemInfo, refusedTakeCodes } from './assessment_failures';
import { sameRecordingReference, type RecordingReference } from './reference';
import type { Assess, AssessmentRequest } from './source_assessment';

/** Longer than the time limit of the request, because it also covers the conversion of the audio. */
const GUARD = 80_000;
const TIMED_OUT = '测评等待超时，录音仍在本页。请稍后点击重试。';
export const NOT_SCORED = '当前课程暂不支持在线测评，你仍可回放录音、对照原声练习。';
/**
 * Doubles as a marker: `syncReference` recognises this text in the state and removes it once the
 * take fits again.
 */
const SENTENCE_CHANGED = '当前句已改变，请为当前句重新录音后测评。';

export interface AssessmentState {
  status: 'idle' | 'busy' | 'success' | 'error';
  message: string;
  reference?: RecordingReference | null;
  takeId?: string;
  code?: string;
  httpStatus?: number;
  problem?: AssessmentProblemInfo;
}

interface ControllerOptions {
  /**
   * Asked again after the answer, so it must return the take of that moment and not a remembered
   * one.
   */
  getTake: () => RecorderTake | null;
  getReference?: () => unknown;
  /**
   * Without it, a take that is otherwise fine is refused with `NOT_SCORED`, unless `unavailable`
   * gives a reason.
   */
  assess?: Assess;
  /** The reason why scoring is known to be unavailable. Empty if it may be available. */
  unavailable?: () => string;
  onState?: (state: AssessmentState) => void;
  /** Called before the state becomes that of success. */
  onResult?: (reply: PronunciationReply, reference: RecordingReference) => void;
  timeoutMs?: number;
}

/** The message is empty for a take that can be sent. */
type Refusal = [message: string, code?: (typeof refusedTakeCodes)[number]];

type ScorableTake = RecorderTake & { reference: RecordingReference };

/**
 * Sends `kind` for a word and leaves it out for a sentence. The take's id stays here, as it serves
 * just to recognise the take later.
 */
const requestFor = ({ blob, durationMs, reference }: ScorableTake): AssessmentRequest => {
  const { courseId, cueIndex, referenceText, start, translation, kind } = reference;
  return { blob, durationMs, courseId, cueIndex, referenceText, start, translation, ...(kind === 'word' && { kind }) };
};

/**
 * Throws instead of returning a flag, so that an unusable answer takes the same path as a failed
 * request. The kind is checked first: a sentence's score must not pass as a word's.
 */
const checkedReply = (answer: JsonRecord, { kind }: RecordingReference): PronunciationReply => {
  if (kind === 'word' && answer.kind !== 'word') throw new Error('单词测评尚未接通；不能把整句分数当作单词分数。');
  const reply = readPronunciationReply(answer);
  if (!reply) throw new Error('评分服务未返回有效结果，录音仍可回放，请稍后重试。');
  return reply;
};

const describeFailure = (failure: unknown) => ({
  message: failureMessage(failure, '测评未完成，录音仍可回放，请重试。'),
  code: failureCode(failure),
  httpStatus: failureStatus(failure) || undefined,
  problem: asRecord(failure).assessmentInfo as AssessmentProblemInfo | undefined,
});

export const createRecordingAssessment = (options: ControllerOptions) => {
  const { getTake, getReference, assess: send, unavailable, onState, onResult, timeoutMs = GUARD } = options;
  let state: AssessmentState = { status: 'idle', message: '' };
  // Present exactly while a request counts as running, so it is both the lock against a second one
  // and the handle for cancelling it.
  let job: { takeId: string; lifetime: Lifetime } | undefined;
  let disposed = false;

  // The state is replaced before the callback runs, so a listener that asks `state()` sees the new
  // one. After disposal nothing is reported.
  const report = (next: AssessmentState) => {
    if (disposed) return;
    state = next;
    onState?.(next);
  };

  // Reads the host's reference anew at each call, because the learner may move on during a
  // request.
  const isCurrent = (reference: unknown) => sameRecordingReference(reference, getReference?.());
  const matches = (take: RecorderTake | null): take is ScorableTake => isCurrent(take?.reference);

  const endJob = () => {
    job?.lifetime.end();
    job = undefined;
  };

  // Ends the job before reporting, so a listener already finds `busy()` false.
  const invalidate = (message = '') => {
    endJob();
    report({ status: 'idle', message });
  };

  // The order decides which reason is given: no audio, wrong sentence, wrong length, then no
  // scoring. A take from another sentence is therefore not criticised for its length.
  const refusalOf = (take: RecorderTake | null): Refusal => {
    if (!take?.blob.size) return ['先完成一句录音，再测评当前句。'];
    if (!matches(take)) return ['这段录音属于另一句，请为当前句重新录音后测评。'];
    if (take.durationMs < SHORTEST_TAKE) return ['录音时间太短，请完整读出当前句后重录。', 'AUDIO_TOO_SHORT'];
    // Written as a negation so that a duration of NaN is refused too; `>` would let it through.
    if (!(take.durationMs <= LONGEST_TAKE)) return ['单次录音不能超过 30 秒，请重新录制。', 'AUDIO_TOO_LONG'];
    return [unavailable?.() || (send ? '' : NOT_SCORED)];
  };

  const score = async (take: ScorableTake, request: Assess): Promise<PronunciationReply | null> => {
    const { reference, takeId } = take;
    const lifetime = createLifetime();
    /** Ends the job. Says whether its result still counts. */
    const finish = () => {
      // Someone else has ended the job and is responsible for the state, so nothing is reported
      // here.
      if (lifetime.ended) return false;
      // Both must hold: a new take of the same sentence makes the result outdated just as a new
      // sentence does.
      const counts = getTake()?.takeId === takeId && isCurrent(reference);
      if (counts) endJob();
      else invalidate(SENTENCE_CHANGED);
      return counts;
    };
    // Set before the report, so that a listener sees the controller as busy and cannot start a
    // second request.
    job = { takeId, lifetime };
    report({ status: 'busy', message: '正在上传本句录音并测评…', reference, takeId });
    // The listener of the busy state may have cancelled the job at once; then no audio is sent.
    if (lifetime.ended) return null;

    let reply: PronunciationReply;
    try {
      const { signal } = lifetime;
      // The signal goes to the request and to the wait, so ending the job reaches both.
      const answer = await waitForPhase(request(requestFor(take), { signal }), signal, timeoutMs, TIMED_OUT);
      reply = checkedReply(answer, reference);
    } catch (failure) {
      if (finish()) report({ status: 'error', ...describeFailure(failure), reference, takeId });
      return null;
    }
    if (!finish()) return null;
    // Runs after `finish` has cleared the job, so the receiver finds the controller free again.
    onResult?.(reply, reference);
    report({ status: 'success', message: '本句测评已完成。可回放录音、对照结果再练一遍。', reference, takeId });
    return reply;
  };

  return {
    /** Never fails. Null after a refusal, a failure or a cancelled request. */
    assess: async (): Promise<PronunciationReply | null> => {
      // A call during a running request is ignored without a report, which leaves the busy state
      // on display.
      if (disposed || job) return null;
      const take = getTake();
      const [message, code] = refusalOf(take);
      // The match was already checked for the refusal; repeating it tells the compiler that the
      // take has a reference.
      if (!message && send && matches(take)) return score(take, send);
      report({ status: 'error', message, code, reference: take?.reference ?? null, takeId: take?.takeId });
      return null;
    },
    /** Call it when the host has gone to another sentence or word. Says whether the take belongs to it. */
    syncReference: (): boolean => {
      const take = getTake();
      // Covers a take that was removed, one that belongs to another sentence and a newer recording
      // of the same one.
      const jobIsStale = job && (!matches(take) || take.takeId !== job.takeId);
      // A result or an error about another sentence is cleared as well, even with no request
      // running. If the learner comes back to the sentence of the take, the notice about the
      // change disappears.
      if (jobIsStale || (state.reference && !isCurrent(state.reference))) invalidate(SENTENCE_CHANGED);
      else if (state.message === SENTENCE_CHANGED && matches(take)) invalidate();
      return matches(take);
    },
    invalidate,
    state: () => state,
    busy: () => job !== undefined,
    dispose: () => {
      // Set before the job ends, so that nothing triggered by the ending can still report a state.
      disposed = true;
      endJob();
    },
  };
};
