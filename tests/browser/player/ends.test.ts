// How an episode floats over other pages, and how it ends.

import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { browserNames, test } from '../support/harness';
import { comesToRest, goTo, media, playsOn, resumedAt, source, watch } from '../support/player';

test('the film floats over list pages, comes back as it is, and ends elsewhere', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await phone.click('.v3-player-home');
  await phone.click('.v3-nav [data-route=library]');
  await phone.waitForSelector('body[data-view=library] .is-floating video');
  await playsOn(phone);

  await phone.click('[data-mini-restore]');
  await phone.waitForSelector('.v3-player-dock');
  await playsOn(phone);
  // Floating and coming back go on under the same lease: there is one in the log and it has not
  // been stopped.
  expect(leaseLog(server.store)).toMatchObject([{ stops: 0 }]);

  await phone.click('.v3-player-heading [data-route=content]');
  await phone.click('[data-mini-toggle]');
  await comesToRest(phone);
  // Waiting for the label that offers to play makes sure the button has changed over. Pressed too
  // early, it could still act as a pause.
  await phone.click('[data-mini-toggle][aria-label="播放"]');
  await playsOn(phone);
  // Pausing and playing on in the small player must not ask for a second session.
  expect(server.switches.requests(source('session'))).toHaveLength(1);

  // The learning page does not keep the small player as the library does, so the video element
  // itself has to go.
  await phone.click('.v3-nav [data-route=learning]');
  await expect.poll(() => phone.locator('video').count()).toBe(0);
  expect(await phone.locator('[data-floating-player]').count()).toBe(0);
  // The pause gave back the first lease and playing on drew a second, which ends on leaving. Each
  // is stopped exactly once.
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ stops: 1 }, { stops: 1 }]);
});

test('the next episode waits until the last one has given its lease back', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  // The held stop request keeps the old lease open for as long as the test likes. While it hangs,
  // the new episode must show that it waits, and the one authorize request counted is still that
  // of the first episode.
  const stop = server.switches.hold(source('stop'));
  await goTo(phone, 'watch/news-harbour-lights');
  await stop.arrived;
  await phone.waitForSelector('[data-course-id=news-harbour-lights] .v3-player-waiting');
  expect(server.switches.requests(source('authorize'))).toHaveLength(1);
  stop.release();
  await playsOn(phone);
  expect((await media(phone)).address).toContain('news-harbour-lights');
});

test.for(browserNames)('an episode that has ended in %s says so, and begins anew', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true });
  await watch(phone);
  await phone.fill('[data-source-seek]', '97');
  await expect.poll(() => phone.textContent('[data-source-status]')).toBe('本期播放结束，可以回听原句或继续练习。');
  expect(await phone.locator('[data-media-startup]:visible').allInnerTexts()).toEqual(['本期播放结束']);
  await phone.click('.v3-player-home');
  // Unlike an episode in mid-play, one that has ended does not float on over the home page.
  await expect.poll(() => phone.locator('video').count()).toBe(0);
  // No position is left to resume from, so the next start is at the beginning.
  expect(await resumedAt(phone)).toBeUndefined();
});

test.for(['watch', 'think'])(
  'an episode left in "%s" that has ended in the small player plays again when it is restored',
  async (mode, { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    await watch(phone);
    await phone.click(`[data-source-mode=${mode}]`);
    await phone.click('.v3-player-home');
    await phone.waitForSelector('.is-floating video');
    // Jumping to one second before the end lets the film run out by itself in the small player.
    await phone.$eval('video', (video) => (video.currentTime = video.duration - 1));
    await comesToRest(phone);
    // Holding the authorize request forces the order to be tested: the large player is already
    // back while its new lease is still on the way. Playback must start once that lease arrives,
    // without another press.
    const renewal = server.switches.hold(source('authorize'));
    await phone.click('[data-mini-restore]');
    await phone.waitForSelector('.v3-player-dock');
    renewal.release();
    await playsOn(phone);
  },
);
