// A cloud-workspace page's hold on the storage. While it lasts, main pages stay away and other workspace pages wait.

import { createLooseId } from '../../core/values/ids';
import { createSlot, every } from '../../core/lifetime';
import { heldLocks, lockForLife } from '../../core/page_locks';
import {
  CLOUD_EPOCH_KEY,
  leaseIsStale,
  readCloudEpoch,
  type CloudRestoreLease,
} from '../../core/storage/restore_guard';
import { tryStore, writeStored } from '../../core/storage/storage';

const HEARTBEAT = 10_000;

/** All leases are equally long, so that a device that has synchronised before can do so when it is full. */
const LEASE_LENGTH = 200;

const lockName = (tab: string): string => `${CLOUD_EPOCH_KEY}:${tab}`;

export const createCloudLease = (storage: Storage, locks: LockManager | undefined = navigator.locks) => {
  const tab = createLooseId();
  const heartbeat = createSlot();
  let heldId: string | undefined;
  let locked = false;
  let endedId: string | undefined;

  const isHeld = () => heldId !== undefined && readCloudEpoch(storage)?.id === heldId;

  const leaseText = (id: string, phase: CloudRestoreLease['phase']) =>
    JSON.stringify({ id, tab, phase, updatedAt: Date.now(), locked } satisfies CloudRestoreLease).padEnd(LEASE_LENGTH);

  // An interrupted lease is ended under a new id, so that its page finds it lost should it ever wake up.
  const rewrite = (phase: CloudRestoreLease['phase']) =>
    tryStore(storage, CLOUD_EPOCH_KEY, leaseText(heldId ?? createLooseId(), phase));

  /** What another page is doing with the storage. */
  const otherPage = (): 'none' | 'syncing' | 'interrupted' => {
    const lease = readCloudEpoch(storage);
    if (lease?.phase !== 'syncing' || lease.tab === tab) return 'none';
    return lease.id === endedId || leaseIsStale(lease, Date.now()) ? 'interrupted' : 'syncing';
  };

  /**
   * Lets other pages see that this one lives, and asks the browser whether the page with the lease does. Without locks
   * only the age of the lease can tell.
   */
  const look = async () => {
    locked ||= await lockForLife(locks, lockName(tab));
    const lease = readCloudEpoch(storage);
    if (!lease?.locked || lease.tab === tab) return;
    const held = await heldLocks(locks);
    if (held && !held.includes(lockName(lease.tab))) endedId = lease.id;
  };

  /** Holds the lease only while the page is looked at: a hidden one may be swiped away without another event. */
  const keep = (needed: boolean) => {
    heartbeat.clear();
    if (!isHeld()) return;
    rewrite(needed ? 'syncing' : 'ready');
    if (needed) heartbeat.hold(every(HEARTBEAT, () => isHeld() && rewrite('syncing')));
  };

  return {
    look,
    otherPage,
    keep,
    /** Whether another page has taken the lease over. */
    isLost: () => heldId !== undefined && !isHeld(),
    /** Throws when the storage is full. */
    take: () => {
      const id = createLooseId();
      writeStored(storage, CLOUD_EPOCH_KEY, leaseText(id, 'syncing'));
      heldId = id;
      keep(true);
    },
    /** Leaves the lease to go stale. */
    abandon: heartbeat.clear,
    /** Also ends the interrupted lease of another page. Otherwise the main page would send the learner back here. */
    handBack: () => {
      heartbeat.clear();
      if (isHeld() || otherPage() === 'interrupted') rewrite('ready');
    },
  };
};
