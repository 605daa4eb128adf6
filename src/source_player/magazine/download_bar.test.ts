// @vitest-environment happy-dom

import { expect, onTestFinished, test, vi } from 'vitest';
import { partOf } from '../../core/elements';
import { createLifetime } from '../../core/lifetime';
import { magazineDownloads } from './download_bar';

test('a host that never reports loses its save after five minutes, and the buttons are free again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // `save` records the request and never answers, so only the bar's own time limit can end the
  // wait.
  const host = { save: vi.fn<(save: { id: string }) => void>(), cancel: vi.fn() };
  vi.stubGlobal('BcnDownloads', host);
  const bar = magazineDownloads('issue-3', createLifetime());
  const button = partOf<HTMLButtonElement>(bar, 'button');
  button.click();
  // At 300,000 ms the save must still be running. The cancel falls within the next 5,000 ms and
  // has to name the id that `save` was given.
  await vi.advanceTimersByTimeAsync(300_000);
  expect([button.disabled, host.cancel.mock.calls]).toEqual([true, []]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(host.cancel.mock.calls).toEqual([[{ id: host.save.mock.lastCall![0].id }]]);
  expect([button.disabled, partOf(bar, '[role=status]').textContent]).toEqual([false, '下载未完成，请重试。']);
});
