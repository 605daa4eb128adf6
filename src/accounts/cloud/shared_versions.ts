// What this device remembers of each document: the version that it and the cloud last had in common, with the entries in
// it, and the version that it has offered since. An answer may be lost, so an offer counts only once it has been read back
// from the cloud. A full device may remember less. It then asks more of the learner, and loses nothing.

import { withCountedEvents } from '../../core/learning/practice_events';
import { asRecord, asText, parseJson, type JsonRecord } from '../../core/values/outside';
import { tryStore } from '../../core/storage/storage';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import type { CloudDocument, DocumentSet } from './cloud_documents';
import { documentId } from './cloud_keys';
import { entryMarks, isMarkOf, markOf, olderMark, olderMarksOf, type SharedEntries } from './document_marks';
import type { DocumentContent } from './document_rules';

/** What synchronisations leave on the device. These keys never travel, and go when the account is deleted. */
export const conflictRecordKey = (account: string, name: string): StorageKey =>
  recordKey('bcnCloudConflictV1', account, name);

/** By the mark that a document had with the longer events of an older script, the one that it has without them. */
type NewMarks = Map<string, string>;

/** The document itself when its events are short already. Whoever keeps the shorter one has to `renew` the marks. */
export const shortened = <Document extends DocumentContent>(document: Document, marks: NewMarks): Document => {
  const value = withCountedEvents(document.value);
  if (value === document.value) return document;
  const shorter = { ...document, value };
  for (const mark of olderMarksOf(document)) marks.set(mark, olderMark(markOf(shorter)));
  marks.set(markOf(document), markOf(shorter));
  return shorter;
};

export const sharedVersions = (storage: Storage, account: string) => {
  const [sharedKey, offeredKey] = [conflictRecordKey(account, 'shared'), conflictRecordKey(account, 'offered')];
  const entriesKey = conflictRecordKey(account, 'entries');
  const shared = asRecord(parseJson(storage.getItem(sharedKey)));
  const offered = asRecord(parseJson(storage.getItem(offeredKey)));
  const entries = asRecord(parseJson(storage.getItem(entriesKey)));

  /** Marks that a full device can't replace are dropped: beside those of an earlier version, new work may look old. */
  const store = (key: StorageKey, table: JsonRecord): void => {
    if (tryStore(storage, key, JSON.stringify(table))) return;
    const stored = asRecord(parseJson(storage.getItem(key)));
    const same = Object.entries(table).filter(([id, marks]) => stored[id] === marks);
    tryStore(storage, key, JSON.stringify(Object.fromEntries(same)));
  };

  const save = (): void => {
    store(entriesKey, entries);
    store(sharedKey, shared);
    store(offeredKey, offered);
  };

  /** Or else documents that were merely shortened would count as changed. */
  const renew = (marks: NewMarks): void => {
    for (const table of [shared, offered]) {
      for (const [id, mark] of Object.entries(table)) table[id] = marks.get(asText(mark)) ?? mark;
    }
    store(sharedKey, shared);
    store(offeredKey, offered);
  };

  return {
    include: (document: CloudDocument): boolean => isMarkOf(shared[documentId(document)] ?? '', document),
    entriesOf: (document: CloudDocument): SharedEntries => new Set(asText(entries[documentId(document)]).split(' ')),
    /** Whether the cloud's document is this device's own offer, although no answer to that offer has come. */
    isOwnOffer: (document: CloudDocument): boolean => isMarkOf(offered[documentId(document)], document),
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
      store(offeredKey, offered);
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
