// The journal client keeps every edit on the device first and sends it with the revision that it was made on.
// What the server refuses stays here as a conflict until the learner picks a side.

import { createOperationId } from '../../core/values/ids';
import { after, createSlot } from '../../core/lifetime';
import { dueOperations, mergedView, readJournalReply, type JournalCache } from './journal_cache';
import { validateJournalOperation, type JournalFields, type JournalOp } from './journal_rules';
import { createJournalStore } from './journal_store';
import { applyReply } from './journal_versions';

/** Long enough to gather the keystrokes of a note into one exchange. */
const SEND_DELAY = 800;

export const journalStatusTexts = {
  damaged: '本机学习记录读取异常，原始数据保留；请联网恢复，勿清除应用数据',
  connecting: '正在连接账号学习记录',
  guest: '游客记录仅保存在本机',
  waiting: '已保存在本机，等待同步',
  resolved: '等待同步',
  conflict: '有修改冲突，请在个人中心确认',
  synced: '已同步到当前账号',
  failed: '同步未完成，本机草稿未移除；请检查网络或存储空间后重试',
};

interface JournalOptions {
  storage: () => Storage;
  /** A request without a body only reads. */
  request: (body: { operations: JournalOp[] } | undefined, owner: string) => Promise<unknown>;
  changed?: (status: string) => void;
  /** Called once for each binding, as soon as the server's fields are in the view. */
  arrived?: () => void;
  requestTimeoutMs?: number;
}

export type JournalEdit = Pick<JournalOp, 'key' | 'value'>;

interface JournalConflict {
  key: string;
  local: unknown;
  /** Undefined when the server has no such field. */
  remote: unknown;
}

export interface JournalClient {
  /** Starts no exchange. An empty owner is the guest, whose records never leave the device. */
  bind: (owner?: string) => void;
  readonly owner: string;
  /** Since the owner was bound, the server has answered with all fields at least once. */
  readonly hasArrived: boolean;
  view: () => JournalFields;
  /** Never fails. Ends when the server has answered, and joins an exchange that is already running. */
  sync: () => Promise<void>;
  conflicts: () => JournalConflict[];
  /** Like `setAll` and `resolve`, throws and changes nothing when the edit is invalid or the storage is full. */
  set: (key: string, value: unknown) => void;
  /** For edits that belong together: each call stores the whole journal. */
  setAll: (edits: JournalEdit[]) => void;
  resolve: (key: string, keepLocal: boolean) => void;
}

/** Undefined when the time is up. The request runs on; its operations may safely arrive a second time. */
const replyWithin = (limit: number, reply: Promise<unknown>): Promise<unknown> =>
  new Promise((resolve, reject) => {
    const stopWaiting = after(limit, () => resolve(undefined));
    void reply.then(resolve, reject).finally(stopWaiting);
  });

const statusOf = ({ pending, conflicts }: JournalCache): string => {
  if (conflicts.length > 0) return journalStatusTexts.conflict;
  return Object.keys(pending).length > 0 ? journalStatusTexts.waiting : journalStatusTexts.synced;
};

export const createJournalClient = (options: JournalOptions): JournalClient => {
  const { storage, request, changed, arrived, requestTimeoutMs = 15_000 } = options;
  const store = createJournalStore(storage);
  const timer = createSlot();
  let generation = 0;
  let running: Promise<void> | undefined;
  let hasArrived = false;
  /** The latest answer found room on the device, at least as far as it concerns edits that were made there. */
  let isStored = true;
  /** The ids of the edits that were made since the last exchange began. All others may have reached the server. */
  const unsent = new Set<string>();

  const syncAfter = (delay: number) =>
    timer.hold(
      after(delay, () => {
        timer.clear();
        void sync();
      }),
    );

  /** Says whether the reply was taken over. */
  const exchange = async (stillBound: () => boolean): Promise<boolean> => {
    const operations = dueOperations(store.cache);
    unsent.clear();
    const body = operations.length > 0 ? { operations } : undefined;
    const reply = readJournalReply(await replyWithin(requestTimeoutMs, request(body, store.owner)), store.cache.fields);
    const next = reply && stillBound() && applyReply(store.cache, operations, reply);
    if (!next) return false;
    isStored = store.writeAnswer(next);
    const isFirst = !hasArrived;
    hasArrived = true;
    if (isFirst) arrived?.();
    return true;
  };

  const exchangeOnce = async (): Promise<void> => {
    const startedIn = generation;
    const stillBound = () => startedIn === generation;
    const handled = await exchange(stillBound).catch(() => false);
    running = undefined;

    // The exchange of the new owner could not begin while this one ran.
    if (!stillBound()) return sync();
    if (handled && !timer.filled && dueOperations(store.cache).length > 0) syncAfter(SEND_DELAY);
    changed?.(handled && isStored ? statusOf(store.cache) : journalStatusTexts.failed);
  };

  const sync = async (): Promise<void> => {
    if (store.owner) await (running ??= exchangeOnce());
  };

  const bind = (nextOwner = '') => {
    if (nextOwner === store.owner) return;
    timer.clear();
    generation += 1;
    hasArrived = false;
    const isWhole = store.open(nextOwner);
    if (!isWhole) changed?.(journalStatusTexts.damaged);
    else changed?.(nextOwner ? journalStatusTexts.connecting : journalStatusTexts.guest);
  };

  const newEdit = (key: string, value: unknown, base = store.cache.fields[key]?.revision ?? 0): JournalOp => {
    const id = createOperationId();
    unsent.add(id);
    return { key, value, base, id };
  };

  const setAll = (edits: JournalEdit[]) => {
    const { cache } = store;
    const pending = { ...cache.pending };
    for (const { key, value } of edits) {
      const earlier = pending[key];
      const after = earlier && (earlier.after ?? (unsent.has(earlier.id) ? undefined : earlier));
      // Several edits in a row keep the revision on which the first was made.
      pending[key] = { ...newEdit(key, value, earlier?.base), after };
      validateJournalOperation(pending[key]);
    }
    store.write({ ...cache, pending }, true);
    changed?.(journalStatusTexts.waiting);
    syncAfter(SEND_DELAY);
  };

  const resolve = (key: string, keepLocal: boolean) => {
    const { cache } = store;
    const op = cache.pending[key];
    if (!op) return;
    const pending = { ...cache.pending };
    if (keepLocal) pending[key] = newEdit(key, op.value);
    else delete pending[key];
    store.write({ ...cache, pending, conflicts: cache.conflicts.filter((other) => other !== key) });
    changed?.(journalStatusTexts.resolved);
    void sync();
  };

  return {
    bind,
    get owner() {
      return store.owner;
    },
    get hasArrived() {
      return hasArrived;
    },
    view: () => mergedView(store.cache),
    sync,
    conflicts: () => {
      const { fields, pending, conflicts } = store.cache;
      return conflicts.map((key) => ({ key, local: pending[key]?.value, remote: fields[key]?.value }));
    },
    set: (key, value) => setAll([{ key, value }]),
    setAll,
    resolve,
  };
};
