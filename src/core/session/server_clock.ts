// How far the device's clock is wrong. A time limit of the server has to be read by the clock of the server.

/** Below this, a slow line could be the cause. */
const LEAST_ERROR = 60_000;

/** Milliseconds by which the device's clock is fast. */
let error = 0;

export const noteServerTime = ({ headers }: Response): void => {
  const difference = Date.now() - Date.parse(headers.get('date') ?? '');
  if (!Number.isNaN(difference)) error = Math.abs(difference) < LEAST_ERROR ? 0 : difference;
};

export const clockError = (): number => error;
