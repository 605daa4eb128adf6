// The way to the server for the cloud-workspace and the account-deletion page. They introduce the device with the headers
// that the main page left in the tab's storage.

import { DEVICE_ID_KEY, type DeviceHeaders } from '../core/session/device';
import { asRecord, asText, hasChinese, hasKey, isText, parseJson, type JsonRecord } from '../core/values/outside';
import { deviceStorage, tabStorage } from '../core/storage/storage';
import { ApiError, failureCode, fetchWithin, uncachedRequest } from '../core/session/transport';

export const WORKSPACE_HEADERS_KEY = 'bcnCloudWorkspaceHeaders';

/** The code of a failure after which nobody knows whether the server acted. */
export const NO_ANSWER = 'NO_ANSWER';

interface PageRequestOptions {
  headersKey: string;
  timeout: number;
  timeoutMessage: string;
  /** The text for a failure that comes without one for the learner. */
  failureMessage: string;
  /** Texts by code, which replace the server's. */
  knownMessages?: Record<string, string>;
}

/** On a weak line, on which a year of lessons takes minutes. */
const SENT_CHARACTERS_PER_MILLISECOND = 20;

/** Speaks for the account unless it is given a learner. */
export type PageRequest = (path: string, body?: object, timeout?: number, learner?: string) => Promise<JsonRecord>;

// Any other character in a value would make every request throw.
const isDeviceHeader = (header: [string, unknown]): header is [string, string] =>
  /^X-Device-[A-Za-z-]+$/.test(header[0]) && isText(header[1]) && /^[\x20-\x7e]{0,2000}$/.test(header[1]);

const storedDeviceHeaders = (key: string): DeviceHeaders => {
  const stored = Object.entries(asRecord(parseJson(tabStorage().getItem(key))));
  const ownId: [string, unknown] = ['X-Device-Id', deviceStorage().getItem(DEVICE_ID_KEY) ?? ''];
  return Object.fromEntries([ownId, ...stored].filter(isDeviceHeader));
};

export const createPageRequest = (options: PageRequestOptions): PageRequest => {
  const { timeoutMessage, failureMessage, knownMessages = {} } = options;
  const headers = storedDeviceHeaders(options.headersKey);

  const read = async (reply: Response): Promise<JsonRecord> => {
    const { status } = reply;
    const body = parseJson(await reply.text());
    if (body === undefined) throw new ApiError(failureMessage, { code: NO_ANSWER, status });
    if (reply.ok) return asRecord(body);
    const code = asText(asRecord(body).code);
    const message = asText(hasKey(knownMessages, code) ? knownMessages[code] : asRecord(body).error);
    throw new ApiError(hasChinese(message) ? message : failureMessage, { code, status });
  };

  return async (path, body, timeout = options.timeout, learner = '') => {
    const speaker = learner ? { ...headers, 'X-BCN-Learner': learner } : headers;
    try {
      const request = uncachedRequest(speaker, body);
      const limit = timeout + asText(request.body).length / SENT_CHARACTERS_PER_MILLISECOND;
      return await fetchWithin(path, request, limit, read);
    } catch (failure) {
      if (failureCode(failure) === 'REQUEST_TIMEOUT') throw new ApiError(timeoutMessage);
      throw failure instanceof ApiError ? failure : new ApiError(failureMessage, { code: NO_ANSWER });
    }
  };
};
