// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountHeaders, currentDeviceId, deviceHeaders, sourceHeaders, type DeviceFacts } from './device';

/**
 * The model is read between the last semicolon and "Build/". The text names both Chrome and
 * Safari, so the result depends on the order of the browser labels.
 */
const android = 'Mozilla/5.0 (Linux; Android 10; zh-cn; Model 7 Build/QKQ1; wv) Chrome/83.0 Safari/537.36';

/**
 * The longer screen side comes first and the time zone has characters outside ASCII, so that
 * sorting and stripping show in the hardware texts.
 */
const headersOf = (facts: Partial<DeviceFacts>) =>
  accountHeaders({
    userAgent: '',
    platform: '',
    touchPoints: 0,
    screenSides: [852, 393],
    pixelRatio: 3,
    language: 'zh-CN',
    timeZone: 'Asia/上海',
    processors: 8,
    memory: 0.5,
    ...facts,
  });

// The learner is read from the address, so one left there would reach the headers of the next
// test.
beforeEach(() => history.replaceState(null, '', '/'));
afterEach(() => void vi.restoreAllMocks());

// After the facts come the full name, its ASCII form and the family. In the second row 微信 is
// dropped from the ASCII form, leaving "Model 7"; in the last row nothing is left, so the family
// fills in as "other browser". A Mac with 5 touch points counts as an iPad.
test.each<[Partial<DeviceFacts>, string, string, string]>([
  [{ userAgent: android }, 'Model 7 Chrome', 'Model 7 Chrome', 'android'],
  [{ userAgent: `${android} MicroMessenger/8` }, 'Model 7 微信', 'Model 7', 'android'],
  [{ userAgent: '(Linux; Android 14; K) Chrome/120' }, 'Android Chrome', 'Android Chrome', 'android'],
  [{ userAgent: '(Macintosh) Safari/605', platform: 'MacIntel', touchPoints: 5 }, 'iPad Safari', 'iPad Safari', 'ios'],
  [{ userAgent: '(Windows NT 10.0) Chrome/120 Edg/120' }, 'Windows Edge', 'Windows Edge', 'windows'],
  [{}, '设备 浏览器', 'other browser', 'other'],
])('%j is called %s', (facts, name, asciiName, family) => {
  expect(headersOf(facts)).toMatchObject({
    'X-Device-Name-Encoded': encodeURIComponent(name),
    'X-Device-Name': asciiName,
    'X-Device-Family': family,
  });
});

test('the hardware texts are the same upright and sideways, and fit into a header', () => {
  // The sides 852 and 393 are sorted to 393x852, the ratio 3 is written as 3.00, and "Asia/上海"
  // shrinks to "Asia/".
  expect(headersOf({ userAgent: android })).toMatchObject({
    'X-Device-Physical-Profile': 'web-physical-v2|android|393x852|3.00|0|zh-CN|Asia/|8|0.5',
    'X-Device-Fingerprint': 'web-hardware-v1|Model 7|393x852|3.00|0|zh-CN|Asia/|8|0.5',
  });
});

test('the device id lasts as long as the storage does', () => {
  const id = currentDeviceId();
  expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(currentDeviceId()).toBe(id);
  localStorage.clear();
  expect(currentDeviceId()).not.toBe(id);
});

test('only the everyday set names the learner, and only one that a header can carry', () => {
  history.replaceState(null, '', '/?learner=K');
  expect([deviceHeaders(), accountHeaders(), sourceHeaders()].map((set) => set['X-BCN-Learner'])).toEqual([
    'K',
    undefined,
    undefined,
  ]);
  history.replaceState(null, '', '/?learner=小明');
  // The header is left out altogether rather than sent empty.
  expect(deviceHeaders()).not.toHaveProperty('X-BCN-Learner');
});

test('a stored id that cannot travel in a header is replaced', () => {
  localStorage.setItem('quillonDeviceId', '设备\n');
  expect(currentDeviceId()).toMatch(/^[\w-]+$/);
  // The new id has to be in the storage as well, or the next start would find the unusable one
  // again.
  expect(localStorage.getItem('quillonDeviceId')).toBe(currentDeviceId());
});

test('the browser is asked for the time zone only when the clock is in another one than at the last start', async () => {
  const asked = vi.spyOn(Intl, 'DateTimeFormat');
  const zoneOf = (headers: Record<string, string>) => headers['X-Device-Physical-Profile']!.split('|')[6];
  const startIn = async (clock: string, timeZone: string) => {
    // A fresh module has forgotten its zone, as after a restart, while the storage keeps what the
    // last start wrote.
    vi.resetModules();
    vi.spyOn(Date.prototype, 'toString').mockReturnValue(`Sun Dec 27 2026 07:55:54 ${clock}`);
    asked.mockImplementation(() => ({ resolvedOptions: () => ({ timeZone }) }) as Intl.DateTimeFormat);
    const device = await import('./device');
    // The second call of each start is answered from the module's own memory.
    return [device.accountHeaders(), device.accountHeaders()].map(zoneOf);
  };
  expect(await startIn('GMT+0800 (中国标准时间)', 'Asia/Shanghai')).toEqual(['Asia/Shanghai', 'Asia/Shanghai']);
  // The clock's words are unchanged, so the stored name is used and "never asked" must not appear.
  expect(await startIn('GMT+0800 (中国标准时间)', 'never asked')).toEqual(['Asia/Shanghai', 'Asia/Shanghai']);
  // The offset is the same, but the words in brackets differ, and that is enough to ask again.
  expect(await startIn('GMT+0800 (新加坡标准时间)', 'Asia/Singapore')).toEqual(['Asia/Singapore', 'Asia/Singapore']);
  expect(asked).toHaveBeenCalledTimes(2);
});
