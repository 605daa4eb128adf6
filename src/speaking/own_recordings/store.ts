// The recordings that a learner keeps on this device, one for each sentence. They are never uploaded, and none is ever
// removed to make room.

import { openDB, type DBSchema, type IDBPDatabase, type IDBPTransaction } from 'idb';
import { sum } from '../../core/values/numbers';
import { failureMessage, isCancelled } from '../../core/session/transport';
import { CANNOT_OPEN, LEFT_UNCHANGED, PRIVATE_WORKS_DATABASE } from '../../core/storage/private_works';
import { difficultCueKey } from '../../player/cue_keys';

const VERSION = 3;
const MEBIBYTE = 1024 * 1024;
/** Both limits hold for the whole device. */
const PRIVATE_WORK_LIMIT = 100 * MEBIBYTE;
const MOST_WORKS = 300;
const LARGEST_WORK = 8 * MEBIBYTE;
const SHORTEST_WORK = 300;
const LONGEST_WORK = 120_000;
const LONGEST_TEXT = 3000;

/** A take of the recorder or of a read-along. */
export interface OfferedTake {
  blob: Blob;
  durationMs: number;
  reference: { start: number; end: number | null; referenceText: string; translation?: string } | null;
}

interface Facts {
  start: number;
  end: number;
  en: string;
  zh: string;
  durationMs: number;
}

interface Filed extends Facts {
  scope: string;
  /** Begins with the scope, by which an owner's recordings are found when they are cleared. */
  id: string;
  /** ISO text. */
  updatedAt: string;
}

export interface ListedWork extends Filed {
  size: number;
}

interface Works extends DBSchema {
  /** Earlier versions stored the blob itself, which some web views lose. */
  takes: {
    key: string;
    value: Filed & { bytes?: ArrayBuffer; mimeType?: string; blob?: Blob };
    indexes: { scope: string };
  };
  /** The takes without their audio, so that listing and counting never have to read any. */
  sizes: { key: string; value: ListedWork; indexes: { scope: string } };
}

const STORES: ['takes', 'sizes'] = ['takes', 'sizes'];

type Transaction<Mode extends IDBTransactionMode> = IDBPTransaction<Works, typeof STORES, Mode>;

export const privateWorkScope = (owner: string, learner: string, courseId: string): string =>
  JSON.stringify([owner, learner || 'self', courseId]);

const validatePrivateTake = ({ blob, durationMs, reference }: OfferedTake): Facts & { blob: Blob } => {
  const sentence = {
    start: reference?.start ?? NaN,
    end: reference?.end ?? NaN,
    en: reference?.referenceText.slice(0, LONGEST_TEXT) ?? '',
    zh: reference?.translation?.slice(0, LONGEST_TEXT) ?? '',
  };
  const isAudio = blob.size > 0 && blob.size <= LARGEST_WORK && blob.type.startsWith('audio/');
  const hasLength = durationMs >= SHORTEST_WORK && durationMs <= LONGEST_WORK;
  if (!isAudio || !hasLength || !difficultCueKey(sentence)) throw new Error('这段录音无法保存，请重新录一句。');
  return { ...sentence, durationMs, blob };
};

const upgrade = async (
  database: IDBPDatabase<Works>,
  change: IDBPTransaction<Works, (typeof STORES)[number][], 'versionchange'>,
) => {
  for (const name of STORES) {
    if (!database.objectStoreNames.contains(name)) database.createObjectStore(name, { keyPath: 'id' });
    const store = change.objectStore(name);
    if (!store.indexNames.contains('scope')) store.createIndex('scope', 'scope');
  }
  for (let take = await change.objectStore('takes').openCursor(); take; take = await take.continue()) {
    const { bytes, blob, ...filed } = take.value;
    await change.objectStore('sizes').put({ ...filed, size: bytes?.byteLength ?? blob?.size ?? 0 });
  }
};

/** `onOutdated` is called when another page wants a newer version, for which the connection has been closed. */
const openWorks = (onOutdated: () => void): Promise<IDBPDatabase<Works>> =>
  new Promise((resolve, reject) => {
    if (!window.indexedDB) throw new Error('此设备暂不支持保存本机录音。');
    const close = () => void opening.then((database) => database.close()).catch(() => {});
    const opening = openDB<Works>(PRIVATE_WORKS_DATABASE, VERSION, {
      // A failed step aborts the upgrade, and with it the opening.
      upgrade: (database, _from, _to, change) =>
        void Promise.all([change.done, upgrade(database, change)]).catch(() => {}),
      blocked: () => {
        reject(new Error('本机录音正在更新，请关闭其他学习页面后重试。'));
        // The caller has given up, so the connection is closed as soon as it is there.
        close();
      },
      blocking: () => {
        close();
        onOutdated();
      },
      terminated: onOutdated,
    });
    opening.then(resolve, () => reject(new Error(CANNOT_OPEN)));
  });

/** Opens nothing before the first operation. Every failure has a message for the learner. */
export const createPrivateWorkStore = () => {
  let connection: Promise<IDBPDatabase<Works>> | undefined;
  const forget = () => (connection = undefined);

  const connect = () =>
    (connection ??= openWorks(forget).catch((failure: unknown) => {
      forget();
      throw new Error(failureMessage(failure, CANNOT_OPEN));
    }));

  /** `work` may only wait for its own requests. During any other wait the transaction would end by itself. */
  const transact = async <Mode extends IDBTransactionMode, Result>(
    mode: Mode,
    work: (transaction: Transaction<Mode>) => Promise<Result>,
  ): Promise<Result> => {
    const database = await connect();
    let transaction: Transaction<Mode> | undefined;
    try {
      transaction = database.transaction(STORES, mode);
      return (await Promise.all([work(transaction), transaction.done]))[0];
    } catch (failure) {
      try {
        transaction?.abort();
      } catch {
        // The transaction has ended already, and nothing was stored.
      }
      throw new Error(
        failureMessage(failure, isCancelled(failure) ? LEFT_UNCHANGED : '录音保存失败，请检查本机可用空间。'),
      );
    }
  };

  const list = (scope: string): Promise<ListedWork[]> =>
    transact('readonly', async (transaction) => {
      const works = await transaction.objectStore('sizes').index('scope').getAll(scope);
      return works.sort((one, other) => one.start - other.start);
    });

  const get = (scope: string, id: string): Promise<(Filed & { blob: Blob }) | null> =>
    transact('readonly', async (transaction) => {
      const take = await transaction.objectStore('takes').get(id);
      if (take?.scope !== scope) return null;
      const { bytes, blob, ...filed } = take;
      return { ...filed, blob: blob ?? new Blob(bytes && [bytes], { type: take.mimeType }) };
    });

  /** Replaces the scope's earlier recording of the same sentence. */
  const save = async (scope: string, take: OfferedTake): Promise<void> => {
    const { blob, ...facts } = validatePrivateTake(take);
    const filed = { ...facts, scope, id: `${scope}:${difficultCueKey(facts)}`, updatedAt: new Date().toISOString() };
    const bytes = await blob.arrayBuffer();
    await transact('readwrite', async (transaction) => {
      const others = (await transaction.objectStore('sizes').getAll()).filter(({ id }) => id !== filed.id);
      const total = blob.size + sum(others.map(({ size }) => size));
      if (others.length >= MOST_WORKS || total > PRIVATE_WORK_LIMIT) {
        throw new Error('本机作品空间已满（最多 100 MB / 300 句），请先删除不需要的录音。');
      }
      await transaction.objectStore('takes').put({ ...filed, bytes, mimeType: blob.type });
      await transaction.objectStore('sizes').put({ ...filed, size: blob.size });
    });
  };

  const remove = (scope: string, id: string): Promise<void> =>
    transact('readwrite', async (transaction) => {
      if ((await transaction.objectStore('sizes').get(id))?.scope !== scope) return;
      for (const name of STORES) await transaction.objectStore(name).delete(id);
    });

  const close = async (): Promise<void> => {
    const closing = connection;
    forget();
    (await closing?.catch(() => undefined))?.close();
  };

  return { list, get, save, remove, close };
};
