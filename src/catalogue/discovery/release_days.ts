// The day under which the library lists a course, and the cells of a month's calendar.

import { beijingDay, beijingDayStart, isMonth, DAY, utcDay } from '../../core/values/beijing_days';
import { remembered } from '../../core/values/lazy';
import { groupBy } from './browse';
import { publishedContent, type Course, type ReleaseEvent } from '../course';

/** The date with which the text begins, if the calendar has it: a 30th of February would come back as March. */
const realDay = (text = ''): string => {
  const day = text.slice(0, 10);
  return utcDay(Date.parse(day)) === day ? day : '';
};

const counts = ({ id, kind = '', evidenceRef, status }: ReleaseEvent): boolean =>
  Boolean(id && evidenceRef) && status === 'published' && ['episode', 'lesson', 'practice'].includes(kind);

/** The day on which each course's episode came out, by course id. A supplement does not make an episode new again. */
const episodeReleases = remembered((events: readonly ReleaseEvent[]) => {
  const releases = new Map<string, number[]>();
  const seen = new Set<string | undefined>();
  for (const event of events) {
    const { id, kind, contentId = '', siteReleasedAt = '' } = event;
    const time = Date.parse(siteReleasedAt);
    if (!counts(event) || Number.isNaN(time) || seen.has(id)) continue;
    seen.add(id);
    if (kind === 'episode') releases.set(contentId, [...(releases.get(contentId) ?? []), time]);
  }
  return releases;
});

const recordedDays = remembered((course: Course) => ({
  episodeDay: realDay(course.publishDate),
  updateDays: [realDay(course.siteUpdateDate), beijingDay(course.siteReleasedAt), beijingDay(course.publishedAt)],
}));

export interface TimelineDates {
  /** Empty for a course without any day. */
  dateOf: (course: Course) => string;
  /** Whether the day is that of a release on the site, and not the programme's own. */
  isUpdate: (course: Course) => boolean;
}

const datesAt = (events: readonly ReleaseEvent[], now: number): TimelineDates => {
  const today = beijingDay(now);
  const releases = episodeReleases(events);

  // A valid update lies between the programme's own day and today. Any other day is an error in the record.
  const updateDay = (course: Course): string => {
    const released = publishedContent(course) ? (releases.get(course.id) ?? []) : [];
    const { episodeDay, updateDays } = recordedDays(course);
    const days = [...updateDays, ...released.filter((time) => time <= now).map(beijingDay)];
    const latest = days.reduce((found, day) => (day > found && day <= today ? day : found), '');
    return latest >= episodeDay ? latest : '';
  };

  const ownDay = (course: Course): string => {
    const { episodeDay } = recordedDays(course);
    return episodeDay <= today ? episodeDay : '';
  };

  return {
    dateOf: remembered((course: Course) => updateDay(course) || ownDay(course)),
    isUpdate: remembered((course: Course) => updateDay(course) !== ''),
  };
};

/** When the days may change: at the next midnight or announced release. */
const nextChange = (events: readonly ReleaseEvent[], now: number): number =>
  Array.from(episodeReleases(events).values())
    .flat()
    .reduce((first, time) => (time > now && time < first ? time : first), beijingDayStart(beijingDay(now)) + DAY);

// Dating thousands of courses anew would be the greater part of every redraw.
let known: { events: readonly ReleaseEvent[]; from: number; until: number; dates: TimelineDates } | undefined;

export const libraryTimelineDates = (events: readonly ReleaseEvent[], now: number): TimelineDates => {
  if (known?.events !== events || now < known.from || now >= known.until) {
    known = { events, from: now, until: nextChange(events, now), dates: datesAt(events, now) };
  }
  return known.dates;
};

/** The courses of each day. Those without a day stand under the empty text. */
export type CoursesByDay = ReadonlyMap<string, readonly Course[]>;

export const episodeGroups = (courses: readonly Course[], { dateOf }: TimelineDates): CoursesByDay =>
  groupBy(courses, dateOf);

export interface CalendarCell {
  date: string;
  /** The day of the month. */
  day: number;
  outside: boolean;
}

const mondayOnOrBefore = (time: number): number => time - ((new Date(time).getUTCDay() + 6) % 7) * DAY;

/**
 * Whole weeks, which begin on Monday: all of the month or, unless `expanded`, the week of the anchor. If the anchor
 * lies in another month, that is the first week.
 */
export const calendarDays = (month: string, anchor: string, expanded = false): CalendarCell[] => {
  if (!isMonth(month)) return [];
  const shownDay = !expanded && anchor.startsWith(month) && realDay(anchor);
  const cells: CalendarCell[] = [];
  let time = mondayOnOrBefore(Date.parse(shownDay || `${month}-01`));
  do {
    for (const end = time + 7 * DAY; time < end; time += DAY) {
      const date = utcDay(time);
      cells.push({ date, day: Number(date.slice(8)), outside: !date.startsWith(month) });
    }
  } while (expanded && utcDay(time).startsWith(month));
  return cells;
};
