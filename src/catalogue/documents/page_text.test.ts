/*
 * Checks how readPageText turns the pieces of printed lines into headings and paragraphs. A test
 * gives each line as a letter size and its pieces, pageOf lays them out as the text items of a
 * page, and read marks the headings in the result with a #.
 */
import { expect, test } from 'vitest';
import { readPageText } from './page_text';
import type { DocumentPage } from './renderer';

/** Pieces stand beside one another as in print: a letter is as wide as high in Chinese, and half of that in English. */
const pageOf = (lines: [size: number, ...pieces: string[]][]) => {
  const items = lines.flatMap(([height, ...pieces]) => {
    let left = 50;
    return pieces.map((str, index) => {
      const width = Array.from(str).reduce((sum, sign) => sum + (sign > '\u2e80' ? height : height / 2), 0);
      left += width;
      return { str, height, width, transform: [0, 0, 0, 0, left - width, 0], hasEOL: index === pieces.length - 1 };
    });
  });
  // The page is 300 wide and its lines begin at 50, so readPageText expects them to end by 250 at
  // the latest.
  return { view: [0, 0, 300, 400], getTextContent: () => Promise.resolve({ items }) } as unknown as DocumentPage;
};

const read = async (...lines: [size: number, ...pieces: string[]][]) =>
  (await readPageText(pageOf(lines))).map(({ text, isHeading }) => (isHeading ? `# ${text}` : text));

// The second line ends at 50 + 13 × 14 = 232. Two more characters would reach 260, past the edge
// of 250, so the paragraph goes on. The third line ends at 162 and had room, so the next begins a
// new one.
test('a paragraph that the print broke is whole again, below its heading', async () => {
  expect(
    await read(
      [16, '登', '录'],
      [14, '在新设备上登录时，可能要填'],
      [14, '一次短信验证码。'],
      [14, '第一次来先注册。'],
      [14, '中途离开，下次再做。'],
    ),
  ).toEqual(['# 登录', '在新设备上登录时，可能要填一次短信验证码。', '第一次来先注册。', '中途离开，下次再做。']);
});

test('an English sentence keeps its blanks, and its number and its translation begin anew', async () => {
  expect(
    await read(
      [10, '1. The shy ', 'fi', 'shermen of the harbour came'],
      [10, 'home.'],
      [10, '2. They slept for the rest of the day.'],
      [10, '他们睡了。'],
    ),
  ).toEqual(['1. The shy fishermen of the harbour came home.', '2. They slept for the rest of the day.', '他们睡了。']);
});

test('a character that was printed as a radical is the one that a search finds', async () => {
  expect(await read([10, '\u2ed8', '梧\u2f29', '\u2eda'])).toEqual(['青梧小页']);
});
