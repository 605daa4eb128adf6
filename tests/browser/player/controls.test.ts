// What the learner does with a playing episode: sentences, speed, captions, the transcript and fullscreen.

import { expect } from 'vitest';
import { test, type Device } from '../support/harness';
import {
  chooseInDockMenu,
  chooseRate,
  comesToRest,
  lighthouse,
  media,
  mediaTime,
  noteTimesAt,
  openAtRow,
  pause,
  playsOn,
  restAtRow,
  row,
  rowOffset,
  source,
} from '../support/player';

const { second, third, fifth } = lighthouse;

/**
 * One digit of precision means the two times may differ by less than 0.05 seconds. As an
 * asymmetric matcher it can stand inside the arrays that toEqual compares.
 */
const near = (time: number) => expect.closeTo(time, 1);

const openSettings = async (device: Device): Promise<void> => {
  await device.click('[data-player-more] > summary');
  await device.click('[data-player-settings]');
};

// Rows count from zero, so row 2 is the third sentence. A step back from it must land on the
// second, and a step on from row 3 must land on the fifth.
test('the dock steps by sentences, and repeats one up to its end', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  // Noting starts after the episode has been opened at its row, because the next check wants
  // exactly one seek in the list, the one made by the button.
  const seeks = await noteTimesAt(phone, 'seeking');
  await phone.click('[data-source-prev]');
  await expect.poll(seeks).toEqual([near(second.start)]);
  await playsOn(phone);
  await pause(phone);
  await restAtRow(phone, 3);
  await phone.click('[data-source-next]');
  // Coming to rest at row 3 may add seeks of its own, so from here on the newest entry is compared
  // and not the whole list.
  await expect.poll(async () => (await seeks()).pop()).toEqual(near(fifth.start));
  await playsOn(phone);
  await pause(phone);

  await restAtRow(phone, 2);
  await phone.click('[data-player-repeat]');
  // Playback has to come within 0.05 seconds of the sentence's end before the rest is awaited.
  // Otherwise the pause from before the press could pass for the stop at the end.
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(third.end - 0.05);
  await comesToRest(phone);
  // The stop must not spill over into the fourth sentence, which would already change the caption.
  expect(await phone.innerText('[data-source-current-caption] [lang=en]')).toBe(third.en);
  await phone.click('[data-player-repeat]');
  // Both presses of repeat lead to the start of the same sentence, even the second one, made while
  // the film stands at the sentence's end. Taking the last two entries leaves out the seeks of
  // earlier steps.
  await expect.poll(async () => (await seeks()).slice(-2)).toEqual([near(third.start), near(third.start)]);
});

test('a looped sentence comes again until the loop is switched off', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  // At triple speed each round of the loop takes a third of its usual time.
  await chooseRate(phone, 3);
  await chooseInDockMenu(phone, '[data-source-loop]');
  const seeks = await noteTimesAt(phone, 'seeking');
  await phone.click('[data-source-play]');
  // More rounds may have passed by the time the list is read, so the first two seeks are cut out
  // before comparing.
  await expect.poll(async () => (await seeks()).slice(0, 2)).toEqual([near(third.start), near(third.start)]);
  // The pressed state in the selector makes the click wait for a loop that is really on, so this
  // press can't switch it on by mistake.
  await chooseInDockMenu(phone, '[data-source-loop][aria-pressed=true]');
  // The fifth sentence lies two beyond the looped one, and a loop still at work would never let
  // the film get there.
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(fifth.start);
});

test('a chosen row has its tools, and leaves the saved position alone', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 0);
  await row(phone, 0).getByText('选择练习').click();
  // The first row has nothing before it, so its button for the previous sentence must be disabled.
  expect(await row(phone, 0).getByRole('button', { name: '上一段' }).isDisabled()).toBe(true);
  await row(phone, 0).getByText('下一段').click();
  await row(phone, 1).getByText('隐藏本段文字').click();
  // The language changes while the row's text is hidden. The notice must still stand in its place
  // afterwards, and the English words must not come back with the new setting.
  await chooseInDockMenu(phone, '[data-player-language]');
  await expect.poll(() => row(phone, 1).innerText()).toContain('本段文字已隐藏');
  expect(await row(phone, 1).innerText()).not.toContain('Every evening');

  await row(phone, 1).locator('select').selectOption('2');
  // The reset comes right before the press, since the single stop request expected below belongs
  // to this one playback.
  server.switches.reset();
  await row(phone, 1).getByText('播放本句').click();
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(second.end - 0.05);
  await expect.poll(() => server.switches.requests(source('stop'))).toHaveLength(1);
  expect(await media(phone)).toMatchObject({ paused: true, rate: 2 });
  // Stored values are JSON texts inside a JSON text, so their quotes carry a backslash. A saved
  // time of 8.4 would read time\":8.4 and match the pattern. Practising one row must not leave
  // such a position behind.
  expect(await phone.evaluate(() => JSON.stringify(localStorage))).not.toMatch(/time\\":8\./);
});

test('a chosen row shows its tools, and a second press puts them away', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 0);
  await expect.poll(rowOffset(phone, 0)).toBeLessThan(2);
  const select = row(phone, 2).getByText('选择练习');
  const tools = row(phone, 2).locator('[data-v3-practice-tools]');
  // A dispatched click does not scroll the row into view first, as an ordinary Playwright click
  // would. So it is the page itself that has to bring the tools up above the dock.
  await select.dispatchEvent('click');
  const dock = (await phone.locator('.v3-player-dock').boundingBox())!;
  await expect.poll(() => tools.evaluate((tools) => tools.getBoundingClientRect().bottom)).toBeLessThan(dock.y);
  // This time a real tap is used. It needs the button to be in view and not covered, which the
  // check before has waited for.
  await select.tap();
  await expect.poll(() => tools.isHidden()).toBe(true);
});

test('the keyboard keeps its place in the settings and at the end of the rows', async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await openAtRow(desktop, 1);
  await desktop.press('[data-player-more] > summary', 'Enter');
  await desktop.press('[data-player-settings]', 'Enter');
  // Opening the settings by keyboard must move the focus into them, onto the caption choice, so
  // exactly one such element matches.
  await expect.poll(() => desktop.locator('[data-source-caption]:focus').count()).toBe(1);
  await desktop.keyboard.press('Escape');

  await row(desktop, 1).getByText('选择练习').press('Enter');
  // Stepping back from row 1 reaches the first row, whose own button for the previous sentence is
  // disabled and can't hold the focus. The focus must therefore land on that row's choosing button
  // and not get lost.
  await row(desktop, 1).getByRole('button', { name: '上一段' }).press('Enter');
  await expect.poll(() => row(desktop, 0).locator(':focus').allInnerTexts()).toEqual(['选择练习']);
});

test('speed, caption and transcript settings act at once and outlast a reload', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  const caption = phone.locator('[data-source-current-caption]');
  await chooseRate(phone, 0.25);
  await openSettings(phone);
  await phone.selectOption('[data-source-caption]', 'zh');
  await phone.selectOption('[data-caption-style=color]', 'yellow');
  await phone.selectOption('[data-source-caption-placement]', 'below');
  await phone.selectOption('[data-source-transcript-mode]', 'en');
  // Switching the transcript off must not wipe out its language. The select goes back to showing
  // en, and that is the language the rows have when the transcript returns after the reload.
  await phone.selectOption('[data-source-transcript-mode]', 'off');
  await expect.poll(() => caption.innerText()).toBe(third.zh);
  expect(await phone.inputValue('[data-source-transcript-mode]')).toBe('en');
  await phone.click('[data-caption-close]');
  await phone.click('[data-media-captions]');
  await expect.poll(() => caption.isHidden()).toBe(true);

  await phone.reload();
  await playsOn(phone);
  expect((await media(phone)).rate).toBe(0.25);
  expect(await phone.isHidden('[data-source-transcript]')).toBe(true);
  await pause(phone);
  await chooseInDockMenu(phone, '[data-player-transcript]');
  // A hidden element never becomes visible, which is what waitForSelector looks for by default, so
  // the wait is for its presence in the page.
  await phone.waitForSelector('[data-player-transcript][hidden]', { state: 'attached' });
  await restAtRow(phone, 2);
  // Asking for the unpressed button also proves that the captions were still off after the reload.
  await chooseInDockMenu(phone, '[data-player-captions][aria-pressed=false]');
  await expect.poll(() => caption.innerText()).toBe(third.zh);
  // The chosen yellow is read back as the computed colour, and the chosen placement as the class
  // of the element that holds the line.
  expect(await caption.evaluate((line) => [getComputedStyle(line).color, line.parentElement!.className])).toEqual([
    'rgb(255, 240, 172)',
    'v3-player-stage',
  ]);
  expect(await row(phone, 2).locator('.v3-cue-copy').innerText()).toBe(third.en);
});

test('the controls on the picture skip, scrub and step aside', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  await phone.click('[data-media-skip="10"]');
  // Row 2 rests at 0:09, so ten seconds on is 0:19.
  await expect.poll(() => phone.textContent('[data-media-time]')).toBe('0:19 / 0:39');
  // The skip has to be finished before seeks are noted, or its own seeking event could end up in
  // the list.
  await phone.waitForFunction(
    () => document.querySelector('video')!.currentTime > 19 && !document.querySelector('video')!.seeking,
  );

  const seeks = await noteTimesAt(phone, 'seeking');
  // Both changes happen within one task, as in a quick drag. Just one seek may follow, to the
  // later value: 25 percent of 39 seconds is 9.75, and the check allows half a second either way.
  await phone.$eval('[data-media-seek]', (bar: HTMLInputElement) => {
    for (const value of ['90', '25']) {
      bar.value = value;
      bar.dispatchEvent(new Event('change', { bubbles: true }));
    }
  });
  await expect.poll(seeks).toEqual([expect.closeTo(39 / 4, 0)]);
  expect((await media(phone)).paused).toBe(true);

  const controlsVisible = () => phone.getAttribute('[data-source-player]', 'data-controls-visible');
  const tapPicture = () => phone.tap('.v3-source-media', { position: { x: 30, y: 75 } });
  await tapPicture();
  await expect.poll(controlsVisible).toBe('false');
  await tapPicture();
  await expect.poll(controlsVisible).toBe('true');
  // The film was paused until now. Once it plays, the controls must go away without another tap on
  // the picture.
  await phone.tap('[data-media-toggle]');
  await expect.poll(controlsVisible).toBe('false');
});
