// The learning journal: notes and marks, each a field with a revision. An edit only counts if it was made on the
// field's latest revision. An edit that arrives twice is applied once.

import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import {
  isJournalOperation,
  OPERATIONS_PER_EXCHANGE,
  type JournalField,
  type JournalFields,
  type JournalOp,
  type JournalSyncReply,
} from '../../src/accounts/journal/journal_rules';
import { asNumber, asRecord, isRecord } from '../../src/core/values/outside';
import { DAY } from '../../src/core/values/beijing_days';
import { requireLearner } from '../core/guard';
import { readBody, revision, text } from '../core/input';
import { recordsOfKind, type Owner, type Records } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

const operationSchema = v.object({ key: text(1800), value: v.unknown(), base: revision, id: text(100) });
const exchangeSchema = v.object({ operations: v.pipe(v.array(operationSchema), v.maxLength(OPERATIONS_PER_EXCHANGE)) });

export const journalFields = recordsOfKind<JournalField>('journal-field');
const appliedOperations = recordsOfKind<true>('journal-operation');

/**
 * A device with its date in the future would keep all others from continuing the record. So a time in the future
 * becomes the present, and a review comes back at the latest a day after its interval.
 */
const withoutFuture = (value: unknown, now: number): unknown => {
  if (!isRecord(value)) return value;
  const lastAt = asNumber(value.lastAt ?? asRecord(value.memory).lastAt, Infinity);
  const latest = (name: string): number => {
    if (name === 'dueAt' && lastAt > now) return now + (asNumber(value.interval) + 1) * DAY;
    return /^(at|(first|last)\w*At)$/.test(name) ? now : Infinity;
  };
  const cut = ([name, member]: [string, unknown]) =>
    [name, typeof member === 'number' ? Math.min(member, latest(name)) : withoutFuture(member, now)] as const;
  return Object.fromEntries(Object.entries(value).map(cut));
};

/**
 * Earlier versions of this server stored times in the future. Their fields get a new revision, or no device would read
 * them again.
 */
const mendedFields = (fields: Records<JournalField>, now: number): JournalFields =>
  Object.fromEntries(
    fields.entries().map(([key, field]) => {
      const value = withoutFuture(field.value, now);
      if (JSON.stringify(value) === JSON.stringify(field.value)) return [key, field];
      const mended = { value, revision: field.revision + 1 };
      fields.put(key, mended);
      return [key, mended];
    }),
  );

/** Every operation has to be in one of the two lists. The app would send any other again for ever. */
const exchange = (store: Store, owner: Owner, operations: JournalOp[], now: number): JournalSyncReply => {
  const fields = journalFields(store, owner);
  const applied = appliedOperations(store, owner);
  const accepted: string[] = [];
  const conflicts: string[] = [];
  for (const operation of operations) {
    const { key, value, base, id } = operation;
    // If one stored field broke the app's rules, every device would refuse the whole journal.
    if (!applied.get(id) && base === (fields.get(key)?.revision ?? 0) && isJournalOperation(operation)) {
      fields.put(key, { value: withoutFuture(value, now), revision: base + 1 });
      applied.put(id, true);
    }
    if (applied.get(id)) accepted.push(id);
    else conflicts.push(key);
  }
  return { fields: mendedFields(fields, now), accepted, conflicts };
};

export const journalRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;
  const answer = (owner: Owner, operations: JournalOp[]) =>
    store.transaction(() => exchange(store, owner, operations, now()));
  const read = (request: FastifyRequest) => answer(requireLearner(services, request), []);
  const write = (request: FastifyRequest) => {
    const owner = requireLearner(services, request);
    const { operations } = readBody(request, exchangeSchema);
    return answer(owner, operations);
  };

  // The learners space uses the second address, and reaches the same journal as the learner's own space does.
  for (const path of ['/api/learning/journal', '/api/v3/journal']) app.get(path, read).post(path, write);
};
