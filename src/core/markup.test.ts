/*
 * Puts values of different kinds through `html` and `markupText` to pin what is escaped, joined or
 * dropped, then takes attribute values through encoding and back.
 */
import { expect, test } from 'vitest';
import { decodeAttr, encodeAttr, html, markupText, type MarkupValue } from './markup';

test.each<[string, MarkupValue, string]>([
  ['a text is escaped once', `<a href="x">&amp;'`, '&lt;a href=&quot;x&quot;&gt;&amp;amp;&#039;'],
  ['markup passes as it is', html`<b>${'<'}</b>`, '<b>&lt;</b>'],
  ['lists are joined at any depth', ['<', [html`<i></i>`, 2]], '&lt;<i></i>2'],
  ['absent values leave nothing, but zero is written', [false, null, undefined, 0], '0'],
  ['a record from outside cannot pose as markup', JSON.parse('{"markup":"<script>"}'), ''],
])('%s', (_, value, written) => expect(markupText(html`${value}`)).toBe(written));

test('an attribute value comes back as it was, and a damaged one as it stands', () => {
  expect(decodeAttr(encodeAttr('a/b "课"'))).toBe('a/b "课"');
  // These are two bytes of a three-byte UTF-8 character, so `decodeURIComponent` throws and the
  // `catch` returns the input.
  expect(decodeAttr('%E4%B8')).toBe('%E4%B8');
});
