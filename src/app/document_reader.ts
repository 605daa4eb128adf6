// Mounts the PDF reader for the current learner.

import { mountDocumentReader } from '../catalogue/documents/reader';
import type { Dispose } from '../core/lifetime';
import { deviceHeaders } from '../core/session/device';
import { accountStateKey, browserLearnerId } from '../core/session/learner_scope';

/**
 * Fixes the account and learner in one key at mounting, but passes the headers as a function, so
 * the reader can ask for them afresh.
 */
export const mountLearnersReader = (root: ParentNode): Dispose | undefined =>
  mountDocumentReader(root, {
    requestHeaders: deviceHeaders,
    accountKey: `${accountStateKey()}:${browserLearnerId()}`,
  });
