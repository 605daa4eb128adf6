// A cloud-workspace page's hold on the storage. While it lasts, main pages stay away and other workspace pages wait.

import { createLooseId } from '../../core/values/ids';
import { createSlot, every } from '../../core/lifetime';
import {
  CLOUD_EPOCH_KEY,
  leaseIsStale,
  readCloudEpoch,
  type CloudRestoreLease,
} from '../../core/storage/restore_guard';
import { tryStore } from '../../core/storage/storage';

const HEARTBEAT = 10_000;

export const createCloudLease = (storage: Storage) => {
  const tab = createLooseId();
  const heartbeat = createSlot();
  let heldId: string | undefined;

  const isHeld = () => heldId !== undefined && readCloudEpoch(storage)?.id === heldId;

  const leaseText = (id: string, phase: CloudRestoreLease['phase']) =>
    JSON.stringify({ id, tab, phase, updatedAt: Date.now() } satisfies CloudRestoreLease);

  // An interrupted lease is ended under a new id, so that its page finds it lost should it ever wake up.
  const rewrite = (phase: CloudRestoreLease['phase']) =>
    tryStore(storage, CLOUD_EPOCH_KEY, leaseText(heldId ?? createLooseId(), phase));

  /** What another page is doing with the storage. */
  const otherPage = (): 'none' | 'syncing' | 'interrupted' => {
    const lease = readCloudEpoch(storage);
    if (lease?.phase !== 'syncing' || lease.tab === tab) return 'none';
    return leaseIsStale(lease, Date.now()) ? 'interrupted' : 'syncing';
  };

  /** A page that nobody looks at needs no hold, and may be swiped away without another event. */
  const keep = (needed: boolean) => {
    heartbeat.clear();
    if (!isHeld()) return;
    rewrite(needed ? 'syncing' : 'ready');
    if (needed) heartbeat.hold(every(HEARTBEAT, () => isHeld() && rewrite('syncing')));
  };

  return {
    otherPage,
    keep,
    /** Another page has taken it over. */
    isLost: () => heldId !== undefined && !isHeld(),
    /** Throws when the storage is full. */
    take: () => {
      const id = createLooseId();
      storage.setItem(CLOUD_EPOCH_KEY, leaseText(id, 'syncing'));
      heldId = id;
      keep(true);
    },
    /** Leaves the lease as it is, to go stale. */
    abandon: heartbeat.clear,
    /** Also ends an interrupted lease that this page could not take, or the main page would send the learner back. */
    handBack: () => {
      heartbeat.clear();
      if (isHeld() || otherPage() === 'interrupted') rewrite('ready');
    },
  };
};
