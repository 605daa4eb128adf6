// The daily check-in. Study time is counted here, by this server's clock, from the reports that the app sends.

import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { beijingDay, beijingDayStart, DAY } from '../../src/core/values/beijing_days';
import {
  CHECKIN_ENROLLMENT_VERSION,
  CHECKIN_SECONDS,
  MEMBERSHIP_RULE_VERSION,
  type CheckinStatus,
} from '../../src/onboarding/checkin/status';
import { Refusal } from '../core/failures';
import { requireSession } from '../core/guard';
import { identifier, readBody, revision, text } from '../core/input';
import { accountOwner, recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

/**
 * A campaign runs for 365 days of fixed length, and its end is exclusive: at startsAt plus this
 * length it already counts as ended.
 */
const campaignLength = 365 * DAY;
/** Milliseconds. Two reports that are further apart still prove no more study than this. */
const longestStretch = 30_000;

/**
 * Stored once per account, under the key 'current'. The days are Beijing days as beijingDay writes
 * them, and the check-in route adds a day only if it is not in the list yet.
 */
interface Campaign {
  id: string;
  startsAt: number;
  days: string[];
}

/**
 * One record per account, under the key 'last'. The first report of a new day replaces it, so the
 * milliseconds of earlier days are not kept.
 */
interface StudyDay {
  day: string;
  milliseconds: number;
  /** Time that was counted already. Two devices that study at once earn it only once. */
  countedUntil: number;
  /**
   * The latest report of up to eight sessions, newest at the end. The order matters, because
   * withReport searches from the end for the most recent one.
   */
  lastReports: { session: string; seq: number; at: number }[];
}

const campaigns = recordsOfKind<Campaign>('checkin-campaign');
const studyDays = recordsOfKind<StudyDay>('study-day');

const joinSchema = v.object({ accepted: v.literal(true), ruleVersion: v.literal(CHECKIN_ENROLLMENT_VERSION) });
const checkinSchema = v.object({
  manual: v.literal(true),
  day: text(10),
  ruleVersion: v.literal(MEMBERSHIP_RULE_VERSION),
});
const reportSchema = v.object({ session: identifier, seq: revision, kind: v.picklist(['video', 'reading', 'words']) });

/** The campaign begins with the day of joining. */
export const startCampaign = (store: Store, owner: Owner, joinedAt: number, days: string[] = []) =>
  campaigns(store, owner).put('current', { id: randomUUID(), startsAt: beijingDayStart(beijingDay(joinedAt)), days });

/**
 * Only reads. On a new day the count starts at zero, but the reports carry over, so that a session
 * running past midnight keeps its sequence. Because countedUntil starts at midnight, reports at
 * 23:59:50 and 00:00:10 earn 10 s for the new day, not 20.
 */
const studiedToday = (store: Store, owner: Owner, now: number): StudyDay => {
  const day = beijingDay(now);
  const last = studyDays(store, owner).get('last');
  if (last?.day === day) return last;
  return { day, milliseconds: 0, countedUntil: beijingDayStart(day), lastReports: last?.lastReports ?? [] };
};

const statusOf = (store: Store, owner: Owner, now: number): CheckinStatus => {
  const campaign = campaigns(store, owner).get('current');
  const { day: today, milliseconds } = studiedToday(store, owner, now);
  const days = campaign?.days ?? [];
  // Whole seconds, rounded down and capped at the goal. The cap is what lets canSign test for
  // equality: time studied beyond the goal still gives exactly CHECKIN_SECONDS.
  const todaySeconds = Math.min(CHECKIN_SECONDS, Math.floor(milliseconds / 1000));
  const ended = campaign !== undefined && now >= campaign.startsAt + campaignLength;
  const signed = days.includes(today);
  // Before joining, the campaign on offer is shown. Otherwise the days before today would look missed.
  const { id, startsAt } = campaign ?? { id: '', startsAt: beijingDayStart(today) };
  const time = (moment: number) => new Date(moment).toISOString();
  return {
    version: MEMBERSHIP_RULE_VERSION,
    today,
    checkin: {
      count: days.length,
      days,
      todaySeconds,
      signed,
      canSign: campaign !== undefined && !ended && !signed && todaySeconds === CHECKIN_SECONDS,
      canJoin: !campaign,
      enrolled: campaign !== undefined,
      enrollmentVersion: CHECKIN_ENROLLMENT_VERSION,
      ended,
      campaign: { id, startsAt: time(startsAt), endsAt: time(startsAt + campaignLength) },
    },
  };
};

/**
 * A report earns the time since the last one of its session. Every pause ends a session, so practice by single
 * sentences only sends first reports. A first report earns the time since any other that came shortly before.
 */
const withReport = (studied: StudyDay, { session, seq }: v.InferOutput<typeof reportSchema>, now: number): StudyDay => {
  const previous = studied.lastReports.find((report) => report.session === session);
  // A report that is repeated or arrives late has a number that is not above the stored one. It
  // changes nothing, so sending again earns no time.
  if (previous && seq <= previous.seq) return studied;
  // Without an earlier report of this session or a recent one of another, since is now and the
  // report earns nothing. It is still stored, as the starting point for the next.
  const since = (previous ?? studied.lastReports.findLast(({ at }) => now - at <= longestStretch))?.at ?? now;
  // The smallest of three limits counts. Say a phone reports at 0 and 15 s, a tablet at 5 and 20
  // s. They earn 0, then 5 (tablet), then 10 (phone, as 5 s were counted already), then 5:
  // together 20 s, the time that really passed. The lower bound of zero keeps a clock that was set
  // back from taking time away.
  const earned = Math.max(0, Math.min(longestStretch, now - since, now - studied.countedUntil));
  // Seven others and the new report make eight. A session that drops out is treated as new when it
  // reports again.
  const others = studied.lastReports.filter((report) => report !== previous).slice(-7);
  return {
    day: studied.day,
    milliseconds: studied.milliseconds + earned,
    countedUntil: earned > 0 ? now : studied.countedUntil,
    lastReports: [...others, { session, seq, at: now }],
  };
};

export const checkinRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;
  const ownerOf = (request: FastifyRequest) => accountOwner(requireSession(services, request));

  app.get('/api/membership/status', (request) => statusOf(store, ownerOf(request), now()));

  app.post('/api/membership/join', (request) => {
    const owner = ownerOf(request);
    readBody(request, joinSchema);
    // Joining again changes nothing: canJoin holds only while no campaign is stored, so the first
    // start and the signed days stay.
    if (statusOf(store, owner, now()).checkin.canJoin) startCampaign(store, owner, now());
    return statusOf(store, owner, now());
  });

  app.post('/api/membership/checkin', (request) => {
    const owner = ownerOf(request);
    const { day } = readBody(request, checkinSchema);
    // One moment serves the whole request, so midnight cannot fall between the checks and the
    // answer.
    const moment = now();
    const { today, checkin } = statusOf(store, owner, moment);
    const campaign = campaigns(store, owner).get('current');
    // The day comes from the page. One left open past midnight is told so here, before the study
    // time of the new day is judged.
    if (day !== today) throw new Refusal(409, 'DAY_CHANGED', '已经是新的一天了，学习时间重新计算。');
    if (!campaign || checkin.ended) throw new Refusal(409, 'NOT_ENROLLED', '当前没有进行中的签到活动。');
    // A day that is signed already passes, so a repeated check-in gets a normal answer instead of
    // a refusal.
    if (!checkin.signed && !checkin.canSign) throw new Refusal(409, 'STUDY_REQUIRED', '今天还没有学满 10 分钟。');
    if (!checkin.signed) campaigns(store, owner).put('current', { ...campaign, days: [...campaign.days, today] });
    // The status is read afresh to include the new day, while checkin still holds the state from
    // before the write. Hence duplicate is true only if the day had been signed earlier.
    return { ...statusOf(store, owner, moment), duplicate: checkin.signed };
  });

  app.post('/api/membership/study', (request) => {
    const owner = ownerOf(request);
    const moment = now();
    studyDays(store, owner).put(
      'last',
      withReport(studiedToday(store, owner, moment), readBody(request, reportSchema), moment),
    );
    const { today, checkin } = statusOf(store, owner, moment);
    return { day: today, canSign: checkin.canSign };
  });
};
