// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { VIDEO_WORD_PACKS } from './authored_words';
import { getVideoWordPack, loadWordTables, wordTablesSettled } from './word_tables';

test('packs that did not arrive hold nothing up, and are asked for again', async () => {
  // The first body breaks off inside the JSON, so it cannot be parsed, and the second is whole.
  // Each request takes the next one from the list.
  const [pack] = VIDEO_WORD_PACKS;
  const replies = [new Response('{"packs":[{"id'), Response.json({ packs: VIDEO_WORD_PACKS })];
  const fetch = vi.fn(async () => replies.shift());
  vi.stubGlobal('fetch', fetch);
  expect(wordTablesSettled()).toBe(false);

  await loadWordTables();
  expect([wordTablesSettled(), getVideoWordPack(pack!.courseId)]).toEqual([true, null]);
  await loadWordTables();
  // The second call filled the tables, so this one reuses its promise and sends nothing.
  await loadWordTables();
  expect([fetch.mock.calls.length, getVideoWordPack(pack!.courseId)]).toEqual([2, pack]);
});
