// Reads a file in byte ranges. Each reply has to prove that it holds the range that was asked for.

import { ApiError } from '../../core/session/transport';

export const CHUNK_SIZE = 2 * 1024 * 1024;

interface Range {
  bytes: ArrayBuffer;
  /** The size of the whole file. */
  total: number;
}

interface RangeRequest {
  start: number;
  /** Infinity until a reply has told the size. */
  total: number;
  signal: AbortSignal;
}

export const readRange = async (address: string, { start, total: known, signal }: RangeRequest): Promise<Range> => {
  const headers = { Range: `bytes=${start}-${start + CHUNK_SIZE - 1}` };
  const reply = await fetch(address, { headers, credentials: 'same-origin', cache: 'no-store', signal });
  const announced = /^bytes (\d+)-(\d+)\/(\d+)$/.exec(reply.headers.get('Content-Range') ?? '');
  const [first = NaN, last = NaN, total = NaN] = announced?.slice(1).map(Number) ?? [];

  const isAsAsked = reply.status === 206 && first === start && last >= start && last - start < CHUNK_SIZE;
  const isSameFile = Number.isSafeInteger(total) && last < total && (known === Infinity || total === known);
  if (!isAsAsked || !isSameFile) {
    reply.body?.cancel().catch(() => undefined);
    throw new ApiError('暂时无法读取视频分段，请重试。', { status: reply.status });
  }
  const bytes = await reply.arrayBuffer();
  if (bytes.byteLength !== last - start + 1) throw new Error('视频分段传输中断，请重试。');
  return { bytes, total };
};
