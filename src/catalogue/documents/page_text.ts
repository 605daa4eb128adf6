// The text of a PDF page for reading on a small screen. A PDF holds pieces of printed lines, so the paragraphs are put
// together again, and larger lines are headings.

import { hasChinese } from '../../core/values/outside';
import type { DocumentPage } from './renderer';

export interface TextBlock {
  text: string;
  isHeading: boolean;
}

interface Line {
  text: string;
  left: number;
  right: number;
  /** The height of the largest letters. */
  size: number;
}

/** Blanks between Chinese characters, which are only set apart in print. */
const SPLIT_CHINESE = /([\u2e80-\u9fff\uff00-\uffef]) +(?=[\u2e80-\u9fff\uff00-\uffef])/g;
/** A PDF often names a character such as 小 by the radical of the same shape, which no search and no dictionary finds. */
const RADICAL = /[\u2e80-\u2fd5]/g;
/** The radicals that normalising leaves alone or turns into a traditional character. */
const radicals = new Map(
  Array.from(
    '⺟母⺠民⻁虎⻄西⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻬齐⻮齿⻰龙⻳龟⼾户'.matchAll(
      /(.)(.)/g,
    ),
    ([, radical, character]) => [radical!, character!],
  ),
);

const HEADING = 1.1;

/**
 * The text between two pieces of a line, by their distance in letter sizes: a piece may end within a word, and another
 * column may follow.
 */
const gapBetween = (width: number): string => {
  if (width < 0.12) return '';
  return width < 2 ? ' ' : '\u2003';
};

const readLines = async (page: DocumentPage): Promise<Line[]> => {
  const { items } = await page.getTextContent();
  const lines: Line[] = [];
  let line: Line | undefined;
  for (const item of items) {
    if (!('str' in item)) continue;
    if (item.str.trim()) {
      const left = item.transform[4] as number;
      if (!line) lines.push((line = { text: '', left, right: left, size: 0 }));
      line.text += gapBetween((left - line.right) / item.height) + item.str;
      line.right = Math.max(line.right, left + item.width);
      line.size = Math.max(line.size, item.height);
    }
    if (item.hasEOL) line = undefined;
  }
  return lines.map(({ text, ...place }) => ({
    ...place,
    text: text
      .replace(RADICAL, (radical) => radicals.get(radical) ?? radical.normalize('NFKC'))
      .replace(SPLIT_CHINESE, '$1')
      .trim(),
  }));
};

/** The size that most letters have. */
const bodySize = (lines: readonly Line[]): number => {
  const letters = new Map<number, number>();
  for (const { size, text } of lines) letters.set(size, (letters.get(size) ?? 0) + text.length);
  return [...letters].sort(([, few], [, many]) => many - few)[0]?.[0] ?? 0;
};

/** Whether the print broke a paragraph between two lines: the next word had no room, or a character with its comma. */
const goesOn = (line: Line, next: Line, edge: number): boolean => {
  if (next.size !== line.size || hasChinese(next.text) !== hasChinese(line.text)) return false;
  const [word = ''] = /^\S+/.exec(next.text) ?? [];
  const room = hasChinese(word[0] ?? '') ? 2 : 1 + word.length / 2;
  return !/^\d+\.\s/.test(next.text) && line.right + room * line.size > edge;
};

/** Empty for a page that is only a picture. */
export const readPageText = async (page: DocumentPage): Promise<TextBlock[]> => {
  const lines = await readLines(page);
  const margin = Math.min(...lines.map(({ left }) => left));
  // If all lines are short, they don't tell how long one may be. But a page has equal margins.
  const edge = Math.max(page.view[2]! - margin, ...lines.map(({ right }) => right));
  const body = bodySize(lines);
  const blocks: TextBlock[] = [];
  let previous: Line | undefined;
  for (const line of lines) {
    const open = blocks[blocks.length - 1];
    if (open && previous && goesOn(previous, line, edge)) {
      open.text = `${open.text} ${line.text}`.replace(SPLIT_CHINESE, '$1');
    } else {
      blocks.push({ text: line.text, isHeading: line.size > HEADING * body });
    }
    previous = line;
  }
  return blocks;
};
