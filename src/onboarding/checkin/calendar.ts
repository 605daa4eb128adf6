// The month of signed days: which days it has, what each of them is, and its markup.

import { beijingDay, DAY, isMonth, utcDay } from '../../core/values/beijing_days';
import { classes, html, type Markup } from '../../core/markup';
import type { Checkin } from './status';

/**
 * The key of a state also ends up in the cell's class and in `data-day-state`, so renaming one
 * affects styles and selectors. `outside` carries the label for days after the campaign, and
 * `calendarModel` swaps it for days before the start.
 */
const dayStates = {
  outside: { label: '活动后', sign: '—' },
  signed: { label: '已签到', sign: '✓' },
  future: { label: '未到日期', sign: '·' },
  today: { label: '今天待签到', sign: '待签' },
  missed: { label: '未签到', sign: '未签' },
};

/**
 * The text must survive being parsed and written back unchanged. 2028-02-30 fails, whether the
 * parser refuses it or rolls it over into March.
 */
const validDay = (text: string): boolean => text !== '' && utcDay(Date.parse(text)) === text;

const monthOf = (day: string): string => day.slice(0, 7);

/**
 * `Date.UTC` counts months from 0 and carries over the year. For 2028-12 and an offset of 1 it
 * gets month 12 of 2028, which is January 2029.
 */
export const shiftMonth = (month: string, offset: number): string =>
  monthOf(utcDay(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)) - 1 + offset)));

/** The first and the last day; empty where the server has not said. */
export const campaignDays = (campaign: Checkin['campaign']) => ({
  start: beijingDay(campaign?.startsAt),
  end: beijingDay(Date.parse(campaign?.endsAt ?? '') - 1),
});

/** A requested month outside the campaign is moved into it; without one the latest is shown. */
export const calendarModel = (
  { days, campaign }: Pick<Checkin, 'days' | 'campaign'>,
  today: string,
  requested = '',
) => {
  if (!validDay(today)) return undefined;
  // `filter` makes a new array, so sorting leaves the list in the snapshot as it was. Days in this
  // form sort by date when they are sorted as text.
  const signed = days.filter(validDay).sort();
  const { start, end } = campaignDays(campaign);
  // The latest month is that of today, or of the last day once the campaign is over. On 2028-07-01
  // with an end of 2028-03-09 it is 2028-03.
  const max = monthOf(end && end < today ? end : today);
  // Without a start the first signed day sets the lower limit, and without that today does.
  // Sorting it with `max` keeps `min` from passing `max` when the campaign has yet to begin.
  const min = [monthOf(start || signed[0] || today), max].sort()[0]!;
  // The middle one of three sorted months is the request held within the limits. With 2028-01 and
  // 2028-02 as limits, a request for 2027-06 sorts first and leaves 2028-01 in the middle.
  const month = isMonth(requested) ? [min, requested, max].sort()[1]! : max;

  const stateOf = (day: string): keyof typeof dayStates => {
    // This comes before the check for signed days, so a signature from outside the campaign is
    // neither marked nor counted. An empty start or end sets no limit on its side.
    if (day < start || (end && day > end)) return 'outside';
    if (signed.includes(day)) return 'signed';
    // Reached only when today is not signed yet.
    if (day === today) return 'today';
    return day > today ? 'future' : 'missed';
  };
  const first = Date.parse(`${month}-01`);
  // Both ends are midnight in UTC, so no change of clocks disturbs the division. February 2028
  // gives 29.
  const length = (Date.parse(`${shiftMonth(month, 1)}-01`) - first) / DAY;
  const cells = Array.from({ length }, (_, index) => {
    const key = utcDay(first + index * DAY);
    const state = stateOf(key);
    return {
      key,
      number: index + 1,
      state,
      label: key < start ? '活动前' : dayStates[state].label,
      isToday: key === today,
    };
  });
  return {
    month,
    label: `${month.slice(0, 4)} 年 ${Number(month.slice(5))} 月`,
    /** Blank cells before the first day, in a week that begins on Monday. */
    offset: (new Date(first).getUTCDay() + 6) % 7,
    days: cells,
    min,
    max,
    monthCount: cells.filter(({ state }) => state === 'signed').length,
  };
};

type CalendarModel = NonNullable<ReturnType<typeof calendarModel>>;

/**
 * The visible sign is short, so the full date and the label go into `aria-label` for screen
 * readers.
 */
const dayCell = ({ key, number, state, label, isToday }: CalendarModel['days'][number]): Markup => html`
  <div role="listitem" class="${classes('qw-calendar-day', `is-${state}`, isToday && 'is-today')}"
    data-checkin-day="${key}" data-day-state="${state}" aria-label="${key}，${label}"
    ${isToday && html`aria-current="date"`}><b>${number}</b><span>${dayStates[state].sign}</span></div>`;

/**
 * The arrows are disabled at the limits of the model. The heading can take the focus through
 * `tabindex="-1"`, because the celebration dialog is given it as its opener.
 */
export const calendarMarkup = ({ month, label, offset, days, min, max, monthCount }: CalendarModel): Markup => html`
  <section class="qw-calendar qw-week" aria-label="签到记录日历">
    <header class="qw-calendar-heading">
      <h3 tabindex="-1">签到记录</h3>
      <p>按北京时间记录 · 本月已签 ${monthCount} 天</p>
      <button type="button" class="qw-link" data-qw="calendar-current">回到本期最新</button>
    </header>
    <nav class="qw-calendar-nav" aria-label="切换签到月份">
      <button type="button" data-qw="calendar-prev" aria-label="上个月" ${month <= min && 'disabled'}>‹</button>
      <strong aria-live="polite">${label}</strong>
      <button type="button" data-qw="calendar-next" aria-label="下个月" ${month >= max && 'disabled'}>›</button>
    </nav>
    <div class="qw-calendar-weekdays" aria-hidden="true">
      ${Array.from('一二三四五六日', (weekday) => html`<span>${weekday}</span>`)}
    </div>
    <div class="qw-calendar-grid" role="list" aria-label="${label}签到记录">
      ${Array.from({ length: offset }, () => html`<span class="qw-calendar-blank" aria-hidden="true"></span>`)}
      ${days.map(dayCell)}
    </div>
    <p class="qw-calendar-legend">
      <span><b>✓</b>已签到</span><span><b>○</b>未签到</span><span><b>·</b>未到日期</span><span><b>—</b>活动期外</span>
    </p>
    <p class="qw-calendar-note">漏签不清零，不补签；每天学习满 10 分钟后手动签到。</p>
  </section>`;
