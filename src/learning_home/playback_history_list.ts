// The list of played courses: those that match the search and the filter, under today, yesterday and earlier.

import { groupBy, normalizeBrowseText, searchTerms } from '../catalogue/discovery/browse';
import type { PlaybackSyncStatus } from '../accounts/progress/progress_exchange';
import { startOfDay } from '../core/values/device_days';
import { timeLabel2, twoDigits } from '../core/values/labels';
import { html, type Markup, type MarkupValue } from '../core/markup';
import {
  playButton,
  positionBar,
  positionLine,
  recordChannel,
  recordPicture,
  recordTitle,
  type PlaybackRecord,
} from './playback_history';

/**
 * What the learner has chosen to see. The page keeps it and passes it in, so the list itself holds
 * no state.
 */
export interface HistoryChoice {
  query: string;
  /** "all", "active" or "done". */
  filter: string;
  /**
   * How many rows are shown at most, counted over all days together.
   */
  limit: number;
}

/**
 * The headings in the order of their sections. They are also the keys that dayName returns, so a
 * name changed in one place only would make its section vanish.
 */
const DAY_NAMES = ['今天', '昨天', '更早'] as const;

/**
 * Joins all names of a course into one text, so that the words of a search may be spread over
 * title and channel. Without a course the fallback title is what can be found.
 */
const searchText = (record: PlaybackRecord): string => {
  const { title, titleZh, catalogProgram } = record.course ?? {};
  return normalizeBrowseText([recordTitle(record), title, titleZh, recordChannel(record), catalogProgram].join(' '));
};

const matching = (records: readonly PlaybackRecord[], { query, filter }: HistoryChoice): PlaybackRecord[] => {
  const terms = searchTerms(query);
  // "active" keeps the records whose finished is false, which includes a completed course that is
  // being heard again. Each term must occur, in any order; a query without terms keeps everything.
  return records
    .filter(({ finished }) => filter === 'all' || finished === (filter === 'done'))
    .filter((record) => terms.every((term) => searchText(record).includes(term)));
};

/**
 * Compares calendar days, not hours elapsed: at 00:02 something played at 23:59 is already 昨天. An
 * unknown time of 0 falls under 更早.
 */
const dayName = (at: number, now: Date): string => {
  const day = startOfDay(at);
  if (day === startOfDay(now)) return '今天';
  return day === startOfDay(now, 1) ? '昨天' : '更早';
};

const playedAt = (at: number, now: Date): Markup => {
  const date = new Date(at);
  const clock = [date.getHours(), date.getMinutes()].map(twoDigits).join(':');
  const year = date.getFullYear() === now.getFullYear() ? '' : `${date.getFullYear()}年`;
  // Under 今天 and 昨天 the heading already tells the day, so only the clock is shown. Earlier records
  // carry the date, with the year if it isn't the current one.
  const day = dayName(at, now) === '更早' ? `${year}${date.getMonth() + 1}月${date.getDate()}日 ` : '';
  return html`<time datetime="${date.toISOString()}">${day}${clock}</time>`;
};

/**
 * The data-playback-record attribute also tells updatePlaybackStatus that the list has rows, so it
 * must stay on each of them. A record with an unknown time shows only its channel.
 */
const historyRow = (record: PlaybackRecord, now: Date): Markup => {
  const { id, at, duration, available } = record;
  const channel = recordChannel(record);
  return html`
    <article class="lr-record" data-playback-record="${id}" ${!available && 'data-unavailable'}>
      <span class="lr-cover">
        ${recordPicture(record)}${duration > 0 && html`<b>${timeLabel2(duration)}</b>`}${positionBar(record)}
      </span>
      <div>
        <h3>${recordTitle(record)}</h3>
        <p>${channel}${at > 0 && [channel && ' · ', playedAt(at, now)]}</p>
        ${positionLine(record)}
      </div>
      ${playButton(record)}
    </article>`;
};

const notice = (line: string, way?: Markup) => html`<div class="v3-empty"><p>${line}</p>${way}</div>`;

/** A list may only be called empty when the server has confirmed it. */
const withoutMatches = ({ query, filter }: HistoryChoice, status: PlaybackSyncStatus): Markup => {
  // A search or filter that finds nothing is reported as such before the sync status is looked at,
  // so the retry button appears only for the unfiltered list.
  if (query || filter !== 'all') return notice('没有符合条件的记录。');
  if (status === 'loading') return notice('正在读取账号学习记录…');
  if (status !== 'synced') {
    const retry = html`<button type="button" class="v3-secondary" data-v3-progress-retry>重试</button>`;
    return notice('暂时无法查看完整学习记录。', retry);
  }
  const browse = html`<button type="button" class="v3-secondary" data-route="library">去资源库选一课</button>`;
  return notice('还没有播放记录。', browse);
};

export const renderPlaybackHistoryList = (
  records: readonly PlaybackRecord[],
  choice: HistoryChoice,
  status: PlaybackSyncStatus,
  now = new Date(),
): MarkupValue => {
  // Works in a fixed order: match, cut to the limit, then group by day. One value of now serves
  // all rows, so headings and dates can't disagree around midnight.
  const matches = matching(records, choice);
  if (matches.length === 0) return withoutMatches(choice, status);
  // Cutting before grouping makes the limit count rows, not days. Of 18 matches with a limit of 16
  // the first 16 are grouped, and the button for more appears.
  const days = groupBy(matches.slice(0, choice.limit), ({ at }) => dayName(at, now));
  const daySection = (name: string) => html`
    <section class="lr-day"><h2>${name}</h2>${days.get(name)?.map((record) => historyRow(record, now))}</section>`;
  // Sections follow DAY_NAMES, and a day without records gets no heading.
  return [
    DAY_NAMES.filter((name) => days.has(name)).map(daySection),
    matches.length > choice.limit &&
      html`<button type="button" class="v3-secondary" data-playback-history-more>查看更多记录</button>`,
  ];
};
