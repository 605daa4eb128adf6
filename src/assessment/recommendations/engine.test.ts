/*
 * Checks how answers become evidence for a skill, and how that evidence picks and orders clips and
 * courses. Small builders make catalogues in which the courses differ only in what a case is
 * about, and one helper runs the engine on them with a default learner. The cases then compare
 * ids, skills and counts with the expected rows. Clips, courses by skill and try-outs are read
 * separately from one build, the latter two by calling a function.
 */
import { expect, test } from 'vitest';
import type { Course } from '../../catalogue/course';
import { kidsCourse, learnCourse } from '../../catalogue/test_courses';
import type { AssessmentDomainResult } from '../../core/learning/assessment_result';
import { confirmedAt, resultAt } from '../../plans/test_plans';
import { buildAssessmentRecommendations, type RecommendationOptions } from './engine';
import { assessmentEvidenceByDomain } from './evidence';
import type { RecommendedRow } from './matching';
import { clipCourse, clipCourses } from './test_clips';

/**
 * Gives an adult with an everyday goal and results at band 2 unless a case says otherwise, so most
 * cases state only their courses.
 */
const build = (courses: Course[], options?: RecommendationOptions, age = 30, result = resultAt(2)) =>
  buildAssessmentRecommendations(courses, result, { age, goal: 'daily' }, options);
const idsOf = (rows: RecommendedRow[]) => rows.map(({ course }) => course.id);
const group = (band: number, correct: number) => ({ band, correct, valid: 4 });

/**
 * Category and channel fit the programme format that is open from band 0, and English subtitles
 * let the course serve reading too. A level of 3 means catalogue band 2, which is on the default
 * target.
 */
const everyday = (id: string, level: number, members: Partial<Course> = {}) =>
  learnCourse(id, {
    title: id,
    level,
    category: '生活口语',
    channel: '英语故事',
    subtitleLanguages: ['en'],
    ...members,
  });

test.for<[string, AssessmentDomainResult, object | null]>([
  ['repeated evidence without groups', confirmedAt(2), { band: 2, status: 'confirmed', priority: 1 }],
  ['a conflict without groups', confirmedAt(2, { evidenceStatus: 'conflicting-evidence', confirmedBand: 2 }), null],
  [
    'two strong groups with a miss',
    confirmedAt(2, { groups: [group(2, 4), group(2, 3)] }),
    { status: 'confirmed', priority: 2 },
  ],
  ['a failed group below them', confirmedAt(2, { groups: [group(1, 1), group(2, 4), group(2, 3)] }), null],
  ['one strong group', confirmedAt(2, { groups: [group(2, 4), group(3, 1)] }), { band: 2, status: 'observed' }],
  ['answers below the range', { valid: 4, correct: 0, evidenceStatus: 'below-task-range' }, { band: 0, priority: 3 }],
  ['too few answers', { valid: 3, correct: 3, observedBand: 1 }, null],
  ['a short bank', confirmedAt(3, { coverageStatus: 'incomplete-band-coverage' }), { band: 1, from: 'previous' }],
])('the evidence in %s', ([, listening, expected]) => {
  // Every row gets the same earlier result at band 1. Only the row of the short bank is expected
  // to fall back on it; the rows with null show that it does not replace every failed measurement.
  const retainedRecommendation = { id: 'old', completedAt: '2020-01-01', result: resultAt(1) };
  const found = assessmentEvidenceByDomain({ domains: { listening }, retainedRecommendation }, Date.now()).listening;
  // Only the members named in a row are compared. A null passes through the && and demands that
  // there is no evidence at all.
  expect(found).toEqual(expected && expect.objectContaining(expected));
});

// Each row changes one thing in a course that would otherwise pass. The clip starts at 10 seconds,
// so an end of 190 makes exactly 180 seconds and 190.5 is just over.
test.for<[string, object, object, number]>([
  ['a clip of three minutes', { end: 190 }, {}, 1],
  ['a longer one', { end: 190.5 }, {}, 0],
  ['one that outlasts its course', { start: 590, end: 601 }, {}, 0],
  ['an id that could be an address', { id: 'metadata:x' }, {}, 0],
  ['a link in the instruction', { practice: 'see //evil.example' }, {}, 0],
  ['a band two steps away', { band: 4 }, {}, 0],
  ['rights that end on no date', {}, { expiresAt: '' }, 0],
  ['a review on a day that no calendar has', {}, { reviewedAt: '2020-02-30' }, 0],
  ['a review for two-year-olds', {}, { minAge: 2 }, 0],
])('%s', ([, clip, review, count]) => {
  expect(build([clipCourse('a', clip, review)]).rows).toHaveLength(count);
});

// The clip that matches the missed skill is last in the list and in the order of ids, so it can
// come first only by its fit.
test('a clip for a weak skill comes first, the skills take turns, and the reason says what it rests on', () => {
  const miss = (materialId: string) => ({
    eligible: true,
    skill: 'Gist',
    materialId,
    first: { correct: false, status: 'unsure' },
  });
  const result = resultAt(2, { itemEvidence: [miss('one'), miss('two')] });
  const { rows } = build([...clipCourses(2), clipCourse('z', { taskTags: ['gist'] })], {}, 30, result);
  expect(rows.map(({ course, skill }) => `${course.id} ${skill}`)).toEqual([
    'z reading',
    'c00 listening',
    'c01 listening',
  ]);
  expect(rows[0]?.reason).toBe('按本次作答记录选择文字理解片段。0:10–1:15 适合练习。先听一遍。');
  // With equal evidence for both skills and equal clips, the choice alternates, starting with
  // listening.
  expect(build(clipCourses(3)).rows.map(({ skill }) => skill)).toEqual(['listening', 'reading', 'listening']);
});

test('a large reviewed pool fills the list and leaves no room for try-outs', () => {
  // The plain course is of a known programme format, so the empty list of try-outs comes from the
  // full list and not from an unsuitable course.
  const { rows, refreshReady, trialRows } = build([...clipCourses(45), everyday('plain', 3)]);
  expect([rows.length, refreshReady, trialRows()]).toEqual([20, true, []]);
});

test('a long list is filled past the parts of one programme, and keeps a row from its far end', () => {
  // The first 50 courses share the part of their title before the bar. Only c00 of them can lead,
  // and c50, the first with a title of its own, must follow at once.
  const courses = clipCourses(99).map((course, place) => (place < 50 ? { ...course, title: 'One | part' } : course));
  expect(idsOf(build(courses).rows).slice(0, 2)).toEqual(['c00', 'c50']);
  expect(build(courses).refreshReady).toBe(true);
  // The selected course is the very last of 99, which shows that a kept row is found beyond the
  // part of the list that would be shown.
  expect(idsOf(build(clipCourses(99), { selectedIds: ['c98'] }).rows).slice(0, 2)).toEqual(['c98', 'c00']);
});

test('parts of one programme count as one, also against what has been shown', () => {
  // The titles differ in capitals, hyphen and the part after the bar. Having shown b must
  // therefore hold back a as well, though its id is new.
  const courses = [everyday('a', 3, { title: 'Ocean Life | Part 1' }), everyday('b', 3, { title: 'ocean-life' })];
  expect(idsOf(build(courses).courseRows())).toEqual(['a']);
  expect(idsOf(build(courses, { previousIds: ['b'] }).courseRows())).toEqual([]);
});

test('feedback removes its course and moves the band of its own skill only', () => {
  // The levels stand for catalogue bands 0, 2, 3 and 2. Listening stays at target 2 and takes
  // "fitting", then "hard" one step above. The feedback lowers reading, which brings "easy" within
  // its reach, while "rated" disappears for both skills.
  const courses = [everyday('easy', 1), everyday('fitting', 3), everyday('hard', 4), everyday('rated', 3)];
  const rows = build(courses, { feedback: new Map([['rated', { kind: 'hard', skill: 'reading' }]]) }).courseRows();
  expect(rows.map(({ course, skill }) => `${course.id} ${skill}`)).toEqual([
    'fitting listening',
    'easy reading',
    'hard listening',
  ]);
});

test('a young child is offered slow family stories only, and nobody a sensitive title', () => {
  // The category and the source make these slow courses, and the title carries the level and the
  // topic that are judged.
  const slow = (title: string) => kidsCourse(title.replace(/ /g, '-'), 'slow', { title, category: '慢速英语' });
  const courses = [slow('A2 My Garden'), slow('A2 The Bank'), slow('A2 A Scary Garden'), everyday('adult', 2)];
  // At 8 the bank is no family topic and the adult programme is closed. The scary garden matches a
  // family word but is still refused for its title.
  expect(idsOf(build(courses, {}, 8).trialRows())).toEqual(['kids-A2-My-Garden']);
  // Ten is the first age without the limit on topics. The sensitive title stays out here too.
  expect(idsOf(build(courses, {}, 10).trialRows())).toEqual(['adult', 'kids-A2-My-Garden', 'kids-A2-The-Bank']);
});
