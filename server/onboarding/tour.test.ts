/*
 * Starts a server that shows the tour and completes the tour for one of two clients. The scope has
 * to be fetched from the status first, since a completion under any other is refused.
 */
import { expect, onTestFinished, test } from 'vitest';
import { TOUR_STATUS } from '../../src/onboarding/tour/addresses';
import { startServer } from '../start';
import { outcome, sampleClient } from '../test_client';

test('the tour is completed for one client, and only under the scope that the server has named', async () => {
  const server = await startServer({ showsTour: true });
  onTestFinished(() => server.close());
  const client = await sampleClient(server.origin);
  const status = async (name: string) => (await client.get(`${TOUR_STATUS}?client=${name}`)).body;

  expect(outcome(await client.post(TOUR_STATUS, { client: 'app', scope: 'older' }))).toBe('409 TOUR_CHANGED');
  const { completed, scope } = await status('app');
  expect(completed).toBe(false);
  await client.post(TOUR_STATUS, { client: 'app', scope });
  // Completion is stored by client, so the web client still has the tour ahead.
  expect([(await status('app')).completed, (await status('web')).completed]).toEqual([true, false]);
});
