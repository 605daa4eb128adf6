// JSON requests to the learning server: time limits, cancellation, and what counts as a failure. Nothing is retried.

import { deviceHeaders, type DeviceHeaders } from './device';
import { addressForOwner } from './learner_scope';
import { noteServerTime } from './server_clock';
import { createLifetime, wait } from '../lifetime';
import { asNumber, asRecord, asText, hasChinese, isRecord, type JsonRecord } from '../values/outside';
import { signals } from '../signals';
import { tabStorage, tryStore } from '../storage/storage';

export const DELETION_HEADERS_KEY = 'bcnDeletionHeaders';
/** The message of a refusal that came without a text. */
export const UNEXPLAINED_FAILURE = '请求失败';
const DEFAULT_TIMEOUT = 15_000;

/** A reply outside 2xx or, with the status 0, a request that ran out of time. */
export class ApiError extends Error {
  readonly code: string;
  readonly status: number;
  /** Seconds. */
  readonly retryAfter: number;

  constructor(message: string, { code = '', status = 0, retryAfter = 0 } = {}) {
    super(message);
    this.name = 'ApiError';
    this.code = code;
    this.status = status;
    this.retryAfter = retryAfter;
  }
}

/** The HTTP status of a failure; 0 when no reply came. */
export const failureStatus = (failure: unknown): number => asNumber(asRecord(failure).status);

export const failureCode = (failure: unknown): string => asText(asRecord(failure).code);

/** What to tell the learner. A lost connection comes with the platform's English text, which nobody should read. */
export const failureMessage = (failure: unknown, fallback: string): string => {
  const message = asText(asRecord(failure).message);
  return hasChinese(message) ? message : fallback;
};

export const isCancelled = (failure: unknown): boolean => asRecord(failure).name === 'AbortError';

export const cancellation = (message = '请求已取消'): Error =>
  Object.assign(new Error(message), { name: 'AbortError' });

const STRANGE_SESSION = ['ACCOUNT_MISMATCH', 'LEARNER_SCOPE_REJECTED'];

/** For every refusal: the device's session may have ended, or be another account's by now. */
export const noteRefusal = (status: number, body: unknown): void => {
  if (status === 401 || STRANGE_SESSION.includes(asText(asRecord(body).code))) signals.signInRefused.announce();
};

const replyFailure = (status: number, body: JsonRecord) => {
  noteRefusal(status, body);
  return new ApiError(asText(body.error) || UNEXPLAINED_FAILURE, {
    code: asText(body.code),
    status,
    retryAfter: asNumber(body.retryAfter),
  });
};

/** Sends a request and reads its reply within one time limit; a limit of 0 means none. */
export const fetchWithin = async <Result>(
  address: string,
  { signal, ...request }: RequestInit,
  timeout: number,
  read: (reply: Response, limit: AbortSignal) => Promise<Result>,
): Promise<Result> => {
  if (signal?.aborted) throw cancellation();
  const limit = new AbortController();
  const watch = createLifetime();
  if (signal) watch.listen(signal, 'abort', () => limit.abort());
  if (timeout > 0) watch.after(timeout, () => limit.abort());
  try {
    const reply = await fetch(address, { ...request, signal: limit.signal });
    // Any other reply may be an old one that the browser has kept.
    if (request.method === 'POST' || request.cache === 'no-store') noteServerTime(reply);
    return await read(reply, limit.signal);
  } catch (failure) {
    if (signal?.aborted) throw cancellation();
    if (limit.signal.aborted) throw new ApiError('连接超时，请稍后重试。', { code: 'REQUEST_TIMEOUT' });
    throw failure;
  } finally {
    watch.end();
  }
};

/** The empty records that stand for replies without one, each with what was read in its place: '' for an empty body. */
const standIns = new WeakMap<JsonRecord, unknown>();

const standInFor = (content: unknown): JsonRecord => {
  const reply = {};
  standIns.set(reply, content);
  return reply;
};

/** The failure for a reply that is cut off, no JSON, or of the wrong shape. */
export const brokenReply = () => new ApiError('服务器的回复不完整，请稍后重试。', { code: 'BROKEN_REPLY' });

/** Throws when this empty record stands for a reply that was no JSON, and not for one that the server has sent. */
export const requireJson = (reply: JsonRecord): JsonRecord => {
  if (standIns.has(reply)) throw brokenReply();
  return reply;
};

/** `requireJson` for a request whose reply need not tell anything: an empty body that has arrived whole confirms it. */
export const requireConfirmation = (reply: JsonRecord): JsonRecord =>
  standIns.get(reply) === '' ? reply : requireJson(reply);

/** With a year's records a journal has megabytes. Read in one go, they would stop an old phone for a second. */
const readInPieces = async (body: ReadableStream<Uint8Array>): Promise<unknown> => {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  const pieces: string[] = [];
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    pieces.push(decoder.decode(piece.value, { stream: true }));
  }
  const text = pieces.join('');
  await wait(0);
  const parsed: unknown = JSON.parse(text);
  await wait(0);
  return parsed;
};

const readWhole = async (reply: Response): Promise<unknown> => {
  const text = await reply.text();
  // WebKit also reads '' when the connection was lost before the body.
  const isEmpty = !text && !asNumber(reply.headers.get('Content-Length'));
  return isEmpty ? '' : JSON.parse(text);
};

/** Only for journals: the browser may take other replies for broken off when they are read in pieces, and not keep them. */
const readJson = (address: string, reply: Response): Promise<unknown> =>
  reply.body && /^\/api\/(learning|v3)\/journal\b/.test(address) ? readInPieces(reply.body) : readWhole(reply);

/** Names the page's account to the server. A reply that is no JSON record counts as the empty record. */
export const fetchJsonPayload = (
  address: string,
  request: RequestInit = {},
  timeout = DEFAULT_TIMEOUT,
): Promise<JsonRecord> =>
  fetchWithin(addressForOwner(address), request, timeout, async (reply, limit) => {
    const parsed = await readJson(address, reply).catch((failure: unknown) => {
      if (limit.aborted) throw failure;
    });
    const body = isRecord(parsed) ? parsed : standInFor(parsed);
    if (!reply.ok) throw replyFailure(reply.status, body);
    return body;
  });

/** A GET or, with a body, a JSON POST. */
const jsonRequest = (headers: DeviceHeaders, body?: object): RequestInit =>
  body
    ? { method: 'POST', headers: { 'Content-Type': 'application/json', ...headers }, body: JSON.stringify(body) }
    : { headers };

/** The description of a request that passes every cache, for `fetchJsonPayload`. */
export const uncachedRequest = (headers: DeviceHeaders, body?: object): RequestInit => ({
  ...jsonRequest(headers, body),
  credentials: 'same-origin',
  cache: 'no-store',
});

let leftForDeletion = false;

/** Leaves for the account-deletion page, once, however many replies ask for it. */
export const openAccountDeletion = (): void => {
  if (leftForDeletion) return;
  leftForDeletion = true;
  tryStore(tabStorage(), DELETION_HEADERS_KEY, JSON.stringify(deviceHeaders()));
  signals.leavingPage.announce('deletion');
  location.replace(new URL('./v3-account-deletion.html', location.href).pathname);
};

/** The app's everyday request. A POST has no time limit unless one is given, because it may already have had effect. */
export const apiJson = async (
  path: string,
  body?: object,
  timeout = body ? 0 : DEFAULT_TIMEOUT,
  extraHeaders: DeviceHeaders = {},
  signal?: AbortSignal,
): Promise<JsonRecord> => {
  try {
    const request = jsonRequest({ ...deviceHeaders(), ...extraHeaders }, body);
    return await fetchJsonPayload(path, { ...request, signal }, timeout);
  } catch (failure) {
    if (failureStatus(failure) === 423 && failureCode(failure) === 'ACCOUNT_DELETING') openAccountDeletion();
    throw failure;
  }
};

/** How a widget is handed its way to the server. */
export type JsonApi = (path: string, body?: object) => Promise<JsonRecord>;

/** `apiJson` for a form that somebody waits in front of: a POST has a time limit too, and a broken reply fails. */
export const timedApiJson: JsonApi = (path, body) => apiJson(path, body, DEFAULT_TIMEOUT).then(requireJson);

/** `timedApiJson` for a request that only has to be confirmed. */
export const timedConfirmation: JsonApi = (path, body) =>
  apiJson(path, body, DEFAULT_TIMEOUT).then(requireConfirmation);
