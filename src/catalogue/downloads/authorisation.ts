// What the server lets an account save: a course's list of resources and the ticket for one file. Both are checked
// strictly, because a host fetches and stores whatever a ticket names.

import { asRecord, asText, isOneOf, isText, parseAddress, type JsonRecord } from '../../core/values/outside';
import type { DeviceHeaders } from '../../core/session/device';
import { plainBuildTag, plainFailure, plainName } from '../../core/session/problem_facts';
import { clockError } from '../../core/session/server_clock';
import { ApiError, fetchWithin, uncachedRequest } from '../../core/session/transport';
import type { Course } from '../course';

export const TICKET_ADDRESS = '/api/downloads/ticket';
/**
 * In milliseconds. A ticket that lasts exactly this long still passes.
 */
export const MAX_TICKET_LIFE = 5 * 60_000;

const MAX_RESOURCES = 100;
/**
 * Replies with these statuses are reported as a service that is not connected, whatever their body
 * says.
 */
const NOT_CONNECTED = [404, 405, 501];
const KINDS = ['document', 'media'] as const;
/**
 * The steps at which a download can fail. `downloadProblemInfo` reports any other value as
 * 'unknown'.
 */
const PHASES = ['resources', 'ticket', 'destination', 'transfer', 'save'] as const;

export type DownloadKind = (typeof KINDS)[number];

export interface DownloadResource {
  path: string;
  kind: DownloadKind;
  label: string;
}

export interface DownloadTicket {
  url: string;
  fileName: string;
  kind: DownloadKind;
  /**
   * Milliseconds since 1970, by the server's clock when it comes from `validateDownloadTicket` and
   * by the device's after `readFreshTicket`.
   */
  expiresAt: number;
}

/** How a request of a download is sent, and what ends it. */
export interface Asker {
  headers: DeviceHeaders;
  signal: AbortSignal;
}

/** Refuses redirects, which could lead the device's headers anywhere. */
export const downloadRequest = ({ headers, signal }: Asker, body?: object): RequestInit => ({
  ...uncachedRequest(headers, body),
  redirect: 'error',
  signal,
});

/**
 * The server's own message is preferred to the fallback, but cut to 240 characters, since it ends
 * up in front of the learner.
 */
export const refusalOf = (status: number, body: unknown, fallback: string): ApiError => {
  const { error, code } = asRecord(body);
  return new ApiError((asText(error) || fallback).slice(0, 240), { status, code: asText(code) });
};

const askService = (address: string, request: RequestInit, notConnected: string): Promise<JsonRecord> =>
  fetchWithin(address, request, 0, async (reply) => {
    // A body that is not JSON becomes undefined and counts as not connected even with status 200,
    // as when a web page answers in place of the service. This comes before the `ok` check, so a
    // 404 with a JSON body gets the same message.
    const body: unknown = await reply.json().catch(() => undefined);
    if (body === undefined || NOT_CONNECTED.includes(reply.status))
      throw new ApiError(notConnected, { status: reply.status });
    if (!reply.ok) throw refusalOf(reply.status, body, '下载服务暂时不可用，请稍后重试。');
    return asRecord(body);
  });

/**
 * Only the end of the name counts, in any case: 'a/B.PDF' is a document, and 'a.pdf.zip' has no
 * kind and is refused by the callers.
 */
const kindByExtension = (name: string): DownloadKind | undefined => {
  if (/\.pdf$/i.test(name)) return 'document';
  return /\.(mp4|mp3|m4a|webm|ogg|wav|vtt|srt)$/i.test(name) ? 'media' : undefined;
};

/**
 * Refusing "%" keeps out encoded separators and dots. Only a whole segment of ".." is refused, so
 * 'a/../b.pdf' fails and 'a..b.pdf' passes. A single leading slash is allowed, two are not, as
 * they would begin a host name.
 */
const isPlainPath = (path: unknown): path is string =>
  isText(path) && /^(?!\/\/)[^?#\\:%\p{Cc}]{1,1200}$/u.test(path) && !path.split('/').includes('..');

/** Throws if a single row is bad. */
export const readDownloadResources = (reply: JsonRecord, { id, sourceId }: Course): DownloadResource[] => {
  const { ok, sourceSystem, courseId, appCourseId, items } = reply;
  // The reply must name the course by both of its ids, the site's and the app's, so that a list
  // for another course is not shown under this one.
  const isOfCourse = ok === true && sourceSystem === 'learn' && courseId === sourceId && appCourseId === id;
  if (!isOfCourse || !Array.isArray(items) || items.length > MAX_RESOURCES)
    throw new Error('下载清单与当前课程不一致。');

  // Paths are compared as written, so 'a.pdf' and 'a.PDF' count as two resources.
  const paths = new Set<string>();
  return items.map(asRecord).map(({ path, kind: toldKind, label }) => {
    if (!isPlainPath(path) || paths.has(path)) throw new Error('下载清单包含无效资源。');
    paths.add(path);
    const kind = kindByExtension(path);
    // The extension and the kind that the server tells must agree. 'a.mp4' told as a document
    // throws, and so does 'a.mkv', which has no known kind.
    if (!kind || kind !== toldKind) throw new Error('下载资源类型不一致。');
    return { path, kind, label: (asText(label) || '授权资源').slice(0, 100) };
  });
};

export const requestDownloadResources = async (course: Course, asker: Asker): Promise<DownloadResource[]> => {
  const { sourceSystem, sourceId, id } = course;
  // Without both ids the reply could not be matched to the course, so nothing is requested.
  if (sourceSystem !== 'learn' || !sourceId || !id) throw new Error('当前课程尚未完成网站课程映射。');
  const query = new URLSearchParams({ courseId: sourceId, appCourseId: id }).toString();
  const notConnected = '授权资源清单暂未接通，请稍后重试。';
  const reply = await askService(`/api/downloads/resources?${query}`, downloadRequest(asker), notConnected);
  return readDownloadResources(reply, course);
};

/** Characters that not every file system allows in a name. */
export const FORBIDDEN_IN_NAMES = /[/\\:*?"<>|\p{Cc}]/gu;

/**
 * The first pattern refuses the empty name, "." and "..". `match` is used because
 * FORBIDDEN_IN_NAMES is global: `test` would remember its position between calls and could miss a
 * character in the next name.
 */
const isFileName = (name: unknown): name is string =>
  isText(name) && name.length <= 180 && !/^\.{0,2}$/.test(name) && !name.match(FORBIDDEN_IN_NAMES);

export const validateDownloadTicket = (reply: JsonRecord, origin: string, now: number): DownloadTicket => {
  const { ok, kind, fileName } = reply;
  if (ok !== true || !isOneOf(KINDS, kind)) throw new Error('下载授权未完成，请重新申请。');

  // An address that equals origin and path has no user name, password, query or fragment.
  const url = parseAddress(asText(reply.downloadUrl), origin);
  // The parser has already resolved dot segments, so the pattern sees the path that would really
  // be fetched. It allows one segment of 20 to 80 characters after the folder.
  if (!url || url.href !== origin + url.pathname || !/^\/api\/downloads\/[\w-]{20,80}$/.test(url.pathname)) {
    throw new Error('下载授权地址无效。');
  }
  const expiresAt = Date.parse(asText(reply.expiresAt));
  // An unreadable date parses to NaN, for which both comparisons are false. The negation around
  // them turns that into a refusal; testing for the opposite conditions with "or" would let it
  // pass.
  if (!(expiresAt > now && expiresAt <= now + MAX_TICKET_LIFE))
    throw new Error('下载授权已过期或时效无效，请重新申请。');
  if (!isFileName(fileName)) throw new Error('下载文件名无效。');
  // The kind decides how the file is handled later, so a name with another kind's extension is
  // refused.
  if (kindByExtension(fileName) !== kind) throw new Error(kind === 'document' ? '文档类型无效。' : '媒体类型无效。');
  return { url: url.href, fileName, kind, expiresAt };
};

/** The ticket's end is told by the device's clock, as which a host reads it. */
export const readFreshTicket = (reply: JsonRecord): DownloadTicket => {
  // `clockError` is how far the device is ahead of the server. With 5,000 ms, a device time of
  // 100,000 is checked as 95,000, and a ticket ending at 200,000 by the server ends at 205,000 by
  // the device.
  const ticket = validateDownloadTicket(reply, location.origin, Date.now() - clockError());
  return { ...ticket, expiresAt: ticket.expiresAt + clockError() };
};

export const requestDownloadTicket = async (
  { sourceId: courseId }: Course,
  { path, kind, label }: DownloadResource,
  asker: Asker,
): Promise<DownloadTicket> => {
  if (!courseId || !path) throw new Error('当前课程没有可申请的下载资源。');
  const request = downloadRequest(asker, { courseId, path, title: label });
  const reply = await askService(TICKET_ADDRESS, request, '下载服务尚未接通，暂时不能保存文件。');
  const ticket = readFreshTicket(reply);
  // A ticket can be valid in itself and still be for the other kind than the row that was pressed.
  if (ticket.kind !== kind) throw new Error('下载资源类型不匹配。');
  return ticket;
};

/** Learners send screenshots of this record to support. */
export const downloadProblemInfo = (course: Course, failure: unknown, phase: unknown, buildTag?: string) => ({
  phase: isOneOf(PHASES, phase) ? phase : 'unknown',
  sourceSystem: plainName(course.sourceSystem),
  sourceId: plainName(course.sourceId),
  appCourseId: plainName(course.id),
  ...plainFailure(failure, 'DOWNLOAD_UNCLASSIFIED'),
  frontend: plainBuildTag(buildTag),
});
