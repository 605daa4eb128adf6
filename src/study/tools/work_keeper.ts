// Holds the work of the open episode, and writes it to the device whole at every change.

import type { OwnerMark } from '../../core/late_answers';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { copyKey, type StorageKey } from '../../core/storage/storage_keys';
import { cueFingerprint } from '../../player/cue_keys';
import type { StudyRow } from '../model/passages';
import {
  damagedStudyText,
  emptyStudyWork,
  readStudyWork,
  studyStorageKey,
  workForNewRows,
  type StudyWork,
} from '../model/study_work';

/** `onSave` hears of every attempt to write. Nothing is written before `bind` has said whose work it is. */
export const createWorkKeeper = (courseId: string, onSave: (saved: boolean) => void) => {
  let work = emptyStudyWork();
  let key: StorageKey | '' = '';
  let damaged: string | undefined;
  let isUnsaved = false;

  // The cloud synchronisation carries archives too, and stops at a text that is no JSON.
  const archive = (name: string, value: unknown) =>
    key !== '' && tryStore(deviceStorage(), copyKey(key, 'archive', name), JSON.stringify(value));

  const read = () => {
    work = readStudyWork(deviceStorage(), key);
    damaged = damagedStudyText(deviceStorage(), key);
  };

  const save = (): boolean => {
    if (!key) return false;
    if (damaged !== undefined && archive('damaged', damaged)) damaged = undefined;
    work = { ...work, updatedAt: new Date().toISOString() };
    const saved = damaged === undefined && tryStore(deviceStorage(), key, JSON.stringify(work));
    isUnsaved = !saved;
    onSave(saved);
    return saved;
  };

  return {
    get work() {
      return work;
    },
    save,
    /** False when it is the same owner's work as before, which stays as it is. */
    bind: (mark: OwnerMark): boolean => {
      const before = key;
      key = studyStorageKey(mark, courseId);
      if (key !== before) read();
      return key !== before;
    },
    /** Takes in what another tab has stored under `changedKey`, if that is this work and nothing here waits for room. */
    readAgain: (changedKey: string | null): boolean => {
      const isOutdated = changedKey === key && !isUnsaved;
      if (isOutdated) read();
      return isOutdated;
    },
    /** What cannot be written stays in memory, and goes with the next save that works. */
    change: (changes: Partial<StudyWork>) => {
      work = { ...work, ...changes };
      save();
    },
    /** Takes the changed work only if it can be written, and says whether it was. */
    commit: (changed: StudyWork | undefined): boolean => {
      if (!changed || changed === work) return false;
      const previous = work;
      work = changed;
      if (save()) return true;
      work = previous;
      return false;
    },
    /** Answers that were given to other subtitles go into an archive. Without room for that, they stay. */
    adoptRows: (rows: readonly StudyRow[], mode: string) => {
      const transcriptVersion = cueFingerprint(rows);
      const before = work.transcriptVersion;
      if (key && before && before !== transcriptVersion && archive(before, work))
        work = workForNewRows(work, rows, mode);
      work = { ...work, transcriptVersion };
    },
    /** Work that is on the device already is not written again: it may have been purged with its account. */
    close: () => {
      if (isUnsaved) save();
      key = '';
    },
  };
};

export type WorkKeeper = ReturnType<typeof createWorkKeeper>;
