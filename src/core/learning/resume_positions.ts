// Where an episode goes on: the position kept on this device, the one that came with the progress, and which wins.

import type { Course } from '../../catalogue/course';
import { CONTENT_SOURCES, sourceAccountId, type ContentSource } from '../session/account_session';
import { state } from '../state';
import { compareRanks } from '../values/lists';
import { asNumber, asText, isOneOf, isRecord, parseJson } from '../values/outside';
import {
  CLOCK_TOLERANCE,
  isLearningComplete,
  mastery,
  playbackProgressTime,
  progressTimestamp,
  type ProgressEntry,
} from './progress_merge';
import { recordKey, type StorageKey } from '../storage/storage_keys';

/** This close to its duration an episode counts as played to the end. */
const END_MARGIN = 0.15;

/** Whether an episode stands at its end now. Whether it was ever played to there, `wasPlayedOut` says. */
export const hasEnded = ({ time, duration }: Pick<ProgressEntry, 'time' | 'duration'> = {}): boolean =>
  asNumber(duration) > 0 && asNumber(time) >= asNumber(duration) - END_MARGIN;

/** Where to play on. An episode that was played to its end begins again. */
export const savedTime = ({ time, duration }: Pick<ProgressEntry, 'time' | 'duration'>): number =>
  asNumber(time) < asNumber(duration, Infinity) - END_MARGIN ? Math.max(0, asNumber(time)) : 0;

const LAST_SECONDS = 10;

/** Whether going on would play the last seconds only. Of a very short episode, ten may be half. */
export const isNearlyOver = ({ time, duration }: Pick<ProgressEntry, 'time' | 'duration'> = {}): boolean => {
  const [place, length] = [asNumber(time), asNumber(duration)];
  return length > 0 && length - place < LAST_SECONDS && place * 100 >= length * mastery.watchPercent;
};

/**
 * Whether an episode was ever played to its end, or nearly. Its place may have begun again since; `hasEnded` says whether
 * it stands at the end now.
 */
export const wasPlayedOut = ({ time, duration, watchPercent }: ProgressEntry = {}): boolean =>
  isNearlyOver({ time: Math.max(asNumber(time), (asNumber(watchPercent) * asNumber(duration)) / 100), duration });

/** What the players keep on the device. */
export interface SourcePosition {
  time: number;
  duration: number;
  mode: string;
  ended: boolean;
  /** ISO text. */
  updatedAt: string;
  /** The revision of the account's progress that the player knew. Older positions have none, and read as `Infinity`. */
  revision?: number;
}

/**
 * A position as it is stored. Its key names the identity at the course's source, which one account may lend to another,
 * so the record names the account that played. Older records name nobody, and count for whoever has the identity.
 */
export const ownPosition = (position: SourcePosition): Position => ({
  ...position,
  account: sourceAccountId(state.account),
});

/** A `SourcePosition` or a progress entry. Older entries have `lastViewedAt` in place of `updatedAt`. */
export type Position = Partial<SourcePosition> &
  Pick<ProgressEntry, 'lastViewedAt' | 'bedtimeAt' | 'lessonAt'> & { account?: string };

/** Whether the place was reached in bedtime listening. Only the positions of this device name the mode. */
export const isBedtimePlace = ({ mode, bedtimeAt, updatedAt }: Position): boolean =>
  mode === 'audio' || (bedtimeAt !== undefined && bedtimeAt === updatedAt);

export const isSeenTo = (part: number, { time, duration }: ProgressEntry = {}): boolean =>
  asNumber(time) >= asNumber(duration, Infinity) * part;

/**
 * Whether an episode that was heard before is in the middle of another round. One that was completed may have been left
 * before its end, and still stands where its first round has ended. The completion has rounded the percentage.
 */
export const isHeardAgain = (entry: ProgressEntry = {}): boolean => {
  const { time, duration, watchPercent } = entry;
  const heardTo = Math.max(asNumber(time), ((asNumber(watchPercent) - 0.5) * asNumber(duration)) / 100);
  return isSeenTo(1 / 4, entry) && !isNearlyOver({ time, duration: heardTo }) && !isBedtimePlace(entry);
};

/**
 * When a lesson was left, in epoch milliseconds; 0 for what was only heard at bedtime. A lesson that was heard on in bed
 * counts as left when the lesson was.
 */
const lessonLeftAt = (position: Position): number =>
  progressTimestamp(isBedtimePlace(position) ? position.lessonAt : position.updatedAt || position.lastViewedAt);

type SourceCourse = Pick<Course, 'id' | 'sourceSystem' | 'sourceId'>;
type PositionStorage = Pick<Storage, 'getItem'>;

export const isValidPosition = (
  position: Position | undefined,
): position is Position & { time: number; duration: number } =>
  asNumber(position?.time, -1) >= 0 && asNumber(position?.duration) > 0;

/** The one played later; the first on a tie. */
export const newerPosition = <Kind extends Position>(first?: Kind, second?: Kind): Kind | undefined =>
  second && (!first || playbackProgressTime(second) > playbackProgressTime(first)) ? second : first;

/**
 * The account's position or the device's. The account has had the device's as soon as its progress has gone on to
 * another revision, and what came after it counts then, whatever the clocks say.
 */
export const currentPosition = (cloud?: Position, device?: Position): Position | undefined => {
  const known = isValidPosition(cloud) ? cloud : undefined;
  if (!isValidPosition(device) || asNumber(known?.revision) > asNumber(device.revision, Infinity)) return known;
  return newerPosition<Position>(known, device);
};

export const sourceResumePosition = (
  device?: Position,
  cloud?: Position,
): Omit<SourcePosition, 'updatedAt' | 'revision'> | undefined => {
  const chosen = currentPosition(cloud, device);
  if (!chosen) return undefined;
  const duration = asNumber(chosen.duration);
  const time = Math.min(asNumber(chosen.time), duration);
  return {
    time,
    duration,
    mode: chosen.mode || device?.mode || '',
    ended: chosen.ended === true || hasEnded({ time, duration }),
  };
};

/** The legacy list knows a `learn` course by its source id, so its entry may stand under either. */
export const savedCourseProgress = (
  progress: Record<string, ProgressEntry>,
  { id, sourceSystem, sourceId }: SourceCourse,
): ProgressEntry | undefined =>
  newerPosition(progress[id], sourceSystem === 'learn' && sourceId ? progress[sourceId] : undefined);

export const sourcePositionKey = (
  { sourceSystem = '', sourceId = '' }: { sourceSystem?: string; sourceId?: string },
  accountKey: string,
  learner: string,
): StorageKey =>
  recordKey('bcnV3SourcePosition', sourceSystem, accountKey, encodeURIComponent(learner) || 'self', sourceId);

export const readPosition = (storage: PositionStorage, key: string): Position | undefined => {
  const stored = parseJson(storage.getItem(key));
  if (!isRecord(stored)) return undefined;
  return {
    time: asNumber(stored.time, NaN),
    duration: asNumber(stored.duration, NaN),
    mode: asText(stored.mode),
    ended: stored.ended === true,
    updatedAt: asText(stored.updatedAt) || asText(stored.lastViewedAt),
    account: asText(stored.account),
    revision: asNumber(stored.revision, Infinity),
  };
};

export const isSourceIdentity = (identity: string): boolean => /^[\da-f]{64}$/.test(identity);

export type SourceAccounts = Partial<Record<ContentSource, string>>;

/** The account's key at the course's source; empty while that is unknown. */
export const sourceIdentity = (accounts: SourceAccounts | undefined, { sourceSystem }: SourceCourse): string =>
  (isOneOf(CONTENT_SOURCES, sourceSystem) && accounts?.[sourceSystem]) || '';

/** What the signed-in account has played of the course on this device. */
export const storedSourcePosition = (
  storage: PositionStorage,
  course: SourceCourse,
  identity: string,
  learner = '',
): Position | undefined => {
  if (!isOneOf(CONTENT_SOURCES, course.sourceSystem) || !isSourceIdentity(identity) || !course.sourceId)
    return undefined;
  const position = readPosition(storage, sourcePositionKey(course, identity, learner));
  return !position?.account || position.account === sourceAccountId(state.account) ? position : undefined;
};

/** An issue that is also listed as a course may have been played on the magazine's own page. */
export const legacyMagazinePosition = (
  storage: PositionStorage,
  courseId: string,
  account: string,
  learner = '',
): Position | undefined => {
  const sourceId = /^bcn-magazine-(issue-[1-9]\d{0,5})$/.exec(courseId)?.[1];
  if (!sourceId || !/^[\w.:-]{1,160}$/.test(account)) return undefined;
  return readPosition(
    storage,
    sourcePositionKey({ sourceSystem: 'magazine', sourceId }, `magazine-${account}`, learner),
  );
};

/** A lesson that was left before its end. */
export interface LeftLesson {
  id: string;
  /** Epoch milliseconds. */
  leftAt: number;
}

interface LearningSoFar {
  courses: readonly Course[];
  progress: Record<string, ProgressEntry>;
  sourceAccounts?: SourceAccounts;
  learner?: string;
  now?: number;
}

/**
 * The lessons that were left, on this device or another, the last one first. Those from a clock that runs ahead come after
 * all others, and still count, since it may be this device's clock that is behind.
 */
export const leftLessons = (
  storage: PositionStorage,
  { courses, progress, sourceAccounts, learner, now = Date.now() }: LearningSoFar,
): LeftLesson[] => {
  const leftAt = (course: Course): number => {
    const entry = savedCourseProgress(progress, course);
    if (isLearningComplete(entry) || wasPlayedOut(entry)) return 0;
    const device = storedSourcePosition(storage, course, sourceIdentity(sourceAccounts, course), learner);
    const position = currentPosition(entry, device);
    const goesOn = position && !position.ended && savedTime(position) > 0 && !isNearlyOver(position);
    return goesOn ? lessonLeftAt(position) : 0;
  };
  const rankOf = (lesson: LeftLesson) => [Number(lesson.leftAt > now + CLOCK_TOLERANCE), -lesson.leftAt];
  return courses
    .map((course) => ({ id: course.id, leftAt: leftAt(course) }))
    .filter((lesson) => lesson.leftAt > 0)
    .sort((one, other) => compareRanks(rankOf(one), rankOf(other)));
};
