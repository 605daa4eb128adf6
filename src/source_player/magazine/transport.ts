// Answers the player in place of a course service when it shows a magazine issue. The session is that of the app, and
// there is no lease.

import { issuePath } from '../../catalogue/magazine/issues';
import { asRecord, isText } from '../../core/values/outside';
import { ApiError } from '../../core/session/transport';
import type { MediaTransport } from '../session/source_requests';

/**
 * For 'issue-3' this is /api/v3/magazine/issue-3/player185. The download bar takes the quiz from
 * the same folder.
 */
export const mediaFolder = (id: string): string => `${issuePath(id)}/player185`;

const readAccountId = async (request: RequestInit): Promise<string> => {
  const reply = await fetch('/api/auth/me', request);
  const user = asRecord(reply.ok && asRecord(await reply.json().catch(() => undefined)).user);
  // The first id that is neither empty nor 0 counts. A refused reply or a body that is not JSON
  // yields none, and so ends in the 401 below.
  const told = user.sourceAccountId || user.userId || user.id || user.accountId;
  const account = isText(told) || typeof told === 'number' ? String(told) : '';
  if (!/^[\w.:-]{1,160}$/.test(account)) throw new ApiError('请重新登录后播放本期。', { status: 401 });
  return account;
};

export const magazineMediaRequest =
  (id: string): MediaTransport =>
  async (action, body, { headers, signal }) => {
    // A body that names no issue counts as meant for this one.
    const { contentId = id } = asRecord(body);
    if (contentId !== id) throw new ApiError('外刊期号不一致。');
    // With no lease to renew or give back, other actions succeed without a request.
    if (action !== 'session' && action !== 'authorize') return {};

    const folder = mediaFolder(id);
    const video = `${folder}/episode.mp4`;
    const request: RequestInit = { headers, signal, credentials: 'same-origin', cache: 'no-store', redirect: 'error' };
    // HEAD asks whether the film may be fetched without loading it. A session needs this too,
    // before the account is read.
    const { ok, status } = await fetch(video, { ...request, method: 'HEAD' });
    if (!ok) throw new ApiError(status === 401 ? '请登录后播放本期。' : '本期暂时无法播放，请重试。', { status });

    if (action === 'session') return { accountKey: `magazine-${await readAccountId(request)}`, phoneHint: '已登录' };
    return { video, en: `${folder}/en.vtt`, zh: `${folder}/zh.vtt`, both: `${folder}/both.vtt`, burnedInCaption: 'en' };
  };
