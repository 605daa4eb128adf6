// Turns the account's stored records into cloud documents, and writes documents back into the storage.

import * as v from 'valibot';
import { withCountedEvents } from '../../core/learning/practice_events';
import { asRecord, isPlainName, isRecord, isText, parseJson, type JsonRecord } from '../../core/values/outside';
import { narrowJson } from '../../core/storage/narrow_json';
import { recordFields } from '../../core/storage/persistence';
import { setAside, storedKeys, writeStored } from '../../core/storage/storage';
import { planTextKeys, type StorageKey } from '../../core/storage/storage_keys';
import { documentId, portable, storageKey, type CloudAccount, type DocumentAddress } from './cloud_keys';
import { isMeaningful, SNAPSHOT_KIND } from './document_rules';
import { areSentDays } from './study_day_documents';

const PLAN_FIELDS = Object.keys(planTextKeys);

const STATE_FIELDS = [...recordFields, ...PLAN_FIELDS];

/** Secrets and the learner's voice. They never leave the device, and are not taken in either. */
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

const documentShape = v.object({ kind: v.string(), scope: v.string(), tail: v.string(), value: v.unknown() });

const withoutDenied = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(withoutDenied);
  if (!isRecord(value)) return value;
  const allowed = Object.entries(value).filter(([name]) => isPlainName(name) && !DENIED_FIELDS.has(name));
  return Object.fromEntries(allowed.map(([name, member]) => [name, withoutDenied(member)]));
};

/** Leaves out documents that do not stand under their own id, and the denied fields. */
export const readDocumentSet = (value: unknown): DocumentSet =>
  Object.fromEntries(
    Object.entries(asRecord(value))
      .filter(
        (pair): pair is [string, CloudDocument] => v.is(documentShape, pair[1]) && pair[0] === documentId(pair[1]),
      )
      .map(([id, document]) => [id, { ...document, value: withoutDenied(document.value) }]),
  );

const isDamagedText = (text: unknown): text is string => isText(text) && parseJson(text) === undefined;

/** The plan fields are JSON inside a text, where a denied field would slip through. */
const cleanPlanText = (text: unknown): unknown =>
  isText(text) && text ? JSON.stringify(withoutDenied(parseJson(text))) : text;

const learningFields = (snapshot: unknown): JsonRecord => {
  const stored = asRecord(snapshot);
  return Object.fromEntries(
    STATE_FIELDS.filter((name) => name in stored).map((name) => [
      name,
      PLAN_FIELDS.includes(name) ? cleanPlanText(stored[name]) : stored[name],
    ]),
  );
};

const otherFields = (snapshot: JsonRecord): JsonRecord =>
  Object.fromEntries(Object.entries(snapshot).filter(([name]) => !STATE_FIELDS.includes(name)));

/** The stored record as a document. Undefined for a snapshot without any learning, which every sign-in leaves. */
export const storedDocument = (storage: Storage, key: string, address: DocumentAddress): CloudDocument | undefined => {
  const stored = parseJson(storage.getItem(key));
  if (stored === undefined) return undefined;
  if (address.kind !== SNAPSHOT_KIND) return { ...address, value: withCountedEvents(withoutDenied(stored)) };
  const fields = learningFields(stored);
  return Object.entries(fields).some(isMeaningful) ? { ...address, value: withoutDenied(fields) } : undefined;
};

/** A damaged text moves to a recovery key, so that the cloud's copy can be written under its own. */
const setDamagedAside = (storage: Storage, key: StorageKey): void => {
  // Some families have further parts in their keys, so that such a copy looks like a record.
  if (key.includes(':recovery:')) return;
  const text = storage.getItem(key) ?? '';
  const stored = parseJson(text);
  if (stored === undefined && (!text || setAside(storage, key, text))) storage.removeItem(key);
  if (!key.startsWith(SNAPSHOT_KIND) || !isRecord(stored)) return;
  const damaged = PLAN_FIELDS.filter((name) => stored[name] && isDamagedText(stored[name]));
  const freed = damaged.filter((name) => setAside(storage, key, String(stored[name])));
  if (freed.length === 0) return;
  writeStored(storage, key, JSON.stringify({ ...stored, ...Object.fromEntries(freed.map((name) => [name, null])) }));
};

export const collectCloudLearningStorage = (storage: Storage, cloud: CloudAccount): DocumentSet => {
  const documents: DocumentSet = {};
  for (const key of storedKeys(storage)) {
    const address = portable(key, cloud);
    // A device with an older script has kept the days of study as they were sent.
    if (!address || areSentDays(address)) continue;
    setDamagedAside(storage, key);
    const document = storedDocument(storage, key, address);
    if (document) documents[documentId(address)] = document;
  }
  return documents;
};

/**
 * Says whether the document was written. It is not when it belongs to somebody else, or would overwrite a damaged text.
 */
export const writeDocument = (storage: Storage, document: CloudDocument, cloud: CloudAccount): boolean => {
  const key = storageKey(document, cloud);
  const text = key && storage.getItem(key);
  if (!key || isDamagedText(text)) return false;
  const value =
    document.kind === SNAPSHOT_KIND
      ? { ...otherFields(asRecord(parseJson(text))), ...learningFields(document.value) }
      : document.value;
  writeStored(storage, key, narrowJson(JSON.stringify(value)));
  return true;
};
