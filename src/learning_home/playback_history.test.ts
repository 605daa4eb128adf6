// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { Course } from '../catalogue/course';
import { findAll } from '../core/elements';
import type { ProgressEntry } from '../core/learning/progress_merge';
import { elementFrom, html, markupText } from '../core/markup';
import { state } from '../core/state';
import { buildPlaybackHistory, nextEpisodeCard, recentPlaybackCard } from './playback_history';
import { renderPlaybackHistoryList } from './playback_history_list';

/**
 * bees can be reached by two progress keys, its own id and the sourceId 17; kite only by its id.
 */
const catalog: Course[] = [
  { id: 'bees', sourceSystem: 'learn', sourceId: '17', title: 'Bees' },
  { id: 'kite', title: 'Kite' },
  { id: 'draft', status: 'draft' },
];
const everything = { query: '', filter: 'all', limit: 16 };

/**
 * Months count from 0 and the date is local time, so the calendar days in the tests hold in any
 * time zone.
 */
const playedOn = (...date: [number, number, number, number?, number?]): ProgressEntry => ({
  time: 10,
  updatedAt: new Date(...date).toISOString(),
});

// The s flag lets .* run across the line breaks of the markup. 3725.9 seconds make 62:05: the
// fraction is dropped and minutes run on past 60.
test.for<[string, ProgressEntry, RegExp]>([
  ['in the middle', { time: 3725.9, duration: 4000 }, /已播至 62:05 \/ 66:40.*继续播放/s],
  ['of unknown length', { time: 9 }, /已播至 0:09<.*data-resume="true"/s],
  ['a few frames before its end', { time: 29.9, duration: 30 }, /已播完.*data-resume="false".*从头播放/s],
  ['completed, and opened again', { completed: true, time: 4, duration: 30 }, /已完成.*data-resume="false"/s],
])('the card of a course %s', ([, entry, card]) => {
  const [record] = buildPlaybackHistory(catalog, { kite: entry });
  expect(markupText(recentPlaybackCard(record))).toMatch(card);
});

test('a completed course that is being heard again is offered with its place', () => {
  // The place 600 of 1200 must survive although the entry is completed, unlike the case above with
  // 4 of 30, which stays finished.
  const progress = { kite: { completed: true, watchPercent: 100, time: 600, duration: 1200 } };
  // Both cards fall back on the shared state for what they aren't given, so it has to be filled
  // before they are drawn.
  Object.assign(state, { authed: true, v3Catalog: catalog, progress });
  for (const card of [nextEpisodeCard({ course: catalog[1]!, reason: 'continue' }), recentPlaybackCard()]) {
    expect(markupText(card)).toMatch(/value="600".*已播至 10:00 \/ 20:00.*data-resume="true"/s);
  }
});

// Each pair is the day of the legacy entry and the time expected to win: on day 2 the legacy entry
// is later and gives 17, on day 1 both are equal and the own entry gives 5.
test.for([
  [2, 17],
  [1, 5],
])("of a course's two entries the later counts, and on a tie the one under its own id", ([day, time]) => {
  const own = { ...playedOn(2024, 0, 1), time: 5 };
  const legacy = { ...playedOn(2024, 0, day!), time: 17 };
  // Object.entries lists the integer key 17 first whatever the order written here, so on a tie the
  // own entry has to replace a record already stored.
  expect(buildPlaybackHistory(catalog, { 17: legacy, bees: own })).toMatchObject([{ id: 'bees', time }]);
});

test('a completed course that was opened again is none under way', () => {
  const opened = { ...playedOn(2024, 0, 1), duration: 30, masteryCompleted: true };
  const listed = (filter: string) =>
    markupText(
      renderPlaybackHistoryList(buildPlaybackHistory(catalog, { kite: opened }), { ...everything, filter }, 'synced'),
    );
  expect(listed('done')).toContain('已完成');
  expect(listed('active')).toContain('没有符合条件的记录。');
});

test('records stand under their calendar day, and one from a clock that runs ahead has no date', () => {
  const records = buildPlaybackHistory([], {
    ahead: playedOn(2999, 0, 1),
    lastYear: playedOn(2023, 11, 31, 9, 5),
    thisYear: playedOn(2024, 1, 28, 23, 59),
    yesterday: playedOn(2024, 1, 29, 0, 0),
    today: playedOn(2024, 2, 1, 0, 1),
  });
  // The clock stands two minutes past midnight on 1 March of a leap year, so 29 February is
  // yesterday though its record is a day and two minutes old.
  const list = renderPlaybackHistoryList(records, everything, 'synced', new Date(2024, 2, 1, 0, 2));
  // The paragraph right after each title holds channel and time. With an empty catalogue there is
  // no channel, which leaves the time alone.
  const lines = findAll(elementFrom(html`<div>${list}</div>`), 'h2, h3 + p').map((line) => line.textContent);
  // The record from 2999 comes last with an empty line, as its time counts as unknown. The year is
  // written only where it differs from that of the clock.
  expect(lines).toEqual(['今天', '00:01', '昨天', '00:00', '更早', '2月28日 23:59', '2023年12月31日 09:05', '']);
});

test.for([
  ['synced', '还没有播放记录。'],
  ['loading', '正在读取账号学习记录…'],
  ['error', '暂时无法查看完整学习记录。'],
] as const)('an empty list that is %s says "%s"', ([status, line]) => {
  expect(markupText(renderPlaybackHistoryList([], everything, status))).toContain(line);
});
