// Steps that the journeys through a learner's notes and progress share.

import { expect } from 'vitest';
import type { RunningServer } from '../../../server/start';
import { journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { visit, type Device } from './harness';
import { learnerOn, type RemoteLearner } from './learner';

export const COURSE = 'news-harbour-lights';

/**
 * Compared as a whole with what `statuses` returns, so progress and journal must both have
 * settled.
 */
export const allSynced = { progress: 'synced', journal: journalStatusTexts.synced };

export const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

export const PROGRESS = 'GET /api/learning/progress';

/** As if another device had played these. */
export const addProgress = (server: RunningServer, entries: object): void =>
  server.switches.change<{ progress: object }>(
    PROGRESS,
    (answer) => ({ ...answer, progress: { ...answer.progress, ...entries } }),
    Infinity,
  );

/**
 * Asks the page anew at each call; undefined while the course has no entry.
 */
export const progressOf = async (learner: RemoteLearner) => (await learner.records()).progress[COURSE];

/**
 * The learner must come before the visit, because the script is only replaced for pages loaded
 * afterwards. Waiting for both statuses keeps the first synchronisation from running into the
 * journey's own steps.
 */
export const startOn = async (device: Device) => {
  const learner = await learnerOn(device);
  await visit(device, 'home');
  await expect.poll(learner.statuses).toEqual(allSynced);
  return learner;
};
