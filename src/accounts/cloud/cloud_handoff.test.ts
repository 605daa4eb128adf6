// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { storedKeys } from '../../core/storage/storage';
import { learningJournal } from '../journal/journal';
import { journalCacheKey } from '../journal/journal_cache';
import { journalKey } from '../journal/journal_rules';
import { WORKSPACE_HEADERS_KEY } from '../page_requests';
import { pushProgressToServer } from '../progress/progress_sync';
import { openCloudWorkspace } from './cloud_handoff';

// Unless a test says otherwise, the upload returns undefined at once, so waiting for it takes no
// time.
vi.mock(import('../progress/progress_sync'), () => ({ pushProgressToServer: vi.fn(), currentProgressSync: vi.fn() }));

/**
 * Each test queues one reply. The spy has no other answer, so a further request would go to the
 * real fetch.
 */
const answer = vi.spyOn(window, 'fetch');

test('without a connection the page stays, since a browser would show its own error page in place of the next', async () => {
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
  answer.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await openCloudWorkspace();
  expect(leave).not.toHaveBeenCalled();
  expect(document.querySelector('.toast')?.textContent).toBe('暂时无法打开同步，本机记录已保留。');
});

test('a device that was full before it could keep room makes some by leaving words to the server', async () => {
  const words = Array.from({ length: 100 }, (_, at) => [
    journalKey('abc', 'word', at),
    { value: { interval: 1, dueAt: at }, revision: 1 },
  ]);
  // Nothing is pending, so every word is one the server already has and the device may give up.
  const journal = { fields: Object.fromEntries(words), pending: {}, conflicts: [] };
  localStorage.clear();
  localStorage.setItem(journalCacheKey('me'), JSON.stringify(journal));
  learningJournal.bind('me');
  const size = () =>
    storedKeys(localStorage)
      .map((key) => localStorage.getItem(key))
      .join('').length;
  // The storage counts as full at its present size. Only the texts are measured, not the keys.
  const most = size();
  // The real method is fetched before the spy replaces it, as the mock would otherwise call itself
  // without end.
  const write = Reflect.get(Storage.prototype, 'setItem');
  const setItem = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Replacing 500 characters by 400 passes, but a text under a new key is refused until
    // something has shrunk. The mock covers sessionStorage too, so handing over the headers also
    // needs that room.
    if (size() - (this.getItem(key) ?? '').length + text.length > most) throw new Error('full');
    write.call(this, key, text);
  });
  // The page can't really leave, and goes on for the next test.
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => expect.fail());
  answer.mockResolvedValueOnce(new Response('{}'));
  await openCloudWorkspace();
  expect(leave).toHaveBeenCalledOnce();
  setItem.mockRestore();
  leave.mockRestore();
});

test('the page leaves once, after its progress went up, and hands over no learner header', async () => {
  history.replaceState(null, '', '/?learner=kid#profile');
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
  answer.mockResolvedValueOnce(new Response('{}'));
  let finishUpload = (_committed: boolean) => {};
  // The promise runs its function at once, so finishUpload already holds the resolver when the
  // page is opened.
  vi.mocked(pushProgressToServer).mockReturnValueOnce(new Promise((resolve) => (finishUpload = resolve)));

  const handOff = openCloudWorkspace();
  // The second call has to return while the first still waits for the upload, or the test would
  // hang here.
  await openCloudWorkspace();
  expect(leave).not.toHaveBeenCalled();
  // Even an upload that was not committed lets the page leave.
  finishUpload(false);
  await handOff;

  // The learner stays in the address, while the #profile part is dropped.
  expect(leave.mock.calls).toEqual([['/v3-cloud-workspace.html?learner=kid']]);
  expect(sessionStorage.getItem(WORKSPACE_HEADERS_KEY)).toContain('X-Device-Id');
  expect(sessionStorage.getItem(WORKSPACE_HEADERS_KEY)).not.toContain('X-BCN-Learner');
});
