// What this device remembers of each document: the version that it and the cloud last had in common, with the entries in
// it, and the version that it has offered since. An answer may be lost, so an offer counts only once it has been read back
// from the cloud.

import { stableHash } from '../../core/values/ids';
import { asRecord, asText, parseJson } from '../../core/values/outside';
import { writeStored } from '../../core/storage/storage';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import type { CloudDocument } from './cloud_documents';
import { documentId } from './cloud_keys';
import { entryMarks, ownText, type SharedEntries } from './document_rules';

/** What synchronisations leave on the device. These keys never travel, and go when the account is deleted. */
export const conflictRecordKey = (account: string, name: string): StorageKey =>
  recordKey('bcnCloudConflictV1', account, name);

/** Stands for a document, which may be megabytes. Empty for a document without work of the learner. */
const markOf = (document: CloudDocument): string => {
  const text = ownText(document);
  return text && `${text.length}.${stableHash(text)}`;
};

export const sharedVersions = (storage: Storage, account: string) => {
  const [sharedKey, offeredKey] = [conflictRecordKey(account, 'shared'), conflictRecordKey(account, 'offered')];
  const entriesKey = conflictRecordKey(account, 'entries');
  const shared = asRecord(parseJson(storage.getItem(sharedKey)));
  const offered = asRecord(parseJson(storage.getItem(offeredKey)));
  const entries = asRecord(parseJson(storage.getItem(entriesKey)));

  return {
    include: (document: CloudDocument): boolean => (shared[documentId(document)] ?? '') === markOf(document),
    entriesOf: (document: CloudDocument): SharedEntries => new Set(asText(entries[documentId(document)]).split(' ')),
    /** Whether the cloud's document is this device's own offer, although no answer to that offer has come. */
    isOwnOffer: (document: CloudDocument): boolean => offered[documentId(document)] === markOf(document),
    /** Call it before the documents are sent. */
    noteOffer: (documents: readonly CloudDocument[]) => {
      for (const document of documents) offered[documentId(document)] = markOf(document);
      writeStored(storage, offeredKey, JSON.stringify(offered));
    },
    share: (documents: readonly CloudDocument[]) => {
      for (const document of documents) {
        shared[documentId(document)] = markOf(document);
        entries[documentId(document)] = entryMarks(document).join(' ') || undefined;
        delete offered[documentId(document)];
      }
      writeStored(storage, entriesKey, JSON.stringify(entries));
      writeStored(storage, sharedKey, JSON.stringify(shared));
      writeStored(storage, offeredKey, JSON.stringify(offered));
    },
  };
};

export type SharedVersions = ReturnType<typeof sharedVersions>;
