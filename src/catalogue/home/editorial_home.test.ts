// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { partOf } from '../../core/elements';
import { elementFrom, html } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import type { JsonRecord } from '../../core/values/outside';
import type { Course } from '../course';
import { homeEditorialHero, mountEditorialHome } from './editorial_home';
import { greetingAt } from './greeting';

/**
 * The same interval at which the mounted home page refreshes itself.
 */
const MINUTE = 60_000;
const issue = { id: 'issue-7', number: 7, title: '一片森林', durationSeconds: 125 };

// Replies are remembered for as long as the page lives, so each test has a day of its own.
let day = 0;

beforeEach(() => {
  localStorage.clear();
  startAppState();
  // Nine in the morning lies outside the evening, in which no weather would be asked for.
  vi.useFakeTimers({ now: new Date(2026, 9, (day += 1), 9) });
});
afterEach(() => void vi.useRealTimers());

type Replies = (JsonRecord | Promise<JsonRecord>)[];

/** Replies are given in their order; when none is left, the request fails. */
const service = (replies: Replies) =>
  vi.fn(async (_path: string) => replies.shift() ?? Promise.reject(new Error('offline')));

/**
 * The weather has a service of its own, so the calls for issues and for weather can be counted
 * apart. The same course goes into the markup and into `latestCourse`, so the first refresh finds
 * the card it expects.
 */
const mountHome = async (replies: Replies, course?: Course, weatherReplies: Replies = []) => {
  const root = elementFrom(html`<div>${homeEditorialHero({ authed: true }, {}, { magazine: course })}</div>`);
  document.body.replaceChildren(root);
  const [request, askWeather] = [service(replies), service(weatherReplies)];
  const dispose = mountEditorialHome(
    root,
    (path) => (path.includes('/weather') ? askWeather : request)(path),
    () => course,
  );
  onTestFinished(dispose);
  // Moves no time, but lets the promises of the first refresh settle before a test looks at the
  // page.
  await vi.advanceTimersByTimeAsync(0);
  return {
    root,
    request,
    askWeather,
    dispose,
    // Looked up anew at each call, because a written card replaces the one before it.
    card: () => partOf(root, '.bcn-magazine-card'),
    weather: () => partOf(root, '[data-weather]').dataset.weather,
  };
};

test('the greeting follows the hour', () => {
  // The last minute of each hour shows that only the hour decides: 4:59 is still evening, 17:59
  // still afternoon.
  const greetings = [4, 5, 10, 11, 13, 14, 17, 18].map((hour) => greetingAt(new Date(2026, 9, 1, hour, 59)));
  expect(greetings).toEqual(['晚上好', '早上好', '早上好', '中午好', '中午好', '下午好', '下午好', '晚上好']);
});

test('an issue that the catalogue holds opens in the player, and nothing is asked', async () => {
  // With a course at hand the update returns before it asks for anything. The number 7 comes out
  // of the id and is shown as 007.
  const { card, request } = await mountHome([], { id: 'bcn-magazine-issue-7', titleZh: '一片森林' });
  const { route, course } = card().dataset;
  expect([route, course]).toEqual(['watch', 'bcn-magazine-issue-7']);
  expect(card().textContent).toContain('第 007 期');
  expect(request).not.toHaveBeenCalled();
});

test('a failure leaves an issue where it is, but replaces the note that there is none', async () => {
  // One reply is used at mounting and one at each minute's refresh, since a minute outlasts the
  // time that a reply is kept. The second has an id that is refused, the third says that there is
  // no issue, and for the fourth none is left, so the request fails.
  const { card } = await mountHome([{ issue }, { issue: { id: '../x' } }, { issue: null }]);
  const shown = [];
  for (let minute = 0; minute < 4; minute += 1) {
    shown.push(partOf(card(), 'strong').textContent);
    await vi.advanceTimersByTimeAsync(MINUTE);
  }
  expect(shown).toEqual(['一片森林', '一片森林', '首期待发布', '外刊内容暂未接通']);
});

test('a redraw uses the reply of a moment ago, and the reload button does not', async () => {
  // The clock stands still between the two homes, so the second gets the damaged reply from the
  // cache and its own service is not called. The button drops that reply, and only then is the
  // good issue fetched.
  (await mountHome([{ issue: 'damaged' }])).dispose();
  const { root, card, request } = await mountHome([{ issue }]);
  expect(request).not.toHaveBeenCalled();

  partOf(root, '[data-magazine-retry]').click();
  await vi.advanceTimersByTimeAsync(0);
  // The 125 seconds of the issue become 2 minutes and 5 seconds. Every kind of white space is made
  // a plain one before comparing.
  expect(partOf(card(), 'small').textContent?.replace(/\s/g, ' ')).toBe('1 篇精读 · 3 则趣闻 · 2 分 5 秒');
});

test('a home page that was left neither paints nor asks again', async () => {
  // The reply arrives 100 ms after mounting, when the home page has been disposed of, so the
  // loading note must stay. The five minutes would reveal an interval that was still running.
  const late = new Promise<JsonRecord>((resolve) => setTimeout(resolve, 100, { issue }));
  const { card, request, dispose } = await mountHome([late]);
  dispose();
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  expect(card().textContent).toContain('正在读取最新一期…');
  expect(request).toHaveBeenCalledOnce();
});

test('a chosen city is remembered, and its weather lasts a quarter of an hour', async () => {
  const course = { id: 'issue' };
  const sunny = { weather: { day: true, kind: 'clear' } };
  const { root, askWeather, weather } = await mountHome([], course, [sunny, { weather: null }]);
  expect(weather()).toBe('');
  const city = partOf<HTMLSelectElement>(root, 'select');
  city.value = 'hangzhou';
  city.dispatchEvent(new Event('change'));
  expect(document.activeElement?.tagName).toBe('SUMMARY');
  // The refreshes of these 14 minutes all find the reply young enough, so one call is recorded.
  await vi.advanceTimersByTimeAsync(14 * MINUTE);
  expect([weather(), askWeather.mock.calls]).toEqual(['clear', [['/api/v3/magazine/weather?city=hangzhou']]]);
  expect(localStorage.getItem('bcnHomeWeatherCityV1')).toBe('hangzhou');

  // The reply is now exactly 15 minutes old and no longer counts as fresh. The second one has no
  // weather, which clears the icon but leaves the select in place.
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect([weather(), city.isConnected]).toEqual(['', true]);
});

test('in the evening the moon shows, whatever the city', async () => {
  localStorage.setItem('bcnHomeWeatherCityV1', 'hangzhou');
  // Set before mounting, because the markup already picks the moon by the hour.
  vi.setSystemTime(new Date(2026, 9, day, 18));
  const { weather, askWeather } = await mountHome([], { id: 'issue' });
  expect([weather(), askWeather.mock.calls]).toEqual(['night', []]);
});

test('where the server has no weather no city is to be chosen', async () => {
  // Must come before mounting: the setting is read when the control is drawn.
  Object.assign(state, { supportConfig: { weather: false } });
  const { root } = await mountHome([], { id: 'issue' });
  expect(partOf(root, '[data-greeting-text]').textContent).toBe('早上好');
  expect(root.querySelector('summary, select')).toBeNull();
});
