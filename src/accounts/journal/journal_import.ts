// Copies the notes, difficult sentences and method steps that only this device knew into the journal, once per owner.

import { lessonWorkKey, readLessonWork } from '../../core/learning/lesson_work';
import { decodeAttr } from '../../core/markup';
import { completedMethodSteps } from '../../core/learning/method_steps';
import { asRecord, type JsonRecord } from '../../core/values/outside';
import { storedKeys, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import type { JournalClient } from './journal_client';
import { journalKey } from './journal_rules';

type Entry = [key: string, value: unknown];

const lessonEntries = (storage: Storage, owner: string, courseId: string): Entry[] => {
  const { notes, difficult } = readLessonWork(storage, owner, courseId);
  const dueAtOnce = { dueAt: Date.now(), interval: 0 };
  return [
    ...Object.entries(notes).map(([id, note]): Entry => [journalKey(courseId, 'note', id), note]),
    ...Object.entries(difficult).map(([cueKey, mark]): Entry => [
      journalKey(courseId, 'difficult', cueKey),
      { ...asRecord(mark), ...dueAtOnce },
    ]),
  ];
};

const workedCourses = (storage: Storage, owner: string): string[] => {
  const prefix = lessonWorkKey(owner, '');
  return storedKeys(storage)
    .filter((key) => key.startsWith(prefix))
    .map((key) => decodeAttr(key.slice(prefix.length)));
};

const stepEntries = (learningMethods: JsonRecord): Entry[] =>
  Object.entries(learningMethods).flatMap(([courseId, method]) =>
    completedMethodSteps(method).map((step): Entry => [journalKey(courseId, 'step', step), true]),
  );

/** Throws at the first entry that the journal refuses, and goes on from there next time. The originals stay. */
export const importDeviceRecords = (journal: JournalClient, storage: Storage, learningMethods: JsonRecord): void => {
  const { owner } = journal;
  const marker = recordKey('qlwJournalImportedV1', owner);
  if (storage.getItem(marker)) return;
  const known = journal.view();
  const lessons = workedCourses(storage, owner).flatMap((courseId) => lessonEntries(storage, owner, courseId));
  for (const [key, value] of [...lessons, ...stepEntries(learningMethods)]) {
    if (!known[key]) journal.set(key, value);
  }
  // All entries are in the journal by now. If the marker finds no room, the next start merely looks again.
  tryStore(storage, marker, '1');
};
