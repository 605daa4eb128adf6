/*
 * Changes one field at a time of a complete profile to show what profileComplete refuses,
 * including both ends of the age range, and checks the wording of profileSummary for full, empty
 * and missing profiles.
 */
import { expect, test } from 'vitest';
import { profileComplete, profileSummary } from './profile_tables';

/**
 * Has no goal, so the unchanged case also proves that none is needed.
 */
const profile = { name: '小满', age: 9, schoolStage: 'primary-3', englishLevel: 'summit', confirmedAt: '2026-01-01' };

test.for([
  [{}, true],
  [{ age: 3 }, true],
  [{ age: 120 }, true],
  [{ age: 2 }, false],
  [{ age: 121 }, false],
  [{ age: 9.5 }, false],
  [{ age: undefined }, false],
  [{ name: '' }, false],
  [{ confirmedAt: '' }, false],
  [{ schoolStage: 'primary-7' }, false],
  [{ englishLevel: 'advanced' }, false],
] as const)('a profile with %o is complete: %s', ([change, complete]) => {
  expect(profileComplete({ ...profile, ...change })).toBe(complete);
});

test.for([
  [profile, '小满 · 9 岁 · 小学三年级 · 自报高级'],
  [{}, '学习者 · — 岁 · 待填写 · 自报待填写'],
  [null, '请先完善资料'],
] as const)('the summary of %o', ([given, summary]) => {
  expect(profileSummary(given)).toBe(summary);
});
