// Scoring a sentence of a legacy course, and keeping the learner's records in the state up to date with it.

import { rememberOwner } from '../../core/late_answers';
import { isSamePractice, readPronunciationReply, type PronunciationReply } from '../../core/learning/pronunciation';
import { asRecord } from '../../core/values/outside';
import { ApiError, apiJson, cancellation, UNEXPLAINED_FAILURE } from '../../core/session/transport';
import { state } from '../../core/state';
import { blobToBase64, recordedBlobToAssessmentWav } from '../recording/assessment_audio';

interface LegacyTake {
  courseId: string;
  cueIndex: number;
  referenceText: string;
  translation: string;
  start: number;
  durationMs: number;
  blob: Blob;
}

const mergePronunciationReply = ({ record, summary }: PronunciationReply): void => {
  if (summary) state.pronunciationSummary = summary;
  if (!record) return;
  const others = state.pronunciationRecords.filter((other) => !isSamePractice(other, record));
  state.pronunciationRecords = [record, ...others];
};

const explain = (failure: unknown): never => {
  const unexplained = failure instanceof ApiError && failure.message === UNEXPLAINED_FAILURE;
  throw unexplained ? new ApiError('评分失败，请稍后重练。', failure) : failure;
};

/**
 * Has no time limit of its own. After an abort or a change of owner it fails as cancelled, and the reply is not merged.
 */
export const assessLegacyTake = async (take: LegacyTake, signal?: AbortSignal): Promise<PronunciationReply> => {
  const sameOwner = rememberOwner();
  const stopIfOutdated = () => {
    if (signal?.aborted || !sameOwner()) throw cancellation('Cancelled');
  };
  const { courseId, cueIndex, referenceText, translation, start, durationMs, blob } = take;
  const audio = await recordedBlobToAssessmentWav(blob, signal);
  const mimeType = audio.type || blob.type || 'application/octet-stream';
  const audioBase64 = await blobToBase64(audio);
  stopIfOutdated();
  const body = { courseId, cueIndex, referenceText, translation, start, durationMs, mimeType, audioBase64 };
  const answer = await apiJson('/api/pronunciation/assess', body, 0, {}, signal).catch(explain);
  stopIfOutdated();
  if (!Number.isFinite(asRecord(asRecord(answer.result).scores).overall)) {
    throw new Error('未取得有效评分，请稍后重练。');
  }
  const reply = readPronunciationReply(answer);
  if (!reply) throw new Error('评分服务返回的数据不完整或超出范围，请稍后重练。');
  mergePronunciationReply(reply);
  return reply;
};
