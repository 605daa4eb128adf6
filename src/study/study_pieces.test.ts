/*
 * Checks how stored values are brought into range, and when the replay button appears and what
 * time it shows.
 */
import { expect, test } from 'vitest';
import { markupText } from '../core/markup';
import { anchorButton, exercisePage, studyListeningMode } from './study_pieces';

// The fraction 1.5 gives way to the fallback, -1 and 7 move to the nearest page, and a total of 0
// still gives 0.
test.for([
  [undefined, 5, 2, 2],
  [7, 5, 0, 4],
  [-1, 5, 2, 0],
  [1.5, 5, 0, 0],
  [3, 0, 2, 0],
] as const)('the stored page %s of %i, with the fallback %i, is %i', ([stored, total, fallback, page]) => {
  expect(exercisePage(stored, total, fallback)).toBe(page);
});

test('the replay button never names a second that its stretch has not reached', () => {
  expect(markupText(anchorButton({ start: 59.99, end: 62 }))).toContain('回听依据 · 0:59');
  expect(markupText(anchorButton())).toBe('');
});

test('any stored listening mode but the exact one is continuous', () => {
  expect(['sentence', 'SENTENCE', null].map(studyListeningMode)).toEqual(['sentence', 'continuous', 'continuous']);
});
