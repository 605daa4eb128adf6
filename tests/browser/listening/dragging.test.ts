// Dragging rows of the play queue with a real mouse and a real finger.

import { expect } from 'vitest';
import { pointerOn, type Point } from '../../../tools/devices';
import { press } from '../support/accounts';
import { test, type Device } from '../support/harness';
import { openQueuePage, shownQueue, storedQueue } from '../support/listening';

/**
 * The middle of the row's handle, in viewport coordinates. It holds until the list moves or
 * scrolls, so ask for it just before the press.
 */
const handleOf = async (device: Device, id: string): Promise<Point> => {
  const { x, y, width, height } = (await device.locator(`[data-playlist-drag][data-course-id="${id}"]`).boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
};

/**
 * A quarter or three quarters of the way down the row, well clear of the middle where before turns
 * into after. A row at y 200 with a height of 80 gives 220 or 260.
 */
const halfOf = async (device: Device, id: string, half: 'upper' | 'lower'): Promise<Point> => {
  const { x, y, height } = (await device.locator(`li[data-course-id="${id}"]`).boundingBox())!;
  return { x: x + 60, y: y + height * (half === 'upper' ? 0.25 : 0.75) };
};

/**
 * Counts the classes that a drag puts on the page. Zero means that it has cleaned up after itself.
 */
const markers = (device: Device) => () =>
  device.locator('.dragging, .drop-before, .drop-after, .playlist-is-dragging').count();

test.for(['mouse', 'finger'] as const)('a row and a selection are dragged by %s', async (kind, { openDevice }) => {
  const device = await openDevice({ signedIn: true, size: kind === 'mouse' ? 'desktop' : 'phone' });
  const pointer = await pointerOn(device, kind);
  const drag = async (id: string, onto: string, half: 'upper' | 'lower') => {
    await pointer.press(await handleOf(device, id));
    await pointer.move(await halfOf(device, onto, half));
    // The mark shows that the page has taken in the move. Letting go earlier could drop the row
    // before a target is known.
    await device.waitForSelector(`li[data-course-id="${onto}"].drop-${half === 'upper' ? 'before' : 'after'}`);
    await pointer.release();
  };
  await openQueuePage(device, ['a', 'b', 'c']);
  await drag('a', 'c', 'lower');
  await expect.poll(shownQueue(device)).toEqual(['b', 'c', 'a']);

  await press(device, '多选');
  for (const id of ['a', 'c']) await device.click(`input[data-course-id="${id}"]`);
  // The list is b, c, a and the handle of a is pulled, but c is selected too. Both land before b
  // in the order they had in the list, so c comes before a.
  await drag('a', 'b', 'upper');
  await expect.poll(storedQueue(device)).toEqual(['c', 'a', 'b']);
  // The drop also ends the selecting, so no checkboxes are left.
  expect([await markers(device)(), await device.locator('[data-v3-playlist-select]').count()]).toEqual([0, 0]);
});

test('Escape, and letting go beside the list, move nothing', async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  const mouse = await pointerOn(laptop, 'mouse');
  await openQueuePage(laptop, ['a', 'b', 'c']);
  // Can be worked out once for both rounds, because neither of them changes the list.
  const target = await halfOf(laptop, 'c', 'lower');
  // The target lies 60 pixels inside the row's left edge, so 90 to the left of it is 30 pixels
  // outside the row.
  for (const giveUp of [() => laptop.keyboard.press('Escape'), () => mouse.move({ ...target, x: target.x - 90 })]) {
    await mouse.press(await handleOf(laptop, 'a'));
    await mouse.move(target);
    await laptop.waitForSelector('.drop-after');
    await giveUp();
    // After Escape the button is still down. Letting go of it must not drop the row after all.
    await mouse.release();
    await expect.poll(markers(laptop)).toBe(0);
    expect(await shownQueue(laptop)()).toEqual(['a', 'b', 'c']);
  }
});

test('a finger that rests at the edge takes a row to the end of a long list', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const finger = await pointerOn(phone, 'finger');
  // With the first row this makes 25, too many for a phone's screen, so the end can be reached
  // only by scrolling.
  const rest = Array.from({ length: 24 }, (_, index) => `course-${index}`);
  await openQueuePage(phone, ['first', ...rest]);
  await finger.press(await handleOf(phone, 'first'));
  // Two pixels above the bottom edge. The finger does not move after this, so the list has to keep
  // scrolling under it.
  await finger.move({ x: 100, y: phone.viewportSize()!.height - 2 });
  await phone.waitForSelector('li:last-child.drop-after');
  await finger.release();
  await expect.poll(shownQueue(phone)).toEqual([...rest, 'first']);
});

test("the browser's own drag and drop moves a row too", async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await openQueuePage(laptop, ['a', 'b', 'c']);
  const { x, y } = await halfOf(laptop, 'b', 'upper');
  await laptop.dispatchEvent('[data-playlist-drag][data-course-id="c"]', 'dragstart');
  // This event comes from no real pointer, so it has to carry the point itself. The upper half of
  // b means before b.
  await laptop.dispatchEvent('li[data-course-id="b"]', 'drop', { clientX: x, clientY: y });
  expect(await shownQueue(laptop)()).toEqual(['a', 'c', 'b']);
});
