/*
 * Checks which lessons have study steps and which count as children's, using course stubs with
 * just the fields that are read.
 */
import { expect, test } from 'vitest';
import { isChildLesson, validStudyMode } from './study_steps';

const kids = (catalogGroup: string, publicPracticeUrl = '') =>
  ({ sourceSystem: 'kids', catalogGroup, challenge: { publicPracticeUrl } }) as const;

// `write` is a step, but `S2` has none, so it falls back to `watch`.
test.for([
  [{ sourceSystem: 'learn' }, 'listen', 'listen'],
  [{ sourceSystem: 'learn' }, 'audio', 'watch'],
  [undefined, 'think', 'think'],
  [kids('slow'), 'write', 'write'],
  [kids('S2'), 'write', 'watch'],
] as const)('%j asked for in the mode %s opens in %s', ([course, asked, mode]) => {
  expect(validStudyMode(course, asked)).toBe(mode);
});

// `slow` is ruled out before its practice link is looked at.
test.for([
  [kids('S5'), true],
  [kids('music'), true],
  [kids('S6'), false],
  [kids('other', '/game'), true],
  [kids('slow', '/game'), false],
] as const)("%j is a children's lesson: %s", ([course, expected]) => {
  expect(isChildLesson(course)).toBe(expected);
});
