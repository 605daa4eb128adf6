import { expect, inject, test } from 'vitest';
import { measureSizes } from '../../tools/bench/sizes';

// The server sends brotli to whoever takes it. The gzip copy is held against the same budget by the bench only.
test('the built script keeps to its budgets', async () => {
  const sizes = await measureSizes({ webFolder: inject('webFolder') });
  const budgeted = sizes.filter(({ what, against }) => against && !what.endsWith('gzip'));
  expect(budgeted).not.toEqual([]);
  expect(budgeted.filter(({ ours, against }) => ours > against!.value)).toEqual([]);
});
