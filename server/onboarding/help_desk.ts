// The operator's side of the inbox: reading questions, answering them, and posting notices.

import type { SiteNotification } from '../../src/onboarding/inbox/messages';
import { accountOwner } from '../core/records';
import type { Store } from '../core/store';
import { addNotification, conversations, withMessage } from './messages';

/**
 * Ordered by login, which also sets the order in which conversations are listed.
 */
const allAccounts = (store: Store) =>
  store.all<{ accountId: string; login: string }>('SELECT id AS accountId, login FROM accounts ORDER BY login');

/**
 * Each conversation travels with the records of its own account, so that an answer can be written
 * back where it came from.
 */
const allConversations = (store: Store) =>
  allAccounts(store).flatMap((account) => {
    const records = conversations(store, accountOwner(account));
    return records.entries().map(([id, conversation]) => ({ id, conversation, records, login: account.login }));
  });

/** A learner's text must not be able to steer the terminal. */
const printable = (text: string) => text.replace(/\p{Cc}+/gu, ' ');

/**
 * An empty list joins to an empty string, which is falsy, so the fallback sentence appears.
 */
export const listConversations = (store: Store): string =>
  allConversations(store)
    .flatMap(({ id, login, conversation: { status, category, subject, messages } }) => [
      `${id}  ${status}  ${login}  ${category}: ${printable(subject)}`,
      ...messages.map(({ sender, body, createdAt }) => `  ${createdAt} ${sender}: ${printable(body)}`),
    ])
    .join('\n') || 'Nobody has asked anything yet.';

export const answerConversation = (store: Store, id: string, text: string, close: boolean): string =>
  store.transaction(() => {
    // The operator gives only the id, so the conversations of all accounts are searched for it.
    const found = allConversations(store).find((one) => one.id === id);
    if (!found) throw new Error('There is no such conversation: --conversations lists them.');
    // The status is set after the spread and therefore wins. An answer without close also opens a
    // closed conversation again.
    found.records.put(id, {
      ...withMessage(found.conversation, 'admin', text, Date.now()),
      status: close ? 'closed' : 'open',
    });
    return `${found.login} will find the answer in the inbox.`;
  });

/** Posts to one account, or to all that exist now. */
export const postNotice = (store: Store, notice: SiteNotification, login?: string): string =>
  store.transaction(() => {
    // Without a login every account matches. An unknown login leaves the list empty, and the error
    // is thrown before anything is posted.
    const readers = allAccounts(store).filter((account) => login === undefined || account.login === login);
    if (readers.length === 0) throw new Error('There is no such account.');
    for (const reader of readers) addNotification(store, accountOwner(reader), notice, Date.now());
    return `Accounts that will find the notice in their inbox: ${readers.length}.`;
  });
