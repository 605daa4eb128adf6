// The errors are those that the store gives on a tiny disk and on files without the right to write.

import { expect, test } from 'vitest';
import { dataFolderTrouble } from './failures';

test.for([
  ['SQLITE_FULL', 'database or disk is full', 'free some space'],
  ['SQLITE_IOERR_SHMSIZE', 'disk I/O error', 'free some space'],
  ['UNKNOWN_SQLITE_ERROR_1544', 'attempt to write a readonly database', 'check its rights'],
] as const)('%s is told as what to do', ([code, message, advice]) => {
  expect(dataFolderTrouble(Object.assign(new Error(message), { code }))).toContain(advice);
});
