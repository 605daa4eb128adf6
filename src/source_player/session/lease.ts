// The playback lease, by which the service counts players and listened time. It is held only while the film plays:
// an authorisation obtains it, heartbeats keep it, and every pause gives it back.

import type { StillCounts } from '../../core/late_answers';
import { heartbeatRetry, isFresh, refreshedLease, type LeaseHealth } from '../../player/lease_health';
import { createRequestChain } from '../../player/request_chain';
import { mayPlayNow, type Player } from '../player_record';
import { countListened, heartbeatDue, type ListeningSample } from './listening_meter';
import { readAuthorization, type SourceAuthorization, type SourceRequest } from './source_requests';

export const createLease = (player: Player, request: SourceRequest) => {
  const { video, lifetime, signals } = player;
  const contentId = player.options.course.sourceId;

  /** The lease that the service may still count, until its stop has been sent. */
  let granted: string | undefined;
  /** Absent as soon as the lease is given up, which is before the stop is sent. */
  let health: LeaseHealth | undefined;
  let unreportedSeconds = 0;
  let lastSample: ListeningSample | undefined;
  let heartbeatInFlight = false;
  let pageLeaving = false;
  let releases = 0;
  const { enqueue } = createRequestChain();

  // The seconds are taken as the request goes out, and never put back: a lost reply must not count them twice.
  const report = (action: 'heartbeat' | 'stop') => {
    const seconds = Math.floor(unreportedSeconds);
    unreportedSeconds = 0;
    return request(action, { contentId, seconds, playbackLease: granted });
  };

  /** A failed stop is not repeated, because a lease without heartbeats lapses by itself. */
  const sendStop = async () => {
    if (granted === undefined) return;
    const stop = report('stop');
    granted = undefined;
    await stop.catch(() => undefined);
  };

  /** Never fails. */
  const release = (): Promise<void> => {
    health = undefined;
    releases += 1;
    return enqueue(sendStop);
  };

  /** Returns nothing when `stillWanted` says no. `reuseVideo` is the address that is loaded. */
  const authorize = (stillWanted: StillCounts, reuseVideo?: string): Promise<SourceAuthorization | undefined> => {
    const releasesBefore = releases;
    return enqueue(async () => {
      // After a reconnect, or a seek that has replaced another, the last lease is still open.
      await sendStop();
      if (pageLeaving || !stillWanted()) return undefined;
      const authorization = readAuthorization(await request('authorize', { contentId, reuseVideo }));
      granted = authorization.playbackLease;
      if (!stillWanted()) return undefined;
      // If the lease was released meanwhile, its stop follows this request.
      if (releases === releasesBefore) health = refreshedLease(performance.now());
      return authorization;
    });
  };

  const sendHeartbeat = async (before: LeaseHealth) => {
    heartbeatInFlight = true;
    try {
      await enqueue(async () => health === before && report('heartbeat'));
      if (health === before) health = refreshedLease(performance.now());
    } catch (failure) {
      if (health !== before || video.paused) return;
      health = heartbeatRetry(failure, before, performance.now());
      if (!health) signals.failed.announce(failure);
    } finally {
      heartbeatInFlight = false;
    }
  };

  const measure = () => {
    if (video.paused || video.ended || !mayPlayNow(player)) {
      lastSample = undefined;
      return;
    }
    const sample = { time: video.currentTime, at: performance.now() };
    unreportedSeconds += countListened(sample, lastSample, video.playbackRate);
    lastSample = sample;
    if (health && !heartbeatInFlight && heartbeatDue(health, unreportedSeconds, sample.at)) void sendHeartbeat(health);
  };

  lifetime.listen(video, 'pause', () => (lastSample = undefined));
  lifetime.listen(window, 'pageshow', () => (pageLeaving = false));

  return {
    authorize,
    release,
    /** Call it every second. */
    measure,
    isFresh: () => health !== undefined && isFresh(health, performance.now()),
    /** Makes the next play ask for an authorisation. */
    distrust: () => {
      health = undefined;
    },
    /** The page is closing, so the stop is sent at once. */
    leavePage: () => {
      pageLeaving = true;
      health = undefined;
      void sendStop();
    },
  };
};

export type Lease = ReturnType<typeof createLease>;
