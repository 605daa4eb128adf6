// The play queue: filling it, finding it on the next device, and letting it run.

import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { fillSignIn, member, press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { installAndroidHost } from '../support/android_host';
import { openLeases } from '../support/leases';
import { openQueuePage, PLAYLIST, playToEnd, shownQueue, sounds, storedQueue, storeQueue } from '../support/listening';
import { goTo, noteTimesAt, playsOn, setHidden, source, watch } from '../support/player';
import { viewOf } from '../support/screen';

const [BEES, WHALES, TRAIN] = ['news-rooftop-bees', 'science-why-whales-sing', 'story-night-train'];
const LIGHTS = 'news-harbour-lights';
const SLOW = 'kids-slow-a1-garden';
/** Marked as having a damaged film. */
const BROKEN = 'kids-content-slow-english-0014-1c1618a8';

/**
 * Gives a function, so that expect.poll can wait for the text. toast(phone)() reads it at once.
 */
const toast = (device: Device) => () => device.textContent('.toast');

test('what is added on a cover and on an overview is on the next device too', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The account's queue is kept on the server, so the test empties it before it counts on an exact
  // list.
  await storeQueue(phone, []);
  await visit(phone, 'library');
  // A locator looks for its element anew at each use, so it still finds the button after the
  // change of layout below has redrawn the covers.
  const toggle = phone.locator(`[data-cover-queue][data-course-id="${BEES}"]`);
  await toggle.click();
  await press(phone, '双排');
  // The button now offers to take the film out, which shows that the new layout knows what is in
  // the queue.
  await expect.poll(() => toggle.getAttribute('aria-label')).toBe('取消加入播放列表');
  await goTo(phone, `content/${TRAIN}`);
  await press(phone, '+ 加入播放列表');
  // The film that was added later stands first.
  await expect.poll(storedQueue(phone)).toEqual([TRAIN, BEES]);

  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, 'profile-archive');
  await laptop.click('#lm-review-playlist summary');
  await expect.poll(shownQueue(laptop)).toEqual([TRAIN, BEES]);
  await press(laptop, '清空');
  await expect.poll(storedQueue(laptop)).toEqual([]);
});

test.for([
  ['signing in', sampleAccount, '登录', [TRAIN, WHALES]],
  ['registering', member, '注册并继续', [TRAIN]],
] as const)(
  'what a visitor adds is in the queue after %s',
  async ([, account, button, queue], { openDevice, server }) => {
    // Another device gives the sample account a queue beforehand, so the test can tell adding to
    // it from replacing it. The new member has none, and ends with one film.
    await storeQueue(await openDevice({ signedIn: true }), [WHALES]);
    const phone = await openDevice();
    await visit(phone, 'library');
    // The visitor is not signed in, so this tap leads to the sign-in form, and the film has to be
    // remembered until that is done.
    await phone.click(`[data-cover-queue][data-course-id="${TRAIN}"]`);
    if (account === member) await press(phone, '新用户注册');
    await fillSignIn(phone, account);
    if (account === member) {
      await press(phone, '获取验证码');
      // The code exists only after the server has sent it, so the test waits for it before filling
      // it in.
      await expect.poll(() => server.switches.lastSmsCode(member.phone)).toBeTruthy();
      await phone.fill('[name=smsCode]', server.switches.lastSmsCode(member.phone));
    }
    await press(phone, button);
    await expect.poll(toast(phone)).toBe('已加入播放列表');
    await viewOf(phone).toBe('library');
    // Signing in gives the new film before the one that was there. Registering gives the new film
    // alone.
    await expect.poll(storedQueue(phone)).toEqual(queue);
  },
);

// Two of the four entries can play, so even shuffle has one possible order: after the bees come
// the whales, and then the bees again.
test.for([
  { mode: 'sequential', heard: [BEES, WHALES] },
  { mode: 'loop', heard: [BEES, WHALES, BEES] },
  { mode: 'shuffle', heard: [BEES, WHALES, BEES] },
  { mode: 'repeat-one', heard: [BEES, BEES] },
])('a queue runs through in the mode $mode', async ({ mode, heard }, { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // One id that the catalogue does not know and one damaged film stand between the two good ones.
  // The queue must step over both.
  await openQueuePage(phone, [BEES, 'gone-for-good', BROKEN, WHALES], mode);
  expect(await phone.innerText('li[data-course-id="gone-for-good"]')).toMatch(/课程暂不可用\s*暂不可播放/);
  await phone.click(`[data-v3-playlist-action="play"][data-course-id="${BEES}"]`);
  for (const id of heard) {
    await sounds(phone, 'video', id);
    // The first stretch that was played has to begin within half a second of zero, also when a
    // film comes round again.
    expect(await phone.$eval('video', ({ played }) => played.start(0))).toBeCloseTo(0, 0);
    await playToEnd(phone, 'video');
  }
  // The other modes go on without end, so this is the one in which there can be no next film.
  if (mode !== 'sequential') return;
  await phone.click('.v3-playlist-toggle');
  await press(phone, '下一集');
  await expect.poll(toast(phone)).toBe('没有下一集');
  await expect.poll(openLeases(server)).toEqual([]);

  // Each film has taken the place of the one before.
  await phone.goBack();
  await viewOf(phone).toBe('my-playlist');
});

test.for(['watch', 'learn'])(
  'in the queue of #%s a film that was left in its middle goes on there, and one heard nearly to its end begins again',
  async (view, { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await storeQueue(phone, [BEES, WHALES, TRAIN]);
    // Leaves the whales at 0.4 of their length and the train at 0.9, so that both have a kept
    // place before the queue runs.
    for (const [id, part] of [
      [WHALES, 0.4],
      [TRAIN, 0.9],
    ] as const) {
      await watch(phone, id);
      await phone.$eval('video', (video, part) => void (video.currentTime = part * video.duration), part);
      await playsOn(phone);
    }
    await goTo(phone, `${view}/${BEES}`);
    if (view === 'learn') await phone.click('.play-main');
    await sounds(phone, 'video', BEES);
    await playToEnd(phone, 'video');
    // The whales go on from 0.4 of their length, which is beyond 12 seconds. Below, the train was
    // at 0.9 and starts again, so it must be under 12.
    expect(await sounds(phone, 'video', WHALES)).toBeGreaterThan(12);
    await playToEnd(phone, 'video');
    expect(await sounds(phone, 'video', TRAIN)).toBeLessThan(12);
  },
);

test.for([
  ['watch', '.v3-playlist-toggle', '[data-v3-playlist-action="play"]'],
  ['learn', '.play-main', '.pl-item [data-queue-play]'],
] as const)(
  'in the queue of #%s a tap on the open film, of which little is left, plays on with it',
  async ([view, first, row], { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await storeQueue(phone, [WHALES]);
    await visit(phone, `${view}/${WHALES}`);
    await phone.click(first);
    await playsOn(phone);
    // At 0.82 the film counts as not yet finished. The next test leaves it at 0.9, where the learn
    // page begins it again.
    await phone.$eval('video', (video) => void (video.currentTime = 0.82 * video.duration));
    await playsOn(phone);
    // Paused first, so that the tap on the row has to start the film and is not answered by one
    // that is already running.
    await phone.$eval('video', (video) => video.pause());
    await phone.click(row);
    // A film that began again would be close to zero here, far below 28 seconds.
    expect(await sounds(phone, 'video', WHALES)).toBeGreaterThan(28);
  },
);

test.for([
  ['the open film', WHALES, WHALES],
  ['a slow lesson', BEES, SLOW],
] as const)(
  'in the queue of #learn %s that was heard nearly to its end begins again',
  async ([, open, id], { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await storeQueue(phone, [id]);
    await watch(phone, id);
    await phone.$eval('video', (video) => void (video.currentTime = 0.9 * video.duration));
    await playsOn(phone);
    await goTo(phone, `learn/${open}`);
    await phone.click(`.pl-item [data-queue-play][data-course="${id}"]`);
    // What sounds for the slow lesson goes by its id without the prefix. The other id does not
    // contain it and stays as it is.
    expect(await sounds(phone, 'video', id.replace('kids-', ''))).toBeLessThan(12);
  },
);

test('the next film of a queue of one is the same from its start', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await storeQueue(phone, [WHALES], 'loop');
  await watch(phone, WHALES);
  // Well away from the start, so that playing on from here cannot be mistaken for beginning again.
  await phone.$eval('video', (video) => void (video.currentTime = 12));
  await playsOn(phone);
  await phone.click('.v3-playlist-toggle');
  // Starts taking notes before the tap, so that no playing event is missed. The film must start
  // once, within half a second of zero.
  const starts = await noteTimesAt(phone, 'playing');
  await press(phone, '下一集');
  await expect.poll(starts).toEqual([expect.closeTo(0, 0)]);
});

test('under a locked screen one session lasts over two films, and its end by the host is explained', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await storeQueue(phone, [BEES, WHALES]);
  await watch(phone, BEES);
  await playToEnd(phone, 'video');
  await sounds(phone, 'video', WHALES);
  const told = await host.received('listen');
  // The host gets several reports for a film, so sets are compared: two titles, but a single
  // token.
  expect(new Set(told.map(({ title }) => title))).toEqual(new Set(['屋顶上的蜜蜂', '鲸为什么歌唱']));
  expect(new Set(told.map(({ token }) => token)).size).toBe(1);
  // A stop between the films would have ended the session while the screen was locked.
  expect(await host.received('listen-stop')).toEqual([]);
  // The token has to be that of the running session. The first report will do, since it is the
  // same in all of them.
  await host.dispatch('bcn:listening', { token: told[0]!.token, command: 'error' });
  await expect.poll(() => phone.innerText('[data-source-error]')).toBe('后台播放未能启动，请返回页面重试。');
});

test.for(['bcn:listening', 'qlw:native-interruption'])(
  'between two films %s holds the next one back, which a tap then plays',
  async (event, { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    const host = await installAndroidHost(phone);
    await storeQueue(phone, [BEES, WHALES]);
    await watch(phone, BEES);
    // Set after the first film has its lease, so it is the second film's request that is held.
    const authorization = server.switches.hold(source('authorize'));
    await playToEnd(phone, 'video');
    // From here the first film is over and the second has asked but has no answer, which is the
    // gap that the event must fall into.
    await authorization.arrived;
    const [session] = await host.received('listen');
    await host.dispatch(event, { token: session!.token, command: 'pause' });
    authorization.release();
    // The second lease arrives after the pause. It is given back once, with no seconds played on
    // it.
    await expect.poll(() => leaseLog(server.store)).toMatchObject([{ stops: 1 }, { stops: 1, seconds: 0 }]);
    await phone.click('[data-source-play][aria-label="播放"]');
    await sounds(phone, 'video', WHALES);
  },
);

test('the list opens at what plays, however long it is', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const filler = Array.from({ length: 60 }, (_, index) => `gone-${index}`);
  // Sixty rows before the film and sixty after it, 121 in all. The ending keeps the ids of the
  // second sixty different from the first.
  await storeQueue(phone, [...filler, BEES, ...filler.map((id) => `${id}-too`)]);
  await watch(phone, BEES);
  await phone.click('.v3-playlist-toggle');
  const place = await phone.$eval('.v3-playlist-items', (list) => {
    const [row, box] = [list.querySelector('.is-current')!, list].map((part) => part.getBoundingClientRect());
    return { below: row!.top - box!.top, above: box!.bottom - row!.bottom };
  });
  // Both distances are above zero only if the row lies wholly inside the list. A box from 100 to
  // 500 with a row from 280 to 330 gives 180 and 170.
  expect(Math.min(place.below, place.above)).toBeGreaterThan(0);
});

test('rows move by their arrows, which keep the focus, and as a block', async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await openQueuePage(laptop, [BEES, WHALES, TRAIN]);
  await laptop.focus('[data-action="moveQueueDown"]');
  await laptop.keyboard.press('Enter');
  // The second Enter goes to whatever has the focus. The bees reach the end only if their button
  // kept it: bees, whales, train becomes whales, bees, train and then whales, train, bees.
  await laptop.keyboard.press('Enter');
  await expect.poll(shownQueue(laptop)).toEqual([WHALES, TRAIN, BEES]);

  await press(laptop, '多选');
  for (const id of [BEES, TRAIN]) await laptop.click(`input[data-course-id="${id}"]`);
  await press(laptop, '移动到…');
  await press(laptop, '移到顶部');
  expect(await toast(laptop)()).toBe('已移动 2 集');
  // The block keeps the order of the list and not that of the ticks, so the train comes before the
  // bees.
  await expect.poll(storedQueue(laptop)).toEqual([TRAIN, BEES, WHALES]);
});

test('two tabs edit one list', async ({ openDevice }) => {
  const one = await openDevice({ signedIn: true, size: 'desktop' });
  await openQueuePage(one, [BEES, WHALES, TRAIN]);
  // A second page in the same context shares its storage and its sign-in, as two tabs of one
  // browser do.
  const other = await one.context().newPage();
  await visit(other, 'my-playlist');
  await one.click(`[data-action="removeFromQueue"][data-course-id="${BEES}"]`);
  // The other tab is not reloaded. It has to notice the change by itself.
  await expect.poll(shownQueue(other)).toEqual([WHALES, TRAIN]);
  await other.click(`[data-action="moveQueueDown"][data-course-id="${WHALES}"]`);
  await expect.poll(storedQueue(one)).toEqual([TRAIN, WHALES]);
  await expect.poll(shownQueue(one)).toEqual([TRAIN, WHALES]);
});

test('what is added on a phone stays while a tablet plays on, and both see what either adds', async ({
  openDevice,
}) => {
  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  await storeQueue(tablet, [BEES, WHALES]);
  await watch(tablet, BEES);

  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  await phone.click(`[data-cover-queue][data-course-id="${TRAIN}"]`);
  // The phone's film joins a list that the tablet is playing from, and it must not be lost when
  // the tablet goes on to the next film.
  await expect.poll(storedQueue(phone)).toEqual([TRAIN, BEES, WHALES]);
  await playToEnd(tablet, 'video');
  await sounds(tablet, 'video', WHALES);

  await goTo(tablet, 'library');
  await tablet.click(`[data-cover-queue][data-course-id="${LIGHTS}"]`);
  // The tablet's film lands between the train and the bees, so the phone's addition has survived
  // that of the tablet.
  await expect.poll(storedQueue(phone)).toEqual([TRAIN, LIGHTS, BEES, WHALES]);
  await goTo(tablet, 'my-playlist');
  await expect.poll(shownQueue(tablet)).toEqual([TRAIN, LIGHTS, BEES, WHALES]);
});

test('a phone that was left open adds to the list that another device has made since', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openQueuePage(phone, [BEES]);
  await setHidden(phone, true);
  // Written while the page is hidden, this stands for another device, and the open page still
  // shows the old list.
  await storeQueue(phone, [WHALES, TRAIN]);
  await setHidden(phone, false);
  // Showing the page again must fetch the new list. The move below would otherwise start from the
  // old one.
  await expect.poll(shownQueue(phone)).toEqual([WHALES, TRAIN]);
  await phone.click(`[data-action="moveQueueDown"][data-course-id="${WHALES}"]`);
  await expect.poll(storedQueue(phone)).toEqual([TRAIN, WHALES]);
});

test('on a full device an edit is shown and sent all the same, and the learner is told', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openQueuePage(phone, [BEES, WHALES]);
  // From now on each write to localStorage or sessionStorage in this page fails as if the device
  // were full. It is done after the queue page is open, because a new load would bring the real
  // method back.
  await phone.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('', 'QuotaExceededError');
    };
  });
  await phone.click('[data-action="removeFromQueue"]');
  expect(await toast(phone)()).toContain('本机存储空间不足');
  expect(await shownQueue(phone)()).toEqual([WHALES]);
  // The server has the edit although the device could not keep it.
  await expect.poll(storedQueue(phone)).toEqual([WHALES]);
});

test('a change that did not reach the server goes up before the cloud page opens', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await storeQueue(phone, [BEES, WHALES]);
  await visit(phone, 'my-playlist');
  // Refuses just the writing of the list, and only after the list with both films has been stored.
  server.switches.fail(`POST ${PLAYLIST}`, { times: Infinity });
  await phone.click('[data-action="removeFromQueue"]');
  await goTo(phone, 'profile');
  await phone.click('[data-cloud-panel] button:enabled');
  // The cloud page stays shut while a change is waiting, so that it cannot open with an older
  // list.
  await expect.poll(toast(phone)).toBe('暂时无法打开同步，本机记录已保留。');

  server.switches.reset();
  await phone.click('[data-cloud-panel] button:enabled');
  await phone.waitForURL(/cloud-workspace/);
  // Read once and not polled: the change must already be on the server when the page opens.
  expect(await storedQueue(phone)()).toEqual([WHALES]);
});
