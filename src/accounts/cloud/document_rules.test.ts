/*
 * Pins down that `ownText` leaves out server-kept, passing and unfilled fields, by comparing its
 * result for pairs of values.
 */
import { expect, test } from 'vitest';
import { ownText } from './document_rules';

// In the plan row, `c1` drops out as a proposed assignment, and its work because only `opened` is
// filled.
test.for([
  ['bcnV3SourcePosition', { time: 3, duration: 9 }, { time: 5, duration: 9 }],
  ['qlwLearningJournalV1', { fields: { a: 1 }, pending: { b: 1 } }, { fields: {}, pending: { c: 1 } }],
  ['bcnWordWorkshopV2', null, {}],
  ['bcnBedtimeV1', { saved: ['c1'], current: 'c1' }, { saved: ['c1'], current: '' }],
  ['bcnCourseStudyV1', { answers: { q1: 'a' }, visited: {} }, { answers: { q1: 'a' }, visited: { think: true } }],
  [
    'bcnActionPlanV1',
    { courseIds: ['c1'], work: { c1: { opened: { t1: 'today' } } }, recommendations: { assignments: { c1: {} } } },
    { courseIds: [], work: {}, uiPage: 'stage' },
  ],
] as const)('two copies of a %s that differ by chance are the same to the learner', ([kind, one, other]) => {
  // Four pairs give an empty text; the bedtime and course rows still compare `saved` and
  // `answers`.
  expect(ownText({ kind, value: one })).toBe(ownText({ kind, value: other }));
});
