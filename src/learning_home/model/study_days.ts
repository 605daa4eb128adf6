// The days on which the owner has studied. Playing a course again overwrites its earlier day in the progress, so the
// device keeps a list that only grows, and the cloud unites it with the lists of the account's other devices.

import { unitedDays } from '../../accounts/cloud/document_rules';
import { journalFields } from '../../accounts/journal/journal';
import { daysInARow } from '../../core/values/device_days';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { texts } from '../../core/values/readers';
import { accountOwner } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { dayKey } from '../../vocabulary/rules/practice_records';
import { studyTimes } from './study_figures';

/** Unlike `deviceDay`, it has no leading zeros: that is how devices have kept their days so far. */
const keptDay = (time: number): string => {
  const date = new Date(time);
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
};

const studyDaysKey = () => recordKey('bcnStudyDaysV1', accountOwner());

const keptDays = (): string[] => (accountOwner() && readStored(deviceStorage(), studyDaysKey(), texts)) || [];

const keepDays = (found: string[]): void => {
  const kept = keptDays();
  const days = JSON.stringify(unitedDays(kept, found));
  if (accountOwner() && days !== JSON.stringify(kept)) tryStore(deviceStorage(), studyDaysKey(), days);
};

export const keepStudyDays = (): void => keepDays(studyTimes(state.progress).map(keptDay));

/** For study that leaves no mark in the progress, such as reading or a dictation. */
export const keepToday = (): void => keepDays([keptDay(Date.now())]);

/** The study days in a row, up to today or yesterday. A day on which only words were practised counts, too. */
export const studyStreak = (progress: ProgressMap, now = Date.now(), journal = journalFields()): number => {
  const days = new Set([...keptDays(), ...studyTimes(progress).map(keptDay)]);
  return daysInARow((midnight) => days.has(keptDay(midnight)) || dayKey(midnight) in journal, now);
};
