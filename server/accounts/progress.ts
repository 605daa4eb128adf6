// Course progress. The current interface names the revision on which each change was made; the legacy one sends
// whole entries, of which the later one wins.

import { isDeepStrictEqual } from 'node:util';
import * as v from 'valibot';
import {
  progressTimestamp,
  readProgressMap,
  stripProgressBookkeeping,
  type ProgressEntry,
  type ProgressMap,
} from '../../src/core/learning/progress_merge';
import { ownerId, requireLearner } from '../core/guard';
import { identifier, openRecord, readBody, revision } from '../core/input';
import { recordsOfKind, type Owner, type Records } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

export const progressRecords = recordsOfKind<ProgressEntry>('progress');

export const progressOf = (store: Store, owner: Owner) => Object.fromEntries(progressRecords(store, owner).entries());

/** Far more than a catalogue has courses. A larger upload would keep all others waiting. */
const MOST_ENTRIES = 20_000;

/**
 * The number of entries is checked before the single entries are, so an oversized upload is
 * refused without validating each of them. Without syncProtocol the upload is treated as a legacy
 * one.
 */
const uploadSchema = v.object({
  progress: v.pipe(
    v.looseObject({}),
    v.check((entries) => Object.keys(entries).length <= MOST_ENTRIES),
    v.record(identifier, openRecord(8000)),
    v.transform((entries) => readProgressMap(entries)),
  ),
  syncProtocol: v.optional(v.literal('v3-revision')),
  baseRevisions: v.optional(v.record(identifier, revision), {}),
});

const storeOnRevisions = (
  records: Records<ProgressEntry>,
  { progress, baseRevisions }: v.InferOutput<typeof uploadSchema>,
) => {
  // A Map finds only the ids that were sent. On a plain object an id such as "constructor" would
  // find an inherited member.
  const bases = new Map(Object.entries(baseRevisions));
  const accepted: string[] = [];
  const conflicts: string[] = [];
  for (const [id, entry] of Object.entries(progress)) {
    const current = records.get(id)?.revision ?? 0;
    // A change fits only if it was made on the stored revision. Base 3 on stored 3 is accepted and
    // becomes 4; base 3 on stored 4 is a conflict and writes nothing. A missing base counts as 0,
    // which fits an entry that is not stored yet.
    const fits = (bases.get(id) ?? 0) === current;
    if (fits) records.put(id, { ...stripProgressBookkeeping(entry), revision: current + 1 });
    (fits ? accepted : conflicts).push(id);
  }
  // Without a stored copy the value is undefined, and the JSON leaves the id out.
  const copies = Object.keys(progress).map((id) => [id, records.get(id)] as const);
  // For a conflict this returns the stored copy, which the client needs in order to reconcile its
  // own.
  return { progress: Object.fromEntries(copies), accepted, conflicts };
};

const storeLaterEntries = (records: Records<ProgressEntry>, progress: ProgressMap) => {
  for (const [id, entry] of Object.entries(progress)) {
    const stored = records.get(id);
    // The offered entry takes over the stored revision, so that the comparison below sees
    // differences in content only.
    const offered = { ...stripProgressBookkeeping(entry), revision: stored?.revision ?? 0 };
    const isOlder = progressTimestamp(entry.updatedAt) < progressTimestamp(stored?.updatedAt);
    // An unchanged entry keeps its revision; otherwise each repeated upload would cause conflicts
    // for devices that name revisions. At equal times a different entry still wins.
    if (isOlder || isDeepStrictEqual(offered, stored)) continue;
    records.put(id, { ...offered, revision: offered.revision + 1 });
  }
  // Returns all stored entries, also those that the upload did not mention, unlike the reply to an
  // upload with revisions.
  return { progress: Object.fromEntries(records.entries()) };
};

export const progressRoutes: RouteFamily = (app, services) => {
  const { store } = services;

  app.get('/api/learning/progress', (request) => {
    const owner = requireLearner(services, request);
    return { progress: progressOf(store, owner), userId: ownerId(owner) };
  });

  app.post('/api/learning/progress', (request) => {
    const owner = requireLearner(services, request);
    const upload = readBody(request, uploadSchema);
    const records = progressRecords(store, owner);
    const outcome = store.transaction(() =>
      upload.syncProtocol ? storeOnRevisions(records, upload) : storeLaterEntries(records, upload.progress),
    );
    return { ...outcome, userId: ownerId(owner) };
  });
};
