// Keeps the replies that the home page has had, so that a redraw does not ask again.

import type { JsonRecord } from '../../core/values/outside';
import type { JsonApi } from '../../core/session/transport';

const homeRequests = new Map<string, { at: number; pending: Promise<JsonRecord | null> }>();

export const forgetRequest = (path: string): void => void homeRequests.delete(path);

/** The age counts from the start of the request. A failure gives null and is not kept. */
export const cachedRequest = (request: JsonApi, path: string, maxAge: number): Promise<JsonRecord | null> => {
  const known = homeRequests.get(path);
  if (known && Date.now() - known.at < maxAge) return known.pending;
  const pending = request(path).catch(() => {
    forgetRequest(path);
    return null;
  });
  homeRequests.set(path, { at: Date.now(), pending });
  return pending;
};
