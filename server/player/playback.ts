// The learn page's leases. Its requests only name the course, so the lease is found by the device.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { requireEpisode } from '../catalogue/episodes';
import { Refusal } from '../core/failures';
import { requireSession } from '../core/guard';
import { identifier, readBody } from '../core/input';
import type { RouteFamily } from '../core/services';
import { endLease, grantLease, newestOpenLease, renewLease, type Playback } from '../source_player/leases';

const playbackSchema = v.object({ courseId: identifier });

export const playbackRoutes: RouteFamily = (app, services) => {
  const playbackOf = (request: FastifyRequest): Playback => {
    const session = requireSession(services, request);
    const episode = requireEpisode('learn', readBody(request, playbackSchema).courseId);
    // A name of its own, so that a late stop never ends the source player's lease of the same episode.
    return { session, source: 'learn', contentId: `learn-page:${episode.id}` };
  };

  const reportOf = (playback: Playback) => ({
    ...playback,
    playbackLease: newestOpenLease(services.store, playback),
    seconds: 0,
  });

  // A page may send another start while it has a lease, but will send only one stop.
  app.post('/api/playback/start', (request) => {
    const playback = playbackOf(request);
    endLease(services, reportOf(playback));
    grantLease(services, playback);
    return {};
  });

  app.post('/api/playback/heartbeat', (request) => {
    if (renewLease(services, reportOf(playbackOf(request)))) return {};
    throw new Refusal(409, 'LEASE_EXPIRED', '播放授权已过期，请点击播放继续。');
  });

  app.post('/api/playback/stop', (request) => {
    endLease(services, reportOf(playbackOf(request)));
    return {};
  });
};
