// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { saveLocal, switchAccount } from '../../core/storage/persistence';
import { clearPrivateWorksForOwners } from '../../core/storage/private_works';
import { state } from '../../core/state';
import { storedKeys } from '../../core/storage/storage';
import { completeAccountDeletion, deletedAccountStorageListener } from './deletion_cleanup';

vi.mock(import('../../core/storage/private_works'), () => ({ clearPrivateWorksForOwners: vi.fn(async () => 0) }));

// Storage is emptied after the switch and then saved once, so the tests start from what saveLocal
// writes for account "a".
beforeEach(() => {
  state.authed = true;
  switchAccount({ userId: 'a', phone: '13900000001' });
  localStorage.clear();
  saveLocal();
});

test('every account of the receipt leaves the device, with the recordings of its learners', async () => {
  for (const owner of ['a', 'b', 'c']) localStorage.setItem(`bcnBedtimeV1:${owner}`, '[]');
  // The empty id and the number are no account ids: they get no marker and do not stop the others.
  // Account "c" is not named, so its record must survive.
  completeAccountDeletion({ deletedAccountIds: ['b', 'a', '', 7], deletedLearnerIds: ['kid'] });
  expect(storedKeys(localStorage).sort()).toEqual([
    'bcnBedtimeV1:c',
    'bcnV3DeletedAccount:a',
    'bcnV3DeletedAccount:b',
    'quillonSiteState',
  ]);
  expect(localStorage.getItem('bcnV3DeletedAccount:b')).toBe('["kid"]');
  expect(localStorage.getItem('quillonSiteState')).not.toContain('13900000001');
  // The recordings of "kid" are kept under an owner built from account and learner together, so
  // the account id alone would miss them.
  expect(vi.mocked(clearPrivateWorksForOwners).mock.lastCall?.[0]).toContain(
    `quillonAccountStateV1:${encodeURIComponent('v3-learner:["b","kid"]')}`,
  );
  expect(location.hash).toBe('#login');
  // The message waits for the clearing of the recordings, which ends later than the call.
  await expect.poll(() => document.body.textContent).toContain('注销已全部完成');
});

test('recordings that cannot be cleared are reported, and the rest goes all the same', async () => {
  // Rejects a single call, so the other tests keep the succeeding one.
  vi.mocked(clearPrivateWorksForOwners).mockRejectedValueOnce(new Error('no room'));
  // The receipt names nobody, and the signed-in account is still signed out and its stored state
  // removed.
  completeAccountDeletion({});
  expect([state.authed, localStorage.getItem('quillonAccountStateV1:a')]).toEqual([false, null]);
  await expect.poll(() => document.body.textContent).toContain('本机录音清理失败');
});

// The cases are another account whose id merely begins with "a", a value that is not a list,
// broken JSON, and a marker being removed.
test.for([
  ['bcnV3DeletedAccount:ab', '[]'],
  ['bcnV3DeletedAccount:a', '{}'],
  ['bcnV3DeletedAccount:a', '[cut'],
  ['bcnV3DeletedAccount:a', null],
] as const)('another tab writing %s as %s signs nobody out', ([key, newValue]) => {
  deletedAccountStorageListener({ key, newValue } as StorageEvent);
  expect(state.authed).toBe(true);
});
