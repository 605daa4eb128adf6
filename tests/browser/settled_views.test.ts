// Answers may come after their view was drawn. Once the view has settled it shows them all, so a redraw changes nothing.

import { expect } from 'vitest';
import { test, visit, type Device } from './support/harness';
import { lighthouse } from './support/player';
import { redraw } from './support/screen';
import { followRequests } from './support/views';

/** Gives a function that says what can be read and pressed, as soon as all answers have come and nothing moves any more. */
const followScreen = (device: Device) => {
  const allHasCome = followRequests(device);
  return async (): Promise<string> => {
    let screen = '';
    const changes = async () => {
      await allHasCome();
      const previous = screen;
      screen = await device.locator('body').ariaSnapshot();
      return screen !== previous;
    };
    await expect.poll(changes, { interval: 300 }).toBe(false);
    return screen;
  };
};

test.for([
  'home',
  'bedtime',
  'library',
  `content/${lighthouse.id}`,
  `watch/${lighthouse.id}/understand`,
  `learn/${lighthouse.id}`,
  'learn/science-saturn-rings',
  'continuous',
  'transcripts',
  `transcript/${lighthouse.id}`,
  'magazine/issue-4',
  'learning/courses',
  'learning/review',
  'review',
  'words',
  'levels',
  'level-route/starter',
  'path/everyday-listening-foundation',
  'my-plan',
  'course-records/playback',
  'ai',
  'profile',
  'profile-archive',
  'my-playlist',
  'inbox',
])('%s shows all that has come late', async (route, { openDevice, server }) => {
  server.switches.delayAll({ least: 60, most: 400, seed: route });
  const phone = await openDevice({ signedIn: true });
  const settledScreen = followScreen(phone);
  await visit(phone, route);
  // Every start sends the day of study a moment later, and some views say when that has been saved.
  await expect.poll(() => server.switches.requests('POST /api/learning/journal').length).toBeGreaterThan(0);
  const shown = await settledScreen();
  await redraw(phone);
  expect(shown).toBe(await settledScreen());
});
