// The server's one SQLite file. Work is synchronous, so no other request can run in the middle of a transaction.

import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'libsql';
import { tableSteps } from './tables';

type Parameter = string | number | null;

export interface Store {
  all<Row>(sql: string, ...parameters: Parameter[]): Row[];
  one<Row>(sql: string, ...parameters: Parameter[]): Row | undefined;
  /** Runs one changing statement and returns how many rows it changed. */
  run(sql: string, ...parameters: Parameter[]): number;
  /** Keeps all changes of `work`, or none if it throws. Within another transaction it becomes part of that one. */
  transaction<Result>(work: () => Result): Result;
  /** Empties the write-ahead log, in which deleted rows could still be read. Cannot be called within a transaction. */
  wipeLog(): void;
  close(): void;
}

const bringTablesUpToDate = (store: Store, execute: (sql: string) => unknown): void =>
  store.transaction(() => {
    const version = store.one<{ user_version: number }>('PRAGMA user_version')!.user_version;
    if (version > tableSteps.length) throw new Error('The data folder was written by a newer version of this server.');
    for (const step of tableSteps.slice(version)) execute(step);
    execute(`PRAGMA user_version = ${tableSteps.length}`);
  });

/** Opens the store in `dataFolder`, or in memory when there is none. */
export const openStore = (dataFolder: string | null): Store => {
  if (dataFolder !== null) mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const database = new Database(dataFolder === null ? ':memory:' : join(dataFolder, 'learning.sqlite'));
  // With FULL, a commit waits for the disk. So an answered change survives a power cut, and not just the end of the
  // process.
  database.exec(`
    PRAGMA busy_timeout = 5000;
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = FULL;
    PRAGMA foreign_keys = ON;
    PRAGMA secure_delete = ON;
  `);

  const statements = new Map<string, Database.Statement>();
  const prepared = (sql: string) => {
    const statement = statements.get(sql) ?? database.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
  const all = <Row>(sql: string, ...parameters: Parameter[]) => prepared(sql).all(parameters) as Row[];

  const store: Store = {
    all,
    one: <Row>(sql: string, ...parameters: Parameter[]) => all<Row>(sql, ...parameters)[0],
    run: (sql, ...parameters) => prepared(sql).run(parameters).changes,
    transaction: (work) => {
      if (database.inTransaction) return work();
      database.exec('BEGIN IMMEDIATE');
      try {
        const result = work();
        database.exec('COMMIT');
        return result;
      } catch (error) {
        // If the disk is full, SQLite has rolled back already.
        if (database.inTransaction) database.exec('ROLLBACK');
        throw error;
      }
    },
    wipeLog: () => void all('PRAGMA wal_checkpoint(TRUNCATE)'),
    close: () => database.close(),
  };
  bringTablesUpToDate(store, (sql) => database.exec(sql));
  return store;
};
