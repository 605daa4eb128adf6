// The detailed page of the account and its records. The legacy interface shows it in place of the personal centre.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { discoveryScope } from '../../catalogue/discovery/discovery_rules';
import { latestProgressCourse, progressPercent } from '../../catalogue/legacy_library';
import { mediaCacheMarkup } from '../../catalogue/media_cache_panel';
import { timeLabel2 } from '../../core/values/labels';
import { courseProgress, isCatalogAwaited } from '../../core/learning/courses';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { asText } from '../../core/values/outside';
import { sourceNames } from '../../core/session/account_session';
import { v3Enabled } from '../../core/shell/appearance';
import { appShell } from '../../core/shell/frame';
import { renderThemeSwitch } from '../../core/shell/theme_views';
import { state } from '../../core/state';
import type { LearningProgressSummary } from '../../learning_home/learning_summary';
import { isCompletedCourse } from '../progress/completion';
import { accountTools, linkedSource } from './account_tools';
import { renderProfileDocumentLibrary } from './document_library';
import { figure, routeRow, rowButton } from './rows';
import { shortcutBar } from './shortcuts';

/**
 * The first case that fits decides: a linked source, then the phone of the development login, then
 * any other phone. A missing phone and a missing configuration both become '', so they compare as
 * equal and give '本机体验空间'. The last text needs an empty phone next to a configured one.
 */
const accountLine = (): string => {
  const phone = state.account?.phone ?? '';
  const source = linkedSource();
  if (source) return `${sourceNames[source]}账号 ${phone}`;
  if (phone === (state.supportConfig?.developmentLogin.phone ?? '')) return '本机体验空间';
  return phone ? `账号 ${phone}` : '账号已登录';
};

const head = () => html`
  <header class="profile-head">
    <img src="assets/v3/cream/logo.png" alt="">
    <h1>我的</h1>
    <p><b>${accountLine()}</b></p>
    ${state.supportConfig?.storageMode === 'device' && html`<p>独立版 · 记录保存在此手机，暂未接入跨设备云同步。</p>`}
  </header>`;

const backButton = () => html`<button type="button" class="profile-back" data-route="profile">‹ 返回我的</button>`;

/**
 * Without learners, or before the profile is there, this is false and the row is left out.
 */
const archivesRow = () =>
  (state.v3Profile?.learners ?? []).length > 0 &&
  rowButton(html`data-product-section="learner-archives"`, '管理与切换学习者');

const learnerRows = () => html`
  <div class="profile-rows">
    ${routeRow('learner-info', '当前学习者资料')}
    ${archivesRow()}
    ${routeRow('login', '登录 / 注册其他账号')}
  </div>`;

/**
 * The failed loading is asked about first, since a count of 0 would then say nothing about the
 * learner.
 */
const scoreNote = (scoredSentences: number): string => {
  if (state.pronunciationLoadState === 'unavailable') return '跟读记录暂时无法同步，当前数字不作结论。';
  return scoredSentences > 0 ? '跟读句数仅包含有效的发音评分记录。' : '暂无有效发音评分，不以零分代替。';
};

const figuresNote = ({ started, completed, scoredSentences, understanding }: LearningProgressSummary): Markup => {
  // Records already at hand are still counted when loading fails. Only a failure with no records
  // at all shows a dash instead of 0, so that an unknown number does not look like a result.
  const scoresUnknown = state.pronunciationLoadState === 'unavailable' && state.pronunciationRecords.length === 0;
  return html`
    <details class="v3-fold-line product-report-note">
      <summary>查看数量与统计说明</summary>
      <p>统计学习投入，不把播放次数或发音分数当作听力水平。${scoreNote(scoredSentences)}</p>
      <p>${understanding}</p>
      <div class="profile-figures">
        ${figure(started, '已开始课程')}
        ${figure(completed, '已完成课程')}
        ${figure(scoresUnknown ? '—' : scoredSentences, '有评分的句子')}
      </div>
    </details>`;
};

const progressReport = (summary: LearningProgressSummary): Markup => {
  const { started, completed, next } = summary;
  // Text, target and label are chosen together, so they cannot contradict each other. With 3
  // courses started and 1 completed the line is '3 节开始 · 1 节完成'; with none started, the button
  // opens the short experience instead of the home page.
  const [line, purpose, call] =
    started > 0
      ? [`${started} 节开始 · ${completed} 节完成`, html`data-route="home"`, '回到今日学习']
      : ['从一次短体验开始，逐步留下学习记录。', html`data-experience-open`, '开始短体验 →'];
  return html`
    <section class="profile-progress" aria-label="学习进展">
      <h2>学习进展</h2>
      <strong>${line}</strong>
      <p>${next}</p>
      <button type="button" class="v3-primary" ${purpose}>${call}</button>
      ${figuresNote(summary)}
    </section>`;
};

/**
 * The heading follows the unread counter and the text follows the list, so a message that has been
 * read can still be shown under '消息均已读'.
 */
const inboxCard = (): Markup => {
  const unread = state.notificationUnreadCount;
  // Relies on the newest notification standing first in the list. An empty list gives undefined
  // and the general text; a message without a usable title gets '查看最近通知'.
  const [latest] = state.notifications;
  return html`
    <section class="${classes('profile-inbox', unread > 0 && 'has-unread')}">
      <small>站内消息</small>
      <h2>${unread > 0 ? `${unread} 条消息待阅读` : '消息均已读'}</h2>
      <p>${latest ? asText(latest.title) || '查看最近通知' : '课程更新、计划提醒和账号服务消息会集中在这里。'}</p>
      <button type="button" class="v3-link" data-route="inbox">进入消息中心</button>
    </section>`;
};

/**
 * A native fold, closed when first drawn, since no `open` attribute is set.
 */
const disclosure = (id: string, title: string, content: MarkupValue) => html`
  <details class="learner-disclosure v3-fold-line" id="${id}">
    <summary><h2>${title}</h2></summary>
    ${content}
  </details>`;

/**
 * Shows the first of the learning paths. A missing or empty list becomes an empty object, so both
 * texts fall back to the invitation to choose one.
 */
const pathCard = (): Markup => {
  const { title, description } = state.learningPaths?.[0] ?? {};
  return html`
    <section class="profile-card" id="lm-review-path">
      <small>当前学习路径</small>
      <h3>${asText(title) || '选择一条学习路径'}</h3>
      <p>${asText(description) || '按目标完成真实英语课程，进度会持续保存。'}</p>
      <button type="button" class="v3-secondary" data-route="paths">查看学习路径</button>
    </section>`;
};

/**
 * The percentage, the time and the button each ask for themselves: a completed course offers to be
 * heard again, but the same link with data-resume is used either way.
 */
const lastCourse = (course: Course) => html`
  <small>最近学习</small>
  <h3>${knownCourseTitle(course)}</h3>
  <p>上次看到 ${progressPercent(course)}% · ${timeLabel2(courseProgress(course)?.time)}</p>
  <button type="button" class="v3-secondary" data-route="learn" data-course="${course.id}" data-resume="true">
    ${isCompletedCourse(course.id) ? '再听一遍' : '继续学习'}
  </button>`;

const noCourseYet = () => html`
  <small>继续学习</small>
  <h3>还没有学习记录</h3>
  <p>从学习路径或精听库开始第一课。</p>
  <button type="button" class="v3-secondary" data-route="paths">选择路径</button>`;

/**
 * The default is worked out at each call, so a redraw picks up the latest course. While the
 * catalogue is still awaited, a missing course proves nothing, so the card says that it is loading
 * and not that there are no records.
 */
const lastCourseCard = (course = latestProgressCourse()) => html`
  <section class="profile-card" id="lm-review-continue">
    ${course ? lastCourse(course) : isCatalogAwaited() ? html`<h3>正在载入节目…</h3>` : noCourseYet()}
  </section>`;

const fact = (name: string, value: MarkupValue) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`;

/**
 * The newer interface counts the courses within the discovery scope, the legacy one all courses.
 * After a loading error it says so, because the missing catalogue would otherwise be counted as 0.
 */
const catalogueFact = (): Markup =>
  v3Enabled()
    ? fact('可浏览内容', state.v3Error ? '暂未载入' : `${discoveryScope(state.v3Catalog ?? []).length} 期`)
    : fact('课程总数', `${state.courses.length} 条`);

/**
 * The number of records is the number of keys in state.progress, whether or not a course was
 * completed.
 */
const accountFacts = () => html`
  <dl class="profile-facts">
    ${fact('账号状态', state.authed ? '已登录' : '未登录')}
    ${fact('学习记录', `${Object.keys(state.progress).length} 条`)}
    ${catalogueFact()}
    ${fact('界面主题', renderThemeSwitch('profile'))}
  </dl>`;

/**
 * The way back and the rows for learners belong to the newer interface only; the legacy one begins
 * with the head. The summary and the playlist come from the caller, everything else is read from
 * state during the draw. Without a playlist its fold stays, with only the title. The document
 * library refreshes itself within its fold, without a redraw of this page.
 */
export const renderProfileDetails = (summary: LearningProgressSummary, playlist?: Markup): Markup =>
  appShell(
    html`
      <div class="profile-archive">
        ${v3Enabled() ? [backButton(), head(), learnerRows()] : head()}
        ${progressReport(summary)}
        ${shortcutBar()}
        ${inboxCard()}
        <div class="profile-folds">
          ${disclosure('learner-path', '学习路径', pathCard())}
          ${disclosure('learner-history', '最近学习记录', lastCourseCard())}
          ${disclosure('lm-review-playlist', '播放队列', playlist)}
          ${disclosure('lm-review-documents', '学习资料与阅读记录', renderProfileDocumentLibrary())}
        </div>
        ${accountFacts()}
        ${mediaCacheMarkup()}
        ${accountTools()}
        <button type="button" class="v3-secondary profile-leave" data-action="logout">退出登录</button>
      </div>`,
  );
