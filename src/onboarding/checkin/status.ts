// The check-in campaign's constants, and the status by which the server says where an account stands in it.

import * as v from 'valibot';

export const MEMBERSHIP_RULE_VERSION = 'manual-20261114-v1';
export const CHECKIN_ENROLLMENT_VERSION = 'annual-optin-20261122-v2';
/** The study time that a day needs before its check-in. */
export const CHECKIN_SECONDS = 600;
export const CHECKIN_TIERS: readonly number[] = [120, 240, 360];

/** The window's event after a confirmed enrolment. */
export const ENROLLED_EVENT = 'bcn-checkin-enrolled';

const wholeUpTo = (most: number) => v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(most));
const mark = v.fallback(v.boolean(), false);
const words = v.fallback(v.string(), '');

const statusShape = v.object({
  version: v.literal(MEMBERSHIP_RULE_VERSION),
  today: words,
  duplicate: v.optional(mark),
  checkin: v.object({
    count: wholeUpTo(366),
    days: v.array(words),
    todaySeconds: wholeUpTo(CHECKIN_SECONDS),
    signed: mark,
    canSign: mark,
    canJoin: mark,
    enrolled: mark,
    enrollmentVersion: words,
    ended: mark,
    /** `endsAt` is the first instant after the campaign. */
    campaign: v.nullish(v.object({ id: words, startsAt: words, endsAt: words })),
  }),
});

export type CheckinStatus = v.InferOutput<typeof statusShape>;
export type Checkin = CheckinStatus['checkin'];

export const readCheckinStatus = (reply: unknown): CheckinStatus | undefined => {
  const read = v.safeParse(statusShape, reply);
  return read.success ? read.output : undefined;
};

export const nextTier = (count: number): number | undefined => CHECKIN_TIERS.find((tier) => tier > count);
