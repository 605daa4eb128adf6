// Every table of the store. Whatever belongs to an account refers to it with ON DELETE CASCADE, so that deleting
// the account's row leaves nothing behind. Times are epoch milliseconds.

const firstTables = `
  -- The login is a mobile number or an account name. An account made by an SMS sign-in has no password.
  CREATE TABLE IF NOT EXISTS accounts (
    id TEXT PRIMARY KEY,
    login TEXT NOT NULL UNIQUE,
    passwordHash TEXT,
    authSource TEXT NOT NULL,
    admitsEveryDevice INTEGER NOT NULL
  );

  -- The course services at which the account has an identity.
  CREATE TABLE IF NOT EXISTS identities (
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    source TEXT NOT NULL,
    PRIMARY KEY (accountId, source)
  );

  CREATE TABLE IF NOT EXISTS learners (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL
  );

  -- The devices that have passed the account's device check.
  CREATE TABLE IF NOT EXISTS devices (
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    id TEXT NOT NULL,
    name TEXT NOT NULL,
    signedInAt INTEGER NOT NULL,
    PRIMARY KEY (accountId, id)
  );

  -- The id is a digest of the cookie, so a copy of this file signs nobody in.
  CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL,
    deviceId TEXT NOT NULL,
    expiresAt INTEGER NOT NULL,
    FOREIGN KEY (accountId, deviceId) REFERENCES devices ON DELETE CASCADE
  );

  -- The course identities that a device has proved for an account. The holder is the account to which the identity
  -- belongs. An inactive connection is only remembered, and one tap restores it.
  CREATE TABLE IF NOT EXISTS connections (
    accountId TEXT NOT NULL,
    deviceId TEXT NOT NULL,
    source TEXT NOT NULL,
    holderId TEXT NOT NULL,
    active INTEGER NOT NULL,
    PRIMARY KEY (accountId, deviceId, source, holderId),
    FOREIGN KEY (accountId, deviceId) REFERENCES devices ON DELETE CASCADE,
    FOREIGN KEY (holderId, source) REFERENCES identities ON DELETE CASCADE
  );

  -- What a learner owns, as JSON. The learner id is empty for the account's owner.
  CREATE TABLE IF NOT EXISTS records (
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    learnerId TEXT NOT NULL,
    kind TEXT NOT NULL,
    key TEXT NOT NULL,
    value TEXT NOT NULL,
    PRIMARY KEY (accountId, learnerId, kind, key)
  );

  -- One row for each authorisation of an episode. It holds until its first stop, or until it expires.
  CREATE TABLE IF NOT EXISTS leases (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    deviceId TEXT NOT NULL,
    source TEXT NOT NULL,
    contentId TEXT NOT NULL,
    seconds INTEGER NOT NULL DEFAULT 0,
    heartbeats INTEGER NOT NULL DEFAULT 0,
    stops INTEGER NOT NULL DEFAULT 0,
    expiresAt INTEGER NOT NULL
  );

  CREATE TABLE IF NOT EXISTS deletions (
    accountId TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    sessionId TEXT NOT NULL,
    operationId TEXT NOT NULL,
    state TEXT NOT NULL,
    expiresAt INTEGER NOT NULL
  );

  -- Outlives the account for a while, so that a device which missed the answer still learns what to clear.
  CREATE TABLE IF NOT EXISTS deletionReceipts (
    sessionId TEXT PRIMARY KEY,
    receipt TEXT NOT NULL,
    expiresAt INTEGER NOT NULL
  );
`;

/**
 * A store of version n has taken the first n steps. For a change add a step, and never edit one that has been released.
 */
export const tableSteps = [
  firstTables,
  // Every account has an identity at both course services.
  `INSERT OR IGNORE INTO identities SELECT id, 'learn' FROM accounts UNION SELECT id, 'kids' FROM accounts;
   INSERT INTO connections SELECT accountId, id, source, accountId, 1 FROM devices JOIN identities USING (accountId)
     WHERE NOT EXISTS (SELECT 1 FROM connections AS known
       WHERE known.accountId = devices.accountId AND known.deviceId = devices.id AND known.source = identities.source);`,
  // The session that a sign-in replaces, until the device has shown the new cookie.
  'ALTER TABLE sessions ADD COLUMN replacedId TEXT',
];
