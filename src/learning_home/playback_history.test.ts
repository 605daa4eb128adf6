// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { Course } from '../catalogue/course';
import { findAll } from '../core/elements';
import type { ProgressEntry } from '../core/learning/progress_merge';
import { elementFrom, html, markupText } from '../core/markup';
import { buildPlaybackHistory, nextPlaybackRecord, renderPlaybackResume } from './playback_history';
import { renderPlaybackHistoryList } from './playback_history_list';

const catalog: Course[] = [
  { id: 'bees', sourceSystem: 'learn', sourceId: '17', title: 'Bees' },
  { id: 'kite', title: 'Kite' },
  { id: 'draft', status: 'draft' },
];
const everything = { query: '', filter: 'all', limit: 16 };

const playedOn = (...date: [number, number, number, number?, number?]): ProgressEntry => ({
  time: 10,
  updatedAt: new Date(...date).toISOString(),
});

test.for<[string, ProgressEntry, RegExp]>([
  ['in the middle', { time: 3725.9, duration: 4000 }, /已播至 62:05 \/ 66:40.*继续学习/s],
  ['of unknown length', { time: 9 }, /已播至 0:09<.*data-resume="true"/s],
  ['a few frames before its end', { time: 29.9, duration: 30 }, /已播完.*data-resume="false".*从头播放/s],
  ['completed without a position', { completed: true }, /可从头播放.*data-resume="false"/s],
  ['only opened', { time: 0, watchPercent: 0 }, /播放课程后，可以从这里接着学。/],
])('the card of a course %s', ([, entry, card]) => {
  const [record] = buildPlaybackHistory(catalog, { kite: entry });
  expect(markupText(renderPlaybackResume(record))).toMatch(card);
});

test.for([
  [2, 17],
  [1, 5],
])("of a course's two entries the later counts, and on a tie the one under its own id", ([day, time]) => {
  const own = { ...playedOn(2024, 0, 1), time: 5 };
  const legacy = { ...playedOn(2024, 0, day!), time: 17 };
  expect(buildPlaybackHistory(catalog, { 17: legacy, bees: own })).toMatchObject([{ id: 'bees', time }]);
});

test('the course to go on with is the newest that is neither finished nor withdrawn', () => {
  const progress = {
    kite: playedOn(2024, 0, 1),
    bees: { ...playedOn(2024, 0, 2), duration: 10 },
    draft: playedOn(2024, 0, 3),
    gone: playedOn(2024, 0, 4),
  };
  const records = buildPlaybackHistory(catalog, progress);
  expect(nextPlaybackRecord(records)?.id).toBe('kite');
  expect(nextPlaybackRecord(records.slice(0, 3))?.id).toBe('bees');
});

test('a sentence that was heard later is no reason to go on with its course', () => {
  const progress = {
    kite: { ...playedOn(2024, 0, 1), heardAt: new Date(2024, 0, 3).toISOString() },
    bees: playedOn(2024, 0, 2),
  };
  const records = buildPlaybackHistory(catalog, progress);
  expect([records[0]?.id, nextPlaybackRecord(records)?.id]).toEqual(['kite', 'bees']);
});

test('records stand under their calendar day, and one from a clock that runs ahead has no date', () => {
  const records = buildPlaybackHistory([], {
    ahead: playedOn(2999, 0, 1),
    lastYear: playedOn(2023, 11, 31, 9, 5),
    thisYear: playedOn(2024, 1, 28, 23, 59),
    yesterday: playedOn(2024, 1, 29, 0, 0),
    today: playedOn(2024, 2, 1, 0, 1),
  });
  const list = renderPlaybackHistoryList(records, everything, 'synced', new Date(2024, 2, 1, 0, 2));
  const lines = findAll(elementFrom(html`<div>${list}</div>`), 'h2, h3 + p').map((line) => line.textContent);
  expect(lines).toEqual(['今天', '00:01', '昨天', '00:00', '更早', '2月28日 23:59', '2023年12月31日 09:05', '']);
});

test.for([
  ['synced', '还没有播放记录。'],
  ['loading', '正在读取账号学习记录…'],
  ['error', '暂时无法查看完整学习记录。'],
] as const)('an empty list that is %s says "%s"', ([status, line]) => {
  expect(markupText(renderPlaybackHistoryList([], everything, status))).toContain(line);
});
