// Learners who do nothing but press the large button of the home page, with the sample catalogue, for thirty days.

import { expect, test } from 'vitest';
import type { Course } from '../../src/catalogue/course';
import { summitCatalog } from '../../src/catalogue/edition_scope';
import { DAY } from '../../src/core/values/beijing_days';
import type { ProgressEntry, ProgressMap } from '../../src/core/learning/progress_merge';
import { openCourseIds, planCourses, type PlanBasis } from '../../src/plans/action_plan';
import { nextEpisode } from '../../src/plans/next_episode';
import { openActionPlan } from '../../src/plans/plan_storage';
import { resultAt } from '../../src/plans/test_plans';
import { editionCourse } from './courses';
import { allEpisodes } from './episodes';

/**
 * One moment serves all tests. Release days are counted back from it, so the outcome does not
 * depend on the date of the run.
 */
const start = Date.now();
const { courses } = summitCatalog({
  courses: allEpisodes().map((episode) => editionCourse(episode, start)),
  events: [],
});

const assessment = { id: '1', completedAt: new Date(start).toISOString() };
/**
 * An empty storage with just the members for reading, hence the cast.
 */
const storageOfNewDevice = { length: 0, getItem: () => null, key: () => null } as unknown as Storage;

/**
 * The rule for age is written out again here, apart from the code under test. Both limits are
 * inclusive: a range of 4 to 12 suits the child of 9 but not the adult of 30.
 */
const suits = (age: number, { v3Eligibility, status }: Course) =>
  status === 'published' && v3Eligibility !== undefined && age >= v3Eligibility.minAge! && age <= v3Eligibility.maxAge!;

const learners = [
  { name: 'a child of 7', age: 7, band: 0, assessed: true },
  { name: 'a child of 9 at the lowest band', age: 9, band: 0, assessed: true },
  { name: 'an adult at band 2', age: 30, band: 2, assessed: true },
  { name: 'an adult at the highest band', age: 30, band: 4, assessed: true },
  { name: 'an adult without an assessment', age: 30, band: 0, englishLevel: 'beginner' },
  { name: 'a child of 7 who is not sure of the level', age: 7, band: 0, englishLevel: 'unsure' },
];

/**
 * Watching to the end leaves no completedAt, so such a course does not count as complete.
 * Completing sets it after a single second of playing. The two ways lead to different reasons once
 * everything has been seen.
 */
const waysToLearn: Record<string, (duration: number, at: string) => ProgressEntry> = {
  watches: (duration, updatedAt) => ({ time: duration, duration, watchPercent: 100, updatedAt }),
  completes: (duration, at) => ({ time: 1, duration, masteryCompleted: true, completedAt: at, updatedAt: at }),
};

test.for(learners.flatMap((learner) => Object.keys(waysToLearn).map((way) => ({ ...learner, way }))))(
  '$name who $way each episode gets a new one every day, the same on a new device, and none that does not fit too soon',
  ({ age, band, assessed, englishLevel, way }) => {
    const profile = { age, englishLevel };
    const result = assessed ? resultAt(band) : undefined;
    const progress: ProgressMap = {};
    // ISO times sort as text, and letters sort after digits. The default 'the end' is therefore
    // later than any time, and means complete at whatever moment.
    const isComplete = (id: string, by = 'the end') => {
      const { completedAt } = progress[id] ?? {};
      return completedAt !== undefined && completedAt <= by;
    };
    // isComplete reads the live progress object, so the basis made here sees the entry of each
    // later day.
    const basis: PlanBasis = { courses: planCourses(courses), result, profile, isComplete };
    // Without a result this is undefined, and nextEpisode must manage without a plan.
    const planOnNewDevice = () =>
      result && openCourseIds(openActionPlan(storageOfNewDevice, {}, basis, assessment).plan, basis);
    const nextWith = (plannedIds?: string[]) => nextEpisode({ courses, progress, profile, result, plannedIds })!;
    // The old device keeps this plan for all thirty days, while the new one opens its own each
    // day. Both must lead to the same course.
    const firstPlan = planOnNewDevice();
    let yesterdays: Course | undefined;

    for (let day = 0; day < 30; day += 1) {
      const { course, reason } = nextWith(firstPlan);
      expect(nextWith(planOnNewDevice()).course).toBe(course);
      expect(course).not.toBe(yesterdays);
      yesterdays = course;
      const suited = courses.filter((one) => suits(age, one));
      const unseen = suited.filter(({ id }) => !progress[id]);
      // When all suitable courses have been seen, all of them are open again.
      const left = unseen.length > 0 ? unseen : suited;
      // An episode of level 3 has the practice bands 2 and 3, so it fits the adult at band 2. If
      // nothing left fits the band, any course left will do.
      const fitting = left.filter(({ v3Eligibility }) => v3Eligibility!.practiceBands!.includes(band));
      expect(fitting.length > 0 ? fitting : left).toContain(course);
      if (unseen.length === 0) expect(reason).toBe(way === 'watches' ? 'practise' : 'revisit');
      const at = new Date(start + (day + 1) * DAY).toISOString();
      progress[course.id] = waysToLearn[way]!((course.durationMinutes ?? 0) * 60, at);
    }
    // Progress has one key for each course, so repeats do not add to this number.
    expect(Object.keys(progress).length).toBeGreaterThan(20);
  },
);
