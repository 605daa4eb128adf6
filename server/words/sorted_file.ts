// Finds lines in a large sorted text file by bisection in the file itself. Nothing is loaded, and there is no index.

import { closeSync, fstatSync, openSync, readSync } from 'node:fs';

/** Large enough for any two lines. */
const blockBytes = 32 * 1024;
const scannedBytes = 4 * 1024;
const lineFeed = 10;

/** The whole lines after the one in which `from` lies. They cover `span` bytes, and there is at least one. */
const linesAfter = (file: number, from: number, span: number): string[] => {
  const buffer = Buffer.allocUnsafe(blockBytes + span);
  const block = buffer.subarray(0, readSync(file, buffer, 0, buffer.length, from));
  const start = block.indexOf(lineFeed) + 1;
  const end = block.indexOf(lineFeed, start + span);
  return block.toString('utf8', start, end < 0 ? undefined : end).split(/\r?\n|\r$/);
};

/** All lines with the key `wanted`. Never finds the first line of the file. */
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
