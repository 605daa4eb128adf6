/*
 * Runs real threads on a small job module whose counter lives in the thread's memory, so a count
 * that starts again at 1 reveals a new thread. The jobs 'throw' and 'hang' provoke the two ways in
 * which a thread is lost.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../test_client';
import { createWorker } from './worker';

/** Answers with the number of jobs that its thread has seen. */
const countingWorker = (timeLimit = 20_000) => {
  const file = join(temporaryFolder(), 'counting.mts');
  // The type annotation makes the module load only if the thread has its TypeScript loader.
  writeFileSync(
    file,
    `import { answerJobs } from '${new URL('worker.ts', import.meta.url).href}';
    let count: number = 0;
    answerJobs((job) => {
      if (job === 'throw') throw new Error('broken');
      while (job === 'hang');
      return (count += 1);
    });`,
  );
  const worker = createWorker<string, number>(pathToFileURL(file), { timeLimit });
  onTestFinished(worker.close);
  return worker;
};

test('jobs run in their order, and one that throws leaves a new thread to the next', async () => {
  const worker = countingWorker();
  const jobs = ['count', 'count', 'throw', 'count'].map((job) => worker.run(job).catch(String));
  // `run` counts a job as soon as it is called, before any has started.
  expect(worker.waiting).toBe(4);
  expect(await Promise.all(jobs)).toEqual([1, 2, 'Error: broken', 1]);
  expect(worker.waiting).toBe(0);
});

test('a job that hangs is given up', async () => {
  await expect(countingWorker(300).run('hang')).rejects.toThrow('ran out of time');
});

test('a job is not called broken because the server closes', async () => {
  const worker = countingWorker();
  await worker.run('count');
  // The first job is cut off while running and the second never starts, yet both get the same
  // refusal.
  const jobs = ['hang', 'count'].map((job) => expect(worker.run(job)).rejects.toThrow('服务正在重启'));
  // Until then the first job is given to the thread.
  await new Promise(setImmediate);
  await worker.close();
  await Promise.all(jobs);
});
