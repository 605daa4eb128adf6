// What the journeys ask of any screen. All of it polls, since most of what a page shows arrives after it.

import { expect } from 'vitest';
import type { Device } from './harness';

export const textOf = (device: Device, selector: string) => expect.poll(() => device.innerText(selector));

export const countOf = (device: Device, selector: string) => expect.poll(() => device.locator(selector).count());

export const focusIsOn = (device: Device, selector: string) => countOf(device, `${selector}:focus`).toBe(1);
