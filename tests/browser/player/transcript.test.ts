// The transcript of a long episode.

import { expect } from 'vitest';
import { lengthenSubtitles } from '../../../tools/long_subtitles';
import { test } from '../support/harness';
import { pause, row, watch } from '../support/player';

test('an hour of rows is written only near the reader, wherever they scroll', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const writtenRows = () => phone.locator('[data-source-cue]').count();
  const list = phone.locator('[data-source-transcript]');
  // A share of 1 asks for more than the list can scroll, and the browser stops at the end. Instant
  // scrolling avoids reading rows in the middle of an animation.
  const scrollTo = (share: number) =>
    list.evaluate((list, share) => list.scrollTo({ top: list.scrollHeight * share, behavior: 'instant' }), share);
  await lengthenSubtitles(phone, 1700);
  await watch(phone);
  await pause(phone);
  await phone.click('[data-source-follow]');
  await row(phone, 0).getByText('选择练习').click();
  await row(phone, 0).getByText('隐藏本段文字').click();
  await row(phone, 0).getByText('下一段').dispatchEvent('click');

  await scrollTo(1);
  await expect.poll(() => row(phone, 1699).innerText()).toContain('Line 1699 tells');
  expect(await writtenRows()).toBeLessThan(60);
  // The first row is still in the list, but its text has been taken out while it is far away.
  expect(await row(phone, 0).textContent()).toBe('');

  // The rows above get their real heights as the reader goes back, and the text must not jump for that.
  const placeOfLast = async () => (await row(phone, 1699).boundingBox())!.y;
  const before = await placeOfLast();
  const writtenBefore = await writtenRows();
  await list.evaluate((list) => list.scrollBy({ top: -600, behavior: 'instant' }));
  // Waiting for more rows matters, because their real heights could move the text only once they
  // are written.
  await expect.poll(writtenRows).toBeGreaterThan(writtenBefore);
  // Scrolling up by 600 should move the last row down by just that: from 500 to 1100, for example.
  // A change of height above that is not made good would show as a difference of 2 pixels or more.
  expect(Math.abs((await placeOfLast()) - before - 600)).toBeLessThan(2);

  await scrollTo(0);
  // The row was emptied in between, so the choice to hide its text has to be kept outside the row
  // itself.
  await expect.poll(() => row(phone, 0).innerText()).toContain('本段文字已隐藏');
});
