// The inbox: the site's notifications on one tab, the talks with the administrator on the other.

import { selectOptions } from '../../core/controls';
import { joinMeta, twoDigits } from '../../core/values/labels';
import { boxText, classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { parseAddress } from '../../core/values/outside';
import { v3Enabled } from '../../core/shell/appearance';
import { appShell } from '../../core/shell/frame';
import { state } from '../../core/state';
import { typedText } from '../../core/storage/typed_texts';
import { firstLoginTourReplayLink } from '../tour/addresses';
import type { SiteNotification, SupportConversation, SupportMessage } from './messages';
import { BODY_LENGTH, FIRST_CATEGORY, SUBJECT_LENGTH, supportCategories } from './support_categories';

/**
 * Counted in characters as Array.from splits them. A longer message is cut without a sign that
 * more follows.
 */
const PREVIEW_LENGTH = 90;

/** On the device's own clock; empty for a time that cannot be read. */
const notificationDateLabel = (time = ''): string => {
  // A missing time becomes the empty string, which gives an invalid date and so an empty label.
  // Months count from 0, hence the 1 added below. The year is left out.
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '';
  return `${date.getMonth() + 1}/${date.getDate()} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
};

/**
 * Takes both Windows and Unix line ends. "a\nb" becomes "a", a break, "b"; the first line gets
 * false in place of a break. The lines go in as plain values, and only the break is markup.
 */
const withLineBreaks = (text = ''): MarkupValue =>
  text.split(/\r?\n/).map((line, index) => [index > 0 && html`<br>`, line]);

/**
 * An empty message comes back as it is, so nothing is drawn. After a question is sent,
 * sendSupportMessage scrolls to the first element with this role inside .inbox-support, so the
 * role is more than a hint for screen readers.
 */
const errorLine = (message: string): MarkupValue => message && html`<p class="inbox-error" role="alert">${message}</p>`;

/** A list that has not come yet must not be called empty. */
const emptyNote = (known: boolean, title: string, text: string): MarkupValue =>
  !state.notificationError &&
  html`<div class="v3-empty inbox-empty"><h3>${known ? title : '正在读取…'}</h3><p>${text}</p></div>`;

/**
 * Writes the whole class attribute, so the tag that takes it must not have another: the browser
 * would ignore the second. String() is needed because aria-pressed wants the word "false", while a
 * bare false stands for nothing in this markup.
 */
const pressedWhen = (chosen: boolean, className: string): Markup =>
  html`class="${classes(className, chosen && 'active')}" aria-pressed="${String(chosen)}"`;

/** Empty for anything but a web address: an address of another kind could run code in the page. */
const webAddress = (address: string): string => {
  // A relative address is resolved against the current page, so "/words" passes with the page's
  // own scheme. One that cannot be parsed ends up empty, like one of a refused kind.
  const url = parseAddress(address, location.href);
  return url && /^https?:$/.test(url.protocol) ? url.href : '';
};

/** The legacy interface has no tour. */
const tourNotification = (): SiteNotification | undefined =>
  state.notifications.find(({ linkUrl }) => v3Enabled() && linkUrl === firstLoginTourReplayLink);

/**
 * The click rule for unread cards leaves links with this attribute alone: it marks the message as
 * read but does not hold the click back or open the address itself.
 */
const REPLAYS_TOUR = html`data-first-login-guide="replay"`;

/**
 * Stands in when no notification carries the replay link. It has no message id and is styled as
 * read, so a click on it sends no read request.
 */
const builtInTourCard = (): Markup => html`
  <article class="inbox-message is-read">
    <h2>青梧学堂操作引导</h2>
    <p>随时重看开场视频和功能演示，也可以从目录选看某一项。</p>
    <footer><button type="button" ${REPLAYS_TOUR}>重看操作引导 →</button></footer>
  </article>`;

const notificationLink = (notification: SiteNotification): MarkupValue => {
  const { linkUrl, linkLabel } = notification;
  if (!linkUrl) return '';
  const [address, label] = [webAddress(linkUrl), linkLabel || '查看详情'];
  // A refused address loses its link, but the label stays as plain text.
  if (!address) return html`<span>${label}</span>`;
  // Compared by identity, so the card must be given the very object from state.notifications; a
  // copy would lose the mark. If several notifications carry the replay link, only the first gets
  // it.
  const replays = notification === tourNotification() && REPLAYS_TOUR;
  return html`<a href="${address}" rel="noopener noreferrer" ${replays}>${label} →</a>`;
};

/**
 * The classes and the message id are a contract with the click rules: a click on an is-unread card
 * marks it as read. That rule skips anything with data-action, so the button does not send a
 * second request.
 */
const notificationCard = (notification: SiteNotification): Markup => {
  const { id, title, body, sender, priority, isRead, readAt, createdAt } = notification;
  const important = priority === 'important';
  const readState = isRead
    ? html`<span>${joinMeta(['已读', notificationDateLabel(readAt)])}</span>`
    : html`<button type="button" data-action="markNotificationRead" data-message-id="${id}">标为已读</button>`;
  return html`
    <article class="${classes('inbox-message', isRead ? 'is-read' : 'is-unread', important && 'is-important')}"
      data-message-id="${id}">
      <p class="inbox-meta">
        <span>${important ? '重要通知' : sender || '澄溪英语'}</span><time>${notificationDateLabel(createdAt)}</time>
      </p>
      <h2>${title || '站内消息'}</h2>
      <p>${withLineBreaks(body)}</p>
      <footer>${notificationLink(notification)}${readState}</footer>
    </article>`;
};

const notificationsTab = (): Markup => {
  const { notifications, notificationFilter, announcementUnreadCount: unread } = state;
  const onlyUnread = notificationFilter === 'unread';
  const tour = tourNotification();
  const hasBuiltInTour = v3Enabled() && !tour;
  // The tour goes first and the rest keep their order. With three notifications, one of them the
  // tour, the chip says 3; with three and no tour, the built-in card makes it 4. The unread list
  // below leaves the tour in its usual place.
  const all = [...(tour ? [tour] : []), ...notifications.filter((one) => one !== tour)];
  const shown = onlyUnread ? notifications.filter(({ isRead }) => !isRead) : all;
  // With the filter on "all", this is only used when there are no notifications, so the text about
  // having read everything can appear under "unread" alone. After a failure it is false, since the
  // error line already stands above the list.
  const nothing = emptyNote(
    state.notificationsKnown,
    onlyUnread ? '没有未读通知' : '暂时没有站内通知',
    notifications.length > 0 ? '所有通知都已经读过了。' : '新课程、学习计划或账号通知到达后会显示在这里。',
  );
  return html`
    <div class="inbox-toolbar" role="group" aria-label="消息筛选">
      <button type="button" ${pressedWhen(!onlyUnread, 'v3-chip')} data-notification-filter="all">全部 ${all.length + Number(hasBuiltInTour)}</button>
      <button type="button" ${pressedWhen(onlyUnread, 'v3-chip')} data-notification-filter="unread">未读 ${unread}</button>
      <button type="button" class="v3-link" data-action="markAllNotificationsRead" ${unread === 0 && 'disabled'}>全部标为已读</button>
    </div>
    ${
      state.notificationError &&
      html`
      ${errorLine(state.notificationError)}
      <button type="button" class="v3-secondary" data-action="reloadMessages">重试</button>`
    }
    <div class="inbox-list" aria-label="站内通知列表">
      ${hasBuiltInTour && !onlyUnread && builtInTourCard()}
      ${shown.length > 0 ? shown.map(notificationCard) : nothing}
    </div>`;
};

/** A field is emptied when the server has its text. Anything typed in the meantime would be lost with it. */
const lockedWhileSending = () => state.supportBusy && 'readonly';

// The parser drops a line break at the beginning of a text area, so each gets one to spare.
const composeCard = (): Markup => {
  // One busy flag serves the question form and the replies, so sending either locks both. The ids
  // of the fields are also the keys of the typed texts: captureSupportDrafts saves under them and
  // sendSupportMessage reads them, so they must be renamed together.
  const { supportBusy: busy, supportNotice } = state;
  return html`
    <section class="inbox-compose">
      <small>CONTACT ADMIN</small>
      <h2>联系管理员</h2>
      <p>账号、课程、学习计划或使用故障都可以在这里留言。管理员回复后，会显示在本页并计入消息红点。</p>
      <label class="v3-field"><span>问题类型</span>
        <select id="supportCategory">${selectOptions(Object.entries(supportCategories), typedText('supportCategory') ?? FIRST_CATEGORY)}</select>
      </label>
      <label class="v3-field"><span>问题标题</span>
        <input id="supportSubject" maxlength="${SUBJECT_LENGTH}" placeholder="用一句话说明需要帮助的事情" value="${typedText('supportSubject')}"
          ${lockedWhileSending()}>
      </label>
      <label class="v3-field"><span>问题详情</span>
        <textarea id="supportBody" rows="5" maxlength="${BODY_LENGTH}" ${lockedWhileSending()}
          placeholder="请写明课程名称、发生时间、设备/浏览器和具体情况">${boxText(typedText('supportBody'))}</textarea>
      </label>
      <button type="button" class="v3-primary" data-action="sendSupportMessage"
        ${busy && 'disabled'}>${busy ? '正在提交…' : '提交给管理员'}</button>
      ${errorLine(state.supportError)}
      ${supportNotice && html`<p class="inbox-notice" role="status">${supportNotice}</p>`}
    </section>`;
};

/**
 * Any sender other than "admin" is shown as the learner.
 */
const bubble = ({ sender, body, createdAt }: SupportMessage): Markup => html`
  <div class="support-message ${sender === 'admin' ? 'is-admin' : 'is-user'}">
    <p><b>${sender === 'admin' ? '管理员' : '我'}</b><time>${notificationDateLabel(createdAt)}</time></p>
    <p>${withLineBreaks(body)}</p>
  </div>`;

/**
 * At once the id of the text area and the key of its typed text, so each talk keeps a draft of its
 * own: "7" gives "supportReply-7". Another format would no longer find the drafts already kept.
 */
export const replyField = (conversationId: string): string => `supportReply-${conversationId}`;

/**
 * The messages are drawn in the order given, and the preview takes the last as the newest.
 * Commands scroll to .support-reply to show the end of the talk. A closed talk keeps its field,
 * because writing there opens it again.
 */
const thread = ({ id = '', status, messages = [] }: SupportConversation): Markup => html`
  <div class="support-thread">${messages.map(bubble)}</div>
  <div class="support-reply">
    <textarea id="${replyField(id)}" rows="3" maxlength="${BODY_LENGTH}" aria-label="继续留言"
      placeholder="继续补充，管理员会在这里回复" ${lockedWhileSending()}>${boxText(typedText(replyField(id)))}</textarea>
    ${status === 'closed' && html`<small>该问题已处理；继续留言会重新开启。</small>`}
    <button type="button" class="v3-secondary" data-action="replySupportMessage" data-conversation-id="${id}"
      ${state.supportBusy && 'disabled'}>发送留言</button>
  </div>`;

const conversationCard = (conversation: SupportConversation): Markup => {
  const { id, subject, categoryLabel, status, unreadCount = 0, updatedAt, messages = [] } = conversation;
  // Cut by characters, since half an emoji is no character.
  const preview = Array.from(messages[messages.length - 1]?.body ?? '')
    .slice(0, PREVIEW_LENGTH)
    .join('');
  // State holds a single id, so opening one talk closes the other.
  const expanded = id === state.supportExpandedId;
  // Shown only when nothing is unread. An open talk therefore says how many replies are new until
  // the server has marked them as read.
  const toggleLabel = expanded ? '收起' : '查看对话';
  return html`
    <article class="${classes('support-conversation', unreadCount > 0 && 'has-unread', expanded && 'is-expanded')}">
      <button type="button" class="support-summary" data-action="toggleSupportConversation" data-conversation-id="${id}"
        aria-expanded="${String(expanded)}">
        <span class="support-state">${status === 'closed' ? '已处理' : '处理中'}</span>
        <small>${joinMeta([categoryLabel || '其他问题', notificationDateLabel(updatedAt)])}</small>
        <strong>${subject || '咨询管理员'}</strong>
        <span class="support-preview">${preview}</span>
        <b>${unreadCount > 0 ? `${unreadCount} 条新回复` : toggleLabel}</b>
      </button>
      ${expanded && thread(conversation)}
    </article>`;
};

const supportTab = (): Markup => {
  // If the list is empty after a failed load, emptyNote yields false and the load's error takes
  // its place. Errors from sending or from reading answers are in supportError, which the compose
  // card shows.
  const conversations = state.supportConversations;
  const nothing =
    emptyNote(state.conversationsKnown, '还没有咨询记录', '提交问题后，管理员的回复会保存在这里。') ||
    errorLine(state.notificationError);
  // Commands find fields through .inbox-support and save the value of the nearest element with an
  // id, so inside this block only form fields should have one.
  return html`
    <div class="inbox-support">
      ${composeCard()}
      <section class="support-list" aria-label="我的咨询记录">
        <header><small>MY REQUESTS</small><h2>我的咨询</h2><span>${conversations.length} 条</span></header>
        ${conversations.length > 0 ? conversations.map(conversationCard) : nothing}
      </section>
    </div>`;
};

export const renderInbox = (): Markup => {
  // The mode goes into data-inbox-mode, where the click rule takes any value but "support" for the
  // notifications.
  const tab = (mode: typeof state.inboxMode, label: string, unread: number) => html`
    <button type="button" ${pressedWhen(state.inboxMode === mode, 'v3-tab')} data-inbox-mode="${mode}">${label}<small>${unread}</small></button>`;
  // Only the chosen tab is built, so changing tabs removes the form from the page. What was typed
  // comes back from the kept texts, not from the old fields.
  return appShell(
    html`
      <header class="inbox-head">
        <small>IN-SITE MAIL</small>
        <h1>站内消息</h1>
        <p>接收课程与账号通知，也可以直接向管理员留言并查看回复。</p>
        <strong><b>${state.notificationUnreadCount}</b>条未读</strong>
      </header>
      <div class="inbox-tabs" role="group" aria-label="消息中心栏目">
        ${tab('notifications', '站内通知', state.announcementUnreadCount)}
        ${tab('support', '联系管理员', state.supportUnreadCount)}
      </div>
      ${state.inboxMode === 'support' ? supportTab() : notificationsTab()}`,
  );
};
