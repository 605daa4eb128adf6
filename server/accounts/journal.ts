// The learning journal: notes and marks, each a field with a revision. An edit counts only on the revision that it
// was made on, and an edit that arrives twice is applied once.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import {
  isJournalOperation,
  OPERATIONS_PER_EXCHANGE,
  type JournalField,
  type JournalOp,
  type JournalSyncReply,
} from '../../src/accounts/journal/journal_rules';
import { requireLearner } from '../core/guard';
import { readBody, revision, text } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

const operationSchema = v.object({ key: text(1800), value: v.unknown(), base: revision, id: text(100) });
const exchangeSchema = v.object({ operations: v.pipe(v.array(operationSchema), v.maxLength(OPERATIONS_PER_EXCHANGE)) });

export const journalFields = recordsOfKind<JournalField>('journal-field');
const appliedOperations = recordsOfKind<true>('journal-operation');

/** Each operation ends in one of the two lists; the app would send any other again for ever. */
const exchange = (store: Store, owner: Owner, operations: JournalOp[]): JournalSyncReply => {
  const fields = journalFields(store, owner);
  const applied = appliedOperations(store, owner);
  const accepted: string[] = [];
  const conflicts: string[] = [];
  for (const operation of operations) {
    const { key, value, base, id } = operation;
    // One stored field that broke the app's rules would make every device refuse the whole journal.
    if (!applied.get(id) && base === (fields.get(key)?.revision ?? 0) && isJournalOperation(operation)) {
      fields.put(key, { value, revision: base + 1 });
      applied.put(id, true);
    }
    if (applied.get(id)) accepted.push(id);
    else conflicts.push(key);
  }
  return { fields: Object.fromEntries(fields.entries()), accepted, conflicts };
};

export const journalRoutes: RouteFamily = (app, services) => {
  const { store } = services;
  const read = (request: FastifyRequest) => exchange(store, requireLearner(services, request), []);
  const write = (request: FastifyRequest) => {
    const owner = requireLearner(services, request);
    const { operations } = readBody(request, exchangeSchema);
    return store.transaction(() => exchange(store, owner, operations));
  };

  // The learners space uses the second address, and reaches the same journal as the learner's own space does.
  for (const path of ['/api/learning/journal', '/api/v3/journal']) app.get(path, read).post(path, write);
};
