// What bedtime listening keeps on the device for each learner: the list, and where listening stood.

import * as v from 'valibot';
import { validId, type Course } from '../../catalogue/course';
import { CLOCK_TOLERANCE } from '../../core/learning/progress_merge';
import { isSourceIdentity } from '../../core/learning/resume_positions';
import { asList, asRecord, asText, isOneOf } from '../../core/values/outside';
import { CONTENT_SOURCES } from '../../core/session/account_session';
import { learningOwnerId } from '../../core/session/learner_scope';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';

export const LIST_LIMIT = 200;
const LONGEST_TIMER = 3_600_000;
const LONGEST_EPISODE = 86_400;

/** Minutes; 0 means no timer. */
export const SLEEP_MINUTES = [0, 5, 15, 30, 45, 60] as const;

export interface BedtimeList {
  version: 1;
  /** The favourites. */
  saved: readonly string[];
  queue: readonly string[];
  /** The episode that plays or played last; empty for none. It need not be in the queue. */
  current: string;
  order: 'sequence' | 'shuffle';
  repeat: boolean;
  /** The sleep timer that a new start sets. */
  minutes: number;
  /** ISO text. */
  updatedAt: string;
}

export interface SleepTimer {
  /** Epoch milliseconds; 0 for none. It runs on through pauses and from one episode to the next. */
  deadline: number;
  stopAtEnd: boolean;
}

export const bedtimeKey = (account: string, learner = ''): StorageKey =>
  recordKey('bcnBedtimeV1', learningOwnerId(account, learner));

export const bedtimeResumeKey = (account: string, learner = ''): StorageKey =>
  recordKey('bcnBedtimeResumeV1', learningOwnerId(account, learner));

/** The distinct valid ids of a list, as many as a bedtime list holds. */
export const ids = (value: unknown): string[] => [...new Set(asList(value).filter(validId))].slice(0, LIST_LIMIT);

export const bedtimeData = (value: unknown): BedtimeList => {
  const { saved, queue, current, order, repeat, minutes, updatedAt } = asRecord(value);
  return {
    version: 1,
    saved: ids(saved),
    queue: ids(queue),
    current: validId(current) ? current : '',
    order: order === 'shuffle' ? 'shuffle' : 'sequence',
    repeat: repeat !== false,
    minutes: isOneOf(SLEEP_MINUTES, minutes) ? minutes : 30,
    updatedAt: asText(updatedAt),
  };
};

const positionSchema = v.pipe(
  v.object({
    courseId: v.string(),
    sourceSystem: v.picklist(CONTENT_SOURCES),
    sourceId: v.custom<string>(validId),
    accountKey: v.pipe(v.string(), v.check(isSourceIdentity)),
    time: v.pipe(v.number(), v.minValue(0)),
    duration: v.pipe(v.number(), v.gtValue(0), v.maxValue(LONGEST_EPISODE)),
    ended: v.fallback(v.boolean(), false),
  }),
  v.check(({ time, duration }) => time <= duration),
);

export interface ResumePosition extends Pick<Course, 'sourceSystem' | 'sourceId'> {
  courseId: string;
  accountKey: string;
  time: number;
  duration: number;
  ended: boolean;
}

/** Undefined unless the record belongs to the list's `current`. The deadline may lie in the past. */
export const bedtimeResume = (
  value: unknown,
  current: string,
  now = Date.now(),
): (SleepTimer & { position?: ResumePosition }) | undefined => {
  const record = asRecord(value);
  const writtenAt = Date.parse(asText(record.updatedAt));
  const isSound = record.version === 1 && writtenAt <= now + CLOCK_TOLERANCE;
  if (!isSound || !validId(current) || record.current !== current) return undefined;

  const position = v.safeParse(positionSchema, record.position);
  const deadline = v.pipe(v.number(), v.safeInteger(), v.minValue(0), v.maxValue(writtenAt + LONGEST_TIMER));
  return {
    position: position.success && position.output.courseId === current ? position.output : undefined,
    deadline: v.is(deadline, record.deadline) ? record.deadline : 0,
    stopAtEnd: record.stopAtEnd === true,
  };
};
