// Holds the work on the open episode, and writes all of it to the device at every change.

import type { OwnerMark } from '../../core/late_answers';
import { narrowJson } from '../../core/storage/narrow_json';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { copyKey, type StorageKey } from '../../core/storage/storage_keys';
import { compareCodes } from '../../core/values/lists';
import { cueFingerprint } from '../../player/cue_keys';
import type { StudyRow } from '../model/passages';
import {
  damagedStudyText,
  emptyStudyWork,
  readStudyWork,
  studyStorageKey,
  withEarlierAnswers,
  workForNewRows,
  type StudyWork,
} from '../model/study_work';

/** `onSave` is called after each attempt to write. Nothing is written before `bind` has named the owner. */
export const createWorkKeeper = (courseId: string, onSave: (saved: boolean) => void) => {
  let work = emptyStudyWork();
  let key: StorageKey | '' = '';
  let damaged: string | undefined;
  let isUnsaved = false;

  // Stored as JSON, because the cloud synchronisation also carries archives, and stops at any other text.
  const archive = (name: string, value: unknown) =>
    key !== '' && tryStore(deviceStorage(), copyKey(key, 'archive', name), narrowJson(JSON.stringify(value)));

  const archived = (name: string): StudyWork =>
    key === '' ? emptyStudyWork() : readStudyWork(deviceStorage(), copyKey(key, 'archive', name));

  const read = () => {
    work = readStudyWork(deviceStorage(), key);
    damaged = damagedStudyText(deviceStorage(), key);
  };

  const save = (): boolean => {
    if (!key) return false;
    if (damaged !== undefined && archive('damaged', damaged)) damaged = undefined;
    work = { ...work, updatedAt: new Date().toISOString() };
    const saved = damaged === undefined && tryStore(deviceStorage(), key, narrowJson(JSON.stringify(work)));
    isUnsaved = !saved;
    onSave(saved);
    return saved;
  };

  /** Takes the changed work only if it can be written. Says whether it was. */
  const commit = (changed: StudyWork | undefined): boolean => {
    if (!changed || changed === work) return false;
    const previous = work;
    work = changed;
    if (save()) return true;
    work = previous;
    return false;
  };

  /**
   * Brings back the answers that were archived under these names, the newest first. The archive then moves to another
   * name, also on other devices with the next 同步, so that nothing comes back twice.
   */
  const takeBack = (names: readonly string[]) => {
    const copies = names.map((name) => ({ name, earlier: archived(name) }));
    copies.sort((one, other) => compareCodes(other.earlier.updatedAt, one.earlier.updatedAt));
    for (const { name, earlier } of copies) {
      const isBack = commit(withEarlierAnswers(work, earlier));
      if (isBack && archive(`${name}-returned`, earlier)) archive(name, {});
    }
  };

  return {
    get work() {
      return work;
    },
    save,
    /** False if the owner is the same as before. The work then stays as it is. */
    bind: (mark: OwnerMark): boolean => {
      const before = key;
      key = studyStorageKey(mark, courseId);
      if (key !== before) read();
      return key !== before;
    },
    /**
     * Reads again what another tab has stored under `changedKey`, if that is this work and all changes here are saved.
     */
    readAgain: (changedKey: string | null): boolean => {
      const isOutdated = changedKey === key && !isUnsaved;
      if (isOutdated) read();
      return isOutdated;
    },
    /** A change that cannot be written stays in memory, and is written with the next one. */
    change: (changes: Partial<StudyWork>) => {
      work = { ...work, ...changes };
      save();
    },
    commit,
    /**
     * Answers to other subtitles are moved to an archive. If there is no room for that, they stay. Some scripts leave the
     * echoes of rolling captions out of the version, so `withoutEchoes` are no other subtitles.
     */
    adoptRows: (rows: readonly StudyRow[], withoutEchoes: readonly StudyRow[], mode: string) => {
      const transcriptVersion = cueFingerprint(rows);
      const hasEchoes = withoutEchoes.length < rows.length;
      const versions = [transcriptVersion, ...(hasEchoes ? [cueFingerprint(withoutEchoes)] : [])];
      const before = work.transcriptVersion;
      if (key && before && !versions.includes(before) && archive(before, work)) work = workForNewRows(work, rows, mode);
      work = { ...work, transcriptVersion };
      // Scripts of both kinds have archived each other's answers.
      if (hasEchoes) takeBack(versions);
    },
    /** Stored work is not written again, because it may have been deleted with its account. */
    close: () => {
      if (isUnsaved) save();
      key = '';
    },
  };
};

export type WorkKeeper = ReturnType<typeof createWorkKeeper>;
