// A learner's device for tests, pictures and the bench: one page in a browser context of its own.

import { randomUUID } from 'node:crypto';
import type { Browser, Page } from 'playwright-core';
import { sampleAccount } from '../server/accounts/sample_account';

export type Device = Page;

export const screenSizes = {
  small: { width: 360, height: 640 },
  phone: { width: 390, height: 844 },
  tablet: { width: 820, height: 1180 },
  desktop: { width: 1280, height: 800 },
} as const;

export interface DeviceOptions {
  /** A phone unless told otherwise. All but the desktop have a touch screen. */
  size?: keyof typeof screenSizes;
  theme?: 'C' | 'D';
  pixelRatio?: number;
  /** Signed in to the sample account. */
  signedIn?: boolean;
  /** What local storage holds before the first visit. */
  storage?: Record<string, string>;
  /** Runs in every document before its own scripts. */
  initScript?: string | (() => void);
}

const deviceIdKey = 'quillonDeviceId';

/** Gives the device a session without the sign-in screen. A page that is already open notices at its next load. */
export const signIn = async (device: Device, { phone, password } = sampleAccount): Promise<void> => {
  const stored = (await device.context().storageState()).origins.flatMap(({ localStorage }) => localStorage);
  const deviceId = stored.find(({ name }) => name === deviceIdKey)?.value ?? randomUUID();
  const reply = await device.request.post('/api/auth/login', {
    headers: { 'X-Device-Id': deviceId },
    data: { phone, password },
  });
  if (!reply.ok()) throw new Error(`Signing in as ${phone} failed: ${await reply.text()}`);
};

/** The device shows nothing yet; addresses given to `goto` are relative to `origin`. */
export const createDevice = async (browser: Browser, origin: string, options: DeviceOptions = {}): Promise<Device> => {
  const { size = 'phone', theme, signedIn, initScript } = options;
  const storage = { [deviceIdKey]: randomUUID(), ...(theme && { quillonAppearanceV1: theme }), ...options.storage };
  const context = await browser.newContext({
    baseURL: origin,
    viewport: screenSizes[size],
    deviceScaleFactor: options.pixelRatio,
    hasTouch: size !== 'desktop',
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    storageState: {
      cookies: [],
      origins: [{ origin, localStorage: Object.entries(storage).map(([name, value]) => ({ name, value })) }],
    },
  });
  if (initScript) await context.addInitScript(initScript);
  const device = await context.newPage();
  if (signedIn) await signIn(device);
  return device;
};

/** Opens a hash route of the main page, such as 'library', and waits until the opening screen has gone. */
export const visit = async (device: Device, route = ''): Promise<void> => {
  await device.goto(route ? `/#${route}` : '/');
  await device.waitForFunction(() => !document.querySelector('.v3-launch'));
};

export interface Point {
  x: number;
  y: number;
}

/** For drags. Playwright has no finger that moves, and its mouse asks Chromium 83 for something that it lacks. */
export const pointerOn = async (device: Device, kind: 'mouse' | 'finger') => {
  const tools = await device.context().newCDPSession(device);
  let last: Point = { x: 0, y: 0 };
  const step =
    (mouse: 'mousePressed' | 'mouseMoved' | 'mouseReleased', finger: 'touchStart' | 'touchMove' | 'touchEnd') =>
    async (point = last): Promise<void> => {
      last = point;
      await (kind === 'mouse'
        ? tools.send('Input.dispatchMouseEvent', { type: mouse, ...point, button: 'left', clickCount: 1 })
        : tools.send('Input.dispatchTouchEvent', { type: finger, touchPoints: finger === 'touchEnd' ? [] : [point] }));
    };
  return {
    press: step('mousePressed', 'touchStart'),
    move: step('mouseMoved', 'touchMove'),
    release: step('mouseReleased', 'touchEnd'),
  };
};
