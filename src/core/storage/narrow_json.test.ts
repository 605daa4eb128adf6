// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { narrowJson, narrowStoredRecords } from './narrow_json';

const WEBKIT = 'Apple Computer, Inc.';
const openIn = (vendor: string) => vi.spyOn(navigator, 'vendor', 'get').mockReturnValue(vendor);

afterEach(() => void vi.restoreAllMocks());

/**
 * Five UTF-16 units lie above U+00FF, two of them the halves of 🎵, and each grows from one
 * character to six: 77 become 102, under the limit of 154. The ï is U+00EF and stays.
 */
const note = '{"note":"They sang 🎵 all night, naïve or not, until the ship had left. 听懂了"}';
const escaped =
  '{"note":"They sang \\ud83c\\udfb5 all night, naïve or not, until the ship had left. \\u542c\\u61c2\\u4e86"}';
/**
 * Escaping seven wide characters would turn 18 characters into 53, past the limit of 36, so the
 * text is kept.
 */
const mostlyChinese = '{"note":"今天听懂了大意"}';

test.each([
  ['a little Chinese in WebKit', WEBKIT, note, escaped],
  ['much Chinese in WebKit', WEBKIT, mostlyChinese, mostlyChinese],
  ['a little Chinese elsewhere', 'Google Inc.', note, note],
])('%s is stored in the form that takes the least room there', (_case, vendor, json, stored) => {
  openIn(vendor);
  expect([narrowJson(json), JSON.parse(stored)]).toEqual([stored, JSON.parse(json)]);
});

test('what WebKit has stored with Chinese gets narrow, unless it is damaged', () => {
  // Without its last brace the text can't be parsed, and so it must not be rewritten.
  const damaged = note.slice(0, -1);
  localStorage.setItem('bcnCourseStudyV1:lesson', note);
  localStorage.setItem('bcnCourseStudyV1:damaged', damaged);
  openIn(WEBKIT);
  narrowStoredRecords(localStorage);
  const texts = ['lesson', 'damaged'].map((name) => localStorage.getItem(`bcnCourseStudyV1:${name}`));
  expect(texts).toEqual([escaped, damaged]);
});
