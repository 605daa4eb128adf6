// The notes and the difficult sentences of one course, as the device keeps them beside the journal.

import { asRecord, parseJson, type JsonRecord } from '../outside';

interface LessonWork {
  /** Texts by note id. */
  notes: JsonRecord;
  /** Marks by cue key. */
  difficult: JsonRecord;
}

/** With an empty course id, what all keys of the owner begin with. */
export const lessonWorkKey = (owner: string, courseId: string): string =>
  `qlwLessonWorkV1:${encodeURIComponent(owner)}:${encodeURIComponent(courseId)}`;

export const readLessonWork = (storage: Storage, owner: string, courseId: string): LessonWork => {
  const { notes, difficult } = asRecord(parseJson(storage.getItem(lessonWorkKey(owner, courseId))));
  return { notes: asRecord(notes), difficult: asRecord(difficult) };
};
