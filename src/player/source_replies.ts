// Reads a reply of a content source's course service into its record, or into a failure that a learner can read.

import { asText, hasChinese, isRecord, type JsonRecord } from '../core/values/outside';
import { ApiError, isCancelled, noteRefusal } from '../core/session/transport';

const UNREACHABLE = '课程服务暂时无法连接，请稍后重试。已有学习记录会保留。';
const MALFORMED = '课程服务返回异常，请稍后重试。已有学习记录会保留。';

export const sourceResponseData = async (reply: Pick<Response, 'ok' | 'status' | 'json'>): Promise<JsonRecord> => {
  // A broken body counts as a failure of the gateway, so that a heartbeat is tried again.
  const broken = (message: string) =>
    new ApiError(message, { code: 'SOURCE_RESPONSE_INVALID', status: reply.ok ? 502 : reply.status });

  const body: unknown = await reply.json().catch((failure: unknown) => {
    if (isCancelled(failure)) throw failure;
  });
  noteRefusal(reply.status, body);
  if (body === undefined) throw broken(UNREACHABLE);
  if (!isRecord(body)) throw broken(MALFORMED);
  if (reply.ok) return body;

  const error = asText(body.error);
  throw new ApiError(hasChinese(error) ? error : UNREACHABLE, {
    code: asText(body.code) || error,
    status: reply.status,
  });
};
