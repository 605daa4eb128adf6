// The personal centre's page: who is learning, how far they have come, and rows to everything else of the account.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { sourceNames } from '../../core/session/account_session';
import { browserLearnerId, learnerUrl } from '../../core/session/learner_scope';
import { v3Frame } from '../../core/shell/frame';
import { chevron } from '../../core/shell/icons';
import type { AppState } from '../../core/state';
import type { LearningProgressSummary } from '../../learning_home/learning_summary';
import { cardsHaveCome } from '../account_syncs';
import { cloudSyncView } from '../cloud/cloud_panel_view';
import type { Learner } from '../profile/learner_profile';
import { journalConflicts } from '../journal/journal';
import { avatarView } from '../profile/avatars';
import { assessmentCrown } from '../profile/crowns';
import { linkedSource } from './account_tools';
import { accessBox } from './course_access';
import { historySheet } from './history_sheet';
import { profileSheet } from './profile_sheet';
import { figure, playlistEntry, rowButton, routeRow } from './rows';

/** What the folders above contribute to the page. */
export interface PersonalParts {
  /**
   * The same summary feeds the figures at the top and the line of advice in the learning menu, so
   * the two agree within one drawing.
   */
  summary: LearningProgressSummary;
  /** The card of the course that was played last. */
  recentPlayback: Markup;
  identityFooter: Markup;
}

const menuIcon = (name: string) => html`<span class="v3-personal-menu-icon" data-personal-icon="${name}"></span>`;

/**
 * `mark` is placed inside the opening tag, so it has to be attributes, such as the id of the
 * archives fold, and not content.
 */
const fold = (icon: string, label: string, content: MarkupValue, mark?: Markup) => html`
  <details ${mark}>
    <summary>${menuIcon(icon)}<span>${label}</span></summary>
    <div>${content}</div>
  </details>`;

/**
 * The avatar is marked as decorative because the name stands beside it in the same button.
 */
const identityButton = ({ v3Profile, account }: AppState): Markup => {
  // An empty name falls through as well as a missing one: a profile name of '' with the account
  // name 'Li' shows 'Li'.
  const name = v3Profile?.profile?.name || account?.learnerName || '我的学习空间';
  // The crown is looked up for the learner whose space is open in this browser, which is the empty
  // id for the account itself.
  const award = assessmentCrown(v3Profile, browserLearnerId());
  return html`
    <button type="button" data-personal-appearance aria-haspopup="dialog">
      ${avatarView(v3Profile?.profile, { award, size: 'small', decorative: true })}
      <span><strong>${name}</strong><small>编辑资料 ›</small></span>
    </button>`;
};

/**
 * Until the word cards have come the third figure is a dash, since 0 would claim that nothing was
 * collected.
 */
const statistics = ({ wordCards }: AppState, summary: LearningProgressSummary) => html`
  <section class="v3-personal-stats" aria-label="当前学习者统计">
    ${figure(summary.started, '开始课程')}
    ${figure(summary.completed, '完成课程')}
    ${figure(cardsHaveCome() ? wordCards.length : '—', '收藏单词')}
  </section>`;

/**
 * The card arrives as finished markup and is only framed here; the attribute on its box marks the
 * place of the recent playback.
 */
const lastPlayed = (card: Markup) => html`
  <section class="v3-personal-record">
    <header>
      <h2>学习记录</h2>
      <button type="button" class="v3-link" data-route="course-records/playback">查看全部</button>
    </header>
    <div data-playback-resume="recent">${card}</div>
  </section>`;

const bedtimeEntry = () => html`
  <button type="button" class="bedtime-entry" data-route="bedtime">
    <span class="bedtime-icon" aria-hidden="true"></span>
    <span><strong>我的睡前听单</strong><small>收藏节目 · 接着上次听</small></span>
    ${chevron()}
  </button>`;

/** The journal's status line sends the learner to this page, where its conflicts have to be found. */
const conflictRow = (): MarkupValue => {
  // The count is read from the journal at each drawing. With none the result is false and the row
  // is left out; with 2 it begins "2 条修改冲突待确认".
  const { length } = journalConflicts();
  const purpose = html`data-product-section="lm-review-conflicts"`;
  return length > 0 && rowButton(purpose, `${length} 条修改冲突待确认`, menuIcon('archive'));
};

/**
 * The conflict row comes before the folds, so it is visible without opening one. The advice from
 * the summary, in contrast, stands inside the practice fold.
 */
const learningMenu = ({ next }: LearningProgressSummary): Markup => {
  const practice = html`
    <p>${next}</p>
    ${routeRow('review', '课程进度、词句与跟读记录')}
    ${rowButton(html`data-personal-history aria-haspopup="dialog"`, '历史学习记录')}
    ${routeRow('profile-archive', '文档、播放队列与详细记录')}`;
  return html`
    <section class="v3-personal-menu">
      <h2>我的学习</h2>
      ${conflictRow()}
      ${fold('book', '课程进度与练习', practice)}
      ${routeRow('my-plan', '课程学习计划', menuIcon('calendar'))}
      ${routeRow('assessment-entry', '水平测评与建议', menuIcon('level'))}
      ${bedtimeEntry()}
    </section>`;
};

/**
 * Signed-in and signed-out visitors share these rows; only the label of the first differs.
 */
const accountRows = (signInLabel: string) => html`
  ${routeRow('login', signInLabel)}
  ${routeRow('forgot', '找回密码')}
  ${routeRow('profile-archive', '账号权益与详细设置')}`;

/**
 * Any `authSource` counts as signed in here, while `linkedSource` knows only the listed sources.
 * An account with another value still gets all the signed-in rows, just without a source name
 * before the phone number.
 */
const accountSecurity = ({ account }: AppState): Markup => {
  const source = linkedSource(account);
  // The access box and the delete button exist only in this branch, so whatever attaches to them
  // has to cope with their absence.
  return account?.authSource
    ? html`
      <p>已登录${source && sourceNames[source]}账号 ${account.phone}</p>
      ${accessBox()}
      ${accountRows('切换账号')}
      ${rowButton(html`data-account-delete-open`, '注销账号')}
      <button type="button" data-action="logout">退出登录</button>`
    : html`<p>本机体验空间</p>${accountRows('登录 / 注册')}`;
};

/**
 * The empty learner stands for the account itself. Comparing with the learner of this browser
 * marks exactly the space that is open, the account's own included. The switch mark is the same
 * one that `ownerLink` sets.
 */
const archiveLink = (learner: string, label: string) => html`
  <a href="${learnerUrl('./#profile', learner)}" data-v3-switch-owner
    ${learner === browserLearnerId() && html`aria-current="page"`}><span>${label}</span>${chevron()}</a>`;

/**
 * The account's own row always comes first, even when the list of learners is empty.
 */
const learnerArchives = (learners: Learner[]) => html`
  <p>保留以前使用的独立学习者资料与记录；不会合并或改动当前账号的记录。</p>
  ${archiveLink('', '我的账号资料与记录')}
  ${learners.map(({ id, name }) => archiveLink(id, `${name} · 查看原档案`))}`;

/**
 * The number of unread messages is added only above zero: 3 gives "消息中心 · 3 条未读", 0 the plain
 * label.
 */
const helpRows = (unread: number) => html`
  ${rowButton(html`data-first-login-guide`, '功能操作引导')}
  ${rowButton(html`data-action="openSupport"`, '联系客服')}
  ${routeRow('manual', '使用帮助')}
  ${routeRow('inbox', unread > 0 ? `消息中心 · ${unread} 条未读` : '消息中心')}`;

const settingsMenu = (state: AppState): Markup => {
  const learners = state.v3Profile?.learners ?? [];
  // An open learner space is enough to show the fold. If the profile has not come or lists no
  // learners, the row back to the account is still there.
  const hasArchives = learners.length > 0 || browserLearnerId() !== '';
  return html`
    <section class="v3-personal-menu">
      <h2>设置与帮助</h2>
      ${fold('security', '账号与安全', accountSecurity(state))}
      ${hasArchives && fold('archive', '历史学习档案', learnerArchives(learners), html`id="learner-archives"`)}
      ${fold('help', '帮助与反馈', helpRows(state.notificationUnreadCount), html`data-guide-help-menu`)}
    </section>`;
};

/** Without an account there is nothing to synchronise, and a line says where the records are. */
const storageNote = ({ account, supportConfig }: AppState): Markup => {
  // The user id decides, not the presence of an account: an account object without one gets the
  // line of text instead of the sync panel.
  if (account?.userId) return cloudSyncView({ compact: true });
  // While the support settings are missing this is false, so the note speaks of the account and
  // learner rather than of storage on the phone.
  const onDevice = supportConfig?.storageMode === 'device';
  const note = onDevice ? '学习记录保存在此手机 · 云同步尚未接通' : '学习记录按当前账号与学习者保存';
  return html`<p class="v3-personal-footnote">${note}</p>`;
};

/**
 * Everything is drawn from the given state and parts, but the conflicts, the arrival of the cards
 * and the open learner are read from their modules during the drawing.
 */
export const personalView = (state: AppState, { summary, recentPlayback, identityFooter }: PersonalParts): Markup => {
  // Both sheets belong to the body, because `mountPersonal` looks for its dialogs inside the
  // frame. They are drawn even while nobody has opened them.
  const body = html`
    ${playlistEntry(state.playlistQueue.length)}
    ${statistics(state, summary)}
    ${lastPlayed(recentPlayback)}
    <div class="v3-personal-menus">${learningMenu(summary)}${settingsMenu(state)}</div>
    ${storageNote(state)}
    ${identityFooter}
    ${profileSheet(state.v3Profile?.profile)}
    ${historySheet()}`;
  // The identity button goes to the frame as an option, so the frame and not the body decides
  // where it stands.
  return v3Frame('个人中心', body, { personalIdentity: identityButton(state) });
};
