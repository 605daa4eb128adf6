// One course's progress, and the rules by which this device's copy and the server's become one.
// The later position wins, and no milestone of either copy is ever lost.

import { asNumber, asRecord, isRecord, isText, parseJson, type JsonRecord } from '../values/outside';

export interface ProgressEntry {
  courseId?: string;
  /** The server's revision on which this copy is based. */
  revision?: number;
  time?: number;
  duration?: number;
  activeCue?: number;
  watchPercent?: number;
  /** The name of `watchPercent` in old entries. */
  percent?: number;
  methodSteps?: number;
  methodTotal?: number;
  masteryReady?: boolean;
  masteryCompleted?: boolean;
  completed?: boolean;
  /** From 2 on only mastery completes a course. Absent means 1. */
  completionVersion?: number;
  /** ISO texts. Old entries have `lastViewedAt` in place of `updatedAt`. */
  completedAt?: string;
  updatedAt?: string;
  lastViewedAt?: string;
  /** ISO text: when something was last heard that does not move the place, such as a single sentence. */
  heardAt?: string;
  /** ISO text: when bedtime listening last moved the place. The place is its work while `updatedAt` says the same. */
  bedtimeAt?: string;
  /** ISO text: when a lesson had left the place that bedtime listening then moved on. */
  lessonAt?: string;
  /** The fingerprint of the server's copy that was merged last. Fields beginning with `_v3` are never sent. */
  _v3SyncedFingerprint?: string;
  /** The latest `heardAt` that was sent. Not every server keeps it. */
  _v3SyncedHeardAt?: string;
  /** Holds the entry back from uploads. */
  _v3Conflict?: boolean;
  _v3Alternatives?: unknown[];
}

/** By course id. */
export type ProgressMap = Record<string, ProgressEntry>;

export const CLOCK_TOLERANCE = 60_000;

/** Keeps the entries that are records, with every field: another device may know more of them than this one. */
export const readProgressMap = (value: unknown): ProgressMap =>
  Object.fromEntries(Object.entries(asRecord(value)).filter((pair): pair is [string, JsonRecord] => isRecord(pair[1])));

const completesWithoutMastery = (entry: ProgressEntry): boolean => Number(entry.completionVersion || 1) < 2;

export const isLearningComplete = (entry: ProgressEntry = {}): boolean =>
  Boolean(entry.masteryCompleted || (entry.completed && completesWithoutMastery(entry)));

/** What a course needs before the learner may call it completed. */
export const mastery = { watchPercent: 80, methodSteps: 4 };

export const reachesMastery = ({ watchPercent, methodSteps }: ProgressEntry): boolean =>
  asNumber(watchPercent) >= mastery.watchPercent && asNumber(methodSteps) >= mastery.methodSteps;

/** Epoch milliseconds from a number, a text of digits or a date; 0 for anything else. */
export const progressTimestamp = (value: unknown): number =>
  asNumber(isText(value) && !/^\d+$/.test(value) ? Date.parse(value) : value);

/** When the entry was played, by the clock of the device on which it was. */
export const playedAt = (entry: ProgressEntry = {}): number => progressTimestamp(entry.updatedAt || entry.lastViewedAt);

/** When the entry was played. A device whose clock runs far ahead gets 0, or it would win every comparison. */
export const playbackProgressTime = (entry: ProgressEntry | undefined, now = Date.now()): number => {
  const time = Date.parse(entry?.updatedAt || entry?.lastViewedAt || '');
  return time <= now + CLOCK_TOLERANCE ? time : 0;
};

const isBookkeeping = (name: string): boolean => name.startsWith('_v3');

/**
 * Not every server knows the three moments, so they are no part of the fingerprint. `_v3SyncedHeardAt` says what was
 * sent of `heardAt`, and the other two only change together with the place.
 */
const isOutsideContent = (name: string): boolean =>
  ['revision', 'heardAt', 'bedtimeAt', 'lessonAt'].includes(name) || isBookkeeping(name);

const fieldNames = (entry: ProgressEntry) => Object.keys(entry) as (keyof ProgressEntry)[];

const withFields = (entry: ProgressEntry, names: (keyof ProgressEntry)[]): ProgressEntry => {
  const copy: JsonRecord = {};
  for (const name of names) copy[name] = entry[name];
  return copy;
};

export const stripProgressBookkeeping = (entry: ProgressEntry = {}): ProgressEntry =>
  withFields(
    entry,
    fieldNames(entry).filter((name) => !isBookkeeping(name)),
  );

// Thousands of entries share a handful of field lists, and sorting each anew would take most of a merge's time.
const contentOrders = new Map<string, (keyof ProgressEntry)[]>();

const contentNames = (entry: ProgressEntry): (keyof ProgressEntry)[] => {
  const names = fieldNames(entry);
  const shape = names.join();
  const known = contentOrders.get(shape);
  if (known) return known;
  const order = names.filter((name) => !isOutsideContent(name)).sort((one, other) => one.localeCompare(other, 'en'));
  contentOrders.set(shape, order);
  return order;
};

/** Two entries with the same content have the same fingerprint, whatever the order of their fields. */
export const fingerprint = (entry: ProgressEntry): string => JSON.stringify(withFields(entry, contentNames(entry)));

/** Whether the entry has changes that the server lacks. */
export const progressDirty = (entry: ProgressEntry | undefined): boolean =>
  entry !== undefined &&
  (fingerprint(entry) !== entry._v3SyncedFingerprint ||
    progressTimestamp(entry.heardAt) > progressTimestamp(entry._v3SyncedHeardAt));

export const isPendingEntry = (entry: ProgressEntry | undefined): boolean =>
  !entry?._v3Conflict && progressDirty(entry);

export const pendingProgress = (progress: ProgressMap): ProgressMap =>
  Object.fromEntries(Object.entries(progress).filter(([, entry]) => isPendingEntry(entry)));

export const mergeLearningMilestones = (chosen: ProgressEntry, other: ProgressEntry | undefined): ProgressEntry => {
  if (!other) return chosen;
  const merged = { ...chosen };
  for (const measure of ['watchPercent', 'methodSteps'] as const) {
    if (asNumber(other[measure]) > asNumber(merged[measure])) merged[measure] = asNumber(other[measure]);
  }
  for (const mark of ['masteryReady', 'masteryCompleted', 'completed'] as const) {
    if (other[mark] === true) merged[mark] = true;
  }
  if (progressTimestamp(other.heardAt) > progressTimestamp(merged.heardAt)) merged.heardAt = other.heardAt;
  if (progressTimestamp(other.bedtimeAt) > progressTimestamp(merged.bedtimeAt)) {
    Object.assign(merged, { bedtimeAt: other.bedtimeAt, lessonAt: other.lessonAt });
  }
  if (!merged.completedAt && other.completedAt) merged.completedAt = other.completedAt;
  // A course finished under the old rule stays finished.
  if (other.completed === true && completesWithoutMastery(other) && !isLearningComplete(merged)) {
    merged.completionVersion = other.completionVersion || 1;
  }
  return merged;
};

/**
 * The sent copies that the server has taken. Not every server lists them in `accepted`; then a stored copy with the
 * same time counts as taken.
 */
export const progressAcknowledgements = (
  sent: ProgressMap,
  reply: { progress?: ProgressMap; accepted?: readonly unknown[] },
): ProgressMap => {
  const wasTaken = ([id, copy]: [string, ProgressEntry]) => {
    const stored = reply.progress?.[id];
    if (!stored) return false;
    if (reply.accepted) return reply.accepted.includes(id);
    return stored.updatedAt === copy.updatedAt && asNumber(stored.time) === asNumber(copy.time);
  };
  return Object.fromEntries(Object.entries(sent).filter(wasTaken));
};

/** A confirmed step changes the entry, but not the place in it. */
const hasUnsentPlace = ({ time, _v3SyncedFingerprint }: ProgressEntry): boolean =>
  asRecord(parseJson(_v3SyncedFingerprint)).time !== time;

/**
 * The clocks of two devices may differ, so they decide only between changes that were made on both since the last merge.
 * What the server has already had never beats a later revision.
 */
const localWins = (local: ProgressEntry, remote: ProgressEntry, acknowledged: ProgressEntry | undefined): boolean => {
  const shared = acknowledged ? fingerprint(acknowledged) : local._v3SyncedFingerprint;
  if (fingerprint(local) === shared) return false;
  if (acknowledged || fingerprint(remote) === shared) return true;
  return playbackProgressTime(local) > playbackProgressTime(remote) && hasUnsentPlace(local);
};

const latestHeard = (...times: ProgressEntry['heardAt'][]): string | undefined =>
  times.sort((one, other) => progressTimestamp(other) - progressTimestamp(one))[0];

const mergeEntry = (local: ProgressEntry | undefined, remote: ProgressEntry, acknowledged?: ProgressEntry) => {
  const revision = asNumber(remote.revision);
  // A reply that was overtaken by a later one must not roll the entry back.
  if (local && asNumber(local.revision) > revision) return local;
  const [winner, loser] = local && localWins(local, remote, acknowledged) ? [local, remote] : [remote, local];
  const merged = mergeLearningMilestones(stripProgressBookkeeping(winner), loser);
  merged.revision = revision;
  merged._v3SyncedFingerprint = fingerprint(remote);
  merged._v3SyncedHeardAt = latestHeard(remote.heardAt, acknowledged?.heardAt, local?._v3SyncedHeardAt);
  if (local?._v3Alternatives?.length) merged._v3Alternatives = local._v3Alternatives;
  return merged;
};

/** An entry that still differs from the server's copy afterwards counts as changed, and is sent again. */
export const mergeRevisionProgress = (
  local: ProgressMap,
  remote: ProgressMap,
  accepted: ProgressMap = {},
): ProgressMap => {
  const merged = { ...local };
  for (const [id, copy] of Object.entries(remote)) merged[id] = mergeEntry(local[id], copy, accepted[id]);
  return merged;
};

/** What another tab of the same owner has played later, and not sent yet. */
export const laterUnsentProgress = (own: ProgressMap, other: ProgressMap): ProgressMap =>
  Object.fromEntries(
    Object.entries(other)
      .filter(([id, entry]) => playbackProgressTime(entry) > playbackProgressTime(own[id]) && progressDirty(entry))
      .map(([id, entry]) => [id, mergeLearningMilestones(entry, own[id])]),
  );

const changeTime = ({ updatedAt }: ProgressEntry): number => (updatedAt ? Date.parse(updatedAt) : 0);

/** The legacy interface takes whole entries: the server's, unless the local one is later or a time is unreadable. */
export const mergeLaterProgress = (local: ProgressMap, remote: ProgressMap): ProgressMap => {
  const replaces = ([id, copy]: [string, ProgressEntry]) => !local[id] || changeTime(copy) >= changeTime(local[id]);
  return { ...local, ...Object.fromEntries(Object.entries(remote).filter(replaces)) };
};
