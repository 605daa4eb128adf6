// A stand-in for the iOS-style shell: it records the page's messages, and offers an audio session.

import type { Device } from './harness';

declare global {
  interface Window {
    shellMessages?: [listener: string, message: string][];
  }
}

/** Runs in the page, so it can use nothing from this file. */
const injectShell = (): void => {
  const messages: [string, string][] = (window.shellMessages = []);
  const handlers = ['quillonStartup', 'quillonAppearance', 'quillonAudio', 'quillonDownloads'].map((listener) => [
    listener,
    { postMessage: (message: string) => messages.push([listener, message]) },
  ]);
  Object.assign(window, { webkit: { messageHandlers: Object.fromEntries(handlers) } });
  Object.assign(navigator, { audioSession: { type: 'auto' } });
};

/** Call it before the device's first visit. */
export const installIosShell = async (device: Device) => {
  await device.addInitScript(injectShell);
  return {
    /** What the open page has posted to one listener, oldest first. */
    received: async (listener: string) => {
      const messages = await device.evaluate(() => window.shellMessages ?? []);
      return messages.filter(([name]) => name === listener).map(([, message]) => message);
    },
    audioSession: () => device.evaluate(() => navigator.audioSession?.type),
  };
};
