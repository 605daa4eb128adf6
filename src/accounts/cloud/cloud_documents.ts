// Turns the account's stored records into cloud documents, and writes documents back into the storage.

import * as v from 'valibot';
import { asRecord, isPlainName, isRecord, isText, parseJson, type JsonRecord } from '../../core/values/outside';
import { storedKeys } from '../../core/storage/storage';
import { planTextKeys } from '../../core/storage/storage_keys';
import { documentId, portable, storageKey, type CloudAccount, type DocumentAddress } from './cloud_keys';
import { isMeaningful, itemCount, ownText, serverRecords, SNAPSHOT_KIND } from './own_records';

const PLAN_FIELDS = Object.keys(planTextKeys);

const STATE_FIELDS = [
  'progress',
  'playlistQueue',
  'playlistIndex',
  'playlistMode',
  'documentHistory',
  'learningMethods',
  'reviewSentences',
  ...PLAN_FIELDS,
];

/** Secrets and the learner's voice never leave the device, and never come in. */
const DENIED_FIELDS = new Set([
  'password',
  'passwordHash',
  'token',
  'assessmentToken',
  'resumeToken',
  'cookies',
  'sessions',
  'sourceBindings',
  'audioBase64',
  'audioData',
  'recordingBlob',
  'recordingUrl',
]);

export interface CloudDocument extends DocumentAddress {
  value: unknown;
}

/** By document id. */
export type DocumentSet = Record<string, CloudDocument>;

interface ValueSummary {
  items: number;
  updatedAt?: string;
}

export interface BrowserConflict {
  id: string;
  kind: string;
  scope: string;
  local: ValueSummary;
  remote: ValueSummary;
}

interface RestoreOptions {
  /** The learner has chosen the documents. */
  replace?: boolean;
  /** Says of the device's copy that nothing was changed in it. */
  isUntouched?: (copy: CloudDocument) => boolean;
}

interface Restoration {
  /** The storage keys whose value has changed. */
  restored: string[];
  conflicts: string[];
  details: BrowserConflict[];
}

const documentShape = v.object({ kind: v.string(), scope: v.string(), tail: v.string(), value: v.unknown() });

/** Leaves out whatever does not stand under its own id. */
export const readDocumentSet = (value: unknown): DocumentSet =>
  Object.fromEntries(
    Object.entries(asRecord(value)).filter(
      (pair): pair is [string, CloudDocument] => v.is(documentShape, pair[1]) && pair[0] === documentId(pair[1]),
    ),
  );

const withoutDenied = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(withoutDenied);
  if (!isRecord(value)) return value;
  const allowed = Object.entries(value).filter(([name]) => isPlainName(name) && !DENIED_FIELDS.has(name));
  return Object.fromEntries(allowed.map(([name, member]) => [name, withoutDenied(member)]));
};

/** The plan fields are JSON inside a text, where a denied field would slip through. */
const cleanPlanText = (text: string): string => {
  const plan = parseJson(text);
  if (plan === undefined) throw new Error('学习计划或测评草稿损坏，请先保留当前资料');
  return JSON.stringify(withoutDenied(plan));
};

const learningFields = (snapshot: unknown): JsonRecord => {
  const stored = asRecord(snapshot);
  const clean = (name: string, value: unknown) =>
    PLAN_FIELDS.includes(name) && value && isText(value) ? cleanPlanText(value) : value;
  return Object.fromEntries(
    STATE_FIELDS.filter((name) => name in stored).map((name) => [name, clean(name, stored[name])]),
  );
};

const otherFields = (snapshot: JsonRecord): JsonRecord =>
  Object.fromEntries(Object.entries(snapshot).filter(([name]) => !STATE_FIELDS.includes(name)));

/** Every sign-in leaves a snapshot, also on a device on which nothing was learnt yet. */
const isBlankSnapshot = (kind: string, stored: unknown): boolean =>
  kind === SNAPSHOT_KIND && isRecord(stored) && !Object.entries(learningFields(stored)).some(isMeaningful);

const travellingPart = (kind: string, stored: unknown): unknown =>
  withoutDenied(kind === SNAPSHOT_KIND ? learningFields(stored) : stored);

/** Throws on a damaged record, because a set without it would look complete. */
export const collectCloudLearningStorage = (storage: Storage, cloud: CloudAccount): DocumentSet => {
  const documents: DocumentSet = {};
  for (const key of storedKeys(storage)) {
    const address = portable(key, cloud);
    if (!address) continue;
    const stored = parseJson(storage.getItem(key));
    if (stored === undefined) throw new Error('学习草稿损坏，请先保留当前资料');
    if (isBlankSnapshot(address.kind, stored)) continue;
    documents[documentId(address)] = { ...address, value: travellingPart(address.kind, stored) };
  }
  return documents;
};

const summarise = (value: unknown): ValueSummary => {
  const { updatedAt } = asRecord(value);
  const dated = isText(updatedAt) && /^\d{4}-\d{2}-\d{2}T/.test(updatedAt);
  return { items: itemCount(value), updatedAt: dated ? updatedAt : undefined };
};

/** The device's copies of what the learning server keeps are the later ones. */
const withLaterRecords = (document: CloudDocument, copy: CloudDocument): CloudDocument => {
  const records = serverRecords(copy);
  return records ? { ...document, value: { ...asRecord(document.value), ...records } } : document;
};

const isSame = (one: CloudDocument, other: CloudDocument): boolean =>
  JSON.stringify(one.value) === JSON.stringify(other.value);

/** Both hold the same work of the learner's, and the copy lacks no record that the document has. */
export const holdsAsMuch = (copy: CloudDocument, document: CloudDocument): boolean =>
  ownText(copy) === ownText(document) && Boolean(serverRecords(copy) ?? !serverRecords(document));

/** Undefined when the stored snapshot is damaged: its other fields could not be kept. */
const restoredValue = ({ kind, value }: CloudDocument, text: string | null): unknown => {
  if (kind !== SNAPSHOT_KIND) return value;
  const snapshot = parseJson(text ?? '{}');
  return isRecord(snapshot) ? { ...otherFields(snapshot), ...learningFields(value) } : undefined;
};

const conflictBetween = (copy: CloudDocument, document: CloudDocument): BrowserConflict => ({
  id: documentId(document),
  kind: document.kind,
  scope: document.scope,
  local: summarise(copy.value),
  remote: summarise(document.value),
});

/** Without `replace`, a record that the device would lose is left alone and reported. */
export const restoreCloudLearningStorage = (
  storage: Storage,
  documents: DocumentSet,
  cloud: CloudAccount,
  { replace = false, isUntouched = () => false }: RestoreOptions = {},
): Restoration => {
  const outcome: Restoration = { restored: [], conflicts: [], details: [] };
  for (const received of Object.values(documents)) {
    const key = storageKey(received, cloud);
    if (!key) continue;
    const text = storage.getItem(key);
    const stored = parseJson(text);
    // Denied fields are no difference, or a record that has one would be in conflict with itself for ever.
    const copy = { ...received, value: travellingPart(received.kind, stored) };
    const document = { ...received, value: withoutDenied(received.value) };
    if (stored !== undefined && (replace ? isSame : holdsAsMuch)(copy, document)) continue;

    const givesWay = replace || text === null || (stored !== undefined && (!ownText(copy) || isUntouched(copy)));
    if (!givesWay) outcome.details.push(conflictBetween(copy, document));
    const value = givesWay ? restoredValue(replace ? document : withLaterRecords(document, copy), text) : undefined;
    if (value !== undefined) storage.setItem(key, JSON.stringify(value));
    (value === undefined ? outcome.conflicts : outcome.restored).push(key);
  }
  return outcome;
};
