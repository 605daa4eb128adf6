// The bedtime player's requests to the course service. Unlike the film's lease it repeats nothing that has failed,
// measures time by the clock, and reports its last seconds in a heartbeat before the stop.

import type { Course } from '../../catalogue/course';
import type { StillCounts } from '../../core/late_answers';
import { isSourceIdentity } from '../../core/learning/resume_positions';
import { clamp } from '../../core/values/numbers';
import { asText, type JsonRecord } from '../../core/values/outside';
import type { DeviceHeaders } from '../../core/session/device';
import { createRequestChain } from '../../player/request_chain';
import { createSourceRequest, readSession, type RequestTerms, type SourceAction } from '../session/source_requests';

/** A page that was throttled or asleep must not report time in which nothing was heard. */
const LONGEST_SAMPLE = 2;

export type BedtimeRequest = (course: Course, action: SourceAction, body?: object) => Promise<JsonRecord>;

const bedtimeTerms: RequestTerms = {
  timeLimit: () => 15_000,
  outlivesPage: (action) => action === 'heartbeat' || action === 'stop',
  timedOut: '连接超时，请检查网络后点重试。',
  unreachable: '暂时无法连接课程服务，请检查网络后点重试。',
};

export const bedtimeRequest =
  (deviceHeaders: () => DeviceHeaders): BedtimeRequest =>
  (course, action, body) =>
    createSourceRequest({ course, deviceHeaders }, undefined, bedtimeTerms)(action, body);

/** An episode, and the account's key at its source. */
export interface Track {
  course: Course;
  accountKey: string;
}

interface Grant {
  course: Course;
  playbackLease: string;
}

export const createBedtimeLease = (request: BedtimeRequest) => {
  const { enqueue, settled } = createRequestChain();
  let held: Grant | undefined;
  /** The lease that has been given up, until its last heartbeat has been answered. */
  let awaitingStop: Grant | undefined;
  let lastTrack: Track | undefined;
  let confirmedAt = 0;
  let unreportedSeconds = 0;
  let sampledAt = 0;
  let heartbeatInFlight = false;

  // The seconds are taken as the request goes out, and never put back: a lost reply must not count them twice.
  const report = ({ course, playbackLease }: Grant) => {
    const seconds = Math.floor(unreportedSeconds);
    unreportedSeconds -= seconds;
    return request(course, 'heartbeat', { contentId: course.sourceId, seconds, playbackLease });
  };

  const sendStop = async (): Promise<void> => {
    if (!awaitingStop) return;
    const { course, playbackLease } = awaitingStop;
    awaitingStop = undefined;
    await request(course, 'stop', { contentId: course.sourceId, playbackLease }).catch(() => undefined);
  };

  /** Neither request is repeated when it fails, because a lease without heartbeats lapses by itself. */
  const giveBack = async (): Promise<void> => {
    if (!held) return;
    const lastReport = report(held).catch(() => undefined);
    awaitingStop = held;
    held = undefined;
    unreportedSeconds = 0;
    await lastReport;
    await sendStop();
  };

  const accountKeyFor = async (course: Course): Promise<string> => {
    if (lastTrack && lastTrack.course.sourceSystem === course.sourceSystem) return lastTrack.accountKey;
    const { accountKey } = readSession(await request(course, 'session'));
    if (!isSourceIdentity(accountKey)) throw new Error('账号连接未完成，请重新登录。');
    return accountKey;
  };

  /** Returns nothing and keeps no lease when `stillWanted` says no. `reuseVideo` is the address that is loaded. */
  const authorize = (course: Course, stillWanted: StillCounts, reuseVideo?: string) =>
    enqueue(async (): Promise<{ track: Track; address: string } | undefined> => {
      await giveBack();
      const accountKey = stillWanted() && (await accountKeyFor(course));
      if (!accountKey || !stillWanted()) return undefined;
      const reply = await request(course, 'authorize', {
        contentId: course.sourceId,
        backgroundAudio: true,
        reuseVideo,
      });
      held = { course, playbackLease: asText(reply.playbackLease) };
      confirmedAt = Date.now();
      if (!stillWanted()) return giveBack().then(() => undefined);
      lastTrack = { course, accountKey };
      return { track: lastTrack, address: asText(reply.video) };
    });

  const heartbeat = async (stillWanted: StillCounts): Promise<void> => {
    if (heartbeatInFlight) return;
    heartbeatInFlight = true;
    try {
      await enqueue(async () => {
        if (!held || !stillWanted()) return;
        await report(held);
        confirmedAt = Date.now();
      });
    } finally {
      heartbeatInFlight = false;
    }
  };

  return {
    authorize,
    heartbeat,
    settled,
    /** Never fails. */
    release: (): Promise<void> => enqueue(giveBack),
    /** The page is closing and will get no answer, so the stop is sent at once, beside the last heartbeat. */
    leavePage: (): void => void Promise.all([giveBack(), sendStop()]),
    heldFor: (): string | undefined => held?.course.id,
    /** Milliseconds since the service last confirmed the lease. */
    age: (): number => Date.now() - confirmedAt,
    startCounting: (): void => {
      sampledAt = Date.now();
    },
    countListened: (): void => {
      unreportedSeconds += clamp((Date.now() - sampledAt) / 1000, 0, LONGEST_SAMPLE);
      sampledAt = Date.now();
    },
  };
};
