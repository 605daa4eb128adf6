import { expect, test } from 'vitest';
import { readDocumentPageText, type DocumentPage } from './renderer';

const pageOf = (pieces: string[]) =>
  ({ getTextContent: () => Promise.resolve({ items: pieces.map((str) => ({ str })) }) }) as unknown as DocumentPage;

test.each([
  [['A short', 'nap', '午', '睡', '？'], 'A short nap 午睡？'],
  [['\u2f29', '睡', '\u2f00', '会', '\u2f09'], '小睡一会儿'],
  [['很', '\u2ed3', '时间'], '很\u2ed3时间'],
])('the pieces %j of a page read as one text', async (pieces, text) => {
  expect(await readDocumentPageText(pageOf(pieces))).toBe(text);
});
