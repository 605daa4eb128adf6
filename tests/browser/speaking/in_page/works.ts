// The store of own recordings, with takes to put into it.

import { clearPrivateWorksForOwners } from '../../../../src/core/storage/private_works';
import { createPrivateWorkStore, type OfferedTake } from '../../../../src/speaking/own_recordings/store';

export const store = createPrivateWorkStore();

export const clear = clearPrivateWorksForOwners;

/** Of the sentence that begins at `start`. */
export const take = (start: number, bytes = 3): OfferedTake => ({
  blob: new Blob([new Uint8Array(bytes)], { type: 'audio/webm' }),
  durationMs: 900,
  reference: { start, end: start + 1, referenceText: 'Hello.' },
});

/** The line for the learner, or "ok". */
export const outcome = (operation: Promise<unknown>): Promise<string> =>
  operation.then(
    () => 'ok',
    ({ message }: Error) => message,
  );
