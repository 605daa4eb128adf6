// The playback lease: when it is taken, kept and given back.

import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { installAndroidHost } from '../support/android_host';
import { test, visit, type Device } from '../support/harness';
import { HEARTBEAT_DUE, bodies, openLeases, errorLine, play } from '../support/leases';
import {
  chooseInDockMenu,
  chooseRate,
  comesToRest,
  lighthouse,
  media,
  noteTimesAt,
  pause,
  playsOn,
  restAtRow,
  setHidden,
  skipTime,
  source,
  watch,
} from '../support/player';

const HOUR = 3_600_000;

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

/**
 * Adds up the stretches the video has played: 0 to 2.5 and 10 to 12.5 make 5 seconds. The browser
 * merges stretches that overlap, so a second seen twice counts once. The sum has no starting value
 * and throws if nothing has played yet.
 */
const secondsPlayed = (device: Device): Promise<number> =>
  device.$eval('video', ({ played }) =>
    Array.from({ length: played.length }, (_, index) => played.end(index) - played.start(index)).reduce(
      (total, seconds) => total + seconds,
    ),
  );

test('every lease ends once, and no second is reported twice', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await playsOn(phone, 2.5);

  // The service books this heartbeat, but the player never learns of that.
  server.switches.drop(source('heartbeat'));
  await skipTime(phone, HEARTBEAT_DUE);
  // The heartbeat whose answer was dropped is booked as well. A player that reported its seconds
  // again would have them counted twice, which the sum at the end would show.
  await expect.poll(() => leaseLog(server.store)[0]?.heartbeats).toBeGreaterThanOrEqual(2);
  await pause(phone);
  await restAtRow(phone, 5);

  await play(phone, 2.5);
  await setHidden(phone, true);
  await comesToRest(phone);
  await expect.poll(openLeases(server)).toEqual([]);
  await setHidden(phone, false);

  await play(phone, 2.5);
  // This has to be read before the page is left, because the video and its record of played
  // stretches go with it.
  const played = await secondsPlayed(phone);
  await phone.goto('about:blank');
  await expect.poll(openLeases(server)).toEqual([]);

  const leases = leaseLog(server.store);
  // One lease each comes from stretches begun and ended in different ways: by a pause, by hiding
  // the page and by leaving it. A lease that was never closed would already have failed the polls
  // for open leases.
  expect(leases).toHaveLength(4);
  // The second lease ended without a heartbeat or a booked second, so it adds nothing to the sum
  // below.
  expect(leases[1]).toMatchObject({ seconds: 0, heartbeats: 0 });
  const reported = sum(leases.map(({ seconds }) => seconds));
  // A log without any seconds would pass the upper limit below, so it is ruled out first.
  expect(reported).toBeGreaterThan(0);
  expect(reported).toBeLessThanOrEqual(played);
});

test('a stop waits for the heartbeat in flight', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  const heartbeat = server.switches.holdRequest(source('heartbeat'));
  await skipTime(phone, HEARTBEAT_DUE);
  // The pause must fall between the arrival of the heartbeat and its release. Pressed earlier, it
  // would find no heartbeat in flight.
  await heartbeat.arrived;
  await pause(phone);
  heartbeat.release();
  // Matching against a list also fixes its length: one lease, with the held heartbeat booked and a
  // single stop.
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ heartbeats: 1, stops: 1 }]);
  expect(await phone.textContent('[data-source-status]')).toBe('已暂停，可继续播放。');
});

test('a pause by the system while the film still loads gives the lease back', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const film = server.switches.hold(source(`asset/${lighthouse.id}`));
  await visit(phone, `watch/${lighthouse.id}`);
  await film.arrived;
  // The pause goes straight to the element, as the system's would, and past the player's own
  // button. The player can learn of it only through the media.
  await phone.$eval('video', (video) => video.pause());
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ stops: 1 }]);
  expect(await phone.isHidden('[data-media-startup]')).toBe(true);
  film.release();
});

test('a pause during the renewal plays nothing and leaves no lease', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await pause(phone);
  // Listening begins after the film has been started and paused once, so only a play that follows
  // the renewal could be noted.
  const starts = await noteTimesAt(phone, 'play');
  const renewal = server.switches.hold(source('authorize'));
  await phone.click('[data-source-play]');
  await renewal.arrived;
  await pause(phone);
  renewal.release();
  // The first lease is that of the film as it was opened, the second the one granted while the
  // viewer had already paused. Both must be stopped once, though the second never played.
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ stops: 1 }, { stops: 1 }]);
  expect(await starts()).toEqual([]);
});

// The first entry of each row only fills the test's name. The second says whether the media moves
// to a new address during the pause.
test.for([
  ['the same address keeps the media', false],
  ['a new address is loaded at the same second', true],
] as const)('after a pause of an hour %s', async ([, moves], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await chooseRate(phone, 0.5);
  await pause(phone);
  await restAtRow(phone, 2);
  await expect.poll(openLeases(server)).toEqual([]);
  const before = await media(phone);

  server.switches.reset();
  // The service and the page keep separate clocks, so both go forward by the same hour. Moving one
  // alone would leave them disagreeing about how much time has passed.
  server.switches.shiftClock(HOUR);
  await skipTime(phone, HOUR);
  if (moves) server.switches.moveMedia();
  // A loadstart event tells the two cases apart: there is one when a new address is loaded, and
  // none when the element keeps its media.
  const loads = await noteTimesAt(phone, 'loadstart');
  await play(phone);

  // The page names the address it already holds, which lets the service answer with the same one.
  expect(bodies(server, 'authorize')).toEqual([{ contentId: lighthouse.id, reuseVideo: before.address }]);
  expect(await loads()).toHaveLength(moves ? 1 : 0);
  // Loading new media puts an element back to its default rate. Half speed was chosen because a
  // lost setting would show here as 1.
  expect((await media(phone)).rate).toBe(0.5);
  const lastStretch = await phone.$eval('video', ({ played }) => played.start(played.length - 1));
  // Rows are counted from zero, so row 2 is the third sentence. With no decimal places the
  // comparison allows a difference of just under half a second.
  expect(lastStretch).toBeCloseTo(lighthouse.third.start, 0);
});

test('disconnecting gives the lease back first', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await phone.getByText('帮助').click();
  await phone.click('[data-source-disconnect]');
  await phone.waitForSelector('[data-source-unified-login]');
  // The requests are listed in the order of arrival, so the comparison checks that the stop came
  // first and also that neither was sent twice.
  const lastWords = server.switches.requests(/stop|disconnect/).map(({ path }) => path);
  expect(lastWords).toEqual([source('stop'), source('disconnect')]);
  expect(await phone.isHidden('[data-source-study]')).toBe(true);
});

test('a disconnect that fails leaves no dead controls, and a retry plays again', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  server.switches.fail(source('disconnect'));
  await phone.getByText('帮助').click();
  await phone.click('[data-source-disconnect]');
  await expect.poll(errorLine(phone)).toBe('服务暂时不可用。');
  expect(await phone.isHidden('[data-source-play]')).toBe(true);
  await phone.click('[data-source-retry]');
  await playsOn(phone);
});

test('broken subtitles leave the film playing, and the next play fetches them', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // Two failures are enough for one each of the two files matched here, and the route below spoils
  // the third once. The fetch on the next play then gets whole files.
  server.switches.fail(/--(en|both)$/, { times: 2 });
  // This answer arrives with status 200 but is not valid WebVTT, so the fault shows only when the
  // text is read and not when it is fetched.
  await phone.route('**/*--zh', (route) => route.fulfill({ body: '\u0000<html>--> 99:' }), { times: 1 });
  await watch(phone);
  await expect.poll(() => phone.innerText('[data-source-transcript]')).toBe('字幕暂时未能载入，请重试播放以重新获取。');
  expect(await phone.textContent('[data-source-caption-note]')).toBe('部分字幕暂时加载失败，可重试获取。');
  await chooseInDockMenu(phone, '[data-source-loop]');
  // Without a sentence there is nothing to loop, so the choice must not leave the button looking
  // pressed.
  expect(await phone.getAttribute('[data-source-loop]', 'aria-pressed')).toBe('false');
  await phone.click('[data-player-repeat]');
  await expect.poll(errorLine(phone)).toBe('本期暂无可复读的独立字幕。');
  await playsOn(phone);

  await pause(phone);
  await play(phone);
  await expect.poll(() => phone.locator('[data-v3-practice-row]').count()).toBe(9);
  expect(await phone.textContent('[data-source-caption-note]')).toBe('');
});

test('a browser that wants a tap first gets a hint, not an error', async ({ openDevice, server }) => {
  // The replacement puts the real play back before it refuses. Only the first call fails, with the
  // error a browser gives when it wants a gesture, and the tap later reaches the browser's own
  // method.
  const refuseFirstPlay = `
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = () => {
      HTMLMediaElement.prototype.play = play;
      return Promise.reject(new DOMException('', 'NotAllowedError'));
    };`;
  const phone = await openDevice({ signedIn: true, initScript: refuseFirstPlay });
  await visit(phone, `watch/${lighthouse.id}`);
  await phone.getByText('轻点 ▶ 开始播放').waitFor();
  expect(await phone.isHidden('.v3-player-notice')).toBe(true);
  await phone.click('[data-media-toggle]');
  await playsOn(phone);
  // The refused start and the tap that follows share one lease; asking anew on the tap would make
  // a second.
  expect(leaseLog(server.store)).toHaveLength(1);
});

test('in the Android app the sound and its heartbeats go on behind the lock screen', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await watch(phone);
  // In a plain browser hiding the page ends the lease, as the first test here shows. With the
  // Android host installed, the lease has to outlive the same step.
  await setHidden(phone, true);
  await skipTime(phone, HEARTBEAT_DUE);
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ heartbeats: 1, stops: 0 }]);
  await host.dispatch('qlw:native-pause');
  await expect.poll(() => leaseLog(server.store)).toMatchObject([{ stops: 1 }]);
});

test('behind the lock screen a film that a tunnel has silenced plays on after it, in the same session', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await watch(phone);
  await setHidden(phone, true);
  await phone.context().setOffline(true);
  await skipTime(phone, HEARTBEAT_DUE);
  await comesToRest(phone);
  // The place is read once the film has come to rest without a connection, so a later time can
  // only come from playing on.
  const place = (await media(phone)).time;
  await phone.context().setOffline(false);
  await playsOn(phone);
  expect((await media(phone)).time).toBeGreaterThan(place);
  // The host would have been told if the listening session had ended in the tunnel. An empty list
  // shows that it was kept.
  expect(await host.received('listen-stop')).toEqual([]);
});
