// The cloud-workspace page may rewrite the stored records while a main page still holds the old ones in memory.
// It announces that through a lease; the guard then stops the main page's writes and requests and sends it away.
// It does the same when another main page has stored a different account.

import { createLifetime, createSlot, listen, wait, type Dispose } from '../lifetime';
import { asNumber, asText, isRecord, parseJson } from '../values/outside';
import { loadAfresh, localAddress } from '../routing/page_address';
import { keepToast } from '../shell/toast';
import { deviceStorage } from './storage';

export const CLOUD_EPOCH_KEY = 'bcnCloudRestoreEpochV1';
export const ACCOUNT_CHANGED = '账号已退出或切换，此页已随之更新。';
const LEASE_LIFE = 120_000;
const SETTLE_LIMIT = 15_000;

export interface CloudRestoreLease {
  id: string;
  /** The cloud-workspace page that holds the lease. */
  tab: string;
  phase: 'syncing' | 'ready';
  updatedAt: number;
  /** Whether the page holds a lock, by which the browser can tell that it still lives. */
  locked: boolean;
}

export const readCloudEpoch = (storage: Storage): CloudRestoreLease | null => {
  const lease = parseJson(storage.getItem(CLOUD_EPOCH_KEY));
  if (!isRecord(lease)) return null;
  const phase = lease.phase === 'syncing' ? 'syncing' : 'ready';
  return {
    id: asText(lease.id),
    tab: asText(lease.tab),
    phase,
    updatedAt: asNumber(lease.updatedAt),
    locked: lease.locked === true,
  };
};

/**
 * The page that holds the lease has stopped renewing it, so another may take over. A lease from far ahead was left before
 * the clock was set back.
 */
export const leaseIsStale = (lease: CloudRestoreLease, now: number): boolean =>
  Math.abs(now - lease.updatedAt) >= LEASE_LIFE;

const neighbourPage = (page: string, href: string): string => {
  const url = new URL(page, href);
  const learner = new URL(href).searchParams.get('learner');
  if (learner) url.searchParams.set('learner', learner);
  return localAddress(url);
};

export const cloudWorkspaceUrl = (href: string): string => neighbourPage('./v3-cloud-workspace.html', href);

export const cloudReturnUrl = (href: string): string => neighbourPage('./#profile', href);

export interface CloudEpochGuard {
  /** Whether the page may work. Asking sends the page away when the lease has changed. */
  allowed: () => boolean;
  /** No input, writes or requests until `resume`. */
  freeze: () => void;
  resume: () => void;
  /** Waits for the requests in flight, and fails when one hangs or the lease has changed meanwhile. */
  settle: () => Promise<void>;
  dispose: Dispose;
}

const refusal = (message: string) => Object.assign(new Error(message), { code: 'CLOUD_RELOAD_REQUIRED' });

// Wrapping the platform's own functions is the point here: no write or request of any feature may slip past.
const guardWrites = (guarded: Storage, allowed: () => boolean): Dispose => {
  const restorers = (['setItem', 'removeItem', 'clear'] as const).map((name) => {
    const write = Reflect.get(Storage.prototype, name);
    Storage.prototype[name] = function (this: Storage, ...details: string[]) {
      if (this === guarded && !allowed()) throw refusal('学习记录已更新，正在重新打开');
      Reflect.apply(write, this, details);
    };
    return () => Reflect.set(Storage.prototype, name, write);
  });
  return () => restorers.forEach((restore) => restore());
};

const guardRequests = (inFlight: Set<Promise<unknown>>, allowed: () => boolean): Dispose => {
  const send = Reflect.get(window, 'fetch');
  window.fetch = (...details) => {
    if (!allowed()) return Promise.reject(refusal('学习记录正在更新'));
    const reply = send(...details);
    const forget = () => inFlight.delete(reply);
    inFlight.add(reply);
    reply.then(forget, forget);
    return reply;
  };
  return () => {
    window.fetch = send;
  };
};

// The window hears input before the document does. A listener that may cancel a touch slows every scroll down, so it
// is only there while it is needed.
const swallowInput = (): Dispose => {
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  return listen(window, 'click pointerdown touchstart keydown submit input', swallow, {
    capture: true,
    passive: false,
  });
};

let installed: CloudEpochGuard | undefined;

export const installedCloudGuard = (): CloudEpochGuard | undefined => installed;

/** Whether saving, syncing and drawing are allowed. Only the main page and the placement page have a guard. */
export const pageMayWork = (): boolean => installed?.allowed() ?? true;

export const installCloudEpochGuard = (anotherOwnerIsStored = () => false): CloudEpochGuard => {
  const storage = deviceStorage();
  const initial = storage.getItem(CLOUD_EPOCH_KEY);
  const inFlight = new Set<Promise<unknown>>();
  const lifetime = createLifetime();
  const frozen = createSlot();
  let stopped = false;

  const syncing = () => readCloudEpoch(storage)?.phase === 'syncing';
  const leaseChanged = () => storage.getItem(CLOUD_EPOCH_KEY) !== initial || syncing();
  const outdated = () => stopped || leaseChanged() || anotherOwnerIsStored();
  const sendAway = () => {
    if (stopped) return;
    stopped = true;
    if (!leaseChanged()) {
      keepToast(ACCOUNT_CHANGED);
      return location.reload();
    }
    loadAfresh(syncing() ? cloudWorkspaceUrl(location.href) : cloudReturnUrl(location.href));
  };
  const allowed = () => {
    if (outdated()) sendAway();
    return !stopped && !frozen.filled;
  };
  const leaveWhenOutdated = (event: Event) => {
    if (!outdated()) return;
    event.stopImmediatePropagation();
    sendAway();
  };

  lifetime.add(guardWrites(storage, allowed));
  lifetime.add(guardRequests(inFlight, allowed));
  lifetime.listen(window, 'pageshow', leaveWhenOutdated, { capture: true });
  lifetime.listen(window, 'storage', leaveWhenOutdated);
  lifetime.listen(document, 'visibilitychange', leaveWhenOutdated, { capture: true });
  lifetime.add(frozen.clear);
  lifetime.add(() => (installed = undefined));
  if (outdated()) sendAway();

  installed = {
    allowed,
    freeze: () => frozen.hold(swallowInput()),
    resume: frozen.clear,
    settle: async () => {
      const timeIsUp = wait(SETTLE_LIMIT).then(() => 'time is up');
      while (inFlight.size > 0) {
        if ((await Promise.race([Promise.allSettled(inFlight), timeIsUp])) === 'time is up')
          throw new Error('请求尚未完成');
      }
      if (outdated()) throw new Error('学习空间已变化');
    },
    dispose: lifetime.end,
  };
  return installed;
};
