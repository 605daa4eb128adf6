// Before the browser tests: installs the browsers, builds into a folder that no other run shares, and reads from the
// environment how late answers come.

import { randomInt } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import type { AnswerDelay } from '../../../server/core/answer_delays';
import { installBrowsers } from '../../../tools/browsers';
import { build } from '../../../tools/build';

declare module 'vitest' {
  interface ProvidedContext {
    webFolder: string;
    answerDelay: AnswerDelay | null;
  }
}

/** `60-400` takes a new seed with each run, and `60-400:7` repeats a run. */
const readAnswerDelay = (text: string): AnswerDelay => {
  const [, least, most, seed = String(randomInt(1000))] = /^(\d+)-(\d+)(?::(\d+))?$/.exec(text) ?? [];
  if (!(Number(least) <= Number(most))) {
    throw new Error(`ANSWER_DELAY should be like 60-400 (milliseconds) or 60-400:7 (with a seed), not "${text}".`);
  }
  console.log(`Answers come late. ANSWER_DELAY=${least}-${most}:${seed} repeats this run.`);
  return { least: Number(least), most: Number(most), seed };
};

export const setup = async (project: TestProject) => {
  const { ANSWER_DELAY } = process.env;
  project.provide('answerDelay', ANSWER_DELAY ? readAnswerDelay(ANSWER_DELAY) : null);
  installBrowsers();
  const webFolder = mkdtempSync(join(tmpdir(), 'front-end-'));
  await build(webFolder);
  project.provide('webFolder', webFolder);
  project.onTestsRerun(() => build(webFolder));
  return () => rmSync(webFolder, { recursive: true, force: true });
};
