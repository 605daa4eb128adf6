// What the journeys ask of any screen. All of it polls, since most of what a page shows arrives after it.

import { expect } from 'vitest';
import type { Device } from './harness';

export const textOf = (device: Device, selector: string) => expect.poll(() => device.innerText(selector));

export const countOf = (device: Device, selector: string) => expect.poll(() => device.locator(selector).count());

export const focusIsOn = (device: Device, selector: string) => countOf(device, `${selector}:focus`).toBe(1);

/** The view's name, such as 'library'. */
export const viewOf = (device: Device) => expect.poll(() => device.getAttribute('body', 'data-view'));

/** The route in the address, such as '#library'. */
export const hashOf = (device: Device) => expect.poll(() => new URL(device.url()).hash);

/** The history entry of a dialog or a menu is taken back a moment after that has closed. */
export const pageIsOnTop = (device: Device) => device.waitForFunction(() => !history.state?.quillonCovers);

/** Draws the view anew from all that the page knows by now. */
export const redraw = (device: Device): Promise<void> =>
  device.evaluate(() => void dispatchEvent(new HashChangeEvent('hashchange')));

export const waitForText = (device: Device, text: string): Promise<void> => device.getByText(text).first().waitFor();

/** To be evaluated in the page: nothing covers the element's beginning. */
export const isInSight = (element: Element): boolean => {
  const { left, top, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + 5, top + height / 2));
};

export const SKELETON = '/skeleton';

/** The main page's own markup, at an address that no guard knows, so that no page program runs. */
export const openSkeleton = async (device: Device): Promise<void> => {
  await device.route(`**${SKELETON}`, async (route) => route.fulfill({ response: await device.request.get('/') }));
  await device.goto(SKELETON);
};
