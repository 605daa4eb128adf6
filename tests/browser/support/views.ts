// Every view that the wiring names, as routes that show one, and the way from one to the next.

import { expect } from 'vitest';
import { wirings } from '../../../src/app/wiring/all_folders';
import { visit, type Device } from './harness';
import { lighthouse } from './player';

export const views = wirings.flatMap(({ views = {} }) => Object.keys(views));

/** The ids with which the views that need one are opened. Nothing is called "gone". */
const routeIds: Record<string, string[]> = {
  content: [lighthouse.id, 'gone'],
  watch: [
    'gone',
    ...['watch', 'understand', 'listen', 'read', 'write', 'think'].map((mode) => `${lighthouse.id}/${mode}`),
  ],
  learn: [lighthouse.id, 'gone'],
  transcript: [lighthouse.id, 'gone'],
  magazine: ['issue-4', 'issue-5', 'gone'],
  'level-route': ['starter', 'gone'],
  path: ['everyday-listening-foundation', 'gone'],
  learning: ['courses', 'review'],
  'course-records': ['', 'playback'],
};

export const everyRoute = views.flatMap((view) => routeIds[view]?.map((id) => `${view}/${id}`) ?? view);

/** Gives a function that waits until the page has all that it asked for. Call it before the page is opened. */
export const followRequests = (device: Device): ((message?: string) => Promise<void>) => {
  const asked = new Set<unknown>();
  device.on('request', (request) => request.resourceType() !== 'media' && asked.add(request));
  device.on('requestfinished', (request) => asked.delete(request));
  device.on('requestfailed', (request) => asked.delete(request));
  return (message) => expect.poll(() => asked.size, { message }).toBe(0);
};

/** Gives a function that shows a route, and waits until the view has all that it asked for. */
export const beginWalk = async (device: Device, page = '/'): Promise<(route: string) => Promise<void>> => {
  const allHasCome = followRequests(device);
  // The legacy interface asks for the session only where the device remembers one.
  await visit(device, 'about');
  // The browser never reports the end of what a page asks for while it is being left.
  await device.waitForLoadState('networkidle');
  await device.goto(`${page}#about`);
  await device.waitForSelector('body[data-view=about]');
  return async (route) => {
    await device.evaluate(async (hash) => {
      location.hash = hash;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }, route);
    await allHasCome(route);
  };
};
