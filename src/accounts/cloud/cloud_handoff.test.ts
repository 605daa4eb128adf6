// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { WORKSPACE_HEADERS_KEY } from '../page_requests';
import { pushProgressToServer } from '../progress/progress_sync';
import { openCloudWorkspace } from './cloud_handoff';

vi.mock(import('../progress/progress_sync'), () => ({ pushProgressToServer: vi.fn(), currentProgressSync: vi.fn() }));

test('the page leaves once, after its progress went up, and hands over no learner header', async () => {
  history.replaceState(null, '', '/?learner=kid#profile');
  const leave = vi.spyOn(location, 'replace').mockImplementation(() => {});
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
