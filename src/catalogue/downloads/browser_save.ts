// Saving a file in a plain browser: the page fetches it, and hands it over through a link.

import type { Dispose } from '../../core/lifetime';
import { asRecord, asText, parseAddress } from '../../core/values/outside';
import { isOnMediaHost } from '../media_address';
import { downloadRequest, refusalOf, type Asker, type DownloadKind, type DownloadTicket } from './authorisation';

/** Of a reply that names the file on the media host instead of holding it. */
const browserDownloadType = 'application/vnd.bcn.authorized-download+json';

const fileTypes: Record<DownloadKind, RegExp> = {
  document: /^application\/pdf$/,
  media: /^(audio\/|video\/|(text\/vtt|application\/octet-stream|application\/x-subrip)$)/,
};

const mediaTypeOf = ({ headers }: Response): string =>
  (headers.get('content-type') ?? '').replace(/;.*/, '').trim().toLowerCase();

export const holdsFile = (reply: Response, kind: DownloadKind): boolean => fileTypes[kind].test(mediaTypeOf(reply));

export const requestFile = async (
  url: string,
  asker: Asker,
  refused: string,
  maxLength?: number,
): Promise<Response> => {
  const reply = await fetch(url, downloadRequest(asker));
  if (!reply.ok) throw refusalOf(reply.status, await reply.json().catch(() => undefined), refused, maxLength);
  return reply;
};

export const readFile = async (reply: Response, kind: DownloadKind, wrongFormat: string): Promise<Blob> => {
  if (holdsFile(reply, kind)) return reply.blob();
  await reply.body?.cancel();
  throw new Error(wrongFormat);
};

const readMediaAddress = async (reply: Response): Promise<string> => {
  const { ok, url: told } = asRecord(await reply.json().catch(() => undefined));
  const url = parseAddress(asText(told), location.origin);
  if (ok !== true || !isOnMediaHost(url) || url.href !== `https://${url.hostname}${url.pathname}${url.search}`) {
    throw new Error('下载地址无效，请重新申请。');
  }
  return url.href;
};

/** The file itself or, for media that the server does not pass on, its address on the media host. */
export const redeemTicket = async (
  { url, kind }: DownloadTicket,
  { headers, signal }: Asker,
): Promise<Blob | string> => {
  const asker = { headers: kind === 'media' ? { ...headers, Accept: browserDownloadType } : headers, signal };
  const reply = await requestFile(url, asker, '下载未完成，请重新申请。');
  if (kind === 'media' && mediaTypeOf(reply) === browserDownloadType) return readMediaAddress(reply);
  const file = await readFile(reply, kind, '收到的文件格式不正确，请重新申请。');
  if (file.size === 0) throw new Error('收到的文件为空，请重新申请。');
  return file;
};

/** Points the link at a file or an address until the result is called. Only a file is saved without a press. */
export const offerThroughLink = (link: HTMLAnchorElement, file: Blob | string, fileName: string): Dispose => {
  const isLocal = typeof file !== 'string';
  const href = isLocal ? URL.createObjectURL(file) : file;
  Object.assign(link, { href, download: fileName, rel: 'noopener noreferrer' });
  if (isLocal) link.click();
  return () => {
    link.removeAttribute('href');
    if (isLocal) URL.revokeObjectURL(href);
  };
};
