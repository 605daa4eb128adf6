// The markup of the deletion dialog: the scope, and the one step that the server's state allows.

import type { ContentSource } from '../../core/session/account_session';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import type { DeletionSource, DeletionStatus } from './deletion_protocol';

const sourceLabels: Record<ContentSource, string> = { learn: '澄溪课程', kids: '绘本课程' };

/**
 * `deletionWarning` replaces the words 当前学习空间 in this text, so they must stay in it verbatim.
 */
const WARNING = '注销会删除当前学习空间及已关联课程身份的学习记录、词卡和计划，并退出已登录的设备。此操作无法恢复。';

/** While it isn't known whose records go, the line is one that holds for every account. */
export const deletionWarning = (family?: readonly string[]): string => {
  // A single entry is the account's holder alone, so the narrower wording is true. An unknown
  // family takes the wider wording below.
  if (family?.length === 1) return WARNING;
  // An empty name still counts towards the length above but is not listed: `['', 'A']` gives
  // 账号、全部学习者（A）.
  const names = family?.filter(Boolean).join('、');
  // The replacement is a function because `replace` would interpret sequences such as `$&` in a
  // name if it were given a string.
  return WARNING.replace('当前学习空间', () => `账号、全部学习者${names ? `（${names}）` : ''}`);
};

const scopeItem = ({ source, state }: DeletionSource, overall: DeletionStatus['state']): Markup => {
  const done = state === 'deleted' || state === 'committed';
  // The source's own state comes first. A source not yet done reads 已验证 while the whole is
  // "prepared", 等待完成 while it is "pending", and 需要验证 otherwise.
  const passed = done ? '已完成' : overall === 'prepared' && '已验证';
  const open = overall === 'pending' ? '等待完成' : '需要验证';
  return html`<li>${sourceLabels[source]}<span class="${passed && 'is-done'}">${passed || open}</span></li>`;
};

const scopeList = ({ sources, state }: DeletionStatus): MarkupValue =>
  sources.length > 0 &&
  html`<ul class="v3-delete-scope" aria-label="注销范围">${sources.map((source) => scopeItem(source, state))}</ul>`;

/**
 * Both blocks are drawn even if the source allows one method, so `showChosenMethod` finds either.
 * A hidden block starts disabled, and its `required` is added when it is chosen.
 */
const passwordBlock = (source: ContentSource, shown: boolean): Markup => html`
  <div data-delete-password="${source}" ${!shown && 'hidden'}>
    <label class="v3-field">
      <span>当前密码</span>
      <input
        name="${source}-password"
        type="password"
        maxlength="256"
        autocomplete="current-password"
        ${shown ? 'required' : 'disabled'}
      />
    </label>
  </div>`;

/**
 * `required` refuses an empty code and the pattern anything but six digits, both through
 * `reportValidity` before a request is made.
 */
const smsBlock = (source: ContentSource, shown: boolean): Markup => html`
  <div class="v3-field v3-field-code" data-delete-sms="${source}" ${!shown && 'hidden'}>
    <label>
      <span>短信验证码</span>
      <input
        name="${source}-smsCode"
        inputmode="numeric"
        autocomplete="one-time-code"
        pattern="[0-9]{6}"
        maxlength="6"
        ${shown ? 'required' : 'disabled'}
      />
    </label>
    <button type="button" data-delete-send="${source}">获取验证码</button>
  </div>`;

const verificationFields = ({ source, authMethods }: DeletionSource): Markup => {
  // No select is drawn here, so `typedCredentials` has no entry for this source and `prepare`
  // stops with a message.
  if (authMethods.length === 0) return html`<p>${sourceLabels[source]}暂时无法验证，请重新检查状态。</p>`;
  // The password option comes first and is therefore preselected by the browser. The block shown
  // at the start has to match that.
  const byPassword = authMethods.includes('password');
  return html`
    <fieldset data-delete-source="${source}">
      <legend>${sourceLabels[source]}身份验证</legend>
      <div class="v3-delete-fields">
        <label class="v3-field">
          <span>验证方式</span>
          <select data-delete-method="${source}">
            ${byPassword && html`<option value="password">密码</option>`}
            ${authMethods.includes('sms') && html`<option value="smsCode">短信验证码</option>`}
          </select>
        </label>
        ${passwordBlock(source, byPassword)} ${smsBlock(source, !byPassword)}
      </div>
    </fieldset>`;
};

/**
 * Without sources there is nothing to verify, and the refresh button is the only step left.
 */
const verificationForm = ({ sources }: DeletionStatus): MarkupValue =>
  sources.length > 0 &&
  html`
    <form data-delete-prepare>
      <p>请验证已关联课程的身份。验证这一步不会删除资料。</p>
      ${sources.map(verificationFields)}
      <button type="submit" class="v3-primary">验证并查看确认信息</button>
    </form>`;

/**
 * Without `data-delete-prepare`, the dialog's submit listener treats this form as the commit. The
 * required checkbox holds it back until ticked.
 */
const confirmationForm = (): Markup => html`
  <form data-delete-commit>
    <p>身份验证已通过。确认后开始永久注销；尚未删除任何资料。</p>
    <label class="v3-check">
      <input type="checkbox" name="understood" required />
      <span>我确认注销以上全部范围，并理解学习数据无法恢复。</span>
    </label>
    <button type="submit" class="v3-danger">确认永久注销</button>
  </form>`;

/**
 * The button does not submit. Its attribute leads the click listener to `commit`, which sends the
 * current operation id again without asking for another confirmation.
 */
const resumeForm = (): Markup => html`
  <form>
    <p>注销尚未全部完成，暂时不能继续学习。请继续处理；已经完成的部分不会重复删除。</p>
    <button type="button" class="v3-danger" data-delete-retry>继续完成注销</button>
  </form>`;

/**
 * The record type demands an entry for each state, so a state added to the protocol does not
 * compile until it has a step. An expired verification starts over like "none".
 */
const steps: Record<DeletionStatus['state'], (status: DeletionStatus) => MarkupValue> = {
  none: verificationForm,
  expired: verificationForm,
  prepared: confirmationForm,
  pending: resumeForm,
  deleted: () => html`<p class="v3-delete-done">注销已全部完成。</p>`,
};

/**
 * Stays empty until the first draw, and each draw fills this same element, so listeners and the
 * open state survive. The label id belongs to the heading in `deletionDialogView`.
 */
export const deletionDialogFrame = (): Markup =>
  html`<dialog class="v3-profile-sheet v3-account-deletion-sheet" aria-labelledby="delete-title"></dialog>`;

/**
 * `family` has the name of the account's holder and those of all other learners. The status line is left empty for the
 * dialog to fill.
 */
export const deletionDialogView = (status?: DeletionStatus, family?: readonly string[]): Markup => html`
  <header>
    <h2 id="delete-title">注销柏川账号</h2>
    <button type="button" class="v3-close" data-delete-close aria-label="关闭注销窗口">×</button>
  </header>
  <div class="v3-sheet-body">
    <p data-delete-warning>${deletionWarning(family)}</p>
    <p data-delete-status role="status"></p>
    ${status && [scopeList(status), steps[status.state](status)]}
    ${status?.state !== 'deleted' && html`<button type="button" data-delete-refresh>重新检查状态</button>`}
  </div>`;
