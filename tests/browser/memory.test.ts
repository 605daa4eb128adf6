/*
 * Opens and leaves one screen with pictures six times and compares the number of DOM nodes before
 * and after. The count comes over a DevTools session that collects garbage first, so nodes that
 * nothing holds any more are not counted.
 */
import { expect } from 'vitest';
import { test, visit } from './support/harness';
import { viewOf } from './support/screen';

const VISITS = 6;
/** The page of the account's records has about a thousand. */
const NODES_OF_A_SCREEN = 1000;

test('a screen with pictures that were never scrolled to does not stay in memory', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const tools = await phone.context().newCDPSession(phone);
  await tools.send('Performance.enable');
  const countNodes = async () => {
    await tools.send('HeapProfiler.collectGarbage');
    const { metrics } = await tools.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'Nodes')?.value ?? 0;
  };
  const show = async (view: string) => {
    await phone.evaluate((hash) => void (location.hash = hash), view);
    await viewOf(phone).toBe(view);
  };

  await visit(phone, 'about');
  const before = await countNodes();
  for (let count = 0; count < VISITS; count += 1) {
    await show('profile-archive');
    await phone.locator('.profile-document-cover img').first().waitFor({ state: 'attached' });
    await show('about');
  }
  // The limit is 6 * 1000 / 2 = 3000 extra nodes, while keeping each visited screen would add
  // about 6000.
  await expect.poll(countNodes).toBeLessThan(before + (VISITS * NODES_OF_A_SCREEN) / 2);
});
