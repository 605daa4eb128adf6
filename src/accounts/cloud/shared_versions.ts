// What this device remembers of each document: the version that it and the cloud last had in common, with the entries in
// it, and the version that it has offered since. An answer may be lost, so an offer counts only once it has been read back
// from the cloud. A full device may remember less. It then asks more of the learner, and loses nothing.

import { withCountedEvents } from '../../core/learning/practice_events';
import { stableHash } from '../../core/values/ids';
import { asRecord, asText, parseJson } from '../../core/values/outside';
import { tryStore } from '../../core/storage/storage';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import type { CloudDocument, DocumentSet } from './cloud_documents';
import { documentId } from './cloud_keys';
import { entryMarks, ownText, type SharedEntries } from './document_rules';

/** What synchronisations leave on the device. These keys never travel, and go when the account is deleted. */
export const conflictRecordKey = (account: string, name: string): StorageKey =>
  recordKey('bcnCloudConflictV1', account, name);

/** Stands for a document, which may be megabytes. Empty for a document without work of the learner. */
const markOf = (document: Pick<CloudDocument, 'kind' | 'value'>): string => {
  const text = ownText(document);
  return text && `${text.length}.${stableHash(text)}`;
};

/** By the mark that a document had with the longer events of an older script, the one that it has without them. */
type NewMarks = Map<string, string>;

/** The document itself when its events are short already. Whoever keeps the shorter one has to `renew` the marks. */
export const shortened = <Document extends Pick<CloudDocument, 'kind' | 'value'>>(
  document: Document,
  marks: NewMarks,
): Document => {
  const value = withCountedEvents(document.value);
  if (value === document.value) return document;
  const shorter = { ...document, value };
  marks.set(markOf(document), markOf(shorter));
  return shorter;
};

export const sharedVersions = (storage: Storage, account: string) => {
  const [sharedKey, offeredKey] = [conflictRecordKey(account, 'shared'), conflictRecordKey(account, 'offered')];
  const entriesKey = conflictRecordKey(account, 'entries');
  const shared = asRecord(parseJson(storage.getItem(sharedKey)));
  const offered = asRecord(parseJson(storage.getItem(offeredKey)));
  const entries = asRecord(parseJson(storage.getItem(entriesKey)));

  const save = (): void => {
    tryStore(storage, entriesKey, JSON.stringify(entries));
    tryStore(storage, sharedKey, JSON.stringify(shared));
    tryStore(storage, offeredKey, JSON.stringify(offered));
  };

  /** Or else documents that were merely shortened would count as changed. */
  const renew = (marks: NewMarks): void => {
    for (const table of [shared, offered]) {
      for (const [id, mark] of Object.entries(table)) table[id] = marks.get(asText(mark)) ?? mark;
    }
    tryStore(storage, sharedKey, JSON.stringify(shared));
    tryStore(storage, offeredKey, JSON.stringify(offered));
  };

  return {
    include: (document: CloudDocument): boolean => (shared[documentId(document)] ?? '') === markOf(document),
    entriesOf: (document: CloudDocument): SharedEntries => new Set(asText(entries[documentId(document)]).split(' ')),
    /** Whether the cloud's document is this device's own offer, although no answer to that offer has come. */
    isOwnOffer: (document: CloudDocument): boolean => offered[documentId(document)] === markOf(document),
    renew,
    /** The cloud's documents with short events. */
    withShortEvents: (documents: DocumentSet): DocumentSet => {
      const marks: NewMarks = new Map();
      const shorter = Object.entries(documents).map(([id, document]) => [id, shortened(document, marks)]);
      if (marks.size > 0) renew(marks);
      return Object.fromEntries(shorter);
    },
    /** Call it before the documents are sent. */
    noteOffer: (documents: readonly CloudDocument[]) => {
      for (const document of documents) offered[documentId(document)] = markOf(document);
      tryStore(storage, offeredKey, JSON.stringify(offered));
    },
    share: (documents: readonly CloudDocument[]) => {
      for (const document of documents) {
        shared[documentId(document)] = markOf(document);
        entries[documentId(document)] = entryMarks(document).join(' ') || undefined;
        delete offered[documentId(document)];
      }
      save();
    },
    /**
     * While documents that have left the device are noted, the next work on them would replace the cloud's versions.
     * Before they leave, a full device has no room to write notes anew.
     */
    forget: (documents: readonly CloudDocument[], remove: () => void) => {
      for (const id of documents.map(documentId)) for (const table of [shared, offered, entries]) delete table[id];
      for (const key of [sharedKey, offeredKey, entriesKey]) storage.removeItem(key);
      remove();
      save();
    },
  };
};

export type SharedVersions = ReturnType<typeof sharedVersions>;
