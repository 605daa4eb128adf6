// Accounts in the store, and their identities at the two course services.

import { randomUUID } from 'node:crypto';
import { isMobileNumber } from '../../src/accounts/sign_in/password_rule';
import { CONTENT_SOURCES, type ContentSource } from '../../src/core/session/account_session';
import type { Store } from '../core/store';
import { hashPassword } from './sign_in/passwords';

export interface Account {
  id: string;
  /** A mobile number, or an account name that an administrator gave out. */
  login: string;
  passwordHash: string | null;
  authSource: ContentSource;
  /** 1 for the sample account, for which there is neither a device check nor a device limit. */
  admitsEveryDevice: 0 | 1;
}

export const phoneHint = (login: string) =>
  isMobileNumber(login) ? `${login.slice(0, 3)}****${login.slice(-4)}` : `${login.slice(0, 2)}****`;

export const findAccount = (store: Store, login: string) =>
  store.one<Account>('SELECT * FROM accounts WHERE login = ?', login);

/** For ids from the store itself, whose references guarantee that the account exists. */
export const accountById = (store: Store, id: string) => store.one<Account>('SELECT * FROM accounts WHERE id = ?', id)!;

export const addIdentity = (store: Store, accountId: string, source: ContentSource) => {
  store.run('INSERT OR IGNORE INTO identities VALUES (?, ?)', accountId, source);
};

export const identitiesOf = (store: Store, accountId: string): ContentSource[] =>
  CONTENT_SOURCES.filter((source) =>
    store.one('SELECT 1 FROM identities WHERE accountId = ? AND source = ?', accountId, source),
  );

interface NewAccount {
  login: string;
  password: string | null;
  source: ContentSource;
  admitsEveryDevice?: boolean;
}

export const createAccount = (store: Store, { login, password, source, admitsEveryDevice }: NewAccount): Account =>
  store.transaction(() => {
    const id = randomUUID();
    const hash = password === null ? null : hashPassword(password);
    store.run('INSERT INTO accounts VALUES (?, ?, ?, ?, ?)', id, login, hash, source, admitsEveryDevice ? 1 : 0);
    for (const name of CONTENT_SOURCES) addIdentity(store, id, name);
    return accountById(store, id);
  });

/** Ends all sessions and connections that the old password had opened, except the session that asks for the change. */
export const changePassword = (store: Store, accountId: string, password: string, keptSessionId = '') =>
  store.transaction(() => {
    store.run('UPDATE accounts SET passwordHash = ? WHERE id = ?', hashPassword(password), accountId);
    store.run('DELETE FROM sessions WHERE accountId = ? AND id != ?', accountId, keptSessionId);
    store.run('DELETE FROM connections WHERE holderId = ? AND accountId != holderId', accountId);
  });

/** The account as the app keeps it. */
export const accountSession = ({ id, login, passwordHash, authSource }: Account) => ({
  userId: id,
  sourceAccountId: id,
  phone: login,
  hasPassword: passwordHash !== null,
  authSource,
});
