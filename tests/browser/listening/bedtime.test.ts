// Bedtime listening with real sound: an evening, its lists, the lock screen, and what goes wrong at night.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { installAndroidHost } from '../support/android_host';
import { fillStorage } from '../support/device_storage';
import { test, visit, type Device } from '../support/harness';
import { openLeases } from '../support/leases';
import { BEDTIME_AUDIO, BEDTIME_TOGGLE, playToEnd, sounds, startBedtime, stories } from '../support/listening';
import { comesToRest, goTo, lighthouse, setHidden, watch } from '../support/player';

/**
 * Returns a function and not the text, so that expect.poll can read the page again on each try. A
 * second pair of brackets, as in status(phone)(), reads it once with no waiting.
 */
const status = (device: Device) => () => device.textContent('[data-bedtime-status]');

const isPaused = (device: Device) => () => device.$eval(BEDTIME_AUDIO, ({ paused }: HTMLMediaElement) => paused);

/**
 * The ids come in the order of the rows on the page, so comparing them with an array checks the
 * order as well as the contents.
 */
const rowIds = (device: Device) => () =>
  device.$$eval('.bedtime-row', (rows) => rows.map((row) => row.dataset.courseId));

/**
 * Shifts Date.now inside the page. Timers already set there run on at their usual pace, and so
 * does the server's clock. A second call would add to the first, and a reload undoes the shift.
 */
const moveClock = (device: Device, minutes: number): Promise<void> =>
  device.evaluate((minutes) => {
    // The replacement below calls this copy. If it called Date.now itself, it would call itself
    // without end.
    const now = Date.now.bind(Date);
    Date.now = () => now() + minutes * 60_000;
  }, minutes);

test('an evening goes on over other pages until the timer ends, and the next begins there', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await startBedtime(phone);
  expect([new URL(phone.url()).hash, await rowIds(phone)()]).toEqual(['#bedtime', [stories.lantern, stories.boat]]);
  await phone.selectOption('[data-bedtime-timer]', '15');

  // The bar must be there on each of these pages in turn, while the same evening goes on playing.
  for (const view of ['my-plan', 'checkin', 'transcripts', 'library']) {
    await goTo(phone, view);
    await phone.waitForSelector(`body[data-view="${view}"] .bedtime-mini:not([hidden])`);
  }
  // An open text has no tabs below the bar, but its PDF has them.
  await goTo(phone, 'transcript/bcn-magazine-issue-7');
  await phone.click('[data-action=setTranscriptReadingMode][data-mode=pdf]');
  // A trial click waits until the bar could take the click and then does not click. It fails if
  // something lies over the bar.
  await phone.click('[data-bedtime-mini-open]', { trial: true });

  // No tap follows the end of the first story, so the second has to start by itself, away from the
  // bedtime page.
  await playToEnd(phone, BEDTIME_AUDIO);
  await sounds(phone, BEDTIME_AUDIO, stories.boat);
  expect(await phone.innerText('[data-bedtime-mini-title]')).toBe('开往柳梢村的慢船');
  expect(await phone.evaluate(() => navigator.mediaSession.metadata?.title)).toBe('开往柳梢村的慢船');

  await phone.click('[data-bedtime-mini-open]');
  // The slider works in hundredths of the story: 50 of a story of ten minutes and some seconds
  // lands at five minutes and some seconds.
  await phone.fill('[data-bedtime-seek]', '50');
  await expect.poll(() => phone.innerText('[data-bedtime-time]')).toMatch(/^5:\d\d \/ 10:\d\d$/);
  // The timer was set to 15 minutes, so a jump of 15 takes the page past its end, however little
  // time the steps above have used.
  await moveClock(phone, 15);
  await expect.poll(status(phone)).toBe('定时时间已到，晚安。');
  // Polled, because the page can show its good night before the server has heard that the lease is
  // over.
  await expect.poll(openLeases(server)).toEqual([]);
  expect(await isPaused(phone)()).toBe(true);

  // The new page has the true clock again, since the shifted Date.now went with the old one.
  await phone.reload();
  await expect.poll(status(phone)).toBe('已保留上次收听位置，点播放继续。');
  await press(phone, '继续听');
  // The place that was kept is a little past half of ten minutes. 314 seconds is 5:14, while a
  // story begun again would be close to zero.
  expect(await sounds(phone, BEDTIME_AUDIO, stories.boat)).toBeGreaterThan(314);
  // The timer that ran out starts afresh with its 15 minutes. The pattern also takes 14, because a
  // second may have passed before the text is read.
  expect(await phone.innerText('[data-bedtime-countdown]')).toMatch(/^剩余 1[45]:/);

  // The sound is still playing here, so leaving the page has to give the lease back without a
  // pause before it.
  await phone.reload();
  await expect.poll(openLeases(server)).toEqual([]);
});

test('favourites and a search become the list that plays', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `content/${stories.boat}`);
  await press(phone, '收藏到睡前听单');
  expect(await phone.getAttribute('[data-bedtime-save]', 'aria-pressed')).toBe('true');
  await goTo(phone, 'bedtime');
  await press(phone, '我的收藏');
  await press(phone, '播放收藏听单');
  await sounds(phone, BEDTIME_AUDIO, stories.boat);

  await phone.fill('[data-bedtime-search] input', '灯笼');
  await press(phone, '搜索');
  await phone.click('[data-bedtime-add]');
  await phone.fill('[data-bedtime-search] input', '');
  // The story that was added stands behind the favourite. One move up turns boat, lantern into
  // lantern, boat.
  await press(phone, '上移 借来的灯笼');
  expect(await rowIds(phone)()).toEqual([stories.lantern, stories.boat]);
  // The boat is what plays and is now the last row, so the next story is found by going round to
  // the first.
  await press(phone, '下一集');
  await sounds(phone, BEDTIME_AUDIO, stories.lantern);
});

test('on a full device a favourite is not called saved', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // A journal that is saved on the server makes room on the device. The start may have sent it before the line is cut.
  server.switches.fail('POST /api/learning/journal', { times: Infinity });
  await visit(phone, `content/${stories.boat}`);
  // The line is cut after the visit, which needs the server, and before the storage is filled, so
  // that nothing can be sent off to make room again.
  await phone.context().setOffline(true);
  await fillStorage(phone);
  await press(phone, '收藏到睡前听单');
  expect(await phone.textContent('.toast')).toBe('手机空间不足，听单暂未保存。');
});

test('a night goes on after a story whose sound is missing', async ({ openDevice, pageErrors }) => {
  const phone = await openDevice({ signedIn: true });
  let tries = 0;
  await phone.route(`**/*${stories.boat}*`, (route) => {
    // The pattern matches any address with the id in it. Other kinds of request pass untouched and
    // uncounted, so the story stays in the list and just its sound is missing.
    if (route.request().resourceType() !== 'media') return route.continue();
    tries += 1;
    return route.fulfill({ status: 404 });
  });
  await startBedtime(phone);
  // After the lantern comes the boat, which cannot play. The list then goes round to the lantern
  // again.
  await playToEnd(phone, BEDTIME_AUDIO);
  await sounds(phone, BEDTIME_AUDIO, stories.lantern);
  // The missing sound is asked for twice before the evening moves on, and the second round has not
  // reached it yet.
  expect(tries).toBe(2);
  // Empties the array in place, so that whoever else holds it sees no errors either. The missing
  // sound was intended.
  pageErrors.splice(0);
});

test('the keyboard stays with the row that it moves, and goes on beside one that it removes', async ({
  openDevice,
}) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, `bedtime/${stories.lantern}`);
  // Gives undefined when the focus is outside the rows, for example when it has fallen back to the
  // body after a redraw.
  const focusedRow = () =>
    laptop.evaluate(() => document.activeElement?.closest<HTMLElement>('.bedtime-row')?.dataset.courseId);
  // Several rows have this button, and focus takes the first match, which is the lantern's.
  await laptop.focus('[data-bedtime-down]');
  await laptop.keyboard.press('Enter');
  expect([await rowIds(laptop)(), await focusedRow()]).toEqual([[stories.boat, stories.lantern], stories.lantern]);
  await laptop.focus(`[data-bedtime-remove="${stories.lantern}"]`);
  await laptop.keyboard.press('Enter');
  expect([await rowIds(laptop)(), await focusedRow()]).toEqual([[stories.boat], stories.boat]);
});

test('the Android host keeps one session through the night, and is obeyed', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  // Asks the host again at each call, so it can be polled. It gives undefined as long as there is
  // no report.
  const lastReport = async () => (await host.received('listen-audio')).at(-1);
  await startBedtime(phone);
  await setHidden(phone, true);
  await host.dispatch('qlw:native-listening-background');
  const { token } = (await lastReport())!;
  await playToEnd(phone, BEDTIME_AUDIO);
  await sounds(phone, BEDTIME_AUDIO, stories.boat);
  // The same token with a new title shows that the second story continues the first one's session
  // and does not open another.
  await expect.poll(lastReport).toMatchObject({ token, title: '开往柳梢村的慢船', revision: 1 });
  // The time left is in milliseconds: 25 * 60_000 is 1,500,000. The test sets no timer of its own,
  // so this is the one that the evening starts with.
  expect((await lastReport())!.sleep).toBeGreaterThan(25 * 60_000);
  expect(await host.received('listen-stop')).toEqual([]);

  await host.dispatch('bcn:listening', { token, command: 'sleep' });
  // Read once and not polled, so the command must have taken effect by the time dispatch returns.
  expect([await status(phone)(), await isPaused(phone)()]).toEqual(['定时时间已到，晚安。', true]);
  await expect.poll(openLeases(server)).toEqual([]);
});

test('a film tells the Android host of its sound, and pauses from the lock screen', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await watch(phone, lighthouse.id);
  await setHidden(phone, true);
  const report = (await host.received('listen')).at(-1)!;
  // A film has no bedtime timer, which the report expresses as a sleep of 0.
  expect(report).toMatchObject({ title: '没有守塔人的灯塔', sleep: 0 });
  await host.dispatch('bcn:listening', { token: report.token, command: 'pause' });
  await comesToRest(phone);
  await expect.poll(openLeases(server)).toEqual([]);
});

test('without the catalogue no story is called gone, and the one that was linked to waits for it', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  server.switches.fail('/api/v3/catalog', { times: Infinity });
  await visit(phone, `bedtime/${stories.boat}`);
  await phone.click(BEDTIME_TOGGLE);
  await expect.poll(status(phone)).toBe('暂时没有可播放的故事，请搜索或去发现添加。');
  server.switches.reset();
  // The browser itself was never offline, since just the catalogue was refused. It would not fire
  // this event, so the test does.
  await phone.evaluate(() => void window.dispatchEvent(new Event('online')));
  // The story from the link comes first, the reverse of the order in which an evening otherwise
  // starts.
  await expect.poll(rowIds(phone)).toEqual([stories.boat, stories.lantern]);
  await press(phone, '继续听');
  await sounds(phone, BEDTIME_AUDIO, stories.boat);
});

test('a lost connection silences it until the line is back, and a page that needs quiet until a tap', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await startBedtime(phone);
  await phone.context().setOffline(true);
  await expect.poll(status(phone)).toBe('网络已断开，连接恢复后自动继续。');
  await phone.context().setOffline(false);
  // Nothing is tapped between the return of the line and this sound.
  await sounds(phone, BEDTIME_AUDIO, stories.lantern);

  await phone.context().setOffline(true);
  await press(phone, '暂停');
  // Starting while offline gives another message than losing the line in the middle, and here the
  // learner has to ask for the retry.
  await phone.click(BEDTIME_TOGGLE);
  await expect.poll(status(phone)).toBe('暂时无法连接课程服务，请检查网络后点重试。');
  await phone.context().setOffline(false);
  await press(phone, '重试播放');
  await sounds(phone, BEDTIME_AUDIO, stories.lantern);

  await goTo(phone, 'review');
  await expect.poll(isPaused(phone)).toBe(true);
  // Coming back to the page does not start the sound again. It waits for a tap.
  await goTo(phone, 'bedtime');
  await expect.poll(status(phone)).toBe('播放被打断，点播放继续。');
});

test('signing out ends the sound and takes the bar away', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await startBedtime(phone);
  await goTo(phone, 'profile');
  await phone.getByText('账号与安全').click();
  await phone.click('[data-action="logout"]');
  // The audio element itself stays in the page, and losing its src is what shows that the sound
  // has been let go.
  await expect.poll(() => phone.getAttribute(BEDTIME_AUDIO, 'src')).toBeNull();
  expect([await isPaused(phone)(), await phone.isVisible('.bedtime-mini')]).toEqual([true, false]);
});
