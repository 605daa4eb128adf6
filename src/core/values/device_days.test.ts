/*
 * Checks days under a stubbed `TZ`, which is lifted before each assertion so that a failure cannot
 * leave it set.
 */
import { expect, test, vi } from 'vitest';
import { dayOf, startOfDay } from './device_days';

test.for([
  ['2026-10-01T16:30:00Z', '2026-10-02'],
  ['2026-10-01', '2026-10-01'],
  ['soon', ''],
])('in Shanghai, "%s" lies on "%s"', ([text, day]) => {
  vi.stubEnv('TZ', 'Asia/Shanghai');
  const found = dayOf(text);
  vi.unstubAllEnvs();
  expect(found).toBe(day);
});

test('a day begins at its own midnight, also after one of 25 hours', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // Taking 24 hours off midnight of the 26th would give 01:00 on the 25th.
  const midnight = startOfDay(Date.parse('2026-10-26T12:00:00+01:00'), 1);
  vi.unstubAllEnvs();
  expect(midnight).toBe(Date.parse('2026-10-25T00:00:00+02:00'));
});
