// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "disableIframePageLoading": true } }
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Course } from '../catalogue/course';
import { partOf } from '../core/elements';
import { elementFrom, html, setMarkup, type MarkupValue } from '../core/markup';
import { state } from '../core/state';
import { mountGameHost, v3Challenge } from './practice_game';

/**
 * Tests the practice game without a server: the markup is drawn from a one-course catalogue, and
 * documents made by hand stand in for the framed pages. `mountGame` builds on `drawChallenge`, and
 * its `load` puts a page into the frame and fires the load event that the host listens to. Time is
 * faked, so the limit of 15 seconds passes at once.
 */
const drawChallenge = (publicPracticeUrl: string): HTMLElement => {
  state.currentId = 'kids-1';
  state.v3Catalog = [{ id: 'kids-1', title: 'Snail', challenge: { publicPracticeUrl } } as Course];
  return elementFrom(v3Challenge());
};

const mountGame = () => {
  const view = drawChallenge('/game-experience/snail/');
  const frame = partOf(view, 'iframe');
  const load = (address: string, markup: MarkupValue = '') => {
    const page = document.implementation.createHTMLDocument();
    // A document created this way has no address of its own choosing, so an own property covers
    // the built-in `URL`. Relative addresses are resolved against the test page, as `readGamePage`
    // needs an absolute one.
    Object.defineProperty(page, 'URL', { value: new URL(address, location.href).href });
    setMarkup(page.body, markup);
    // Has to be configurable, because a second `load` defines the property again.
    Object.defineProperty(frame, 'contentDocument', { value: page, configurable: true });
    frame.dispatchEvent(new Event('load'));
    return page;
  };
  // The host inspects the frame as soon as it is mounted, so a blank page has to be there first.
  // It counts as loading.
  load('about:blank');
  const onCourse = vi.fn<(id: string) => void>();
  const dispose = mountGameHost(view, { onCourse });
  const status = () => partOf(view, '[data-game-status]').textContent;
  return { frame, retry: partOf(view, '[data-game-retry]'), load, status, onCourse, dispose };
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Each address fails for its own reason. For example, `javascript:/game-experience/` has the right
// path but not the page's origin, and the one with `..` has left the game folder once it is
// resolved.
test.each([
  '',
  'https://elsewhere.example/game-experience/snail/',
  '//elsewhere.example/game-experience/snail/',
  'javascript:/game-experience/',
  '/game-experience/../v3-account-deletion.html',
  'http://[',
])('the address "%s" gets no frame', (address) => {
  const view = drawChallenge(address);
  expect(view.querySelector('iframe')).toBeNull();
  expect(view.textContent).toContain('本集暂无已开放练习');
});

test('a game is ready when it has drawn a button, and then runs out of no time', async () => {
  const { frame, load, status } = mountGame();
  const page = load('/game-experience/snail/', html`<div id="root"></div>`);
  expect(frame.getAttribute('aria-busy')).toBe('true');
  setMarkup(partOf(page, '#root'), html`<button></button>`);
  // The observer reports the new button asynchronously, so the awaiting variant is needed: it lets
  // the report clear the time limit before the limit is reached.
  await vi.advanceTimersByTimeAsync(15_000);
  expect([frame.getAttribute('aria-busy'), frame.hidden, status()]).toEqual(['false', false, '']);
});

test('a game that never comes can be loaded again, and an error page fails at once', () => {
  const { frame, retry, load, status } = mountGame();
  vi.advanceTimersByTime(15_000);
  expect([frame.hidden, retry.hidden]).toEqual([true, false]);
  retry.click();
  expect([frame.hidden, retry.hidden]).toEqual([false, true]);
  // This page has the right path but neither `#app` nor `#root`, so it fails without any time
  // passing.
  load('/game-experience/snail/', 'Not found');
  expect(status()).toContain('练习未能加载');
});

test('a game hands over to the course that it names', () => {
  const { load, onCourse } = mountGame();
  load('/?contentId=42');
  expect(onCourse).toHaveBeenCalledExactlyOnceWith('kids-42');
});

test('a host that has ended reports no failure', () => {
  const { retry, dispose } = mountGame();
  dispose();
  // Ending the host has cleared the limit, so its `show('failed')` never runs and the retry button
  // stays hidden.
  vi.advanceTimersByTime(15_000);
  expect(retry.hidden).toBe(true);
});
