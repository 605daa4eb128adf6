// What the cloud's copies of notes and marks leave out. An older script takes such a copy for the newest version: an old
// note comes back, and each reviewed sentence is due again. So the cloud keeps only what the journal lacks.

import { decodeAttr } from '../../core/markup';
import { asRecord, hasKey, isFilled, itemCount, parseJson, type JsonRecord } from '../../core/values/outside';
import { journalKey } from '../journal/journal_rules';
import type { CloudDocument } from './cloud_documents';
import { storageKey, type CloudAccount } from './cloud_keys';

/** What the server has sent of the learner's journal, and not what still waits on this device. */
const confirmedFields = (storage: Storage, scope: string, cloud: CloudAccount): JsonRecord => {
  const key = storageKey({ kind: 'qlwLearningJournalV1', scope, tail: '' }, cloud);
  return asRecord(asRecord(parseJson(key ? storage.getItem(key) : null)).fields);
};

/**
 * The device on which an edit was made sends it. Another one would send it long after newer ones, and ask the learner
 * which of them to keep.
 */
const withoutWaitingEdits = (document: CloudDocument): CloudDocument =>
  isFilled(asRecord(document.value).pending)
    ? { ...document, value: { ...asRecord(document.value), pending: {}, conflicts: [] } }
    : document;

/** Nothing is left of the copy, so it needs not travel, and is no news for another device. */
export const isEmptyCopy = ({ kind, value }: CloudDocument): boolean => {
  const { notes, difficult } = asRecord(value);
  return kind === 'qlwLessonWorkV1' && !isFilled(notes) && !isFilled(difficult);
};

/** The filter returns the document itself when there is nothing to take out. */
export const copyFilter = (storage: Storage, cloud: CloudAccount) => {
  const journals = new Map<string, JsonRecord>();

  return (document: CloudDocument): CloudDocument => {
    const { kind, scope, tail } = document;
    if (kind === 'qlwLearningJournalV1') return withoutWaitingEdits(document);
    if (kind !== 'qlwLessonWorkV1') return document;
    const journal = journals.get(scope) ?? confirmedFields(storage, scope, cloud);
    journals.set(scope, journal);
    const lacking = (field: 'note' | 'difficult', entries: unknown) =>
      Object.fromEntries(
        Object.entries(asRecord(entries)).filter(([id]) => !hasKey(journal, journalKey(decodeAttr(tail), field, id))),
      );
    const work = asRecord(document.value);
    const [notes, difficult] = [lacking('note', work.notes), lacking('difficult', work.difficult)];
    const isWhole = itemCount(notes) === itemCount(work.notes) && itemCount(difficult) === itemCount(work.difficult);
    return isWhole ? document : { ...document, value: { ...work, notes, difficult } };
  };
};
