// One learner's bedtime records while the player lives: read at its start, changed here, and written after every change.

import type { SourcePosition } from '../../core/learning/resume_positions';
import { ownPosition, readPosition, sourcePositionKey } from '../../core/learning/resume_positions';
import { isRecord, parseJson } from '../../core/values/outside';
import { anyRecord } from '../../core/values/readers';
import { readStored, tryStore } from '../../core/storage/storage';
import type { StorageKey } from '../../core/storage/storage_keys';
import type { Track } from './lease';
import { bedtimeData, bedtimeKey, bedtimeResume, bedtimeResumeKey, type BedtimeList, type SleepTimer } from './records';

export interface BedtimeOwner {
  storage: Storage;
  account: string;
  learner?: string;
}

/** `onFull` is told what could not be written. The records in memory are changed all the same. */
export const openBedtimeStore = (
  { storage, account, learner = '' }: BedtimeOwner,
  onFull: (message: string) => void,
) => {
  const listKey = bedtimeKey(account, learner);
  const resumeKey = bedtimeResumeKey(account, learner);
  const list = bedtimeData(readStored(storage, listKey, anyRecord));
  const resumed = bedtimeResume(parseJson(storage.getItem(resumeKey)), list.current);
  const timer: SleepTimer = { deadline: resumed?.deadline ?? 0, stopAtEnd: resumed?.stopAtEnd ?? false };
  let lastPosition = resumed?.position;

  /** Returns the text that `onFull` gets, or an empty one. */
  const write = (key: StorageKey, record: object, what: string): string => {
    if (tryStore(storage, key, JSON.stringify(record))) return '';
    const complaint = `手机空间不足，${what}暂未保存。`;
    onFull(complaint);
    return complaint;
  };

  const savedPosition = () => (lastPosition?.courseId === list.current ? lastPosition : undefined);

  /** Writes nothing for a learner who has never listened, and removes the record when there is no episode. */
  const writeResume = () => {
    if (!list.current) return;
    const { current } = list;
    const updatedAt = new Date().toISOString();
    write(resumeKey, { version: 1, current, position: savedPosition() ?? null, ...timer, updatedAt }, '收听状态');
  };

  const positionKey = ({ course, accountKey }: Track) => sourcePositionKey(course, accountKey, learner);

  return {
    list: list as Readonly<BedtimeList>,
    timer,
    wasListening: resumed !== undefined,
    savedPosition,
    writeResume,
    /** Returns the reason if the device could not store the change, and else an empty text. */
    change: (changes: Partial<BedtimeList>): string => {
      Object.assign(list, changes, { updatedAt: new Date().toISOString() });
      writeResume();
      return write(listKey, list, '听单');
    },
    /** Each tab writes the whole record. Without the other tab's changes, the next write here would erase them. */
    adoptOtherTab: ({ key, newValue }: StorageEvent): void => {
      const record = key === listKey && parseJson(newValue);
      if (!isRecord(record)) return;
      const { saved, queue } = bedtimeData(record);
      Object.assign(list, { saved, queue });
    },
    readPosition: (track: Track) => readPosition(storage, positionKey(track)),
    writePosition: (track: Track, position: SourcePosition): void => {
      const { id: courseId, sourceSystem, sourceId } = track.course;
      const { time, duration, ended } = position;
      lastPosition = { courseId, sourceSystem, sourceId, accountKey: track.accountKey, time, duration, ended };
      writeResume();
      write(positionKey(track), ownPosition(position), '播放位置');
    },
  };
};

export type BedtimeStore = ReturnType<typeof openBedtimeStore>;
