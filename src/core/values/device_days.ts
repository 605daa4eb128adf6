// Days and times by the device's own calendar and clock, as the learner knows them.

import { twoDigits } from './labels';
import { lazy } from './lazy';

/** The device's calendar day, as "YYYY-MM-DD". */
export const deviceDay = (time: number): string => {
  const date = new Date(time);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
};

/** A date is taken as it stands, a time as the device's day. Empty for any other text. */
export const dayOf = (text = ''): string => {
  if (/^\d{4}-\d\d-\d\d$/.test(text.trim())) return text.trim();
  const time = Date.parse(text);
  return Number.isNaN(time) ? '' : deviceDay(time);
};

/** Midnight. Counted by the calendar, because not every day has 24 hours. */
export const startOfDay = (time: number | Date, daysBack = 0): number => {
  const date = new Date(time);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() - daysBack).getTime();
};

/** How many days in a row count, each given by its midnight. A run that ended yesterday lasts until today is over. */
export const daysInARow = (counts: (midnight: number) => boolean, now: number): number => {
  const countsBack = (days: number) => counts(startOfDay(now, days));
  const latest = countsBack(0) ? 0 : 1;
  let length = 0;
  while (countsBack(latest + length)) length += 1;
  return length;
};

// With `hour12: false` Chromium 83 calls the hour after midnight 24.
const momentFormat = lazy(
  () =>
    new Intl.DateTimeFormat('zh-CN', {
      month: 'numeric',
      day: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
    }),
);

/** Month, day and clock. Empty for a text that names no time. */
export const momentLabel = (moment: number | string): string => {
  const time = new Date(moment).getTime();
  return Number.isNaN(time) ? '' : momentFormat().format(time);
};

/** With the year, for what may lie long ago. */
export const fullMomentLabel = (moment: string): string =>
  new Date(moment).toLocaleString('zh-CN', { dateStyle: 'short', timeStyle: 'short', hourCycle: 'h23' });
