/*
 * Checks the built frontend.js in the web folder that the test run provides, without opening a
 * browser. The sizes come from the project's own bench tool, while the encoding and the source map
 * are read straight from the files.
 */
import { readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { join } from 'node:path';
import { expect, inject, test } from 'vitest';
import { measureSizes } from '../../tools/bench/sizes';
import { inProject } from '../../tools/project';

test('the built script keeps to its budgets', async () => {
  const sizes = await measureSizes({ webFolder: inject('webFolder') });
  const budgeted = sizes.filter(({ against }) => against);
  // Without this, a bench that returned no budgets would let the next line pass with nothing
  // compared.
  expect(budgeted).not.toEqual([]);
  expect(budgeted.filter(({ ours, against }) => ours > against!.value)).toEqual([]);
});

test('the built script is pure ASCII, which a browser reads faster', () => {
  expect(readFileSync(join(inject('webFolder'), 'frontend.js')).findIndex((byte) => byte > 127)).toBe(-1);
});

test('the source map leads from the built script back to the line in src/', () => {
  const read = (file: string) => readFileSync(join(inject('webFolder'), file), 'utf8');
  const text = 'bcnFirstLoginTourPending';
  const lines = read('frontend.js').split('\n');
  // Both the index of the line and that of the column count from zero, as findEntry expects.
  const line = lines.findIndex((one) => one.includes(text));
  const found = new SourceMap(JSON.parse(read('frontend.js.map'))).findEntry(line, lines[line]!.indexOf(text));
  if (!('originalSource' in found)) throw new Error('The map does not know the place.');
  // The pattern drops what precedes the last "src/", so "../../src/core/a.ts" becomes
  // "src/core/a.ts", which can be looked up in the project.
  const source = readFileSync(inProject(found.originalSource.replace(/.*(?=src\/)/, '')), 'utf8');
  expect(source.split('\n')[found.originalLine]).toContain(text);
});
