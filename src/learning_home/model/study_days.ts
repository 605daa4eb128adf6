// The days on which the owner has studied. Playing a course again overwrites its earlier day in the progress, so the
// device keeps a list that only grows. The journal brings each day to the owner's other devices. For those with an older
// script the cloud unites the lists, too.

import { unitedDays } from '../../accounts/cloud/document_rules';
import { journalFields, journalIsComplete, learningJournal } from '../../accounts/journal/journal';
import type { JournalEdit } from '../../accounts/journal/journal_client';
import { daysInARow } from '../../core/values/device_days';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { texts } from '../../core/values/readers';
import { accountOwner } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { challengeKey, dayKey } from '../../vocabulary/rules/practice_records';
import { studyTimes } from './study_figures';

/** Unlike `deviceDay`, it has no leading zeros: that is how devices have kept their days so far. */
const keptDay = (time: number): string => {
  const date = new Date(time);
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
};

const studyDaysKey = () => recordKey('bcnStudyDaysV1', accountOwner());

const keptDays = (): string[] => (accountOwner() && readStored(deviceStorage(), studyDaysKey(), texts)) || [];

/**
 * A service may refuse all edits for one of a kind that it doesn't know, so a day goes as the result of a word book that is
 * none. All devices write it alike, which leaves nothing to choose between.
 */
const journalDay = (day: string): JournalEdit => {
  const date = day.replace(/\b\d\b/g, '0$&');
  return {
    key: challengeKey(`study-days:${date}`),
    value: { version: 1, book: 'study-days', ids: [date], total: 1, correct: 0, at: 1 },
  };
};

/** The stored days that the journal holds. Looking for a year of them at each answered word holds up a slow phone. */
let sharedDays = '';

/** Before the journal has arrived, nobody knows which days it lacks. */
export const shareStudyDays = (): void => {
  if (!journalIsComplete()) return;
  const stored = `${studyDaysKey()} ${deviceStorage().getItem(studyDaysKey())}`;
  if (stored === sharedDays) return;
  const fields = journalFields();
  const lacking = keptDays()
    .map(journalDay)
    .filter(({ key }) => !(key in fields));
  try {
    if (lacking.length > 0) learningJournal.setAll(lacking);
    sharedDays = stored;
  } catch {
    // The device is full. Each change of the journal is another try.
  }
};

const keepDays = (found: string[]): void => {
  const kept = keptDays();
  const days = JSON.stringify(unitedDays(kept, found));
  if (!accountOwner() || days === JSON.stringify(kept)) return;
  if (tryStore(deviceStorage(), studyDaysKey(), days)) shareStudyDays();
};

export const keepStudyDays = (): void => keepDays(studyTimes(state.progress).map(keptDay));

/** For study that leaves no mark in the progress, such as reading or a dictation. */
export const keepToday = (): void => keepDays([keptDay(Date.now())]);

/** The study days in a row, up to today or yesterday. A day on which only words were practised counts, too. */
export const studyStreak = (progress: ProgressMap, now = Date.now(), journal = journalFields()): number => {
  const days = new Set([...keptDays(), ...studyTimes(progress).map(keptDay)]);
  const wasStudied = (midnight: number) =>
    days.has(keptDay(midnight)) || journalDay(keptDay(midnight)).key in journal || dayKey(midnight) in journal;
  return daysInARow(wasStudied, now);
};
