// A player's requests go out one after the other, so that a stop never overtakes the lease that it ends.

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
    /** Settles when the jobs so far have ended, and never fails. */
    settled: (): Promise<void> => lastJob,
  };
};
