// The account tools of the profile page: setting a password, deleting the account, signing out.

import { readAccountSession, sourceAccountId } from '../../core/session/account_session';
import { v3Enabled } from '../../core/shell/appearance';
import type { Command, Commands } from '../../core/clicks';
import { disable } from '../../core/controls';
import { rememberOwner } from '../../core/late_answers';
import { browserLearnerId, learnerUrl } from '../../core/session/learner_scope';
import { renderIfShown } from '../../core/shell/idle_redraw';
import { showToast } from '../../core/shell/toast';
import { forgetSession, loadLocal, switchAccount } from '../../core/storage/persistence';
import { loadAfresh } from '../../core/routing/page_address';
import { go } from '../../core/routing/router';
import { emptySignInForms, state } from '../../core/state';
import {
  apiJson,
  failureMessage,
  requireConfirmation,
  requireJson,
  timedConfirmation,
} from '../../core/session/transport';
import { noteDeletionSent } from '../deletion/deleted_records';
import { completeAccountDeletion } from '../deletion/deletion_cleanup';
import { captureProfileDrafts, fieldValue } from '../form_drafts';
import { isSmsCode, isStrongPassword, strongPasswordHint } from '../sign_in/password_rule';
import { requestSmsCode, whileBusy } from '../sign_in/sms_codes';

/**
 * Both are names of fields in the state, so a caller can say under which form a message appears.
 */
type ErrorLine = 'profilePasswordError' | 'deleteError';

const redrawProfile = (): void => renderIfShown('profile', 'profile-archive');

/**
 * An empty message clears the line, and the redraw happens either way.
 */
const showError = (line: ErrorLine, message: string): void => {
  state[line] = message;
  redrawProfile();
};

/**
 * The password form and the deletion form use the same kind of code, so both old errors go. Only
 * the line given here receives a new one.
 */
const sendCodeFor = (errorLine: ErrorLine): Promise<void> => {
  captureProfileDrafts();
  state.profilePasswordError = '';
  state.deleteError = '';
  const body = { phone: state.account?.phone ?? '' };
  return requestSmsCode('profile', { path: '/api/auth/password/sms/send', body, errorLine });
};

const toggleProfilePassword = (): void => {
  state.profilePasswordOpen = !state.profilePasswordOpen;
  state.profileSmsNotice = '';
  // Clears the error and also does the redraw that shows the form opened or closed.
  showError('profilePasswordError', '');
};

const saveProfilePassword = async (): Promise<void> => {
  captureProfileDrafts();
  const draft = state.profilePasswordDraft;
  // A weak password is refused before the request, so it does not use up the code.
  if (!isStrongPassword(draft.password)) return showError('profilePasswordError', strongPasswordHint);
  // Taken before the request, to tell afterwards whether the answer still belongs to the account
  // on show.
  const sameOwner = rememberOwner();
  await whileBusy(
    async () => {
      const { user } = await apiJson('/api/auth/password/set', draft).then(requireConfirmation);
      // After a switch or a sign-out the answer is dropped, or it would bring the former account
      // back.
      if (!sameOwner() || !state.account) return;
      // The order of the spreads matters: what the reply says about the account wins over the
      // fields held here.
      switchAccount({ ...state.account, hasPassword: true, ...readAccountSession(user) });
      // Emptied only on success. After a failure the draft stays, so the learner can correct it
      // and send again.
      state.profilePasswordDraft = { smsCode: '', password: '' };
      state.profilePasswordOpen = false;
      state.profilePasswordError = '';
      state.profileSmsNotice = '';
      showToast('登录密码已设置');
      redrawProfile();
    },
    (failure) => {
      if (sameOwner()) showError('profilePasswordError', failureMessage(failure, '密码设置失败'));
    },
  );
};

const deleteAccount = async (): Promise<void> => {
  captureProfileDrafts();
  // Only an explicit `false` leads to the code. While `hasPassword` is undefined, the password is
  // asked for.
  const byPassword = state.account?.hasPassword !== false;
  // The password is read straight from its field, while the code comes from the state that the
  // capture above has just filled.
  const password = fieldValue('deletePassword');
  const smsCode = state.deleteSmsCode;
  if (byPassword && !password) return showError('deleteError', '请输入当前密码');
  if (!byPassword && !isSmsCode(smsCode)) return showError('deleteError', '请输入 6 位短信验证码');
  state.deleteError = '';
  if (!confirm('确认永久注销账号并删除学习数据吗？此操作无法恢复。')) return;

  // Read before the request, because completing the deletion signs the account out of the state.
  const accountId = sourceAccountId(state.account);
  // Noted before the request leaves, so that a lost reply cannot prevent the note.
  noteDeletionSent(true);
  try {
    const reply = await apiJson('/api/auth/account/delete', byPassword ? { password } : { smsCode });
    completeAccountDeletion(requireJson(reply), accountId);
  } catch (failure) {
    showError('deleteError', failureMessage(failure, '注销失败'));
  }
};

/** The account's own space has a site state apart from the learner's, and that would go on naming the account. */
const leaveLearnerSpace = (): void => {
  // The order counts: first the account's own state is loaded, then the session is removed from
  // it, and only then does the page start again.
  loadLocal('');
  forgetSession();
  loadAfresh(learnerUrl('./#login', ''));
};

/** The records stay on the device in the owner's snapshot, also those that the server has not got yet. */
const logout: Command = async (control) => {
  // The button is enabled again only after a failure. On success the page is left, so it stays
  // disabled.
  const enable = disable(control as HTMLButtonElement);
  try {
    await timedConfirmation('/api/auth/logout', {});
  } catch {
    enable();
    return showToast('退出尚未完成，请检查网络后重试。');
  }
  // Reached only once the server has confirmed. A failed request returns earlier and leaves the
  // learner signed in.
  forgetSession();
  // Also empties a half-typed password, which the next person at this device must not find. It
  // writes into the existing state object, which other modules hold.
  Object.assign(state, emptySignInForms());
  if (v3Enabled() && browserLearnerId()) leaveLearnerSpace();
  else go('login');
};

export const accountCommands: Commands = {
  toggleProfilePassword,
  sendProfilePasswordSms: () => sendCodeFor('profilePasswordError'),
  sendDeleteSmsCode: () => sendCodeFor('deleteError'),
  saveProfilePassword,
  deleteAccount,
  logout,
};
