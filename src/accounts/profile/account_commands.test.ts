// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { html, setMarkup } from '../../core/markup';
import { switchAccount } from '../../core/storage/persistence';
import { startAppState, state } from '../../core/state';
import { answerWith, lateReply, refusal } from '../test_replies';
import { accountCommands } from './account_commands';

const account = { userId: 'a', phone: '13900000001' };

/** Runs the command on a page that holds these fields. */
const run = (command: string, fields: Record<string, string> = {}) => {
  // The commands take what was typed from the page by the id of the input, so each key here must
  // be the id that a command looks for.
  setMarkup(
    document.body,
    Object.entries(fields).map(([id, value]) => html`<input id="${id}" value="${value}">`),
  );
  // Hands back the command's promise, so a test can await the end of the work or look at the state
  // while it is still running.
  return accountCommands[command]?.(document.body, new MouseEvent('click'));
};

const newPassword = { profilePasswordSmsCode: '123456', profileNewPassword: 'brand-new-2' };

// The account is assigned after the fresh state, which would otherwise replace it.
beforeEach(() => {
  startAppState();
  localStorage.clear();
  Object.assign(state, { authed: true, account });
});

// An unknown `hasPassword` asks for the password, as only an explicit `false` chooses the code.
// Five digits are one too few. The third case passes the check and stops at the declined
// confirmation, hence no error.
test.for([
  [undefined, { deletePassword: '' }, '请输入当前密码'],
  [false, { deleteSmsCode: '12345' }, '请输入 6 位短信验证码'],
  [true, { deletePassword: 'declined-1' }, ''],
] as const)('no deletion is sent for hasPassword %s with %o', async ([hasPassword, fields, error]) => {
  const requests = answerWith({});
  vi.stubGlobal('confirm', () => false);
  state.account = { ...account, hasPassword };
  await run('deleteAccount', fields);
  expect([state.deleteError, requests]).toEqual([error, []]);
});

test('a confirmed deletion by code signs out and keeps no code', async () => {
  const requests = answerWith({ '/api/auth/account/delete': {} });
  vi.stubGlobal('confirm', () => true);
  state.account = { ...account, hasPassword: false };
  await run('deleteAccount', { deleteSmsCode: '123456' });
  // The body holds the code alone, without a password field.
  expect([requests[0]?.body, state.authed, state.deleteSmsCode]).toEqual([{ smsCode: '123456' }, false, '']);
});

test('a saved password marks the account and leaves no draft', async () => {
  answerWith({ '/api/auth/password/set': {} });
  state.account = { ...account, hasPassword: false };
  await run('saveProfilePassword', newPassword);
  expect([state.account.hasPassword, state.profilePasswordDraft.password]).toEqual([true, '']);
});

test('a double tap sends the new password once, since its code counts only once', async () => {
  const requests = answerWith({ '/api/auth/password/set': {} });
  // Both runs start before any reply can arrive, so the second meets the first one still under
  // way.
  await Promise.all([run('saveProfilePassword', newPassword), run('saveProfilePassword', newPassword)]);
  expect(requests).toHaveLength(1);
});

test('the answer to a saved password does not bring a former account back', async () => {
  const saved = lateReply();
  answerWith({ '/api/auth/password/set': saved.reply });
  const saving = run('saveProfilePassword', newPassword);
  // The switch has to come between the request and its reply. The command remembered owner `a`
  // when it started, and must drop an answer that arrives under `b`.
  switchAccount({ userId: 'b', phone: '' });
  saved.send({ user: account });
  await saving;
  expect(state.account?.userId).toBe('b');
});

test('the button waits while signing out, and can be pressed again after a failure', async () => {
  const answer = lateReply();
  answerWith({ '/api/auth/logout': answer.reply });
  const button = document.createElement('button');
  // Not awaited yet: the command runs up to its request at once, so the disabled button can be
  // seen before the reply is sent.
  const leaving = accountCommands.logout!(button, new MouseEvent('click'));
  expect(button.disabled).toBe(true);
  answer.send(refusal(500));
  await leaving;
  expect([button.disabled, state.authed]).toEqual([false, true]);
});

test("signing out keeps the records for the owner's return, and nothing typed for the next person", async () => {
  answerWith({ '/api/auth/logout': {} });
  state.playlistQueue = ['kite'];
  state.profilePasswordDraft.password = 'half-typed-1';
  Object.assign(state, { query: 'kite', transcriptQuery: 'kite', profileDocumentQuery: 'kite' });
  state.v3Library = { query: 'kite' };
  await run('logout');
  expect([state.authed, state.playlistQueue, state.profilePasswordDraft.password]).toEqual([false, [], '']);
  // Searches the whole state as text, so a field that still holds the word fails the test wherever
  // it lies.
  expect(JSON.stringify(state)).not.toContain('kite');
  // The queue was emptied in memory only. Switching back to the same account restores it from the
  // snapshot on the device.
  switchAccount(account);
  expect(state.playlistQueue).toEqual(['kite']);
});
