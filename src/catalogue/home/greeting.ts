// The greeting of the home page: by the hour, and with the weather of a city if the learner has chosen one.

import { focusQuietly, partOf } from '../../core/elements';
import { renderV4Icon } from '../../core/shell/icons';
import { createTurns } from '../../core/late_answers';
import type { Lifetime } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { asRecord, asText, hasKey, type JsonRecord } from '../../core/values/outside';
import { state } from '../../core/state';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import type { JsonApi } from '../../core/session/transport';
import { cachedRequest } from './cached_requests';

const CITY_KEY = 'bcnHomeWeatherCityV1';
/**
 * The page refreshes far more often than this. Until a reply reaches this age, `cachedRequest`
 * hands it out again.
 */
const WEATHER_LASTS = 15 * 60_000;
/**
 * Also serves as the test for evening, so `greetingAt` must return this very constant.
 */
const EVENING = '晚上好';

/**
 * The keys are stored on the device and sent in the weather request, so renaming one loses a
 * learner's choice. The empty key stands for no city.
 */
const cities = {
  '': '不使用城市天气',
  beijing: '北京',
  shanghai: '上海',
  guangzhou: '广州',
  shenzhen: '深圳',
  hangzhou: '杭州',
  chengdu: '成都',
  chongqing: '重庆',
  wuhan: '武汉',
  nanjing: '南京',
  suzhou: '苏州',
  xian: '西安',
  tianjin: '天津',
  hongkong: '香港',
  macau: '澳门',
};

const weatherIcons = { night: 'moon', clear: 'sun', cloudy: 'cloud' } as const;

/**
 * The ranges include their first hour: 5 to 10 is morning, 11 to 13 noon, 14 to 17 afternoon, and
 * the rest evening.
 */
export const greetingAt = (date = new Date()): string => {
  const hour = date.getHours();
  if (hour < 5 || hour >= 18) return EVENING;
  if (hour < 11) return '早上好';
  return hour < 14 ? '中午好' : '下午好';
};

export const homeGreetingControl = (): Markup => {
  const greeting = greetingAt();
  const evening = greeting === EVENING;
  const face = html`
    <span data-weather-icon>${evening && renderV4Icon('moon')}</span><span data-greeting-text>${greeting}</span>`;
  // Without a select `bindGreeting` has no city to listen to, and its updates only follow the
  // hour.
  if (state.supportConfig?.weather === false) return html`<div data-weather="${evening && 'night'}">${face}</div>`;
  const selectedCity = deviceStorage().getItem(CITY_KEY);
  const options = Object.entries(cities).map(
    ([id, name]) => html`<option value="${id}" ${id === selectedCity && 'selected'}>${name}</option>`,
  );
  return html`
    <details data-weather="${evening && 'night'}">
      <summary title="设置问候天气城市">${face}</summary>
      <label>天气城市（选填）<select data-weather-city>${options}</select></label>
    </details>`;
};

/**
 * The hour is read again here, so a reply that arrives once evening has begun still gives the
 * moon. By day the kind is used only if the reply says outright that it is day.
 */
const weatherKind = (reply: JsonRecord | null): string => {
  if (greetingAt() === EVENING) return 'night';
  const weather = asRecord(reply?.weather);
  return weather.day === true ? asText(weather.kind) : '';
};

/** Binds the control for the lifetime, and returns the function that brings it up to date. */
export const bindGreeting = (header: HTMLElement, request: JsonApi, lifetime: Lifetime): (() => Promise<void>) => {
  const disclosure = partOf<HTMLDetailsElement>(header, '[data-weather]');
  const city = header.querySelector<HTMLSelectElement>('[data-weather-city]');
  const turns = createTurns();
  lifetime.add(turns.cancel);

  const paint = (reply: JsonRecord | null) => {
    const told = weatherKind(reply);
    // A kind without an icon is treated like no weather, so "rain" would show nothing.
    const kind = hasKey(weatherIcons, told) ? told : '';
    // The attribute records what is painted, which spares the icon a redraw at each refresh.
    if (disclosure.dataset.weather === kind) return;
    disclosure.dataset.weather = kind;
    setMarkup(partOf(header, '[data-weather-icon]'), kind && renderV4Icon(weatherIcons[kind]));
  };

  const update = async () => {
    // Taken before anything else, so that a reply still awaited for an earlier city is not painted
    // over this update.
    const stillCounts = turns.take();
    partOf(header, '[data-greeting-text]').textContent = greetingAt();
    if (!city?.value || greetingAt() === EVENING) return paint(null);
    const path = `/api/v3/magazine/weather?city=${encodeURIComponent(city.value)}`;
    const reply = await cachedRequest(request, path, WEATHER_LASTS);
    if (stillCounts()) paint(reply);
  };

  if (!city) return update;
  lifetime.listen(city, 'change', () => {
    tryStore(deviceStorage(), CITY_KEY, city.value || null);
    disclosure.open = false;
    // The select that had the focus is now hidden in the closed control, so the focus moves to the
    // part that stays visible.
    focusQuietly(partOf(disclosure, 'summary'));
    // Removes the former city's weather at once, as the new reply may be slow or fail.
    paint(null);
    void update();
  });
  return update;
};
