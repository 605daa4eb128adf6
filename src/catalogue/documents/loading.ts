// From the address of a PDF to an open document, however long it takes to arrive, and what the learner reads when that
// fails.

import { createLifetime, createSlot, listen } from '../../core/lifetime';
import { asRecord, asText } from '../../core/values/outside';
import type { DeviceHeaders } from '../../core/session/device';
import { cancellation, failureStatus } from '../../core/session/transport';
import { isOnMediaHost } from '../media_address';
import { loadRenderer, startOpening, type DocumentSource, type OpenDocument } from './renderer';

/** Without a single byte for so long, the line is taken for dead. A large file on a slow line may take minutes. */
const LONGEST_SILENCE = 30_000;

/** Undefined for an address of another origin, which must not learn of the device or the learner. */
export const documentRequestOptions = (
  url: string,
  documentUrl: string,
  headers: DeviceHeaders = {},
  signal?: AbortSignal,
): RequestInit | undefined => {
  if (new URL(url, documentUrl).origin !== new URL(documentUrl).origin) return undefined;
  const kept = Object.entries(headers).filter(([name]) => /^(x-device-[a-z-]+|x-bcn-learner)$/i.test(name));
  return {
    credentials: 'same-origin',
    cache: 'no-store',
    redirect: 'error',
    headers: Object.fromEntries(kept),
    signal,
  };
};

const readBytes = async ({ body }: Response, onProgress: () => void): Promise<ArrayBuffer> => {
  const reader = body!.getReader();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value);
    onProgress();
  }
  return new Blob(parts).arrayBuffer();
};

const fetchDocumentBytes = async (url: string, options: RequestInit, onProgress: () => void): Promise<ArrayBuffer> => {
  const reply = await fetch(url, options);
  if (reply.ok) return readBytes(reply, onProgress);
  const isJson = /json/i.test(reply.headers.get('content-type') ?? '');
  const { reason } = asRecord(isJson && (await reply.json().catch(() => undefined)));
  throw Object.assign(new Error('The document was refused.'), { status: reply.status, reason: asText(reason) });
};

const findSource = async (
  url: string,
  headers: DeviceHeaders,
  signal: AbortSignal,
  onProgress: () => void,
): Promise<DocumentSource> => {
  const options = documentRequestOptions(url, location.href, headers, signal);
  if (options) return { data: await fetchDocumentBytes(url, options, onProgress) };
  // The renderer would send the learner's cookies to whichever host a course record names.
  if (!isOnMediaHost(new URL(url, location.href))) throw new Error('The document lies on an unknown host.');
  return { url, withCredentials: true };
};

const waitForDocumentLoad = <Result>(pending: Promise<Result>, signal: AbortSignal): Promise<Result> =>
  new Promise((resolve, reject) => {
    const giveUp = () => reject(cancellation());
    if (signal.aborted) giveUp();
    void pending.then(resolve, reject).finally(listen(signal, 'abort', giveUp));
  });

/** The caller has to destroy the document. `signal` ends the load, and has no effect afterwards. */
export const openDocument = async (url: string, headers: DeviceHeaders, signal: AbortSignal): Promise<OpenDocument> => {
  const attempt = createLifetime();
  attempt.listen(signal, 'abort', attempt.end);
  const patience = createSlot();
  const waitOn = () => patience.hold(attempt.after(LONGEST_SILENCE, attempt.end));
  let task: ReturnType<typeof startOpening> | undefined;
  waitOn();
  try {
    const parts = Promise.all([loadRenderer(), findSource(url, headers, attempt.signal, waitOn)]);
    task = startOpening(...(await waitForDocumentLoad(parts, attempt.signal)));
    task.onProgress = waitOn;
    waitOn();
    return await waitForDocumentLoad(task.promise, attempt.signal);
  } catch (failure) {
    task?.destroy().catch(() => undefined);
    throw failure;
  } finally {
    attempt.end();
  }
};

export const documentLoadError = (failure: unknown): string => {
  const status = failureStatus(failure);
  if (status === 404) return '这份 PDF 暂时不可用；如上方有“双语文本”，可切换后继续阅读。';
  if (status === 401) return '登录状态已失效，请重新登录后打开文档。';
  if (asRecord(failure).reason === 'Media file is not registered in course catalog.') {
    return '这份 PDF 尚未正确关联课程，请先使用双语文本阅读。';
  }
  if (status === 403) return '文稿服务暂时拒绝了这次读取，请重试；如仍失败，可先使用双语文本阅读。';
  return 'PDF 暂时无法加载，可重试；如上方有“双语文本”，也可切换后继续阅读。';
};
