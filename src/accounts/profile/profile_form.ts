// The fields that say who is learning, and the screen that asks for them.

import { answerClicks } from '../../core/clicks';
import { partOf } from '../../core/elements';
import { browserLearnerId } from '../../core/session/learner_scope';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, setMarkup, type Markup } from '../../core/markup';
import { asText } from '../../core/values/outside';
import { failureMessage, failureStatus, type JsonApi } from '../../core/session/transport';
import {
  learnerProfileAddress,
  readLearnerProfileReply,
  type LearnerProfile,
  type LearnerProfileReply,
} from './learner_profile';
import { saveProfile } from './profile_sync';
import {
  ENGLISH_LEVELS,
  LEARNING_GOALS,
  NAME_LENGTH,
  OLDEST_AGE,
  profileSummary,
  SCHOOL_STAGES,
  YOUNGEST_AGE,
  type ProfileTable,
} from './profile_tables';

/**
 * The first option has an empty value, so a required select blocks the submit until something is
 * chosen. A code that the table does not hold selects nothing, and the browser then shows this
 * first option.
 */
const options = (table: ProfileTable, selected?: string) => html`
  <option value="">请选择</option>
  ${table.map(([id, label]) => html`<option value="${id}" ${id === selected && 'selected'}>${label}</option>`)}`;

/**
 * Shared by the full screen and by profileFields. The goal falls back to "explore" when it is
 * missing or empty, so it needs no prompt to be filled in.
 */
const questions = (profile?: Partial<LearnerProfile> | null): Markup => html`
  <div class="v3-profile-fields">
    <label class="v3-field">
      <span>昵称</span>
      <input name="name" type="text" maxlength="${NAME_LENGTH}" required autocomplete="off" value="${profile?.name}">
    </label>
    <label class="v3-field">
      <span>年龄</span>
      <input name="age" type="number" min="${YOUNGEST_AGE}" max="${OLDEST_AGE}" required inputmode="numeric"
        value="${profile?.age}">
    </label>
    <label class="v3-field">
      <span>年级 / 学习阶段</span>
      <select name="schoolStage" required>${options(SCHOOL_STAGES, profile?.schoolStage)}</select>
    </label>
    <label class="v3-field">
      <span>目前英语情况</span>
      <select name="englishLevel" required>${options(ENGLISH_LEVELS, profile?.englishLevel)}</select>
    </label>
    <label class="v3-field">
      <span>主要学习目标</span>
      <select name="goal">${options(LEARNING_GOALS, profile?.goal || 'explore')}</select>
    </label>
  </div>`;

/** Never ticked beforehand: every save has to be confirmed. */
const confirmation = html`
  <label class="v3-check">
    <input type="checkbox" name="confirmed" required>
    <span>我确认这些资料属于当前实际学习者</span>
  </label>`;

/**
 * Brings no form element of its own: the caller has to put these fields inside one, from which
 * profileFormValue can then read them.
 */
export const profileFields = (profile?: Partial<LearnerProfile> | null): Markup =>
  html`${questions(profile)} ${confirmation}`;

/**
 * Checks nothing itself and relies on the constraints of the inputs. An empty age becomes 0, since
 * Number('') is 0. FormData lists a checkbox only while it is ticked, so its presence is the
 * answer.
 */
export const profileFormValue = (form: HTMLFormElement) => {
  const fields = new FormData(form);
  return {
    name: asText(fields.get('name')),
    age: Number(fields.get('age')),
    schoolStage: asText(fields.get('schoolStage')),
    englishLevel: asText(fields.get('englishLevel')),
    goal: asText(fields.get('goal')),
    confirmed: fields.has('confirmed'),
  };
};

/**
 * Typed values replace the stored profile as a whole and are not merged with it, so a field that
 * was emptied stays empty. Without a reply the screen has the wording for a new learner.
 */
const profileScreen = (
  { profile, complete }: Partial<LearnerProfileReply> = {},
  typed?: Partial<LearnerProfile>,
) => html`
  <div class="learner-page">
    <header class="learner-intro">
      <h1>${complete ? html`核对<wbr>学习者<wbr>资料` : html`先认识<wbr>正在学习的你`}</h1>
    </header>
    <p class="learner-lead">
      资料帮助我们选择第一组题和合适的内容。实际水平由答题表现逐步确认。
      <b>${complete ? profileSummary(profile) : '完善资料后即可进入学习空间；测评可以稍后进行。'}</b>
    </p>
    <div data-profile-status role="status"></div>
    <form data-profile-form>
      <h2>当前基础情况</h2>
      ${questions(typed ?? profile)}
      <p class="learner-note">自报初级、中级或高级只作为起点参考。年龄不会限制能力上探。</p>
      <div class="learner-save">
        ${confirmation}
        <button type="submit" class="v3-primary">${complete ? '确认并保存' : '保存并进入学习空间'}</button>
      </div>
    </form>
    <footer class="learner-links">
      <button type="button" data-route="home">${complete ? '返回首页' : '先浏览内容'}</button>
      <button type="button" data-route="login">登录 / 切换账号</button>
      <button type="button" data-action="logout">退出当前账号</button>
    </footer>
  </div>`;

const problemNotice = (message: string, offersReload: boolean) => html`
  <p class="v3-notice is-error">
    <span>${message}</span>
    ${offersReload && html`<button type="button" data-profile-reload>重新读取</button>`}
  </p>`;

const CONFLICT = '另一设备已更新资料。当前填写内容仍保留，请重新读取资料后核对。';
export const PROFILE_UNREACHABLE = '暂时无法连接，填写内容仍保留，请检查网络后重试。';

export interface ProfileOptions {
  account: string;
  data: LearnerProfileReply | undefined;
  api: JsonApi;
  onSaved: () => void;
}

/**
 * What stood in the form when the screen was last left. It is shown again unless the stored profile has changed since.
 */
let leftForm: { address: string; revision: number; typed: Partial<LearnerProfile> } | undefined;

/**
 * Draws the screen, listens on the root and returns the function that ends both. The caller must
 * call it while the form still stands in the root, because the values to remember are read from it
 * then.
 */
export const mountProfile = (root: HTMLElement, { account, data, api, onSaved }: ProfileOptions): Dispose => {
  const lifetime = createLifetime();
  const address = learnerProfileAddress(account, browserLearnerId());
  // Starts as the data handed in and is replaced by a reload. A save does not change it, since
  // onSaved takes over from there.
  let shown = data;
  let saving = false;
  // Asked anew each time, because a reload brings another revision. Without a stored profile it is
  // 0.
  const revision = () => shown?.profile?.revision ?? 0;
  const formValue = () => profileFormValue(partOf(root, '[data-profile-form]'));

  const showProblem = (message: string, offersReload = false) => {
    // A request may end after the screen was left, when the root can already hold something else.
    if (lifetime.ended) return;
    const status = partOf(root, '[data-profile-status]');
    setMarkup(status, problemNotice(message, offersReload));
    // On a phone the status line may stand a screen above the button that was pressed.
    status.scrollIntoView({ block: 'center' });
  };

  const setSaving = (now: boolean) => {
    // The flag is set before the check, so it is right even when there is no longer a button to
    // change.
    saving = now;
    if (lifetime.ended) return;
    if (now) root.setAttribute('aria-busy', 'true');
    else root.removeAttribute('aria-busy');
    partOf<HTMLButtonElement>(root, '[type="submit"]').disabled = now;
  };

  const save = async () => {
    // Read before the first await, so what is typed while the request runs does not get into it.
    const value = formValue();
    setSaving(true);
    try {
      await saveProfile(api, address, value, revision());
      if (!lifetime.ended) onSaved();
    } catch (failure) {
      // The form is left as it is, and so is the revision. Only the reload button fetches the
      // newer one, without which the next save would name the outdated revision again.
      if (failureStatus(failure) === 409) showProblem(CONFLICT, true);
      else showProblem(failureMessage(failure, PROFILE_UNREACHABLE));
    }
    // Reached after success and failure alike. If onSaved has ended the lifetime, this only resets
    // the flag.
    setSaving(false);
  };

  // Draws the whole screen again from the stored profile, which discards what was typed. After a
  // failure the form stays, and the notice offers the button once more.
  const reload = async () => {
    try {
      shown = readLearnerProfileReply(await api(address));
      if (!lifetime.ended) setMarkup(root, profileScreen(shown));
    } catch (failure) {
      showProblem(failureMessage(failure, PROFILE_UNREACHABLE), true);
    }
  };

  // The address holds both the account and the learner, so nobody sees what was typed for another.
  // A form left at revision 3 is dropped once the stored profile has revision 4.
  const isCurrent = leftForm?.address === address && leftForm.revision === revision();
  setMarkup(root, profileScreen(shown, isCurrent ? leftForm?.typed : undefined));
  // Runs when the lifetime ends. An age of 0 stands for an empty field and is stored as undefined,
  // or the field would show 0 next time. The tick is not shown again, as the questions do not
  // include it.
  lifetime.add(() => {
    const { age, ...texts } = formValue();
    leftForm = { address, revision: revision(), typed: { ...texts, age: age || undefined } };
  });
  // Without preventDefault the browser would send the form itself and load a page. The flag stops
  // a second submit while the first is still under way.
  lifetime.listen(root, 'submit', (event) => {
    event.preventDefault();
    if (!saving) void save();
  });
  // Listens on the root because the button appears only later, inside a notice.
  answerClicks(root, lifetime, { '[data-profile-reload]': reload });
  return lifetime.end;
};
