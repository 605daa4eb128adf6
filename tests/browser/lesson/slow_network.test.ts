// What comes late, or keeps failing, takes neither the open task nor the learner's place away.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { jumpInMedia, openLearnPage, playLearnPage } from '../support/learn';
import { hurryTimers, media, mediaTime, noteTimesAt, playsOn } from '../support/player';
import { focusIsOn, textOf } from '../support/screen';
import { enterStep, harbour, toldOf } from './steps';

/** Returns the function that lets the requests through. */
const holdBack = async (device: Device, address: string): Promise<() => void> => {
  // The executor of a Promise runs at once, so by the time release is returned it is no longer
  // this empty function but the resolver.
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  // Requests that match wait for the same promise. Once it is resolved, later ones pass without
  // delay, so the function needs to be called just once.
  await device.route(address, (route) => released.then(() => route.continue()));
  return release;
};

/** As a word card's button does. It stands beside the view, which may be redrawn at any moment. */
const openAt = (device: Device, startAt: string): Promise<void> =>
  device.$eval(
    '#app',
    (app, link) => {
      // The keys of link become data attributes, startAt for example data-start-at. The click then
      // bubbles up from the new button through #app.
      const button = app.appendChild(document.createElement('button'));
      Object.assign(button.dataset, link);
      button.click();
    },
    { route: 'learn', course: harbour.id, startAt },
  );

test('a task opened before the film has loaded closes at the place that was asked for', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await openAt(phone, '20');
  // The src attribute tells that the address is known, not that the film has loaded. The element
  // need not be visible for this.
  await phone.waitForSelector('#learningVideo[src]', { state: 'attached' });
  await enterStep(phone, 'first-listen');
  await phone.getByText('查看参考答案与原片依据').first().click();
  await phone.getByText('回听依据 0:03').click();
  await playsOn(phone);
  await phone.keyboard.press('Escape');
  // The passage moved the film to about second 3. Closing the task has to bring back the 20 that
  // was asked for, not the place where the passage stopped.
  expect(await mediaTime(phone)).toBe(20);
});

test.for(['first-listen', 'shadowing-score'])(
  'a film that is being fetched again does not start behind the task "%s"',
  async (stepId, { openDevice }) => {
    const phone = await openDevice({ signedIn: true });
    await openLearnPage(phone, harbour);
    const releaseFilm = await holdBack(phone, '**/media/videos/*');
    // Playwright tries the route added last first. This one aborts the first request and is then
    // used up, so the next request falls to the held route above. The order of the two lines
    // matters.
    await phone.route('**/media/videos/*', (route) => route.abort(), { times: 1 });
    await phone.click('.play-main');
    await phone.waitForSelector('[data-recovery-should-play=true]', { state: 'attached' });
    await enterStep(phone, stepId);
    // The listener has to be there before the film is let through, or its canplay could pass
    // unnoticed.
    const timesAtCanplay = await noteTimesAt(phone, 'canplay');
    releaseFilm();
    // At least one noted time means that the film could have started by now, which gives the check
    // for the pause its meaning.
    await expect.poll(timesAtCanplay).not.toEqual([]);
    expect((await media(phone)).paused).toBe(true);
  },
);

test('a sentence can be heard once the network is back, although the film had failed', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, harbour);
  await phone.route('**/media/videos/*', (route) => route.abort());
  await phone.click('.practice-cue-select');
  await phone.click('[data-cue-play]');
  await textOf(phone, '.practice-excerpt-status').toContain('请');
  // Waits until the film has an error and the recovery has reached stage 1. If the network came
  // back earlier, the recovery itself could succeed and the click below would not meet a failed
  // film.
  await phone.waitForFunction(() => {
    const { error, dataset } = document.querySelector('video')!;
    return error && dataset.recoveryStage === '1';
  });
  await phone.unroute('**/media/videos/*');
  await phone.click('[data-cue-play]');
  await playsOn(phone);
});

test('a note can be written while the address of the film fails again and again', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  let tries = 0;
  await phone.route('**/api/courses/*/media*', (route) => {
    tries += 1;
    return route.fulfill({ status: 503, json: { error: '媒体服务繁忙' } });
  });
  await visit(phone, `learn/${harbour.id}`);
  await textOf(phone, '#playbackError').toBe('媒体服务繁忙');
  await hurryTimers(phone);
  await enterStep(phone, 'first-listen');
  await phone.fill('#lesson-note-0', '中午来电');
  const triesBefore = tries;
  // Asks for at least two further tries while the note is open: with 3 tries before, 5 are needed.
  // The focus is checked after them, since a redraw at any of them could have taken it.
  await expect.poll(() => tries, { timeout: 30_000 }).toBeGreaterThan(triesBefore + 1);
  await focusIsOn(phone, '#lesson-note-0');
});

test('subtitles that arrive in the middle of a word leave the note as it is, and so the input method', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  const releaseSubtitles = await holdBack(phone, '**/*.vtt');
  await visit(phone, `learn/${harbour.id}`);
  await enterStep(phone, 'first-listen');
  await phone.getByText('查看参考答案与原片依据').first().click();
  // A handle stays bound to this one node, whereas a locator would find a replacement. If the
  // field were redrawn, isConnected would be false even with the same text in the new one.
  const note = await phone.waitForSelector('#lesson-note-0');
  await note.type('中午');
  releaseSubtitles();
  await phone.getByText('回听依据 0:03').waitFor();
  // The keyboard types into whatever has the focus, so these characters reach the note only if the
  // late subtitles left the focus there.
  await phone.keyboard.type('来电');
  expect(await note.evaluate((note) => [note.isConnected, (note as HTMLTextAreaElement).value])).toEqual([
    true,
    '中午来电',
  ]);
});

test('the late answer to a completed course leaves the next task open', async ({ openDevice }) => {
  const desk = await openDevice({ signedIn: true, size: 'desktop' });
  await openLearnPage(desk, harbour);
  for (const stepId of ['goal-preview', 'first-listen', 'sentence-listen', 'review-consolidation']) {
    await enterStep(desk, stepId);
    await desk.keyboard.press('Escape');
    await desk.click('[data-learning-complete]');
  }
  await playLearnPage(desk);
  await jumpInMedia(desk, 25);
  await desk.$eval('video', (video) => video.pause());
  await desk.waitForSelector('.lm-mastery.is-ready');

  // Held back just now, so that the steps above could be saved without delay. The answer to the
  // completion is then still on its way when the next task opens.
  const releaseProgress = await holdBack(desk, '**/api/learning/progress*');
  await press(desk, '完成本课');
  await enterStep(desk, 'first-listen');
  releaseProgress();
  // The message proves that the late answer has been handled. Counting dialogs before it would
  // prove nothing.
  await toldOf(desk, '本课已计入“已完成的课程”');
  expect(await desk.locator('.lt-dialog').count()).toBe(1);
});
