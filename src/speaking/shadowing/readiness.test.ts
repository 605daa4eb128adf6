/*
 * Checks `continuousCapability` from the course and its subtitle rows to the reason, count and
 * notice shown at the entry. Each case changes one thing in an episode that could otherwise be
 * shadowed.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { continuousCapability } from './readiness';

/**
 * Both rows repeat the English in `zh`, as the parser does without a translation. The second has
 * no Chinese at all and ends late, for the film that is shorter than its subtitles.
 */
const rows = [
  { start: 0, end: 2, en: 'Bees dance.', zh: 'Bees dance.', translation: '蜜蜂跳舞。' },
  { start: 199, end: 201, en: 'They rest.', zh: 'They rest.', translation: 'They rest.' },
];

const readinessOf = (course: Partial<Course>, subtitles = rows) =>
  continuousCapability({ id: 'bees', sourceSystem: 'learn', sourceId: 'bees', ...course }, subtitles);

test.each<[Partial<Course>, typeof rows, string]>([
  [{ sourceSystem: 'magazine' }, rows, '本期暂不支持连续跟读'],
  [{ sourceSystem: 'kids', sourceId: 'content-slow-english-0014-1c1618a8' }, rows, '这部影片后半段文件缺失'],
  [{ continuousReadingReview: { status: 'needs-fix' } }, rows, '本期字幕时序需要修复'],
  [{}, [], '真实英文字幕尚未就绪'],
])('an episode that cannot be shadowed says why: %j', (course, subtitles, reason) => {
  expect(readinessOf(course, subtitles)).toMatchObject({ ready: false, reason: expect.stringContaining(reason) });
});

// The second row yields an empty string, not its English text.
test('only Chinese counts as a translation', () => {
  expect(readinessOf({}).cues.map(({ zh }) => zh)).toEqual(['蜜蜂跳舞。', '']);
});

// The late row gets an invalid end, so `practiceCues` drops it and one sentence is left.
test('sentences beyond the end of a film with overlong subtitles are left out', () => {
  expect(readinessOf({ sourceId: 'cbs-sunday-morning-20260712-xms3l3i51io' })).toMatchObject({
    ready: true,
    count: 1,
    notice: '仅练习影片时长内的字幕，末尾时点待校对',
  });
});
