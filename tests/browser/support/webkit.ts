// The `test` of the journeys in WebKit, the engine of the iOS shell, with the little of WebDriver that they need.

import { vi } from 'vitest';
import { startWebKitDriver } from '../../../tools/browsers';
import { test as base } from './harness';

/** The protocol's name for an element in its answers. */
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf';
const PATIENCE = { timeout: 20_000, interval: 100 };

const post = async <Answer>(address: string, details: object): Promise<Answer> => {
  const reply = await fetch(address, { method: 'POST', body: JSON.stringify(details) });
  const { value } = (await reply.json()) as { value: Answer };
  if (!reply.ok) throw new Error(`${address}: ${JSON.stringify(value)}`);
  return value;
};

const openPage = async (driver: string) => {
  const browser = { 'webkitgtk:browserOptions': { args: ['--automation', '--autoplay-policy=allow'] } };
  const start = () => post<{ sessionId: string }>(`${driver}/session`, { capabilities: { alwaysMatch: browser } });
  const { sessionId } = await vi.waitFor(start, PATIENCE);
  const tell = <Answer = unknown>(command: string, details: object = {}) =>
    post<Answer>(`${driver}/session/${sessionId}/${command}`, details);

  /** Waits until the element is there and can be used. */
  const use = (selector: string, command: string, details?: object) =>
    vi.waitFor(async () => {
      const element = await tell<Record<string, string>>('element', { using: 'css selector', value: selector });
      await tell(`element/${element[ELEMENT]}/${command}`, details);
      return element;
    }, PATIENCE);

  // As narrow as a phone, or as the browser's own toolbar allows.
  await tell('window/rect', { width: 390, height: 844 });
  return {
    goto: (url: string) => tell('url', { url }),
    click: (selector: string) => use(selector, 'click'),
    doubleClick: async (selector: string) => {
      const press = ['pointerDown', 'pointerUp'].map((type) => ({ type, button: 0 }));
      const toElement = { type: 'pointerMove', origin: await use(selector, 'click'), x: 0, y: 0 };
      await tell('actions', { actions: [{ type: 'pointer', id: 'mouse', actions: [toElement, ...press, ...press] }] });
    },
    type: (selector: string, text: string) => use(selector, 'value', { text }),
    /** `look` runs in the page, so it can use nothing of its own file. */
    evaluate: <Result>(look: () => Result) =>
      tell<Awaited<Result>>('execute/sync', { script: `return (${String(look)})()`, args: [] }),
  };
};

export const test = base.extend<{ iphone: Awaited<ReturnType<typeof openPage>> }>({
  // oxlint-disable-next-line no-empty-pattern -- Vitest reads a fixture's needs from this pattern.
  iphone: async ({}, use) => {
    const driver = await startWebKitDriver();
    try {
      await use(await openPage(driver.address));
    } finally {
      driver.stop();
    }
  },
});
