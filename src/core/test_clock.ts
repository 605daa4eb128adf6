// For unit tests on a fake clock.

import { vi } from 'vitest';

/** Lets the time pass, and with it all that falls due. Without a time, only what is due already. */
export const settle = (milliseconds = 0): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds);
