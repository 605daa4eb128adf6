// What a failed request may show of itself on a screenshot that goes to support: plain names, never a server's text.

import { failureCode, failureStatus } from './transport';

export const UNKNOWN = 'UNKNOWN';

export const plainName = (name = ''): string => (/^[\w:-]{1,200}$/.test(name) ? name : UNKNOWN);

/** `unclassified` stands in for a code that isn't one. */
export const plainFailure = (failure: unknown, unclassified: string) => {
  const status = failureStatus(failure);
  const code = failureCode(failure);
  return {
    status: Number.isInteger(status) && status >= 100 && status <= 599 ? status : null,
    code: /^[A-Z][A-Z\d_]{0,79}$/.test(code) ? code : unclassified,
  };
};

export const plainBuildTag = (tag = ''): string => tag.replace(/[^\w.-]/g, '').slice(0, 80);
