// Sends a player's requests one after the other, so that a stop never overtakes the start of its lease.

export const createRequestChain = () => {
  let lastJob: Promise<void> = Promise.resolve();
  const ignore = () => undefined;

  return {
    /** Runs the job once all earlier ones have ended, whatever their outcome. */
    enqueue: <Result>(job: () => Promise<Result>): Promise<Result> => {
      const result = lastJob.then(job);
      lastJob = result.then(ignore, ignore);
      return result;
    },
    /** Settles when all jobs so far have ended. Never fails. */
    settled: (): Promise<void> => lastJob,
  };
};
