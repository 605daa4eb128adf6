// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { ProgressEntry } from '../../core/learning/progress_merge';
import { state } from '../../core/state';
import { beginsAgain } from './film_start';

test.for<[string, ProgressEntry, boolean]>([
  ['was never opened', {}, false],
  ['was left with ten seconds to go', { time: 90, duration: 100 }, false],
  ['was left later than that', { time: 91, duration: 100 }, true],
  ['is so short that a quarter was left', { time: 24, duration: 32 }, false],
  ['was left on its second round', { time: 30, duration: 100, watchPercent: 100 }, false],
  ['belongs to a completed lesson', { time: 30, duration: 100, masteryCompleted: true }, true],
])('whether a film begins again that %s', ([, entry, expected]) => {
  // Without a known course `beginsAgain` answers false whatever the progress says, so the course
  // has to be in the state before the call. The progress is replaced as a whole, so no case
  // inherits a position from the one before.
  state.courses = [{ id: 'bees' }];
  state.progress = { bees: entry };
  expect(beginsAgain('bees')).toBe(expected);
});
