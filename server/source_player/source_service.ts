// The course service of each source: the connection, the authorisation of an episode, its lease and its files.

import type { FastifyInstance } from 'fastify';
import * as v from 'valibot';
import { CONTENT_SOURCES, type ContentSource } from '../../src/core/session/account_session';
import { disconnectSource, requireConnection } from '../accounts/sign_in/connections';
import { burnedInCaption } from '../catalogue/courses';
import { sampleFolder } from '../catalogue/episode';
import { requireEpisode } from '../catalogue/episodes';
import { studyMaterial } from '../catalogue/study_guides';
import { Refusal } from '../core/failures';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import { emptyBody, identifier, readBody, text } from '../core/input';
import type { RouteFamily, Services } from '../core/services';
import { assetFile, episodeIdOf, mediaAddress, movedMediaAddress, subtitleAddresses } from './assets';
import { endLease, grantLease, renewLease } from './leases';

/**
 * Without an address to reuse, the empty default goes on to `mediaAddress`, which thus gets a
 * string in either case.
 */
const authorizeSchema = v.object({ contentId: identifier, reuseVideo: v.optional(text(2000), '') });

/**
 * Shared by heartbeat and stop. The seconds are added to the lease's sum as they are, so the
 * limits here are what keeps that sum from falling or jumping: whole numbers from 0 to 3600 for
 * one report.
 */
const reportSchema = v.object({
  contentId: identifier,
  playbackLease: text(200),
  // Absent from the stop of the bedtime player.
  seconds: v.optional(v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(3600)), 0),
});

/**
 * The source comes from the path and never from the body. It becomes part of the lease and of each
 * report, so a lease of one source cannot be renewed or stopped through the routes of another.
 */
const addSourceRoutes = (app: FastifyInstance, services: Services, source: ContentSource) => {
  const base = `/api/v3/source/${source}`;

  app.get(`${base}/session`, (request) => ({
    connected: true,
    ...requireConnection(services, request, source).connection,
  }));

  app.post(`${base}/authorize`, (request) => {
    // Comes before the body is read, so a client without a connection is told so even if its
    // request is malformed.
    const { session } = requireConnection(services, request, source);
    const { contentId, reuseVideo } = readBody(request, authorizeSchema);
    // Has to come before the lease. An unknown episode would otherwise leave a lease that takes up
    // one of the account's playing devices until it expires.
    const episode = requireEpisode(source, contentId);
    return {
      playbackLease: grantLease(services, { session, source, contentId }),
      video: services.mediaHasMoved() ? movedMediaAddress(episode) : mediaAddress(episode, reuseVideo),
      ...subtitleAddresses(episode),
      burnedInCaption: burnedInCaption(episode),
      study: studyMaterial(episode),
    };
  });

  app.post(`${base}/heartbeat`, (request) => {
    const { session } = requireConnection(services, request, source);
    // False for a lease that is unknown, stopped, expired or held by another device; the player
    // gets the same answer for all of these. In the stopped and expired cases the seconds have
    // been booked nonetheless.
    if (!renewLease(services, { session, source, ...readBody(request, reportSchema) })) {
      throw new Refusal(409, 'LEASE_EXPIRED', '播放授权已过期，请重试。播放位置已保留。');
    }
    return {};
  });

  // Needs no connection, so that a player can give its lease back after another tab has disconnected.
  app.post(`${base}/stop`, (request) => {
    // A stop that matches no lease is answered like any other, because `endLease` passes on no
    // result. A repeated stop raises the lease's count and does no harm to its state.
    endLease(services, { session: requireSession(services, request), source, ...readBody(request, reportSchema) });
    return {};
  });

  app.post(`${base}/disconnect`, (request) => {
    const session = requireSession(services, request);
    readBody(request, emptyBody);
    disconnectSource(services.store, session, source);
    return {};
  });

  // Needs no lease, because a paused player has none and still loads and seeks.
  app.get<{ Params: { asset: string } }>(`${base}/asset/:asset`, (request, reply) => {
    // The files need the same connection as the authorisation, so an address handed out earlier
    // stops working after a disconnect.
    requireConnection(services, request, source);
    const { asset } = request.params;
    // The episode is found from the asset's name and has to be playable in this source before its
    // file is chosen. An address of another source's episode therefore ends in a 404.
    return sendFile(reply, sampleFolder, assetFile(requireEpisode(source, episodeIdOf(asset)), asset), 'private');
  });
};

/**
 * Gives each source its own set of the same routes.
 */
export const sourceServiceRoutes: RouteFamily = (app, services) => {
  for (const source of CONTENT_SOURCES) addSourceRoutes(app, services, source);
};
