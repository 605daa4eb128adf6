// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { WORKSPACE_HEADERS_KEY } from '../page_requests';
import { pushProgressToServer } from '../progress/progress_sync';
import { openCloudWorkspace } from './cloud_handoff';

vi.mock(import('../progress/progress_sync'), () => ({ pushProgressToServer: vi.fn(), currentProgressSync: vi.fn() }));

const answer = vi.spyOn(window, 'fetch');

test('without a connection the page stays, since a browser would show its own error page in place of the next', async () => {
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
  answer.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await openCloudWorkspace();
  expect(leave).not.toHaveBeenCalled();
  expect(document.querySelector('.toast')?.textContent).toBe('暂时无法打开同步，本机记录已保留。');
});

test('the page leaves once, after its progress went up, and hands over no learner header', async () => {
  history.replaceState(null, '', '/?learner=kid#profile');
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
  answer.mockResolvedValueOnce(new Response('{}'));
  let finishUpload = (_committed: boolean) => {};
  vi.mocked(pushProgressToServer).mockReturnValueOnce(new Promise((resolve) => (finishUpload = resolve)));

  const handOff = openCloudWorkspace();
  await openCloudWorkspace();
  expect(leave).not.toHaveBeenCalled();
  finishUpload(false);
  await handOff;

  expect(leave.mock.calls).toEqual([['/v3-cloud-workspace.html?learner=kid']]);
  expect(sessionStorage.getItem(WORKSPACE_HEADERS_KEY)).toContain('X-Device-Id');
  expect(sessionStorage.getItem(WORKSPACE_HEADERS_KEY)).not.toContain('X-BCN-Learner');
});
