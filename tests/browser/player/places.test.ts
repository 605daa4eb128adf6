// The place at which an episode goes on, in both players and on two devices.

import { expect } from 'vitest';
import type { ProgressEntry, ProgressMap } from '../../../src/core/learning/progress_merge';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { learnCard, openLearnPage, playLearnPage } from '../support/learn';
import {
  comesToRest,
  goTo,
  lighthouse,
  mediaTime,
  noteTimesAt,
  pause,
  playsOn,
  resumedAt,
  setHidden,
  watch,
} from '../support/player';
import { textOf } from '../support/screen';

/**
 * The request shares the cookies of the device's browser, so it reads the progress of the account
 * signed in there. A course without an entry gives an empty object, and its time is then
 * undefined.
 */
const onServer = async (device: Device, id = lighthouse.id): Promise<ProgressEntry> => {
  const { progress }: { progress: ProgressMap } = await (await device.request.get('/api/learning/progress')).json();
  return progress[id] ?? {};
};

/** Watches on from there for a moment, and waits until the account knows where that has ended. */
const watchTo = async (device: Device, start: number, id = lighthouse.id): Promise<number> => {
  await device.$eval('video', (video, time) => void (video.currentTime = time), start);
  await playsOn(device);
  await pause(device);
  const time = await mediaTime(device);
  // The film is at rest when its time is read, so the server's figure has a fixed target. A
  // missing time counts as 0: with the film at 24.3 the difference stays 24.3 until the save
  // arrives. Starts close to 0 would pass without any save.
  await expect.poll(async () => Math.abs(((await onServer(device, id)).time ?? 0) - time)).toBeLessThan(0.5);
  return time;
};

/** Where the learn page begins to play. */
const playsFrom = async (device: Device): Promise<number> => {
  await device.click('.play-main');
  await device.waitForFunction(() => document.querySelector<HTMLMediaElement>('#learningVideo')!.played.length);
  // The first stretch is the earliest one on the film's time line, not the first one heard. It
  // gives the starting place only if nothing was played since the page loaded, which is why
  // callers reload first.
  return device.$eval('#learningVideo', ({ played }: HTMLMediaElement) => played.start(0));
};

test("a sentence heard on the learn page leaves the episode's place", async ({ openDevice }) => {
  const id = 'science-saturn-rings';
  const phone = await openDevice({ signedIn: true });
  await watch(phone, id);
  const place = await watchTo(phone, 24, id);

  await visit(phone, 'review');
  await phone.click('#lm-review-word-cards summary');
  await phone.locator(`[data-course="${id}"]:text-is("播放原句")`).first().dispatchEvent('click');
  await phone.waitForSelector('#learningVideo[src]', { state: 'attached' });
  // The sentence lies before second 20 and the saved place near 24, so a place overwritten by the
  // sentence could not be mistaken for the right one.
  expect(await mediaTime(phone)).toBeLessThan(20);
  await playLearnPage(phone);
  await playsOn(phone, 3);
  await phone.click('.play-main');
  await comesToRest(phone);

  await goTo(phone, 'home');
  await openLearnPage(phone, { id });
  await phone.click(`${learnCard(0)} .practice-cue-select`);
  await phone.click('[data-cue-play="0"]');
  await textOf(phone, '[data-excerpt-status="0"]').toContain('本段播放结束');
  // The reload clears what was played and makes the page fetch the place again, so the next start
  // rests on what was saved.
  await phone.reload();
  expect(Math.abs((await playsFrom(phone)) - place)).toBeLessThan(0.6);
});

test('after the review of a sentence the film goes on at its saved place, as the sheet says', async ({
  openDevice,
}) => {
  const id = 'science-saturn-rings';
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'review');
  await press(phone, '开始本轮复习 →');
  await phone.click(`[data-journal-open][data-course="${id}"]`);
  await phone.click('.lt-review [data-journal-play]');
  await playsOn(phone);
  await press(phone, '关闭学习对话框');
  const { time } = await onServer(phone, id);
  // An entry without a time fails here, so the lines below may rely on there being one.
  expect(time).toBeGreaterThan(20);
  await expect.poll(() => mediaTime(phone)).toBe(time);
  await playLearnPage(phone);
  await phone.click('.play-main');
  await expect.poll(async () => (await onServer(phone, id)).time).toBeGreaterThan(time!);
});

test('the last sentence alone is no progress, and the course still begins at its start', async ({ openDevice }) => {
  const id = 'daily-share-an-umbrella';
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, { id });
  const last = phone.locator('.practice-cue').last();
  await last.locator('.practice-cue-select').click();
  await last.locator('[data-cue-shadow]').click();
  await press(phone, '▶ 听本段原声');
  await phone.getByText('原声播放结束').waitFor();
  await phone.keyboard.press('Escape');
  await textOf(phone, '.lm-mastery dd').toContain('0%');

  // The whole entry is compared, so any saved time would fail it. The account remembers that
  // something was heard, but no place to go on from.
  expect(await onServer(phone, id)).toEqual({ courseId: id, heardAt: expect.any(String), revision: 1 });
  await phone.reload();
  await phone.click('.play-main');
  await press(phone, '仅播放本集');
  expect(await playsFrom(phone)).toBeLessThan(1);
});

/** A tablet whose clock is slow by so many milliseconds watches on to the second given. */
const watchOnTablet = async (tablet: Device, time: number, slow = 0): Promise<number> => {
  // An init script runs only in documents opened afterwards, so it has to be added before the film
  // is.
  await tablet.addInitScript((slow) => {
    const now = Date.now.bind(Date);
    // Only the present is slow. With slow at 50,000, Date.now() and new Date() give the time 50
    // seconds ago, while a date built from a given value keeps it, so stamps from the server are
    // read as they are.
    class SlowDate extends Date {
      static override now = () => now() - slow;
      constructor(...parts: []) {
        super(...((parts.length > 0 ? parts : [now() - slow]) as []));
      }
    }
    Object.assign(window, { Date: SlowDate });
  }, slow);
  await watch(tablet);
  return watchTo(tablet, time);
};

// The phone stops near second 22 and the tablet goes on to 34 afterwards. Its slow clock can stamp
// that later visit as the earlier one, so an order taken from the devices' own stamps would send
// the phone back to 22.
test.for([50, 90])(
  'the place reached later counts, though its device has a clock that is %i s slow',
  async (seconds, { openDevice }) => {
    const [phone, tablet] = [
      await openDevice({ signedIn: true }),
      await openDevice({ signedIn: true, size: 'tablet' }),
    ];
    await watch(phone);
    await watchTo(phone, 22);
    await phone.goto('about:blank');
    const place = await watchOnTablet(tablet, 34, seconds * 1000);
    await tablet.goto('about:blank');

    await visit(phone, 'home');
    expect(Math.abs((await resumedAt(phone))! - place)).toBeLessThan(0.6);
    expect((await onServer(phone)).time).toBeGreaterThan(33);
  },
);

/**
 * Each key completes the test's name and also finds the steps to run. Every way starts from a film
 * paused near second 10.
 */
const waysBack: Record<string, (phone: Device) => Promise<unknown>> = {
  'seen again': async (phone) => {
    await setHidden(phone, true);
    await setHidden(phone, false);
  },
  'seen again in the small player': async (phone) => {
    await goTo(phone, 'library');
    await setHidden(phone, true);
    await setHidden(phone, false);
  },
  'played after a long rest': async (phone) => {
    await phone.evaluate(() => {
      const now = Date.now.bind(Date);
      // The page's clock jumps a minute without the test waiting for it. Only Date.now moves;
      // timers go on as before.
      Date.now = () => now() + 60_000;
    });
    await phone.click('[data-source-play]');
  },
};

test.for(Object.keys(waysBack))(
  'a film that was left paused, when it is %s, goes to the later place',
  async (way, { openDevice }) => {
    const [phone, tablet] = [
      await openDevice({ signedIn: true }),
      await openDevice({ signedIn: true, size: 'tablet' }),
    ];
    await watch(phone);
    await watchTo(phone, 10);
    await watchOnTablet(tablet, 31);
    // Listening starts after the phone's own seek to second 10, so the first entry belongs to the
    // way back.
    const seeks = await noteTimesAt(phone, 'seeking');
    await waysBack[way]!(phone);
    // Before the first seek the entry is undefined, which fails the comparison and makes the poll
    // try again. The phone's old place near 10 fails it too; only the tablet's, near 31, passes.
    await expect.poll(async () => (await seeks())[0]).toBeGreaterThan(30);
  },
);
