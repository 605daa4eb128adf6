// The files of an episode or a magazine issue that a member may save, and the tickets for them. Each ticket opens one
// file once.

import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { FastifyReply } from 'fastify';
import * as v from 'valibot';
import { beijingDay } from '../../src/core/values/beijing_days';
import { accountById, phoneHint } from '../accounts/accounts';
import { Refusal } from '../core/failures';
import { requireSession, type Session } from '../core/guard';
import { identifier, queryText, readBody, text } from '../core/input';
import { accountOwner, recordsOfKind } from '../core/records';
import type { RouteFamily, Services } from '../core/services';
import {
  documentFile,
  documentLabels,
  documentsOf,
  mediaFile,
  sampleFolder,
  subtitleFile,
  type Episode,
} from './episode';
import { playableEpisodes, requireIssue } from './episodes';
import { withWatermark } from './watermark';

/**
 * The app refuses a ticket that is valid for more than five minutes by the learner's clock, which may be a little
 * behind.
 */
const TICKET_LASTS = 4 * 60_000;
/**
 * This counts tickets handed out, not files fetched, so a ticket that lapses unused still costs
 * one.
 */
export const TICKETS_A_DAY = 30;

interface Resource {
  path: string;
  kind: 'document' | 'media';
  label: string;
}

/**
 * Keyed by the extension with its dot, as extname gives it. sendCopy takes an entry for granted,
 * so a new kind of file needs its type here too.
 */
const fileTypes: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.mp4': 'video/mp4',
  '.m4a': 'audio/mp4',
  '.vtt': 'text/vtt; charset=utf-8',
};

/**
 * A magazine wish names only the issue, and the server picks the file. Valibot drops keys that an
 * object schema does not list, so an issue in the result means that the first form matched.
 */
const ticketSchema = v.union([
  v.object({ kind: v.literal('magazine'), issue: identifier }),
  v.object({ courseId: identifier, path: text(1200) }),
]);

/**
 * Each account has one record, under the key 'today', which the first ticket of a later day
 * overwrites.
 */
const quotaRecords = recordsOfKind<{ day: string; tickets: number }>('download-quota');

const resourcesOf = (episode: Episode): Resource[] => [
  ...documentsOf(episode).map((kind): Resource => ({
    path: documentFile(episode, kind),
    kind: 'document',
    label: documentLabels[kind],
  })),
  { path: mediaFile(episode), kind: 'media', label: episode.media === 'video' ? '本期视频' : '本期音频' },
  { path: subtitleFile(episode, 'both'), kind: 'media', label: '双语字幕' },
];

/** Not 404, because the app would conclude that the whole service is missing. */
const refusedResource = () => new Refusal(403, 'DOWNLOAD_NOT_OFFERED', '这份资料不在本期的可下载清单中。');

/**
 * A missing id finds no episode, so it is refused just as an unknown one is.
 */
const requireOffering = (id: string | undefined): Episode => {
  const episode = playableEpisodes('learn').find((candidate) => candidate.id === id);
  if (!episode) throw refusedResource();
  return episode;
};

/** Only paths from the episode's own list are accepted, so no request can name another file. */
const wantedFile = (wish: v.InferOutput<typeof ticketSchema>) => {
  const episode = 'issue' in wish ? requireIssue(wish.issue) : requireOffering(wish.courseId);
  // An issue without the handout mark also gets this path, but its resources lack it, so the
  // search below refuses the wish.
  const wantedPath = 'issue' in wish ? documentFile(episode, 'handout') : wish.path;
  const resource = resourcesOf(episode).find(({ path }) => path === wantedPath);
  if (!resource) throw refusedResource();
  // Windows forbids these characters in file names. Each becomes a space, so the title 'A/B' with
  // the label 双语字幕 is saved as 'A B-双语字幕.vtt'.
  const name = `${episode.titleZh}-${resource.label}`.replace(/[<>:"/\\|?*]/g, ' ');
  return { ...resource, fileName: name + extname(resource.path) };
};

const countTicket = ({ store, now }: Services, session: Session) => {
  const quota = quotaRecords(store, accountOwner(session));
  const day = beijingDay(now());
  const used = quota.get('today');
  // A count from another day is ignored. After 29 tickets today this gives 30, which passes; the
  // next gives 31 and is refused before the record changes.
  const tickets = used?.day === day ? used.tickets + 1 : 1;
  if (tickets > TICKETS_A_DAY)
    throw new Refusal(429, 'DOWNLOAD_QUOTA_REACHED', '今日下载次数已用完，明天可以继续申请。');
  quota.put('today', { day, tickets });
};

/** Sends a file of the sample content as the account's own copy. */
export const sendCopy = async (reply: FastifyReply, { store }: Services, { accountId }: Session, path: string) => {
  const holder = phoneHint(accountById(store, accountId).login);
  // The path is joined as it stands. Callers must take it from an episode's own files, as the
  // ticket route and the magazine do.
  const file = await readFile(join(sampleFolder, path));
  const copy = path.endsWith('.pdf') ? withWatermark(file, `For the personal study of ${holder} only`) : file;
  return reply.type(fileTypes[extname(path)]!).send(copy);
};

export const downloadRoutes: RouteFamily = (app, services) => {
  // Tickets live in memory, so a restart of the server voids those still open.
  const tickets = new Map<string, { accountId: string; path: string; expiresAt: number }>();
  // A ticket is void from the very millisecond at which it expires. Handing out a ticket calls
  // this to keep the map small, and fetching a file calls it so that a lapsed ticket is not found.
  const dropLapsedTickets = () => {
    for (const [token, { expiresAt }] of tickets) if (expiresAt <= services.now()) tickets.delete(token);
  };

  app.get('/api/downloads/resources', (request) => {
    requireSession(services, request);
    const episode = requireOffering(queryText(request, 'courseId'));
    return {
      ok: true,
      sourceSystem: 'learn',
      courseId: episode.id,
      appCourseId: episode.id,
      items: resourcesOf(episode),
    };
  });

  app.post('/api/downloads/ticket', (request) => {
    const session = requireSession(services, request);
    // The file is settled before the ticket is counted, so a refused wish takes nothing from the
    // quota.
    const { path, kind, fileName } = wantedFile(readBody(request, ticketSchema));
    countTicket(services, session);
    dropLapsedTickets();
    const token = randomBytes(24).toString('base64url');
    const expiresAt = services.now() + TICKET_LASTS;
    tickets.set(token, { accountId: session.accountId, path, expiresAt });
    return {
      ok: true,
      kind,
      fileName,
      downloadUrl: `/api/downloads/${token}`,
      expiresAt: new Date(expiresAt).toISOString(),
    };
  });

  // A HEAD request would use up the ticket.
  app.get<{ Params: { token: string } }>('/api/downloads/:token', { exposeHeadRoute: false }, (request, reply) => {
    const session = requireSession(services, request);
    dropLapsedTickets();
    const ticket = tickets.get(request.params.token);
    // An unknown, used or lapsed ticket is undefined here and fails the comparison too. Another
    // account's ticket gets the same answer and stays valid for its owner.
    if (ticket?.accountId !== session.accountId) {
      throw new Refusal(410, 'DOWNLOAD_TICKET_INVALID', '下载授权已使用或已过期，请重新申请。');
    }
    // Removed before the file is read, so a second request during the sending finds no ticket.
    tickets.delete(request.params.token);
    return sendCopy(reply, services, session, ticket.path);
  });
};
