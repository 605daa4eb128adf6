/*
 * Checks that the level groups and the full level list agree.
 */
import { expect, test } from 'vitest';
import { LEARNING_UPGRADE_FULL_LEVELS, LEARNING_UPGRADE_LEVEL_GROUPS } from './level_tables';

test('the level finder spans the levels of the guide in their order, and opens on one tab', () => {
  const spanned = LEARNING_UPGRADE_LEVEL_GROUPS.flatMap(({ cefr }) => cefr.replace('CEFR ', '').split('–'));
  // Groups may share a level; the Set keeps its first place, so the comparison covers the order
  // too.
  expect([...new Set(spanned)]).toEqual(LEARNING_UPGRADE_FULL_LEVELS.map(({ code }) => code));
  expect(LEARNING_UPGRADE_LEVEL_GROUPS.filter(({ selected }) => selected)).toHaveLength(1);
});
