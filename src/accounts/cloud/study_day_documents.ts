// The form in which the days of study travel. A service may refuse the whole set for one document of a kind that it does
// not know, so they go as work on a course that is none. On the device they have a kind of their own, and older scripts
// have sent that.

import { asRecord, asTexts } from '../../core/values/outside';
import type { CloudDocument, DocumentSet } from './cloud_documents';
import { documentId, type DocumentAddress } from './cloud_keys';
import { unitedDays } from './document_rules';

const KIND = 'bcnStudyDaysV1';
const SENT = { kind: 'bcnCourseStudyV1', tail: JSON.stringify(['self', 'study-days', '', false]) };

export const areSentDays = ({ kind, tail }: DocumentAddress): boolean => kind === SENT.kind && tail === SENT.tail;

/** The days stand as visited steps, since older scripts never ask the learner about those. */
const sentForm = (document: CloudDocument): CloudDocument =>
  document.kind === KIND
    ? {
        ...document,
        ...SENT,
        value: { visited: Object.fromEntries(asTexts(document.value).map((day) => [day, true])) },
      }
    : document;

const storedForm = (document: CloudDocument): CloudDocument =>
  areSentDays(document)
    ? { ...document, kind: KIND, tail: '', value: Object.keys(asRecord(asRecord(document.value).visited)) }
    : document;

export const toSentForm = (documents: DocumentSet): DocumentSet =>
  Object.fromEntries(
    Object.values(documents)
      .map(sentForm)
      .map((document) => [documentId(document), document]),
  );

/** The days of older scripts and those of newer ones become one document. */
export const toStoredForm = (documents: DocumentSet): DocumentSet => {
  const stored: DocumentSet = {};
  for (const document of Object.values(documents).map(storedForm)) {
    const id = documentId(document);
    const value = document.kind === KIND ? unitedDays(stored[id]?.value, document.value) : document.value;
    stored[id] = { ...document, value };
  }
  return stored;
};
