// The version of each document that this device and the cloud last had in common. A copy that still is that version was
// not changed here, so the cloud's may take its place without a question, and it never takes the cloud's.

import { stableHash } from '../../core/values/ids';
import { asRecord, parseJson } from '../../core/values/outside';
import type { CloudDocument } from './cloud_documents';
import { documentId } from './cloud_keys';
import { ownText } from './own_records';
import { conflictRecordKey } from './unsettled_documents';

/** Stands for a document, which may be megabytes. Undefined for one in which the learner has made nothing. */
const markOf = (document: CloudDocument): string | undefined => {
  const text = ownText(document);
  return text ? `${text.length}.${stableHash(text)}` : undefined;
};

export const sharedVersions = (storage: Storage, account: string) => {
  const key = conflictRecordKey(account, 'shared');
  const marks = asRecord(parseJson(storage.getItem(key)));

  return {
    include: (copy: CloudDocument): boolean => marks[documentId(copy)] === markOf(copy),
    note: (documents: CloudDocument[]) => {
      for (const document of documents) marks[documentId(document)] = markOf(document);
      storage.setItem(key, JSON.stringify(marks));
    },
  };
};
