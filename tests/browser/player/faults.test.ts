// The player under faults: failing requests, a lost connection, broken files.

import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { browserNames, test, visit, type Device } from '../support/harness';
import { HEARTBEAT_DUE, bodies, openLeases, errorLine } from '../support/leases';
import {
  chooseRate,
  hurryTimers,
  lighthouse,
  media,
  mediaTime,
  noteTimesAt,
  pause,
  playsOn,
  skipTime,
  source,
  watch,
} from '../support/player';

/**
 * Both ends of a byte range are included, so a range from 0 to this number yields 300,001 bytes.
 */
const OPENING_BYTES = 300_000;

test('a lost connection stops the film only at the third heartbeat, and only for as long as it lasts', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  // At a quarter of the speed the film uses up its loaded part slowly. It can play on through the
  // failing heartbeats, and a stop is then due to them and not to an empty buffer.
  await chooseRate(phone, 0.25);
  let failedHeartbeats = 0;
  // The listener must be in place before the connection goes. Each failed request counts as one if
  // its address names the heartbeat, and as zero otherwise.
  phone.on('requestfailed', (request) => (failedHeartbeats += Number(request.url().includes('/heartbeat'))));
  await phone.context().setOffline(true);
  await hurryTimers(phone);
  await skipTime(phone, HEARTBEAT_DUE);
  await expect.poll(errorLine(phone), { timeout: 60_000 }).toBe('网络已断开，连接恢复后自动继续播放。');
  expect(failedHeartbeats).toBe(3);
  const { time, paused } = await media(phone);
  expect(paused).toBe(true);

  await phone.context().setOffline(false);
  await playsOn(phone);
  // Playback goes on from where the outage stopped it, with no press of a button and no return to
  // the start.
  expect(await mediaTime(phone)).toBeGreaterThan(time);
  expect(await phone.isHidden('.v3-player-notice')).toBe(true);
});

test('media that fails to load is fetched again by itself, but only once', async ({ openDevice, server }) => {
  const asset = source(`asset/${lighthouse.id}`);
  const phone = await openDevice({ signedIn: true });
  // Endless failures let both the first load and the automatic second one fail. The two authorize
  // requests below prove that no third attempt follows.
  server.switches.fail(asset, { times: Infinity });
  await visit(phone, `watch/${lighthouse.id}`);
  await expect.poll(errorLine(phone)).toContain('视频暂时无法');
  expect(bodies(server, 'authorize')).toEqual([
    { contentId: lighthouse.id },
    { contentId: lighthouse.id, reuseVideo: '' },
  ]);
  // Giving up must not leave a lease open, neither the first nor the one drawn for the second
  // attempt.
  await expect.poll(openLeases(server)).toEqual([]);

  server.switches.reset();
  await phone.click('[data-source-retry]');
  await playsOn(phone);
  expect(await errorLine(phone)()).toBe('');
});

/** The first address of the film yields its opening seconds, and is refused from the moment that `lapse` is called. */
const serveLapsingFilm = async (device: Device) => {
  // The function given to a promise runs at once, so by the time the helper returns, this variable
  // already holds the resolver and no longer the empty function.
  let lapse = () => {};
  const lapsed = new Promise<void>((resolve) => (lapse = resolve));
  await device.route(`**/asset/${lighthouse.id}`, async (route) => {
    // The browser's opening request asks for everything from byte 0. It is passed on with a
    // shorter range, and the reply keeps the server's own status and headers. Requests for later
    // parts hang until the lapse and are then refused.
    if (route.request().headers().range === 'bytes=0-') {
      return route.fulfill({ response: await route.fetch({ headers: { range: `bytes=0-${OPENING_BYTES}` } }) });
    }
    await lapsed;
    return route.fulfill({ status: 403 });
  });
  return lapse;
};

test.for(browserNames)(
  'a film that breaks off goes on at its second in %s',
  async (browser, { openDevice, server }) => {
    const phone = await openDevice({ browser, signedIn: true });
    const lapse = await serveLapsingFilm(phone);
    await watch(phone);
    await playsOn(phone, 1);
    const breaks = await noteTimesAt(phone, 'error');
    const seeks = await noteTimesAt(phone, 'seeking');
    // The media moves before the old address is refused, so the player's request for a fresh
    // address already meets the new state.
    server.switches.moveMedia();
    lapse();

    await expect.poll(seeks).toHaveLength(1);
    await playsOn(phone);
    // The one seek must lead back to the second at which the film broke off, give or take half a
    // second.
    expect(await seeks()).toEqual([expect.closeTo((await breaks())[0]!, 0)]);
    expect(await errorLine(phone)()).toBe('');
    // The broken lease has been given back, and the one that replaced it is still in use.
    expect(leaseLog(server.store)).toMatchObject([{ stops: 1 }, { stops: 0 }]);
  },
);

// The last column is the number of video elements left. After a 500 the small player stays, so the
// learner can try again; after a 403 it is taken away.
test.for([
  ['a failure', 500, 1],
  ['a refusal', 403, 0],
] as const)('the small player tells of %s', async ([, status, playersLeft], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await pause(phone);
  await phone.click('.v3-player-home');
  // Failing starts after the pause, so the episode has opened normally and it is the request made
  // on resuming that is turned down.
  server.switches.fail(source('authorize'), { status, error: '本期暂不可观看。' });
  await phone.click('[data-mini-toggle]');
  await phone.locator('.toast', { hasText: '本期暂不可观看。' }).waitFor();
  expect(await phone.locator('video').count()).toBe(playersLeft);
});

test.for([
  [401, true],
  [403, false],
] as const)('a refusal with %i takes the episode away', async ([status, asksToSignIn], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  // Fullscreen is entered first because the refusal has to clear that away too, along with the
  // practice rows and the film's address.
  await phone.click('[data-source-fullscreen]');
  await phone.waitForSelector('.is-study-fullscreen');
  server.switches.fail(source('heartbeat'), { status, error: '本期暂不可观看。' });
  await skipTime(phone, HEARTBEAT_DUE);
  await expect.poll(errorLine(phone)).toBe('本期暂不可观看。');
  expect((await media(phone)).address).toBeNull();
  expect(await phone.isVisible('[data-source-login]')).toBe(asksToSignIn);
  expect(await phone.locator('[data-v3-practice-row], .v3-player-fullscreen').count()).toBe(0);

  // Just the heartbeat was made to fail, so starting over can get through, even after the film's
  // address was removed.
  await phone.click('[data-source-retry]');
  await playsOn(phone);
});
