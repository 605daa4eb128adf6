/*
 * Takes a newly registered learner through the whole tour at six window sizes, from the film to
 * the finished state on the server. The expected order, titles and targets come from `tourSteps`,
 * so a step that is added there is walked here too. At each step after the first, `sightOf`
 * measures in the page whether the target is lit and uncovered, and the narration is compared with
 * the title. In the end the device's storage must show no trace of learning.
 */
import { expect } from 'vitest';
import { tourSteps } from '../../../src/onboarding/tour/authored_steps';
import { screenSizes } from '../../../tools/devices';
import { storedTexts } from '../support/device_storage';
import { visit, type Device } from '../support/harness';
import { expectStep, goOn, noteSpeech, registerOn, test } from '../support/tour';

/** What keeps the learner from seeing the step's target, or "seen". */
const sightOf = (device: Device, targets: string[]) =>
  device.evaluate((selectors) => {
    // The light and the card must both exist; if not, this throws instead of giving a reason.
    const boxOf = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();
    const [light, card] = [boxOf('.first-login-spotlight'), boxOf('.first-login-card')];
    if (light.height < 24) return 'nothing is lit';
    if (card.top < 0 || card.bottom > innerHeight) return 'the card is cut off';
    // A card that stands wholly to one side may share the light's height. Otherwise their heights
    // must not overlap: a light from 100 to 150 is covered by a card from 140 to 300.
    const isBeside = card.left >= light.right || card.right <= light.left;
    if (!isBeside && card.top < light.bottom && card.bottom > light.top) return 'the card covers the light';
    // The list runs from the top down, so this finds what the learner sees through the tour's own
    // layers.
    const uppermost = document
      .elementsFromPoint(light.left + light.width / 2, light.top + light.height / 2)
      .find((element) => !element.closest('.first-login-tour'));
    // Joined by commas, the selectors are alternatives: one match is enough.
    return uppermost?.closest(selectors.join()) ? 'seen' : `the light falls on ${uppermost?.outerHTML.slice(0, 120)}`;
  }, targets);

test.for([
  { size: 'phone', givesFacts: true, viewport: screenSizes.phone },
  { size: 'desktop', givesFacts: true, viewport: screenSizes.desktop },
  { size: 'phone', givesFacts: false, viewport: screenSizes.small },
  { size: 'phone', givesFacts: true, viewport: { width: 320, height: 568 } },
  { size: 'phone', givesFacts: true, viewport: { width: 640, height: 360 } },
  { size: 'phone', givesFacts: true, viewport: { width: 568, height: 320 } },
] as const)(
  'a new learner is shown and told every step on a $size $viewport.width px wide (has given his facts: $givesFacts)',
  async ({ size, givesFacts, viewport }, { openDevice, server }) => {
    const device = await openDevice({ size, initScript: noteSpeech });
    await device.setViewportSize(viewport);
    await registerOn(device, server, { givesFacts });
    await visit(device, 'home');
    await expect.poll(() => device.innerText('[data-guide-play]')).toBe('暂停视频');
    // Jumps ahead in the film so that the test need not sit through it.
    await device.$eval('.first-login-tour video', (film: HTMLVideoElement) => (film.currentTime = 60));
    await expectStep(device, 'install');

    // The first step, 'install', is already on the screen.
    for (const { id, title, targets } of tourSteps().slice(1)) {
      await goOn(device);
      await expectStep(device, id);
      await expect.poll(() => sightOf(device, targets), { message: id, interval: 30 }).toBe('seen');
      await expect.poll(() => device.evaluate('speaking'), { interval: 30 }).toBe(`zh-CN ${title}`);
      // The hint speaks of the learner's details only while he has not given them.
      if (id === 'plan') expect((await device.innerText('[data-guide-hint]')).includes('学习者资料')).toBe(!givesFacts);
      if (id === 'queue-add') expect(await device.isVisible('[data-v3-group=magazine][aria-pressed=true]')).toBe(false);
    }
    await device.getByRole('button', { name: '完成引导' }).click();
    await expectStep(device, null);
    const status = async () => (await device.request.get('/api/v3/account/first-login-tour?client=app')).json();
    // Polled, as the page's report may reach the server after the tour has closed.
    await expect.poll(status).toMatchObject({ completed: true });

    // The tour visits real pages and a real episode, but being shown round must not count as
    // study.
    const stored = await storedTexts(device);
    expect(
      Object.keys(stored).filter((key) => key.startsWith('bcnStudyDaysV1')),
      'days of study',
    ).toEqual([]);
    expect(JSON.parse(stored.quillonSiteState!), 'steps of its episode').toMatchObject({ learningMethods: {} });
  },
);
