/*
 * Checks which filing numbers reach the markup.
 */
import { expect, test } from 'vitest';
import { markupText } from '../core/markup';
import { appFilingMarkup } from './legal_pages';

// The refused rows each break one rule: no final `A`, 7 digits, 11 digits, four leading
// characters.
test.each([
  ['沪ICP备20260921号-1A', true],
  ['沪ICP备2026092100号-12A', true],
  ['沪ICP备20260921号-1', false],
  ['沪ICP备2026092号-1A', false],
  ['沪ICP备20260921000号-1A', false],
  ['上海市区ICP备20260921号-1A', false],
])('the filing number %s is shown: %s', (number, shown) => {
  expect(markupText(appFilingMarkup(number)).includes(number)).toBe(shown);
});
