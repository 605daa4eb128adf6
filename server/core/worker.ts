// Runs work that would block the server, one job at a time, in a thread that starts with the first job.

import { parentPort, Worker } from 'node:worker_threads';
import { createLifetime } from '../../src/core/lifetime';
import { Refusal } from './failures';

export interface JobWorker<Job, Result> {
  /** The jobs that are running or waiting for their turn. */
  readonly waiting: number;
  /** If a job throws or takes too long, its thread ends. The next job gets a new one. */
  run(job: Job): Promise<Result>;
  close(): Promise<void>;
}

// A thread does not inherit the loader for TypeScript, so it has to load that first.
const loadTypeScript = `
  const { loader, file } = require('node:worker_threads').workerData;
  import(loader).then(({ tsImport }) => tsImport(file, file));
`;

const answerOf = <Result>(thread: Worker, job: unknown, timeLimit: number): Promise<Result> => {
  const watch = createLifetime();
  return new Promise<Result>((resolve, reject) => {
    const ended = () => reject(new Error('The worker ended in the middle of a job.'));
    thread.on('message', resolve).on('error', reject).on('exit', ended);
    watch.add(() => thread.off('message', resolve).off('error', reject).off('exit', ended));
    watch.after(timeLimit, () => reject(new Error('The worker ran out of time.')));
    thread.postMessage(job);
  }).finally(watch.end);
};

const closing = () => new Refusal(503, 'SERVER_CLOSING', '服务正在重启，请稍后重试。');

/** `file` is a module that calls `answerJobs`. */
export const createWorker = <Job, Result>(file: URL, { timeLimit }: { timeLimit: number }): JobWorker<Job, Result> => {
  let thread: Worker | undefined;
  let lastJob: Promise<unknown> = Promise.resolve();
  let waiting = 0;
  let closed = false;

  const startThread = () => {
    const workerData = { loader: import.meta.resolve('tsx/esm/api'), file: file.href };
    const started = new Worker(loadTypeScript, { eval: true, workerData });
    const forget = () => {
      if (thread === started) thread = undefined;
    };
    return started.on('error', forget).on('exit', forget);
  };

  const endThread = async () => {
    const ending = thread;
    thread = undefined;
    await ending?.terminate();
  };

  const runNow = async (job: Job): Promise<Result> => {
    if (closed) throw closing();
    const current = (thread ??= startThread());
    try {
      return await answerOf<Result>(current, job, timeLimit);
    } catch (failure) {
      await endThread();
      throw closed ? closing() : failure;
    }
  };

  return {
    get waiting() {
      return waiting;
    },
    run: (job) => {
      waiting += 1;
      const result = lastJob.then(() => runNow(job)).finally(() => (waiting -= 1));
      lastJob = result.catch(() => undefined);
      return result;
    },
    close: () => {
      closed = true;
      return endThread();
    },
  };
};

/**
 * The part that runs in the thread. Nothing is caught here, because after a failure the memory of the thread may be
 * damaged.
 */
export const answerJobs = <Job, Result>(work: (job: Job) => Result | Promise<Result>): void => {
  parentPort?.on('message', async (job: Job) => parentPort?.postMessage(await work(job)));
};
