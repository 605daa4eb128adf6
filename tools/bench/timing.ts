// Timing that works in Node and in the page.

export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]!;

/**
 * The median milliseconds of `work`, without those of `prepare`, which runs before each round.
 * Between two rounds the page gets a turn to finish what was started.
 */
export const medianTime = async (work: () => unknown, rounds = 21, prepare?: () => unknown): Promise<number> => {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    await prepare?.();
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve));
  }
  return median(times);
};

/** Only in the page: the milliseconds of `work` and of the layout that it makes necessary. */
export const timeOf = (work: () => void): number => {
  document.body.getBoundingClientRect();
  const start = performance.now();
  work();
  document.body.getBoundingClientRect();
  return performance.now() - start;
};
