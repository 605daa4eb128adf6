// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { answerWith } from '../test_replies';
import { legacySignInCommands } from './legacy_commands';

test('a double tap resets the password once, since its code counts only once', async () => {
  startAppState({ v3Enabled: false });
  state.forgotDraft = { phone: '13900000001', smsCode: '123456', password: 'brand-new-2' };
  const requests = answerWith({ '/api/auth/password/reset': {} });
  const tap = () => legacySignInCommands.resetPassword!(document.body, new MouseEvent('click'));
  // Both taps start in the same turn, before the reply to the first can arrive. One request in the
  // list therefore shows that the second tap was turned away while the first was still pending.
  await Promise.all([tap(), tap()]);
  expect([requests.length, state.loginSmsNotice]).toEqual([1, '密码已重置，请使用新密码登录。']);
});
