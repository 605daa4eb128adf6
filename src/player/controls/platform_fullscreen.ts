// Under which names does this web view offer fullscreen? Older ones know only the prefixed forms.

import { wait } from '../../core/lifetime';

/** Some web views offer fullscreen, and then neither grant nor refuse it. */
const PLATFORM_WAIT = 1000;

const firstMember = (holder: object, names: readonly string[]): unknown =>
  names.map((name): unknown => Reflect.get(holder, name)).find(Boolean);

export const FULLSCREEN_CHANGES = 'fullscreenchange webkitfullscreenchange';

export const fullscreenElement = (): unknown =>
  firstMember(document, ['fullscreenElement', 'webkitFullscreenElement', 'msFullscreenElement']);

const askForFullscreen = async (element: HTMLElement): Promise<boolean> => {
  const prefixed = firstMember(element, ['webkitRequestFullscreen', 'msRequestFullscreen']);
  try {
    if (element.requestFullscreen) await element.requestFullscreen({ navigationUI: 'hide' });
    else if (typeof prefixed === 'function') await prefixed.call(element);
    else return false;
    return true;
  } catch {
    return false;
  }
};

/** Says whether the fullscreen was granted in time. */
export const enterPlatformFullscreen = (element: HTMLElement): Promise<boolean> =>
  Promise.race([askForFullscreen(element), wait(PLATFORM_WAIT).then(() => fullscreenElement() === element)]);

export const leavePlatformFullscreen = async (): Promise<void> => {
  const exit = firstMember(document, ['exitFullscreen', 'webkitExitFullscreen', 'msExitFullscreen']);
  try {
    if (typeof exit === 'function') await exit.call(document);
  } catch {
    // If leaving fails, the platform's next event still puts the page right.
  }
};
