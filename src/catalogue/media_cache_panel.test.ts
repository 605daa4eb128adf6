// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { partOf } from '../core/elements';
import { setMarkup } from '../core/markup';
import { settle } from '../core/test_clock';
import { mediaCacheMarkup, mountMediaCache } from './media_cache_panel';

const MEGABYTE = 1024 * 1024;
const FAILED = '操作未完成，请重试。学习记录和录音未改动。';

/**
 * Each part is cast to a select, so that `value`, `disabled` and `click()` can be used on any of
 * them, the buttons and the status line included.
 */
const part = (name: string) => partOf<HTMLSelectElement>(document, `[data-cache-${name}]`);
/**
 * 256 MB is one of the limits that the panel's schema accepts. A row that passes another number,
 * such as 100, makes the whole reply invalid.
 */
const holding = (bytes: number, limit = 256) => ({ bytes, limitBytes: limit * MEGABYTE });

/** The shell gives the replies in turn, and then falls silent. */
const openPanel = async (...replies: object[]) => {
  // A promise that never resolves leaves the panel's own timeout as the only way out of the
  // request.
  const postMessage = vi.fn((_message: unknown) => replies.shift() ?? new Promise(() => undefined));
  // The handler has to be in place before the next two calls, because the markup and the mounting
  // both look for the shell's listener first.
  window.webkit = { messageHandlers: { quillonMediaCache: { postMessage } } };
  setMarkup(document.body, mediaCacheMarkup());
  mountMediaCache(document);
  await settle();
  return postMessage;
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// One byte is too little to show as a number and still enough to clear. The last two rows fail the
// schema, so nothing is known about the cache and clearing stays disabled.
test.for([
  [holding(0), '已占用 0 MB', false],
  [holding(1), '已占用 不足 1 MB', true],
  [holding(1.5 * MEGABYTE), '已占用 1.5 MB', true],
  [holding(1, 100), FAILED, false],
  [holding(-1), FAILED, false],
] as const)('the reply %j reads "%s"', async ([reply, status, mayClear]) => {
  await openPanel(reply);
  expect([part('status').textContent, !part('clear').disabled]).toEqual([status, mayClear]);
});

test('the cache is cleared only after the confirmation', async () => {
  // The first reply answers the reading that mounting starts, the second the clearing.
  const sent = await openPanel(holding(MEGABYTE), holding(0));
  part('clear').click();
  // The one call is the reading at mounting; the first click only opens the confirmation.
  expect(sent).toHaveBeenCalledOnce();
  part('confirm-clear').click();
  await settle();
  expect(sent).toHaveBeenLastCalledWith({ operation: 'clear' });
  expect([part('status').textContent, part('confirm').hidden]).toEqual(['清理完成 · 已占用 0 MB', true]);
  expect(document.activeElement).toBe(part('refresh'));
});

test('a limit that the shell never confirms is taken back after eight seconds', async () => {
  // The only reply is used up at mounting, so the change of limit below meets silence.
  const sent = await openPanel(holding(0));
  part('limit').value = String(512 * MEGABYTE);
  part('limit').dispatchEvent(new Event('change'));
  expect(sent).toHaveBeenLastCalledWith({ operation: 'setLimit', bytes: 512 * MEGABYTE });
  expect(part('refresh').disabled).toBe(true);
  await settle(8000);
  expect([part('status').textContent, part('limit').value, part('refresh').disabled]).toEqual([
    FAILED,
    String(256 * MEGABYTE),
    false,
  ]);
});
