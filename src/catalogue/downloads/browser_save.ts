// Saving a file in a plain browser: the page fetches it, and hands it over through a link.

import type { Dispose } from '../../core/lifetime';
import { asRecord, asText, parseAddress } from '../../core/values/outside';
import { isOnMediaHost } from '../media_address';
import { downloadRequest, refusalOf, type Asker, type DownloadKind, type DownloadTicket } from './authorisation';

/** The type of a reply that names the file on the media host instead of holding it. */
const browserDownloadType = 'application/vnd.bcn.authorized-download+json';

const fileTypes: Record<DownloadKind, RegExp> = {
  document: /^application\/pdf$/,
  media: /^(audio\/|video\/|(text\/vtt|application\/octet-stream|application\/x-subrip)$)/,
};

/** What the learner reads when there is no file to save. */
export const missingFileWords = {
  refused: '下载未完成，请重新申请。',
  wrongType: '收到的文件格式不正确，请重新申请。',
  empty: '收到的文件为空，请重新申请。',
  broken: '收到的 PDF 不完整，请重新申请。',
};

const mediaTypeOf = ({ headers }: Response): string =>
  (headers.get('content-type') ?? '').replace(/;.*/, '').trim().toLowerCase();

/** A PDF may have other bytes before the mark with which it begins. Readers allow so many. */
const PDF_BEGINS_WITHIN = 1024;

const readFile = async (reply: Response, kind: DownloadKind, words: typeof missingFileWords): Promise<Blob> => {
  if (!fileTypes[kind].test(mediaTypeOf(reply))) {
    await reply.body?.cancel();
    throw new Error(words.wrongType);
  }
  const file = await reply.blob();
  if (file.size === 0) throw new Error(words.empty);
  if (kind === 'document' && !(await file.slice(0, PDF_BEGINS_WITHIN).text()).includes('%PDF-')) {
    throw new Error(words.broken);
  }
  return file;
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
  words = missingFileWords,
): Promise<Blob | string> => {
  const asker = { headers: kind === 'media' ? { ...headers, Accept: browserDownloadType } : headers, signal };
  const reply = await fetch(url, downloadRequest(asker));
  if (!reply.ok) throw refusalOf(reply.status, await reply.json().catch(() => undefined), words.refused);
  const isNamed = kind === 'media' && mediaTypeOf(reply) === browserDownloadType;
  return isNamed ? readMediaAddress(reply) : readFile(reply, kind, words);
};

/**
 * Points the link at a file or an address, until the result is called. A file is saved at once; an address waits for a
 * press.
 */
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
