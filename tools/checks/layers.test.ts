/*
 * Writes tiny projects into temporary folders and compares what `checkLayers` reports with what is
 * expected. One test holds imports that must pass; the table holds projects with a single fault
 * each. Files are given as a record from path to text, so a case shows its whole project at a
 * glance.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { checkLayers } from './layers';

const faultsOf = (files: Record<string, string>) => {
  const project = mkdtempSync(join(tmpdir(), 'layers-'));
  // Registered before anything is written, so the folder goes even when a write or the check
  // fails.
  onTestFinished(() => rmSync(project, { recursive: true }));
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(dirname(join(project, file)), { recursive: true });
    writeFileSync(join(project, file), text);
  }
  return checkLayers(project);
};

/**
 * The import has to be used: esbuild drops unused imports from TypeScript, and the graph would
 * lose the edge. It is renamed because the module exports a `value` itself.
 */
const uses = (path: string) => `import { value as used } from '${path}'; export const value = () => used;`;
const leaf = 'export const value = 1;';

// Both imports of `app` from `core` would break the order if they counted. One is of a type only,
// the other sits in a test file, which the graph leaves out.
test('imports to the left, of types, of packages and in tests are in order', async () => {
  const faults = await faultsOf({
    'src/app/main.ts': uses('../player/cues/parse'),
    'src/player/cues/parse.ts': uses('../../core/state'),
    'src/core/state.ts': `import type { Main } from '../app/main'; ${uses('valibot')}`,
    'src/core/state.test.ts': uses('../app/main'),
  });
  expect(faults).toEqual([]);
});

test.for<[Record<string, string>, string]>([
  [
    { 'src/core/a.ts': uses('../player/b'), 'src/player/b.ts': leaf },
    'src/core/a.ts imports src/player/b.ts, but core lies below player',
  ],
  [{ 'src/core/a.ts': `export const later = () => import('../app/b');`, 'src/app/b.ts': leaf }, 'core lies below app'],
  [{ 'src/app/a.ts': uses('../../server/b'), 'server/b.ts': leaf }, 'nothing from outside src/'],
  [{ 'src/web/android-bridge/a.ts': uses('../../core/b'), 'src/core/b.ts': leaf }, 'a script of its own'],
  [{ 'src/web/a.ts': uses('./android-bridge/b'), 'src/web/android-bridge/b.ts': leaf }, 'a script of its own'],
  [{ 'src/utils/a.ts': leaf }, 'src/utils/a.ts lies in no layer'],
  [
    { 'src/core/a.ts': uses('./b'), 'src/core/b.ts': uses('./c'), 'src/core/c.ts': uses('./b') },
    'Circle: src/core/b.ts → src/core/c.ts → src/core/b.ts',
  ],
])('names the fault (%#)', async ([files, message]) => {
  // A list of exactly one entry, so a second fault, or the same circle told twice, fails as well.
  // In the last case `a.ts` leads into the circle but must not appear in it.
  expect(await faultsOf(files)).toEqual([expect.stringContaining(message)]);
});
