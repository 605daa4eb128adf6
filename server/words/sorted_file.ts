// Finds lines in a large sorted text file by bisecting it in place: nothing is loaded and no index is kept.

import { closeSync, fstatSync, openSync, readSync } from 'node:fs';

/** Holds any two lines. */
const blockBytes = 32 * 1024;
const scannedBytes = 4 * 1024;
const lineFeed = 10;

/** The whole lines after the one that `from` falls into: as many as cover `span` bytes, and at least one. */
const linesAfter = (file: number, from: number, span: number): string[] => {
  const buffer = Buffer.allocUnsafe(blockBytes + span);
  const block = buffer.subarray(0, readSync(file, buffer, 0, buffer.length, from));
  const start = block.indexOf(lineFeed) + 1;
  const end = block.indexOf(lineFeed, start + span);
  return block.toString('utf8', start, end < 0 ? undefined : end).split(/\r?\n|\r$/);
};

/** The lines whose key is `wanted`. The file's first line is never among them. */
export const findLines = (path: URL, keyOf: (line: string) => string, wanted: string): string[] => {
  const file = openSync(path, 'r');
  try {
    let low = 0;
    let high = fstatSync(file).size;
    while (high - low > scannedBytes) {
      const middle = (low + high) >> 1;
      const [line] = linesAfter(file, middle, 0);
      if (line && keyOf(line) < wanted) low = middle;
      else high = middle;
    }
    return linesAfter(file, low, blockBytes / 2).filter((line) => keyOf(line) === wanted);
  } finally {
    closeSync(file);
  }
};
