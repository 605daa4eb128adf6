// What the operator does from the command line. An account with a name cannot receive an SMS. So it is made here, and
// its devices are admitted here by the code on their sign-in screen.

import { randomBytes } from 'node:crypto';
import { isLoginIdentifier, isMobileNumber } from '../../../src/accounts/sign_in/password_rule';
import type { Store } from '../../core/store';
import { createAccount, findAccount } from '../accounts';
import { admitDevice, deviceWithCode, replaceOldest } from './devices';

/** Returns the account's password, which is not shown again. */
export const addNamedAccount = (store: Store, name: string) => {
  if (!isLoginIdentifier(name) || isMobileNumber(name)) {
    throw new Error('An account name has 3 to 40 letters, digits, "_" or "-", and is no mobile number.');
  }
  if (findAccount(store, name)) throw new Error(`There is already an account ${name}.`);
  const password = randomBytes(9).toString('base64url');
  createAccount(store, { login: name, password, source: 'learn' });
  return password;
};

export const authoriseDevice = (store: Store, name: string, deviceCode: string) => {
  const account = findAccount(store, name);
  if (!account) throw new Error(`There is no account ${name}.`);
  admitDevice(store, account, deviceWithCode(deviceCode), replaceOldest);
};
