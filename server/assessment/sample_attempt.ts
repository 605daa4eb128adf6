// A finished attempt for the sample account, taken by the same rules as any other.

import type { Owner } from '../core/records';
import type { Store } from '../core/store';
import { actOn, beginAttempt } from './answering';
import { attemptRecords, currentTask, OPTION_IDS, UNSURE, type Attempt } from './attempt';
import { itemOf } from './bank/bank';
import type { Item } from './bank/item';

export const sampleAttempt = (profile: Attempt['profile'], knows: (item: Item) => boolean, began: number): Attempt => {
  const attempt = beginAttempt(profile, [], began);
  let now = began;
  const act = (action: Parameters<typeof actOn>[1]) => actOn(attempt, action, [], (now += 20_000));
  for (let task = currentTask(attempt); task; task = currentTask(attempt)) {
    const item = itemOf(task.itemId);
    if ('lines' in item) for (const action of ['listen-start', 'listen-end'] as const) act({ action });
    act({ action: 'first', selected: knows(item) ? OPTION_IDS[task.order.indexOf(0)]! : UNSURE });
    if ('lines' in item) act({ action: 'next' });
  }
  return attempt;
};

/** The learner answers rightly up to `band`, and wrongly above it. */
export const addSampleAttempt = (
  store: Store,
  owner: Owner,
  profile: Attempt['profile'],
  band: number,
  began: number,
) => {
  const attempt = sampleAttempt(profile, (item) => item.band <= band, began);
  attemptRecords(store, owner).put(attempt.id, attempt);
};
