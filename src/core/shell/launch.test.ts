// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { partOf } from '../elements';
import { launch, launchView } from './launch';
import { setMarkup } from '../markup';

const reported = vi.fn<(message: unknown) => void>();

const drawSplash = () => {
  setMarkup(document.body, launchView());
  return partOf(document, '.v3-launch');
};
const detail = () => partOf(document, '[data-launch-detail]').textContent;
const retry = () => partOf(document, '[data-launch-retry]');

beforeEach(() => {
  vi.useFakeTimers();
  reported.mockClear();
  // Stands in for the native shell, so that the tests can read what `launch` reports to it.
  window.webkit = { messageHandlers: { quillonStartup: { postMessage: reported } } };
});
afterEach(() => void vi.useRealTimers());

// The second `mount` gets the same element and returns early. If it started the timers anew, the
// offer would come only at 31,999 ms.
test('the offer to reconnect comes 16 s after the splash was mounted, however often that is repeated', () => {
  const splash = drawSplash();
  launch.mount(splash);
  vi.advanceTimersByTime(15_999);
  launch.mount(splash);
  expect([splash.dataset.launchState, retry().hidden]).toEqual(['slow', true]);
  vi.advanceTimersByTime(1);
  expect([detail(), retry().hidden]).toEqual(['仍在连接，可检查网络后重试', false]);
});

// `fail` ends the timers of `mount`, and `finish` returns early because the splash is still in the
// document, so `ready` is not reported.
test('a failure outlasts the timers and the end of the start-up', () => {
  launch.mount(drawSplash());
  launch.fail('打不开', '记录还在');
  launch.finish();
  vi.runAllTimers();
  expect(detail()).toBe('记录还在');
  expect(reported.mock.calls.flat()).toEqual(['waiting', 'error']);
});

// The second `drawSplash` replaces the body, which takes the mounted splash out of the document.
// `fail` then looks for the one that is there.
test('a failure is shown on the splash that is in the document, not on one that was replaced', () => {
  launch.mount(drawSplash());
  const current = drawSplash();
  launch.fail();
  expect(current.dataset.launchState).toBe('error');
});

test('once the splash is gone, stages and failures are not reported', () => {
  const splash = drawSplash();
  launch.mount(splash);
  splash.remove();
  launch.stage('courses');
  expect(launch.fail()).toBe(false);
  launch.finish();
  expect(reported.mock.calls.flat()).toEqual(['waiting', 'ready']);
});

// The second failure replaces the click listener of the first instead of adding another, and the
// first click ends it before it reloads.
test('the page is reloaded once, also after two failures and two clicks', () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {});
  drawSplash();
  launch.fail();
  launch.fail();
  retry().click();
  retry().click();
  expect(reload).toHaveBeenCalledOnce();
  expect(retry().textContent).toBe('正在重新连接…');
});

test('after a failure the page is reloaded as soon as the network is back', () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {});
  // Spying again on a method that is already spied on returns the same spy, so the calls of the
  // test before would still be counted.
  reload.mockClear();
  launch.mount(drawSplash());
  window.dispatchEvent(new Event('online'));
  // Only `fail` listens for `online`. A splash that is still waiting isn't interrupted.
  expect(reload).not.toHaveBeenCalled();
  launch.fail();
  window.dispatchEvent(new Event('online'));
  expect(reload).toHaveBeenCalledOnce();
});
