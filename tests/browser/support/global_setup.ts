// Before the browser tests: installs the browsers, and builds into a folder that no other run shares.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { installBrowsers } from '../../../tools/browsers';
import { build } from '../../../tools/build';

declare module 'vitest' {
  interface ProvidedContext {
    webFolder: string;
  }
}

export const setup = async (project: TestProject) => {
  installBrowsers();
  const webFolder = mkdtempSync(join(tmpdir(), 'front-end-'));
  await build(webFolder);
  project.provide('webFolder', webFolder);
  project.onTestsRerun(() => build(webFolder));
  return () => rmSync(webFolder, { recursive: true, force: true });
};
