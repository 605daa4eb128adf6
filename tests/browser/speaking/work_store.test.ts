// The store of own recordings, against the real indexed database of Chromium 83.

import { expect } from 'vitest';
import { addModule } from '../../../tools/in_page';
import { test as base, visit, type Device } from '../support/harness';
import type * as inPage from './in_page/works';

/**
 * Exists only inside the page, where addModule puts it under this name. Here it lends its types to
 * the functions handed to evaluate, and using it outside them would fail.
 */
declare const works: typeof inPage;

const FULL = '本机作品空间已满（最多 100 MB / 300 句），请先删除不需要的录音。';

/**
 * The page is visited first, because the database belongs to the origin of the app and the module
 * needs a loaded document.
 */
const test = base.extend<{ page: Device }>({
  page: async ({ openDevice }, use) => {
    const page = await openDevice();
    await visit(page, 'home');
    await addModule(page, 'tests/browser/speaking/in_page/works.ts', 'works');
    await use(page);
  },
});

test('the 301st sentence is refused even among saves at the same time, but a kept one may be replaced', async ({
  page,
}) => {
  const seen = await page.evaluate(async () => {
    const { store, take, outcome } = works;
    // Take 0 goes to scope b and the other 300 to scope a, so neither scope passes 300 alone and
    // the limit must count across both. All saves start before any is awaited, and exactly one may
    // be refused.
    const saves = await Promise.all(
      Array.from({ length: 301 }, (_, at) => outcome(store.save(at ? 'a' : 'b', take(at)))),
    );
    const [first] = await store.list('a');
    // The same scope and start replace the kept take under its old id. The size of 7 bytes read
    // back below proves it, as the first takes had 3.
    const again = await outcome(store.save('a', take(first!.start, 7)));
    return {
      refused: saves.filter((line) => line !== 'ok'),
      again,
      size: (await store.get('a', first!.id))?.blob.size,
    };
  });
  expect(seen).toEqual({ refused: [FULL], again: 'ok', size: 7 });
});

test('a take that is unfit or would pass 100 MiB is refused, and nothing else is lost', async ({ page }) => {
  const seen = await page.evaluate(async () => {
    const { store, take, outcome } = works;
    const largest = 8 * 2 ** 20;
    for (let at = 0; at < 12; at += 1) await store.save('a', take(at, largest));
    // Twelve takes of 8 MiB make 96, so a thirteenth would reach 104 and finds no room. The other
    // three are unfit by themselves: empty, one byte too large, and a millisecond short of 300.
    // Their own message comes even though the store is nearly full.
    const offers = [take(20, largest), take(20, 0), take(20, largest + 1), { ...take(20), durationMs: 299 }];
    const lines = await Promise.all(offers.map((offer) => outcome(store.save('a', offer))));
    return { lines, starts: (await store.list('a')).map(({ start }) => start) };
  });
  expect(seen.lines).toEqual([FULL, ...Array<string>(3).fill('这段录音无法保存，请重新录一句。')]);
  expect(seen.starts).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]);
});

test("no scope reaches another's recordings, and an owner's go together", async ({ page }) => {
  const seen = await page.evaluate(async () => {
    const { store, take, clear } = works;
    // The first two scopes belong to owner 1 and the third to owner 12, whose number begins with
    // the same digit. A loose comparison of prefixes would delete too much.
    const scopes = ['["1","self","a"]', '["1","child","b"]', '["12","self","a"]'] as const;
    for (const scope of scopes) await store.save(scope, take(1));
    const { id } = (await store.list(scopes[2]))[0]!;
    // The id exists, but under another scope. Neither removing nor getting it through the wrong
    // one may have any effect.
    await store.remove(scopes[0], id);
    const foreign = await store.get(scopes[0], id);
    const cleared = await clear(['1', '1']);
    return { foreign, cleared, left: await Promise.all(scopes.map(async (scope) => (await store.list(scope)).length)) };
  });
  expect(seen).toEqual({ foreign: null, cleared: 2, left: [0, 0, 1] });
});

test('the recordings of an earlier version are taken over, once its page has let go', async ({ page }) => {
  const seen = await page.evaluate(async () => {
    const { store, outcome } = works;
    // Builds a database of version 2 as an older page would leave it, with a record that has no
    // size. While this connection is open, the store's upgrade has to wait, and the learner is
    // told to close other pages. After close() the record is listed, with size 5 taken from the
    // five bytes of "voice".
    const opening = indexedDB.open('bcn-private-works-v1', 2);
    opening.onupgradeneeded = () =>
      opening.result
        .createObjectStore('takes', { keyPath: 'id' })
        .put({ id: 'a:1', scope: 'a', blob: new Blob(['voice']) });
    await new Promise((resolve) => (opening.onsuccess = resolve));
    const blocked = await outcome(store.list('a'));
    opening.result.close();
    return { blocked, listed: await store.list('a'), voice: await (await store.get('a', 'a:1'))?.blob.text() };
  });
  expect(seen).toEqual({
    blocked: '本机录音正在更新，请关闭其他学习页面后重试。',
    listed: [{ id: 'a:1', scope: 'a', size: 5 }],
    voice: 'voice',
  });
});
