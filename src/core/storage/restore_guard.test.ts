// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { loadAfresh } from '../routing/page_address';
import { CLOUD_EPOCH_KEY, cloudReturnUrl, cloudWorkspaceUrl, installCloudEpochGuard } from './restore_guard';

// Installs the guard over a stubbed storage and `fetch`, changes the lease and checks what is
// refused and where the page is sent. `guardPage` hands out the `page` object through which a test
// swaps the lease or answers a request, and ends the guard when the test is over. Only
// `loadAfresh` is replaced, so the addresses come from the real code.
vi.mock(import('../routing/page_address'), async (original) => ({ ...(await original()), loadAfresh: vi.fn() }));

const lease = (phase: string, updatedAt = 1) => JSON.stringify({ id: 'lease', tab: 'other', phase, updatedAt });

/** The lease is changed behind the guard's back, as another page does it. */
const guardPage = (initial: string | null) => {
  // `getItem` reads `lease` anew at each call, so an assignment takes effect at once but fires no
  // `storage` event. A request stays open until a test calls its entry in `answers`.
  const page = { lease: initial, answers: [] as (() => void)[] };
  vi.stubGlobal('localStorage', { getItem: (key: string) => (key === CLOUD_EPOCH_KEY ? page.lease : null) });
  vi.stubGlobal('fetch', () => new Promise<void>((resolve) => page.answers.push(resolve)));
  const guard = installCloudEpochGuard();
  onTestFinished(() => {
    // The guard goes first: it puts back the `fetch` it found, which is the stub, and only then
    // can the real one return.
    guard.dispose();
    vi.unstubAllGlobals();
  });
  return { page, guard };
};

// The mock is shared by the whole module, and calls left from an earlier case would break the
// exact list expected below.
beforeEach(() => void vi.mocked(loadAfresh).mockClear());

test('the way to the cloud workspace and back keeps the folder and the learner, and nothing else', () => {
  expect(cloudWorkspaceUrl('https://app.test/study/?learner=K&v3=0#home')).toBe(
    '/study/v3-cloud-workspace.html?learner=K',
  );
  expect(cloudReturnUrl('https://app.test/study/v3-cloud-workspace.html?learner=K&wait=1')).toBe(
    '/study/?learner=K#profile',
  );
});

// A syncing lease leads to the workspace, anything else to the profile. In the second case the
// text never changes, so the phase alone must stop the page; in the third only `updatedAt`
// differs, which comparing phases would miss.
test.for([
  ['a synchronisation that starts', null, lease('syncing'), '/v3-cloud-workspace.html'],
  ['one that was already running', lease('syncing'), lease('syncing'), '/v3-cloud-workspace.html'],
  ['one that passed unnoticed', lease('ready'), lease('ready', 2), '/#profile'],
  ['a damaged lease', null, '{cut', '/#profile'],
] as const)('%s sends the page away, once and for good', async ([, before, after, target]) => {
  const { page, guard } = guardPage(before);
  page.lease = after;
  await expect(fetch('/api')).rejects.toMatchObject({ code: 'CLOUD_RELOAD_REQUIRED' });
  // Even with the first lease back the guard stays stopped, and asking again causes no second
  // navigation.
  page.lease = before;
  expect(guard.allowed()).toBe(false);
  expect(vi.mocked(loadAfresh).mock.calls).toEqual([[target]]);
});

test('a frozen page takes no input and sends nothing until it resumes', async () => {
  const { guard } = guardPage(lease('ready'));
  // `dispatchEvent` returns false once a listener has cancelled the event, which works only on a
  // cancelable one.
  const isHeard = () => document.body.dispatchEvent(new Event('keydown', { bubbles: true, cancelable: true }));
  guard.freeze();
  expect(isHeard()).toBe(false);
  await expect(fetch('/api')).rejects.toThrow('学习记录正在更新');
  guard.resume();
  expect([isHeard(), guard.allowed()]).toEqual([true, true]);
});

test('settling waits for the requests in flight, and fails when the lease changed meanwhile', async () => {
  const { page, guard } = guardPage(null);
  void fetch('/api');
  const settled = guard.settle();
  await Promise.resolve();
  // The lease changes while the request is still open, so only the check after the wait can notice
  // it.
  page.lease = lease('syncing');
  page.answers[0]!();
  await expect(settled).rejects.toThrow('学习空间已变化');
});

test('settling gives up on a request that is never answered', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { guard } = guardPage(null);
  void fetch('/api');
  // The rejection is caught before the clock moves on; otherwise it would count as unhandled when
  // the 15 seconds run out.
  const outcome = guard.settle().catch(String);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await outcome).toContain('请求尚未完成');
});
