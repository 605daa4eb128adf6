import { expect, inject, test } from 'vitest';
import { measureSizes } from '../../tools/bench/sizes';

test('the built script keeps to its budgets', async () => {
  const budgeted = (await measureSizes({ webFolder: inject('webFolder') })).filter(({ against }) => against);
  expect(budgeted).not.toEqual([]);
  expect(budgeted.filter(({ ours, against }) => ours > against!.value)).toEqual([]);
});
