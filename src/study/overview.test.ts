// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import type { Course } from '../catalogue/course';
import { kidsCourse, learnCourse } from '../catalogue/test_courses';
import { findAll } from '../core/elements';
import { elementFrom } from '../core/markup';
import { startAppState, state } from '../core/state';
import { studyStorageKey } from './model/study_work';
import { studyOverview } from './overview';

/**
 * The empty learner is stored under "self" by `studyStorageKey`, and so has a different key from
 * the learner "child" below.
 */
const member = { owner: 'member', learner: '' };

const draw = (course?: Course, owner = member) => elementFrom(studyOverview(course, owner));

/**
 * The selector may name a part inside an entry, such as the `small` of "继续"; `closest` then climbs
 * to the button that carries the course and step.
 */
const entries = (overview: Element, selector = '[data-study-entry]') =>
  findAll(overview, selector).map((part) => part.closest<HTMLElement>('[data-study-entry]')?.dataset.course);

beforeEach(() => {
  localStorage.clear();
  startAppState();
  state.v3Catalog = [];
});

test.for([[undefined], [kidsCourse('song', 'music')]])('%j is not available', ([course]) => {
  expect(draw(course).querySelector('h1')?.textContent).toBe('内容暂不可用');
});

// The order is checked as well as the presence of the steps.
test('there is an entry for each step', () => {
  const whole = draw(learnCourse('a'));
  expect(entries(whole)).toEqual(['a/watch', 'a/understand', 'a/listen', 'a/read', 'a/write', 'a/think']);
});

// A step stored as false must not count as visited, and the work of one learner must not show for
// another under the same owner.
test('only the learner who has been through a step is asked to continue it, and only if the work is readable', () => {
  const continued = (owner = member) => entries(draw(learnCourse('a'), owner), '[data-study-entry] small');
  localStorage.setItem(studyStorageKey(member, 'a'), JSON.stringify({ visited: { listen: true, write: false } }));
  expect(continued()).toEqual(['a/listen']);
  expect(continued({ ...member, learner: 'child' })).toEqual([]);
  // Text cut off in the middle cannot be parsed, so the work reads as not begun and the page is
  // still drawn.
  localStorage.setItem(studyStorageKey(member, 'a'), '{"visited":');
  expect(continued()).toEqual([]);
});

// The channel is trimmed, and left out when the title already has it: "Tech-talk" and "Tech Talk"
// are equal once separators and case are ignored. A length of 0.4 minutes rounds to 0 and is
// raised to 1. With no fact left, the paragraph is missing altogether.
test.for<[Partial<Course>, string | undefined]>([
  [{ title: 'Robots', channel: ' Tech Talk ', durationMinutes: 12 }, 'Tech Talk · 12 分钟'],
  [{ title: 'Tech-talk: robots', channel: 'Tech Talk', durationMinutes: 0.4 }, '1 分钟'],
  [{ title: 'Tech-talk: robots', channel: 'Tech Talk' }, undefined],
])('the facts of %j read %s', ([members, facts]) => {
  expect(draw(learnCourse('a', members)).querySelector('.v3-course-meta')?.textContent).toBe(facts);
});
