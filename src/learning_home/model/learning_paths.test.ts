/*
 * Runs path definitions through the normalizer and the builder together, as `build` does for each
 * case, and checks the finished path. The cases cover which courses a path takes and in what
 * order, how these split into modules, what counts as progress, and which texts stand in for
 * missing ones.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import type { ProgressMap } from '../../core/learning/progress_merge';
import type { JsonRecord } from '../../core/values/outside';
import { learningUpgradeNormalizeCourse } from './home_courses';
import { learningUpgradeBuildPath, learningUpgradeNormalizePathDefinition } from './learning_paths';

const numbered = (count: number): Course[] =>
  Array.from({ length: count }, (_, index) => ({ id: `c${index}`, channel: 'One', durationMinutes: 10 }));

const build = (definition: JsonRecord, courses: Course[], progress: ProgressMap = {}) => {
  const catalog = courses.map(learningUpgradeNormalizeCourse);
  // The fixed index 4 shows up in the results: it gives the id `learning-path-5` and, as 4 % 4 is
  // 0, the first tone.
  return learningUpgradeBuildPath(learningUpgradeNormalizePathDefinition(definition, 4, catalog), catalog, progress);
};

const idsOf = ({ courses }: { courses: Course[] }) => courses.map(({ id }) => id);

test('a path whose references all miss gathers its channels in their order, then its categories, newest first', () => {
  const path = build({ courses: ['gone'], channels: ['Two', 'One'], categories: ['新闻与世界'] }, [
    { id: 'undated', category: '新闻' },
    { id: 'old', category: '新闻', publishDate: '2026-01-01' },
    { id: 'new', category: '新闻', publishDate: '2026-02-01' },
    { id: 'one', channel: 'One', category: '新闻' },
    { id: 'two', channel: 'Two' },
    { id: 'other' },
  ]);
  // `one` fits by channel and by category but comes once. The count stays 1 because it is the
  // number of references, found or not.
  expect([idsOf(path), path.courseCount]).toEqual([['two', 'one', 'new', 'old', 'undated'], 1]);
});

test('named courses go from easy to hard, however many they are', () => {
  const courses = [...numbered(10), { id: 'easy', level: 1 }];
  const path = build({ courses: idsOf({ courses }) }, courses);
  // Eleven is more than the nine to which matched courses are cut, so this shows that named ones
  // are not cut.
  expect([path.courses[0]?.id, path.courses.length]).toEqual(['easy', 11]);
});

test.for([
  { count: 0, sizes: [] },
  { count: 1, sizes: [1] },
  { count: 4, sizes: [2, 2] },
  { count: 7, sizes: [3, 3, 1] },
  { count: 12, sizes: [3, 3, 3] },
])('$count matching courses make modules of $sizes', ({ count, sizes }) => {
  // Four courses give chunks of 2, 2 and 0, and the empty one is dropped. Twelve are first cut to
  // nine.
  expect(build({ channels: ['One'] }, numbered(count)).modules.map(({ courses }) => courses.length)).toEqual(sizes);
});

test('an optional course counts for the time and for its module, but not for the progress', () => {
  const references = ['c0', { id: 'c1', optional: true }, 'c2', { courseId: 'c3' }];
  const progress = { c0: { completed: true }, c1: { completed: true }, c3: { time: 300 } };
  // The required courses are c0, c2 and c3, so the percentage is (100 + 0 + 50) / 3. c3 is next
  // although c2 stands before it, because it has been begun.
  expect(build({ courses: references }, numbered(4), progress)).toMatchObject({
    completed: 1,
    requiredCourseCount: 3,
    percent: 50,
    totalMinutes: 40,
    nextCourse: { id: 'c3' },
    modules: [{ completed: 2 }, { completed: 0 }],
  });
});

test('a path describes itself from what it is meant for', () => {
  // `constructor` has no label and must come back as it is, not as something inherited from an
  // object.
  const defaults = {
    cefr: { entry: 'B1', target: 'B2' },
    recommendedMinutes: 20,
    ieltsTrainingReference: { minimumBand: 5, maximumBand: 6.5 },
    audienceTags: ['adult', '', 'constructor'],
    speechRate: 'unknown',
  };
  expect(build({ defaults }, [])).toMatchObject({
    eyebrow: 'B1 → B2 · 每次 20 分钟',
    cefrLabel: 'CEFR B1–B2',
    ieltsLabel: '雅思听说训练难度参考 5–6.5',
    audienceLabels: ['成人学习', 'constructor'],
    speechRateLabel: '',
  });
  expect(build({}, [])).toMatchObject({
    id: 'learning-path-5',
    tone: 'lime',
    eyebrow: '真实课程学习路径',
    cefrLabel: '',
  });
});
