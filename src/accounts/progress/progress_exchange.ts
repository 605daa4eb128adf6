// Keeps one owner's progress in step with the server: reads, uploads in batches, retries, and says how far it has got.
// The current interface sends what has changed, each entry on its revision; the legacy one sends whole entries.

import { after, createSlot } from '../../core/lifetime';
import { failureStatus } from '../../core/session/transport';
import { asList, asNumber, asText, isRecord, isText, type JsonRecord } from '../../core/values/outside';
import {
  isPendingEntry,
  mergeLaterProgress,
  mergeRevisionProgress,
  pendingProgress,
  progressAcknowledgements,
  progressDirty,
  readProgressMap,
  stripProgressBookkeeping,
  type ProgressMap,
} from '../../core/learning/progress_merge';

/** An upload may outlive its page, and all such requests together may carry 64 kB at most. */
const BATCH_SIZE = 24;
const FIRST_RETRY_DELAY = 2000;
const LONGEST_RETRY_DELAY = 60_000;

export type PlaybackSyncStatus = 'pending' | 'loading' | 'synced' | 'error';

export interface ProgressDevice {
  /** Holds the progress. Each merge puts a new map there. */
  records: { progress: ProgressMap };
  /** The user id that the server's replies have to name. */
  userId: string;
  /** A request without a body reads. */
  request: (body?: object) => Promise<JsonRecord>;
  revisioned: () => boolean;
  /** Asked after every wait. Once it says no, work stops and changes nothing more. */
  isCurrent: () => boolean;
  isOnline: () => boolean;
  isVisible: () => boolean;
  /** Says whether the records are on the device now. */
  save: () => boolean;
  /** A read has begun. Only the status has changed, and none of the records. */
  onAsked?: () => void;
  /** The server's progress was merged and is about to be saved. */
  onRead?: () => void;
  onStatusChange?: () => void;
}

export interface ProgressSyncContext {
  readonly savedLocally: boolean;
  /** The server's progress has been read at least once. */
  readonly loaded: boolean;
  isCurrent: () => boolean;
  persist: () => void;
  /** Says whether the server's progress was merged. Afterwards the pending entries are uploaded. */
  read: () => Promise<boolean>;
  /** Says whether all entries that were due are stored. Only the legacy interface looks at `entries`. */
  upload: (entries?: ProgressMap) => Promise<boolean>;
  /** Waits for the upload in flight, if there is one. */
  uploaded: () => Promise<unknown>;
  cancelRetry: () => void;
  status: () => PlaybackSyncStatus;
}

const batchesOf = (ids: string[]): string[][] =>
  Array.from({ length: Math.ceil(ids.length / BATCH_SIZE) }, (_, index) =>
    ids.slice(index * BATCH_SIZE, (index + 1) * BATCH_SIZE),
  );

const revisionedBody = (progress: ProgressMap) => ({
  progress,
  syncProtocol: 'v3-revision',
  baseRevisions: Object.fromEntries(Object.entries(progress).map(([id, entry]) => [id, asNumber(entry.revision)])),
});

/** Without the members that not every server knows. */
const withoutMoments = (progress: ProgressMap): ProgressMap => {
  const moments = { heardAt: undefined, bedtimeAt: undefined, lessonAt: undefined };
  return Object.fromEntries(Object.entries(progress).map(([id, entry]) => [id, { ...entry, ...moments }]));
};

export const createProgressSync = (device: ProgressDevice): ProgressSyncContext => {
  const { records, revisioned, isCurrent } = device;
  const retryTimer = createSlot();
  let retryDelay = FIRST_RETRY_DELAY;
  let reading: Promise<boolean> | undefined;
  let writing: Promise<boolean> | undefined;
  let loaded = false;
  let failed = false;
  let savedLocally = false;
  let refusesMoments = false;

  const persist = () => {
    if (isCurrent()) savedLocally = device.save();
  };

  const ask = async (body?: object) => {
    const reply = await device.request(body);
    // Another tab may have signed in to another account, whose cookie the request has then carried.
    const forOwner = !revisioned() || asText(reply.userId) === device.userId;
    if (!isRecord(reply.progress) || !forOwner) throw new Error('The reply holds no progress of this owner');
    return {
      progress: readProgressMap(reply.progress),
      accepted: Array.isArray(reply.accepted) ? reply.accepted : undefined,
      conflicts: asList(reply.conflicts).filter(isText),
    };
  };

  const merge = (remote: ProgressMap, accepted?: ProgressMap) => {
    records.progress = (revisioned() ? mergeRevisionProgress : mergeLaterProgress)(records.progress, remote, accepted);
  };

  /**
   * Offline there is no point in trying. A read starts anyway when the device is online again or the page comes into
   * view.
   */
  const retryLater = () => {
    if (retryTimer.filled || !device.isOnline()) return;
    retryTimer.hold(
      after(retryDelay, () => {
        retryTimer.clear();
        if (isCurrent() && device.isVisible()) void read();
      }),
    );
    retryDelay = Math.min(LONGEST_RETRY_DELAY, retryDelay * 2);
  };

  const finishRead = (remote: ProgressMap | undefined): boolean => {
    reading = undefined;
    if (!isCurrent()) return false;
    failed = !remote;
    if (remote) {
      merge(remote);
      loaded = true;
      device.onRead?.();
      persist();
      void upload();
    } else {
      retryLater();
    }
    device.onStatusChange?.();
    return remote !== undefined;
  };

  const read = (): Promise<boolean> => {
    if (reading) return reading;
    reading = ask().then(
      (reply) => finishRead(reply.progress),
      () => finishRead(undefined),
    );
    device.onAsked?.();
    return reading;
  };

  /** The server does not know these entries, so the next upload offers them as new ones. */
  const forgetRevisions = (ids: string[]) => {
    for (const id of ids) {
      const entry = records.progress[id];
      if (entry) records.progress[id] = { ...entry, revision: 0 };
    }
  };

  const send = (progress: ProgressMap) => ask(revisioned() ? revisionedBody(progress) : { progress });

  /** A server that refuses unknown fields gets the entries without the moments, here and in later uploads. */
  const offer = async (progress: ProgressMap) => {
    if (refusesMoments) return send(withoutMoments(progress));
    try {
      return await send(progress);
    } catch (failure) {
      // The request speaks for whoever is signed in when it goes.
      if (failureStatus(failure) !== 400 || !isCurrent()) throw failure;
      const reply = await send(withoutMoments(progress));
      refusesMoments = true;
      return reply;
    }
  };

  /** Says whether each of the entries is settled. Fails when the request does. */
  const sendBatch = async (ids: string[]): Promise<boolean> => {
    const sent = Object.fromEntries(ids.map((id) => [id, stripProgressBookkeeping(records.progress[id])]));
    const reply = await offer(sent);
    if (!isCurrent()) return false;
    const accepted = progressAcknowledgements(sent, reply);
    merge(reply.progress, accepted);
    if (revisioned()) forgetRevisions(reply.conflicts.filter((id) => !reply.progress[id]));
    persist();
    return !revisioned() || ids.every((id) => accepted[id] || !isPendingEntry(records.progress[id]));
  };

  const savePlaybackBatches = async (ids: string[]): Promise<boolean> => {
    const isDue = (id: string) => (revisioned() ? isPendingEntry(records.progress[id]) : id in records.progress);
    let settled = true;
    for (const batch of batchesOf(ids)) {
      if (!isCurrent()) return false;
      const due = batch.filter(isDue);
      if (due.length > 0 && !(await sendBatch(due))) settled = false;
    }
    return settled;
  };

  const finishUpload = (committed: boolean): boolean => {
    writing = undefined;
    if (!isCurrent()) return false;
    failed = !committed;
    if (committed) {
      if (!retryTimer.filled) retryDelay = FIRST_RETRY_DELAY;
      // Entries may have changed while their batch was on its way.
      void uploadPending();
    } else {
      retryLater();
    }
    device.onStatusChange?.();
    return committed;
  };

  const uploadPending = async (): Promise<boolean> => {
    // Without the server's revisions each entry would only come back as a conflict.
    if (!loaded) return read();
    if (writing) return writing;
    if (failed && retryTimer.filled) return false;
    const ids = Object.keys(pendingProgress(records.progress));
    if (ids.length === 0) return true;
    writing = savePlaybackBatches(ids).then(finishUpload, () => finishUpload(false));
    device.onStatusChange?.();
    return writing;
  };

  const queueLegacyUpload = (ids: string[]): Promise<boolean> => {
    const queued: Promise<boolean> = Promise.resolve(writing)
      .then(() => savePlaybackBatches(ids))
      .catch(() => false)
      .finally(() => {
        if (writing === queued) writing = undefined;
      });
    writing = queued;
    return queued;
  };

  const upload = (entries = records.progress): Promise<boolean> =>
    revisioned() ? uploadPending() : queueLegacyUpload(Object.keys(entries));

  const status = (): PlaybackSyncStatus => {
    const unsent = Object.values(records.progress).some((entry) => entry._v3Conflict || progressDirty(entry));
    if (unsent && (failed || !device.isOnline())) return 'pending';
    if (reading || writing) return 'loading';
    if (unsent) return 'pending';
    if (failed) return 'error';
    return loaded ? 'synced' : 'loading';
  };

  return {
    get loaded() {
      return loaded;
    },
    get savedLocally() {
      return savedLocally;
    },
    isCurrent,
    persist,
    read,
    upload,
    uploaded: () => Promise.resolve(writing),
    cancelRetry: retryTimer.clear,
    status,
  };
};
