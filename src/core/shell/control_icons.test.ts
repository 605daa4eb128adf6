// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { catControlIcon } from './control_icons';
import { elementFrom } from '../markup';

/**
 * Taken from the function's own parameters, so that a changed signature shows up in these tables
 * as a type error.
 */
type Call = Parameters<typeof catControlIcon>;

// The expected text is the arrow followed by the seconds. A line drawing has its arrow as a path,
// so only the seconds remain.
test.each<[Call, string, string, string]>([
  [['prev'], 'previous', 'illustrated', '←'],
  [['rewind', { seconds: 15 }], 'rewind', 'illustrated', '↶15秒'],
  [['rewind', { seconds: 15, variant: 'line' }], 'rewind', 'line', '15秒'],
  [['play'], 'play', 'line', ''],
])('%j is drawn', (call, kind, variant, text) => {
  const { dataset, textContent } = elementFrom(catControlIcon(...call));
  expect([dataset.catControlKind, dataset.catControlVariant, textContent]).toEqual([kind, variant, text]);
});

// 0 and 1000 lie just outside the range. For play even 0 counts as given, because the check
// compares with undefined.
test.each<[Call]>([
  [['forward']],
  [['forward', { seconds: 0 }]],
  [['forward', { seconds: 1000 }]],
  [['forward', { seconds: 1.5 }]],
  [['play', { seconds: 0 }]],
])('%j is refused', (call) => {
  expect(() => catControlIcon(...call)).toThrow(TypeError);
});
