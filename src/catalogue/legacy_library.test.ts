/*
 * Checks the order, the categories and the progress figures of the legacy course list on four
 * small courses. Each test reads them from the shared state, which is filled anew beforehand, so
 * no test depends on another. The courses differ in channel, date and length, so that each rule
 * has a case.
 */
import { beforeEach, expect, test } from 'vitest';
import { startAppState, state } from '../core/state';
import { categoryList, latestProgressCourse, progressPercent, sortCourses } from './legacy_library';
import { idsOf } from './test_courses';

beforeEach(() => {
  startAppState();
  state.courses = [
    { id: 'story', channel: '英语故事', durationMinutes: 2 },
    { id: 'old', channel: 'CNN10', publishDate: '2026-01-01' },
    { id: 'talk', channel: 'SciShow', learnerCategory: '播客听力' },
    { id: 'new', channel: 'CNN10', publishDate: '2026-02-01' },
  ];
});

test('the core channels come first, each with its newest course', () => {
  expect(idsOf(sortCourses())).toEqual(['new', 'old', 'talk', 'story']);
});

test('only categories that hold a course are listed', () => {
  expect(categoryList()).toEqual([
    { name: '新闻与世界', count: 2 },
    { name: '人物与文化', count: 1 },
    { name: '播客听力', count: 1 },
  ]);
});

// The story has no played length, so 30 seconds count against 2 minutes and give 25. The old
// course has 70 of 60 seconds, which is held at 100.
test("progress is measured against the played length, else the course's own, and names the latest course", () => {
  state.progress = {
    story: { courseId: 'story', time: 30, updatedAt: '2026-03-02T00:00:00Z' },
    old: { courseId: 'old', time: 70, duration: 60, updatedAt: '2026-03-01T00:00:00Z' },
  };
  expect(state.courses.map(progressPercent)).toEqual([25, 100, 0, 0]);
  expect(latestProgressCourse()?.id).toBe('story');
});
