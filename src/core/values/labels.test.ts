/*
 * Checks the labels at their edges: rounding, the step to hours, and figures that are no proper
 * length.
 */
import { expect, test } from 'vitest';
import { joinMeta, minutesLabel, timeLabel2 } from './labels';

// 59.6 is below 60, so it stays in minutes although it rounds to 60.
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

test('a line of facts leaves out what is missing or blank', () => {
  expect(joinMeta(['新闻', '', ' ', undefined, 0, '3 分钟'])).toBe('新闻 · 3 分钟');
});
