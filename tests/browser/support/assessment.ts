// Steps that the journeys through the start assessment and the plan share.

import type { RunningServer } from '../../../server/start';
import { basics, sampleClient } from '../../../server/test_client';
import type { Device } from './harness';

/** One more learner of the sample account, and a client that stands for another device of that account. */
export const addLearner = async (server: RunningServer, profile: Partial<typeof basics>) => {
  const client = await sampleClient(server.origin);
  const { body } = await client.post('/api/v3/learners', { ...basics, ...profile, kind: 'child' });
  return { client, learner: body.learner.id as string };
};

export const visitAs = async (device: Device, learner: string, route: string): Promise<void> => {
  await device.goto(`/?learner=${learner}#${route}`);
  await device.waitForFunction(() => !document.querySelector('.v3-launch'));
};
