// The address of a film that comes when the learn page has been open for a while. The page stays as it is.

import { expect } from 'vitest';
import { leaseLog } from '../../../server/source_player/leases';
import { enterStep, harbour } from '../lesson/steps';
import { test, visit, type Device } from '../support/harness';
import { learnCard } from '../support/learn';
import { playsOn } from '../support/player';
import { focusIsOn, textOf } from '../support/screen';

/**
 * Method and path are matched as one string, so other requests for a course are not held back.
 */
const ADDRESS = /GET \/api\/courses\/.+\/media/;

const openHarbour = (phone: Device) => visit(phone, `learn/${harbour.id}`);

const chooseForShadowing = async (phone: Device) => {
  await visit(phone, 'continuous');
  await phone.click('[data-cr-prepare-course]');
};

test.for([
  ['opened by its address', openHarbour, '.play-main'],
  ['chosen for continuous shadowing', chooseForShadowing, '[data-cr="begin"]'],
] as const)(
  'leaves the task open in which a learner writes, in a course %s',
  async ([, open, next], { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    // The hold has to stand before the page opens, or the address could arrive before anything has
    // been typed.
    const address = server.switches.hold(ADDRESS);
    await open(phone);
    await enterStep(phone, 'first-listen');
    await phone.click('#lesson-note-0');
    await phone.keyboard.type('中午');
    // Two characters are typed before the address arrives and two after it. A page rebuilt on
    // arrival would lose the focus or the first half, and the field would not read 中午来电.
    address.release();
    await phone.waitForSelector('#learningVideo[src]', { state: 'attached' });
    await phone.keyboard.type('来电');
    await focusIsOn(phone, '.lt-dialog #lesson-note-0');
    expect(await phone.inputValue('#lesson-note-0')).toBe('中午来电');
    // What the page has to offer comes when the task is closed.
    await phone.keyboard.press('Escape');
    // A trial click makes the checks of a real one, such as whether something covers the control,
    // but does not press it.
    await phone.click(next, { trial: true });
  },
);

test.for([
  ['the film', '.play-main', '暂停'],
  ['a sentence', `${learnCard(1)} [data-cue-play]`, '播放'],
] as const)('plays %s if the learner has asked for that', async ([, control, offers], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const address = server.switches.hold(ADDRESS);
  await openHarbour(phone);
  await phone.click(`${learnCard(1)} .practice-cue-select`);
  await phone.click(control);
  // The address is still held at this point: a wish to play the whole film already turns the
  // button to 暂停, while a chosen sentence leaves it at 播放.
  await textOf(phone, '.play-main').toBe(offers);
  address.release();
  await playsOn(phone);
  await expect.poll(() => leaseLog(server.store).length).toBe(1);
});
