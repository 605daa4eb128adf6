// How this device introduces itself to the server, and the sets of request headers that carry it.

import { createLooseId } from '../values/ids';
import { learnerHeaders } from './learner_scope';
import { deviceStorage, setAside, tryStore } from '../storage/storage';

export const DEVICE_ID_KEY = 'quillonDeviceId';
const TIME_ZONE_KEY = 'quillonTimeZone';
const NAME_LENGTH = 80;
const PROFILE_LENGTH = 560;

export type DeviceHeaders = Record<string, string>;

/** What the web view reports about itself. */
export interface DeviceFacts {
  userAgent: string;
  platform: string;
  touchPoints: number;
  screenSides: number[];
  pixelRatio: number;
  language: string;
  timeZone: string;
  processors: number;
  memory: number;
}

/** The clock's own words for its zone, and the zone's name: "GMT+0800 (中国标准时间)|Asia/Shanghai". */
let knownZone = '';

/**
 * Every request needs the name, and asking for it costs an old phone several frames of its start. So the device
 * remembers it until the clock calls its zone something else.
 */
const timeZoneName = (): string => {
  const clock = `${/GMT.*/.exec(String(new Date()))?.[0]}|`;
  if (!knownZone.startsWith(clock)) knownZone = deviceStorage().getItem(TIME_ZONE_KEY) ?? '';
  if (!knownZone.startsWith(clock)) {
    knownZone = clock + (Intl.DateTimeFormat().resolvedOptions().timeZone || '');
    tryStore(deviceStorage(), TIME_ZONE_KEY, knownZone);
  }
  return knownZone.slice(clock.length);
};

const readDeviceFacts = (): DeviceFacts => {
  const browser: Navigator & { userAgentData?: { platform?: string }; deviceMemory?: number } = navigator;
  return {
    userAgent: browser.userAgent || '',
    platform: browser.userAgentData?.platform || browser.platform || '',
    touchPoints: browser.maxTouchPoints || 0,
    screenSides: [screen.width || 0, screen.height || 0],
    pixelRatio: window.devicePixelRatio || 1,
    language: browser.language || '',
    timeZone: timeZoneName(),
    processors: browser.hardwareConcurrency || 0,
    memory: browser.deviceMemory || 0,
  };
};

// The id of a device that can store nothing. It lasts as long as the page.
let unstoredDeviceId = '';

export const currentDeviceId = (): string => {
  const known = deviceStorage().getItem(DEVICE_ID_KEY) ?? '';
  // The id travels in a header, where other characters would make every request throw.
  if (/^[\x21-\x7e]{1,160}$/.test(known)) return known;
  if (unstoredDeviceId) return unstoredDeviceId;
  if (known) setAside(deviceStorage(), DEVICE_ID_KEY, known);
  const id = createLooseId();
  if (!tryStore(deviceStorage(), DEVICE_ID_KEY, id)) unstoredDeviceId = id;
  return id;
};

const explicitDevice = ({ userAgent }: DeviceFacts) => /Device\/\(([^)]*)\)/i.exec(userAgent)?.[1] ?? '';

const androidModel = ({ userAgent }: DeviceFacts) => /Android[^)]*;\s*([^;()]+?)\s+Build\//i.exec(userAgent)?.[1] ?? '';

// An iPad asks for desktop pages and calls itself a Mac; only its touch points give it away.
const isDisguisedIpad = ({ platform, touchPoints }: DeviceFacts) => /MacIntel/i.test(platform) && touchPoints > 1;

const browserLabels: [RegExp, string][] = [
  [/discover\//i, 'Discover'],
  [/baiduboxapp/i, '百度'],
  [/MicroMessenger/i, '微信'],
  [/MiuiBrowser/i, '小米浏览器'],
  [/SamsungBrowser/i, '三星浏览器'],
  [/Edg\//, 'Edge'],
  [/Chrome\//, 'Chrome'],
  [/Firefox\//, 'Firefox'],
  [/Safari\//, 'Safari'],
];

const platformLabel = (facts: DeviceFacts): string => {
  const { userAgent } = facts;
  if (/iPad/i.test(userAgent) || isDisguisedIpad(facts)) return 'iPad';
  if (/iPhone/i.test(userAgent)) return 'iPhone';
  if (/Android/i.test(userAgent)) return androidModel(facts) || 'Android';
  if (/Windows/i.test(userAgent)) return 'Windows';
  if (/Macintosh|Mac OS X/i.test(userAgent)) return 'Mac';
  if (/Linux/i.test(userAgent)) return 'Linux';
  return facts.platform || '设备';
};

const tidyName = (name: string, unwanted: RegExp) =>
  name.replace(unwanted, ' ').replace(/\s+/g, ' ').trim().slice(0, NAME_LENGTH);

const currentDeviceName = (facts: DeviceFacts): string => {
  const browser = browserLabels.find(([pattern]) => pattern.test(facts.userAgent))?.[1] ?? '浏览器';
  return tidyName(`${platformLabel(facts)} ${browser}`, /[^\x20-\x7e\u4e00-\u9fff]/g);
};

const currentDeviceFamily = (facts: DeviceFacts): string => {
  const { userAgent, platform } = facts;
  if (/Android/i.test(userAgent)) return 'android';
  if (/iPhone|iPad|iPod/i.test(userAgent) || isDisguisedIpad(facts)) return 'ios';
  if (/Windows/i.test(userAgent + platform)) return 'windows';
  if (/Macintosh|Mac OS X/i.test(userAgent) || /Mac/i.test(platform)) return 'mac';
  return /Linux/i.test(userAgent + platform) ? 'linux' : 'other';
};

const hardwareText = (version: string, kind: string, facts: DeviceFacts): string => {
  const sides = facts.screenSides.map(Math.round).sort((one, other) => one - other);
  const { pixelRatio, touchPoints, language, timeZone, processors, memory } = facts;
  return [version, kind, sides.join('x'), pixelRatio.toFixed(2), touchPoints, language, timeZone, processors, memory]
    .join('|')
    .replace(/[^\x20-\x7e]/g, '')
    .slice(0, PROFILE_LENGTH);
};

const currentDevicePhysicalProfile = (facts: DeviceFacts): string =>
  hardwareText('web-physical-v2', currentDeviceFamily(facts), facts);

const currentDeviceFingerprint = (facts: DeviceFacts): string =>
  hardwareText('web-hardware-v1', explicitDevice(facts) || androidModel(facts) || facts.platform || 'device', facts);

const asciiDeviceNameHeader = (name: string, family: string): string =>
  tidyName(name, /[^\x20-\x7e]/g) || `${family} browser`;

/** For requests about the account rather than one of its learners. */
export const accountHeaders = (facts = readDeviceFacts()): DeviceHeaders => {
  const name = currentDeviceName(facts);
  const family = currentDeviceFamily(facts);
  return {
    'X-Device-Id': currentDeviceId(),
    'X-Device-Name': asciiDeviceNameHeader(name, family),
    'X-Device-Name-Encoded': encodeURIComponent(name),
    'X-Device-Fingerprint': currentDeviceFingerprint(facts),
    'X-Device-Family': family,
    'X-Device-Physical-Profile': currentDevicePhysicalProfile(facts),
  };
};

/** The everyday set: the device and, in a learner space, the learner. */
export const deviceHeaders = (): DeviceHeaders => ({ ...learnerHeaders(), ...accountHeaders() });

/** For sign-in and the source service. */
export const sourceHeaders = (): DeviceHeaders => ({ ...accountHeaders(), 'X-BCN-Source-Request': '1' });
