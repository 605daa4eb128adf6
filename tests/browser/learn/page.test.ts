/*
 * Plays films on the learn page and checks what goes along with them: the sentence list, the
 * speed, the saved place, the queue and the playback leases. Each test opens its own device, and a
 * test that needs a certain queue stores it before the page is opened. Jumps close to the end of a
 * film let the end come by playing, which sets off the replay, the next course or the final
 * progress. Held, failed and aborted requests put the page into states that are otherwise too
 * short to catch.
 */
import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { lengthenSubtitles } from '../../../tools/long_subtitles';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import {
  activeCard,
  jumpInMedia,
  learnCard,
  openLearnPage,
  playbackLine,
  playLearnPage,
  pressTool,
} from '../support/learn';
import { sounds, storeQueue } from '../support/listening';
import { comesToRest, lighthouse, media, mediaTime, playsOn } from '../support/player';

/** Pixels from the top of the panel. */
const cardOffset = (device: Device, index: number) => () =>
  device.$eval(learnCard(index), (card) =>
    Math.round(Math.abs(card.getBoundingClientRect().top - card.parentElement!.getBoundingClientRect().top)),
  );

test.for([false, true])(
  'the sentences follow the film until one is chosen, and the place is kept (legacy: %s)',
  async (legacy, { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    await openLearnPage(phone, { legacy });
    await playLearnPage(phone);
    // The film is paused first, so that from here on only the jumps change the sentence.
    await phone.click('.play-main');
    await comesToRest(phone);
    // Half a second past the start lies within the sentence and not on its border with the one
    // before. The third sentence has the card with index 2, as cards count from 0.
    await jumpInMedia(phone, lighthouse.third.start + 0.5);
    await expect.poll(() => phone.innerText('.video-subtitle')).toContain(lighthouse.third.zh);
    await expect.poll(cardOffset(phone, 2)).toBeLessThan(2);

    // The step on from card 2 chooses card 3, and a choice ends the following.
    await phone.click(`${learnCard(2)} >> text=下一段`);
    await phone.click(`${learnCard(3)} [data-practice-hide]`);
    await jumpInMedia(phone, lighthouse.fifth.start + 0.5);
    // The fifth sentence is now being spoken, so card 4 is active, while the chosen card stays the
    // one with index 3, which calls itself 第 4 段. The two marks must be able to differ.
    await expect.poll(activeCard(phone)).toBe('4');
    expect(await phone.innerText('.practice-cue.is-selected')).toMatch(/^第 4 段[^]*文字已隐藏/);
    // This gives up the choice, and the list has to scroll to the spoken sentence without another
    // jump.
    await phone.click('[data-practice-follow]');
    await expect.poll(cardOffset(phone, 4)).toBeLessThan(2);

    await phone.selectOption(`${learnCard(4)} [data-practice-rate]`, '1.25');
    await playLearnPage(phone);
    // A rate set on a card holds for the whole player: the media element and the speed shown
    // beside it must agree.
    expect([(await media(phone)).rate, await phone.innerText('.speed-current')]).toEqual([1.25, '1.25x']);
    await phone.click('.study-top [data-route=home]');
    // There are two leases, one for each start of the film, and each must be stopped exactly once.
    // The second has to be stopped by leaving for the home page, as nothing pauses the film before
    // that.
    await expect.poll(() => leaseLog(server.store).map(({ stops }) => stops)).toEqual([1, 1]);
    await expect
      .poll(() => JSON.stringify(server.switches.requests(/POST .*progress/).at(-1)?.body))
      .toMatch(/"activeCue":[4-8]/);
  },
);

test('the choice of a speed leaves the sentences uncovered', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  await phone.tap('.speed-current');
  await phone.tap('[data-speed-option="1.5"]');
  await expect.poll(() => phone.innerText('.speed-current')).toBe('1.5x');
  await expect.poll(() => phone.isVisible('[data-speed-option="1.5"]')).toBe(false);
});

test('going on with a course plays it from the place last heard', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'profile-archive');
  await phone.click('#learner-history summary');
  await press(phone, '继续学习');
  await press(phone, '仅播放本集');
  // The played ranges are empty until something has really been played, so a length of 0 keeps
  // this waiting.
  await phone.waitForFunction(() => document.querySelector<HTMLMediaElement>('#learningVideo')?.played.length);
  // The start of the first range is the place where playing began, however far the film has gone
  // by now. With 0 digits the difference must be below 0.5, so 13.3 passes and 13.6 does not.
  expect(await phone.$eval('#learningVideo', ({ played }: HTMLMediaElement) => played.start(0))).toBeCloseTo(13, 0);
});

test('a film that fails to come is fetched again, and a refused lease stops it', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone);
  // The first two requests for the film are broken off and the third goes through, so the page has
  // to try again by itself.
  await phone.route('**/media/videos/*', (route) => route.abort(), { times: 2 });
  await phone.click('[data-panel=sentences]');
  await phone.click(`${learnCard(2)} .practice-cue-select`);
  await phone.click(`${learnCard(2)} summary`);
  await phone.click(`${learnCard(2)} [data-practice-continue]`);
  await playsOn(phone);
  // Card 2 is the third sentence. A film that began again from 0 after the failures would be
  // before its start.
  expect(await mediaTime(phone)).toBeGreaterThan(lighthouse.third.start);

  await phone.click('.play-main');
  // The refusal is set up only now, because the play above needed a lease that was granted.
  server.switches.fail('/api/playback/start', { status: 409, error: '已有 2 台设备正在播放' });
  // The selector matches only when the button shows a paused film, so this click cannot come too
  // early and act on the pause before it.
  await phone.click('.play-main[aria-pressed=false]');
  await expect.poll(playbackLine(phone)).toBe('已有 2 台设备正在播放');
  await comesToRest(phone);
});

/**
 * Expects a film that has been told to play. Waiting for it to play comes first because its
 * duration is not a number until the metadata is there, and setting the time to that would throw.
 * The last 0.2 seconds are played, so the end comes about in the ordinary way.
 */
const playToEnd = async (device: Device): Promise<void> => {
  await playsOn(device);
  await device.$eval('video', (video) => void (video.currentTime = video.duration - 0.2));
};

test('the end offers a replay, and with a queue leads on to the next course', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // With nothing in the queue the end has no next course to go to, and the replay is offered.
  await storeQueue(phone, []);
  await openLearnPage(phone, { id: 'science-why-whales-sing' });
  await phone.click('.play-main');
  await playToEnd(phone);
  await phone.click('[data-action=replayVideo]');
  await playsOn(phone);
  await pressTool(phone, 'addToQueue');

  // The second course joins the one added above. When it ends, the current row must be the other
  // course, and that course must play.
  await openLearnPage(phone);
  await pressTool(phone, 'addToQueue');
  await phone.click('.pl-item.current [data-queue-play]');
  await playToEnd(phone);
  await expect.poll(() => phone.innerText('.pl-item.current')).toContain('鲸为什么歌唱');
  await playsOn(phone);
});

test('a queue goes on by itself, without a question whether to shadow the next course', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await storeQueue(phone, ['science-why-whales-sing', 'daily-share-an-umbrella']);
  await openLearnPage(phone, { id: 'science-why-whales-sing' });
  await phone.click('.play-main');
  await playToEnd(phone);
  await phone.waitForSelector('.cr-entry');
  await phone.waitForFunction(() => document.querySelector<HTMLMediaElement>('#learningVideo')?.played.length);
  // The question is asked last, since isVisible answers at once and also gives false for a dialog
  // that has not appeared yet.
  expect(await phone.isVisible('.cr-dialog')).toBe(false);
});

const SLOW = 'kids-slow-a1-garden';

// Each row brings its own way to reach the slow lesson. The tap comes without the first film
// having been started; the other way plays that film to its end.
test.for<[string, (phone: Device) => Promise<unknown>]>([
  ['a tap on its row', (phone) => phone.click(`.pl-item [data-course="${SLOW}"]`)],
  ['the end of the film before it', (phone) => phone.click('.play-main').then(() => playToEnd(phone))],
])('after %s a slow lesson in the queue plays in the player that has it', async ([, lead], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await storeQueue(phone, [lighthouse.id, SLOW]);
  await openLearnPage(phone);
  await lead(phone);
  await sounds(phone, 'video', 'slow-a1-garden');
});

test('a call in the second before a slow lesson of the queue holds it back', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await storeQueue(phone, [lighthouse.id, SLOW]);
  await openLearnPage(phone);
  await phone.click('.play-main');
  // Held only when the first film already plays, and before its end, where the slow lesson asks
  // for its session.
  const session = server.switches.hold('/api/v3/source/kids/session');
  await playToEnd(phone);
  // Once the request has arrived and is not yet answered, the interruption falls in the gap
  // between the two. The answer released afterwards must not start the sound.
  await session.arrived;
  await phone.evaluate(() => void window.dispatchEvent(new Event('qlw:native-interruption')));
  session.release();
  await expect.poll(() => phone.textContent('[data-source-status]')).toBe('已暂停，可继续播放。');
  // The lesson is only held back, not lost: one press plays it.
  await phone.click('[data-source-play][aria-label="播放"]');
  await sounds(phone, 'video', 'slow-a1-garden');
});

test('of 1,700 sentences only those near the reader are written', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The subtitles have to be lengthened before the page loads them.
  await lengthenSubtitles(phone, 1700);
  await openLearnPage(phone);
  await phone.locator(learnCard(1200)).evaluate((card) => card.scrollIntoView());
  await expect.poll(() => phone.innerText(learnCard(1200))).toContain('第 1200 行');
  // Cards out of reach stay in the page as empty elements, which is why card 1200 can be found and
  // scrolled to before it has any text. Only the filled ones are counted.
  expect(await phone.locator('.practice-cue:not(:empty)').count()).toBeLessThan(100);

  await phone.click('[data-panel=transcript]');
  // The transcript keeps the same rule with its own lines, so it is tried separately.
  await phone.locator('.document-transcript-lines [data-cue="900"]').evaluate((line) => line.scrollIntoView());
  await expect.poll(() => phone.innerText('.document-transcript-lines [data-cue="900"]')).toContain('Line 900');
});

test("the card of the course's progress keeps the focus while its figure rises", async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await storeQueue(desktop, []);
  await openLearnPage(desktop, { id: 'science-why-whales-sing' });
  await playLearnPage(desktop);
  await desktop.focus('.lm-mastery summary');
  await desktop.$eval('video', (video) => void (video.currentTime = video.duration - 0.5));
  // The last half second is played out, and the figure must reach 90% or more.
  await expect.poll(() => desktop.innerText('.lm-mastery dd')).toMatch(/9\d%|100%/);
  // If the card were built anew for the higher figure, the new summary would not have the focus
  // and the count would be 0.
  expect(await desktop.locator('.lm-mastery summary:focus').count()).toBe(1);
});

test('removing a saved word leaves the film playing, and a double tap spares the next word', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, { id: 'science-saturn-rings' });
  await playLearnPage(phone);
  await phone.click('[data-panel=words]');
  const removals = phone.locator('.study-words [data-action=deleteWordCard]');
  expect(await removals.count()).toBe(3);
  await removals.first().click();
  await expect.poll(() => removals.count()).toBe(2);
  // A detail of 2 is what a browser gives the second click of a double tap. After the first
  // removal the next word has moved up under the finger, so this click lands on its button and
  // must remove nothing: two words stay.
  await removals.first().dispatchEvent('click', { detail: 2 });
  await playsOn(phone);
  expect(await removals.count()).toBe(2);
});
