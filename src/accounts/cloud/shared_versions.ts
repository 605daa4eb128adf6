// The version of each document that this device and the cloud last had in common. A copy that still is that version was
// not changed here, so the cloud's may take its place without a question, and it never takes the cloud's.

import { stableHash } from '../../core/labels';
import { asRecord, parseJson } from '../../core/outside';
import type { CloudDocument } from './cloud_documents';
import { documentId } from './cloud_keys';
import { ownText } from './own_records';
import { conflictRecordKey } from './unsettled_documents';

/** The documents themselves may be megabytes. */
const markOf = (text: string): string => `${text.length}.${stableHash(text)}`;

const NOTHING = markOf('');

export const sharedVersions = (storage: Storage, account: string) => {
  const key = conflictRecordKey(account, 'shared');
  const read = () => asRecord(parseJson(storage.getItem(key)));

  return {
    /** Before the first synchronisation, only a copy in which the learner has made nothing counts as unchanged. */
    include: (copy: CloudDocument): boolean => markOf(ownText(copy)) === (read()[documentId(copy)] ?? NOTHING),
    note: (documents: CloudDocument[]) => {
      const marks = documents.map((document) => [documentId(document), markOf(ownText(document))] as const);
      storage.setItem(key, JSON.stringify({ ...read(), ...Object.fromEntries(marks) }));
    },
  };
};
