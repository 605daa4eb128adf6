// A stand-in for the Android host: it hands the bridge a token, records the actions, and sends the host's events.

import type { Device } from './harness';

interface HostCall {
  action: string;
  data: Record<string, unknown>;
}

interface HostSettings {
  token: string;
  tablet: boolean;
  volume: number;
}

declare global {
  interface Window {
    hostCalls?: HostCall[];
  }
}

/** Runs in the page, so it can use nothing from this file. */
const injectHost = ({ token, tablet, volume }: HostSettings): void => {
  const calls: HostCall[] = (window.hostCalls = []);
  const requireToken = (given: string) => {
    if (given !== token) throw new Error('The host was called without its token.');
  };
  window.QlwNativeHost = {
    send: (given, action, json) => {
      requireToken(given);
      calls.push({ action, data: JSON.parse(json) });
    },
    mediaVolume: (given) => {
      requireToken(given);
      return volume;
    },
  };

  // The real host fills the tag while it serves the page. An observer hears of the tag before its script runs.
  const parsing = new MutationObserver(() => {
    const tag = document.querySelector<HTMLScriptElement>('script[data-token]');
    if (!tag) return;
    Object.assign(tag.dataset, { token, tablet: String(tablet) });
    parsing.disconnect();
  });
  parsing.observe(document, { childList: true, subtree: true });
};

/** Call it before the device's first visit. */
export const installAndroidHost = async (device: Device, settings: Partial<HostSettings> = {}) => {
  await device.addInitScript(injectHost, { token: 'bridge-token', tablet: false, volume: 7, ...settings });
  const calls = () => device.evaluate(() => window.hostCalls ?? []);
  return {
    /** Everything that the open page has sent, oldest first. */
    calls,
    /** The records that the open page has sent with one action. */
    received: async (action: string) =>
      (await calls()).filter((call) => call.action === action).map(({ data }) => data),
    dispatch: (event: string, detail?: object) =>
      device.evaluate(({ event, detail }) => void window.dispatchEvent(new CustomEvent(event, { detail })), {
        event,
        detail,
      }),
  };
};
