/*
 * Checks how gaps in a course are filled, how a progress entry becomes a status label, and how
 * minutes and levels are worded. The functions are pure, so each table row is an input with its
 * expected result.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import type { ProgressEntry } from '../../core/learning/progress_merge';
import {
  learningUpgradeCourseStatus,
  learningUpgradeLevelLabel,
  learningUpgradeMinutes,
  learningUpgradeNormalizeCourse,
} from './home_courses';

// The expected side names just the fields of interest, since toMatchObject ignores the rest. Level
// 0 counts as missing and becomes 3, while 7 is cut to 5.
test.for<[Partial<Course>, Partial<Course>]>([
  [{ level: 0 }, { level: 3, durationMinutes: 1, channel: '青梧学堂', learnerCategory: '人物与文化' }],
  [
    { level: 7, category: '新闻纪录片' },
    { level: 5, learnerCategory: '新闻与世界' },
  ],
  [
    { level: 2.5, channel: '职场英语' },
    { level: 2.5, learnerCategory: '播客听力' },
  ],
  [{ channel: 'CNN10', learnerCategory: '今日外刊' }, { learnerCategory: '今日外刊' }],
])('the course %j is completed to %j', ([given, expected]) => {
  expect(learningUpgradeNormalizeCourse({ id: 'a', ...given })).toMatchObject(expected);
});

// The course lasts 600 seconds, so 300 reads as 50%. A completed flag under version 2 gives 100%
// without counting as complete.
test.for<[ProgressEntry, string]>([
  [{}, '待学习'],
  [{ time: 300 }, '上次看到 50%'],
  [{ time: 300, percent: 12.5 }, '上次看到 13%'],
  [{ completed: true }, '已完成'],
  [{ completed: true, completionVersion: 2, methodSteps: 3 }, '上次看到 100%'],
  [{ time: 159, duration: 200, methodSteps: 4 }, '待确认完成'],
  [{ masteryReady: true }, '待确认完成'],
])('a course of ten minutes with %j reads %s', ([entry, label]) => {
  expect(learningUpgradeCourseStatus({ id: 'a', durationMinutes: 10 }, { a: entry }).label).toBe(label);
});

test('minutes carry over into hours, and half levels count as the next', () => {
  expect([0.2, 94.26, 119.6].map(learningUpgradeMinutes)).toEqual(['1 分钟', '1 小时 34 分', '2 小时 0 分']);
  expect([2, 2.5, 3.5].map(learningUpgradeLevelLabel)).toEqual(['稳步进阶', '中高阶', '高阶挑战']);
});
