// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { switchAccount } from '../../core/storage/persistence';
import { installCloudEpochGuard } from '../../core/storage/restore_guard';
import { answerWith, lateReply } from '../test_replies';
import {
  persistPlaybackProgress,
  playbackSyncStatus,
  pushProgressToServer,
  resetProgressSync,
  syncProgressFromServer,
} from './progress_sync';

const PROGRESS = '/api/learning/progress';

// Vitest runs the function returned here after each test, so no sync state is carried over into
// the next one.
beforeEach(() => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' } });
  return resetProgressSync;
});

// The first reply brings the status to 'synced', so that the final 'loading' can only come from
// the change of account. The second read is still open when the account changes; its reply names
// the former user and resolves to false without touching the new state.
test("a reply for the former account is dropped, and the new one's status starts afresh", async () => {
  const late = lateReply();
  answerWith({ [PROGRESS]: [{ userId: 'a', progress: {} }, late.reply] });
  await syncProgressFromServer();
  expect(playbackSyncStatus()).toBe('synced');
  const read = syncProgressFromServer();
  switchAccount({ userId: 'b', phone: '' });
  late.send({ userId: 'a', progress: { c: { time: 5 } } });
  expect([await read, state.progress, playbackSyncStatus()]).toEqual([false, {}, 'loading']);
});

test('a page that is frozen for a cloud synchronisation neither sends nor saves, until it resumes', async () => {
  const received = answerWith({});
  const guard = installCloudEpochGuard();
  // Disposes of the guard even if an expectation fails, so that it cannot stay installed for other
  // tests.
  onTestFinished(guard.dispose);
  state.progress = { c: { time: 5 } };
  guard.freeze();
  persistPlaybackProgress();
  // Frozen, the push answers false at once, no request is received, and localStorage stays empty.
  // The same save after resume() writes the state under the account's key.
  expect([await pushProgressToServer(), received, localStorage.length]).toEqual([false, [], 0]);
  guard.resume();
  persistPlaybackProgress();
  expect(JSON.parse(localStorage.getItem('quillonAccountStateV1:a')!).progress).toEqual(state.progress);
});
