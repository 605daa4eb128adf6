/*
 * Checks the label helpers at their edges: rounding, unusable numbers, the device's time zone and
 * characters of two code units.
 */
import { expect, test, vi } from 'vitest';
import { dayOf, joinMeta, minutesLabel, stableHash, timeLabel2 } from './labels';

test.each([
  [0.2, '1 分钟'],
  [NaN, '1 分钟'],
  [59.6, '60 分钟'],
  [60, '1.0 小时'],
  [90, '1.5 小时'],
])('%d minutes read as %s', (minutes, label) => expect(minutesLabel(minutes)).toBe(label));

test.each([
  [3725, '62:05'],
  [9.9, '0:09'],
  [-3, '0:00'],
  [Infinity, '0:00'],
])('%d seconds read as %s', (seconds, label) => expect(timeLabel2(seconds)).toBe(label));

test.for([
  ['2026-10-01T16:30:00Z', '2026-10-02'],
  ['2026-10-01', '2026-10-01'],
  ['soon', ''],
])('in Shanghai, "%s" lies on "%s"', ([text, day]) => {
  // Shanghai is eight hours ahead, so 16:30 UTC is 00:30 on the next day. The zone is restored
  // before the assertion, which may throw.
  vi.stubEnv('TZ', 'Asia/Shanghai');
  const found = dayOf(text);
  vi.unstubAllEnvs();
  expect(found).toBe(day);
});

test('a line of facts leaves out what is missing or blank', () => {
  expect(joinMeta(['新闻', '', ' ', undefined, 0, '3 分钟'])).toBe('新闻 · 3 分钟');
});

test('the hash is FNV-1a, and takes one code unit of a long character', () => {
  // Empty text leaves the starting value 0x811c9dc5, which is 2166136261.
  expect([stableHash(''), stableHash('abc')]).toEqual([2166136261, 440920331]);
  expect(stableHash('😀')).toBe(stableHash('\ud83d'));
});
