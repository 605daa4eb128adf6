// The notes and the difficult sentences of one course, as the device keeps them beside the journal.

import { asNumber, asRecord, parseJson, type JsonRecord } from '../values/outside';
import { recordKey, type StorageKey } from '../storage/storage_keys';

const LONGEST_MARKED_TEXT = 1000;

/** Characters of a learner's note on a lesson or on one of its sentences. */
export const LONGEST_NOTE = 1500;

export interface LessonWork {
  /** Texts by note id. */
  notes: JsonRecord;
  /** Marks by cue key. */
  difficult: JsonRecord;
  version: 1;
}

export type LessonWorkAction =
  | { type: 'note'; id: string; value: string }
  | { type: 'difficult'; key: string; value: 'hard' | 'understood' | 'clear'; text: string; start: number };

/** An empty course id gives the beginning that all keys of the owner share. */
export const lessonWorkKey = (owner: string, courseId: string): StorageKey =>
  recordKey('qlwLessonWorkV1', owner, courseId);

export const readLessonWork = (storage: Storage, owner: string, courseId: string): LessonWork => {
  const { notes, difficult } = asRecord(parseJson(storage.getItem(lessonWorkKey(owner, courseId))));
  return { notes: asRecord(notes), difficult: asRecord(difficult), version: 1 };
};

/** A new mark replaces the old one whole, its review schedule included. */
export const reduceLessonWork = (work: LessonWork, action: LessonWorkAction): LessonWork => {
  const notes = { ...work.notes };
  const difficult = { ...work.difficult };
  if (action.type === 'note') {
    if (/^\d{1,2}$/.test(action.id)) notes[action.id] = action.value.slice(0, LONGEST_NOTE);
  } else if (action.value === 'clear') {
    delete difficult[action.key];
  } else if (action.key) {
    const text = action.text.slice(0, LONGEST_MARKED_TEXT);
    difficult[action.key] = { status: action.value, text, start: asNumber(action.start) };
  }
  return { notes, difficult, version: 1 };
};
