// The calendar in the library's filter panel: one week or a whole month, with the number of episodes of each day.

import { catControlIcon, catControlsEnabled } from '../../core/shell/control_icons';
import { html, type Markup } from '../../core/markup';
import type { DiscoveryTimeline } from './discovery_rules';
import { calendarDays, type CalendarCell, type CoursesByDay } from './release_days';

/**
 * Monday comes first. A cell gets its weekday name from its index alone, so the cells of
 * calendarDays have to begin on a Monday.
 */
const WEEKDAYS = ['一', '二', '三', '四', '五', '六', '日'];

export const calendar = (timeline: DiscoveryTimeline, results: CoursesByDay, today: string): Markup => {
  const { date: selected = '', calendarExpanded: expanded = false } = timeline;
  // An empty month falls back too. Of today only year and month are kept, so 2031-05-17 becomes
  // 2031-05, the form that a month field takes.
  const month = timeline.month || today.slice(0, 7);

  const dayButton = ({ date, day, outside }: CalendarCell, index: number): Markup => {
    // A day that is missing from the results counts as 0 episodes.
    const episodes = results.get(date)?.length ?? 0;
    return html`
      <button type="button" data-v3-date="${date}" ${outside && html`class="is-outside"`}
        data-has-update="${String(episodes > 0)}" aria-label="${date}，${episodes}期上新"
        aria-pressed="${String(date === selected)}" ${date === today && html`aria-current="date"`}>
        <small>${date === today ? '今天' : `周${WEEKDAYS[index % 7]}`}</small>
        ${day}${episodes > 0 && html`<small>${episodes}</small>`}
      </button>`;
  };

  // Without a selected date, today decides which days are asked for. No day button shows as
  // pressed then, because each is still compared with the empty selection.
  const days = calendarDays(month, selected || today, expanded).map(dayButton);
  // A function, so that the month field and the weekday names are built only for the expanded
  // view. Both views use the same days.
  const wholeMonth = () => html`
    <input type="month" aria-label="查看月份" data-v3-month value="${month}">
    <div role="group" aria-label="月历">${WEEKDAYS.map((name) => html`<span>${name}</span>`)}${days}</div>`;

  // The button for all dates has the attribute of the day buttons with an empty date, and is
  // pressed exactly while no date is selected.
  return html`
    <section class="library112-calendar" aria-label="更新日历">
      <header>
        <strong>${selected || month.replace('-', ' / ')}</strong>
        <button type="button" data-v3-date="" aria-pressed="${String(!selected)}">全部日期</button>
        <button type="button" data-v3-calendar-toggle aria-expanded="${String(expanded)}">
          ${expanded ? '收起月历' : '展开月历'}${catControlsEnabled() && catControlIcon(expanded ? 'collapse' : 'expand')}
        </button>
      </header>
      ${expanded ? wholeMonth() : html`<div role="group" class="is-week" aria-label="本周日期">${days}</div>`}
    </section>`;
};
