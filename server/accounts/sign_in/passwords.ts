// Passwords are kept only as salted scrypt hashes.

import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

// Hashing blocks the server for some tens of milliseconds. In return, nothing can change between a check and what it
// permits.
const derive = (password: string, salt: string) => scryptSync(password, salt, 32);

export const hashPassword = (password: string) => {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${derive(password, salt).toString('hex')}`;
};

/**
 * Takes the same time with and without a hash, so that the time of a refusal does not tell whether the account exists.
 */
export const passwordMatches = (password: string, hash: string | null | undefined) => {
  const [salt = '', expected] = hash?.split(':') ?? [];
  const actual = derive(password, salt);
  return expected !== undefined && timingSafeEqual(actual, Buffer.from(expected, 'hex'));
};
