// The signed-in account as the server describes it and the device remembers it.

import { isRecord } from '../values/outside';
import { text } from '../values/readers';

export const CONTENT_SOURCES = ['learn', 'kids'] as const;
export type ContentSource = (typeof CONTENT_SOURCES)[number];

export const sourceNames: Record<ContentSource, string> = { learn: '澄溪英语', kids: '柏川' };

export interface AccountSession {
  /** In a learner space this is the learner's owner id, and `sourceAccountId` is the account's own. */
  userId: string;
  phone: string;
  sourceAccountId?: string;
  /** A password counts as set unless this is exactly false. */
  hasPassword?: boolean;
  /** The content source through which the account signed in. */
  authSource?: string;
  learnerId?: string;
  learnerName?: string;
}

const optionalText = (value: unknown) => text(value) || undefined;

export const readAccountSession = (value: unknown): AccountSession | null =>
  isRecord(value)
    ? {
        ...value,
        userId: typeof value.userId === 'number' ? String(value.userId) : (text(value.userId) ?? ''),
        phone: text(value.phone) ?? '',
        sourceAccountId: optionalText(value.sourceAccountId),
        hasPassword: typeof value.hasPassword === 'boolean' ? value.hasPassword : undefined,
        authSource: optionalText(value.authSource),
        learnerId: optionalText(value.learnerId),
        learnerName: optionalText(value.learnerName),
      }
    : null;

/** The id by which account-level requests name the account, whichever of its learners is active. */
export const sourceAccountId = (account: AccountSession | null): string =>
  account?.sourceAccountId || account?.userId || '';
