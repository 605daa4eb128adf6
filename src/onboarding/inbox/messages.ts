// The account's notifications and support conversations: their records, the poll, and the badges that count them.

import { findAll } from '../../core/elements';
import { createAnswerOrder, rememberOwner, type StillCounts } from '../../core/late_answers';
import { createSlot, every } from '../../core/lifetime';
import { asNumber, type JsonRecord } from '../../core/values/outside';
import { flag, listOf, number, recordOf, text } from '../../core/values/readers';
import { apiJson, brokenReply, failureMessage } from '../../core/session/transport';
import { renderWhenIdle } from '../../core/shell/idle_redraw';
import { messagesLabel } from '../../core/shell/frame';
import { unreadBadge } from '../../core/shell/legacy_frame';
import { emptyInbox, state } from '../../core/state';

const POLL_EVERY = 60_000;

export const NOTIFICATIONS = '/api/notifications';
export const CONVERSATIONS = '/api/support/messages';

export interface SiteNotification {
  id?: string;
  title?: string;
  body?: string;
  sender?: string;
  /** "important", or anything else for an ordinary one. */
  priority?: string;
  linkUrl?: string;
  linkLabel?: string;
  isRead?: boolean;
  readAt?: string;
  createdAt?: string;
}

export interface SupportMessage {
  /** "admin", or anything else for the learner. */
  sender?: string;
  body?: string;
  createdAt?: string;
}

export interface SupportConversation {
  id?: string;
  subject?: string;
  categoryLabel?: string;
  /** "closed", or anything else while it is being dealt with. */
  status?: string;
  unreadCount?: number;
  updatedAt?: string;
  /** Oldest first. */
  messages?: SupportMessage[];
}

const readNotifications = listOf(
  recordOf<SiteNotification>({
    id: text,
    title: text,
    body: text,
    sender: text,
    priority: text,
    linkUrl: text,
    linkLabel: text,
    isRead: flag,
    readAt: text,
    createdAt: text,
  }),
);

const readConversations = listOf(
  recordOf<SupportConversation>({
    id: text,
    subject: text,
    categoryLabel: text,
    status: text,
    unreadCount: number,
    updatedAt: text,
    messages: listOf(recordOf<SupportMessage>({ sender: text, body: text, createdAt: text })),
  }),
);

const updateSiteNotificationIndicators = (): void => {
  state.notificationUnreadCount = state.announcementUnreadCount + state.supportUnreadCount;
  const { count, label, isShown } = unreadBadge();
  for (const badge of findAll(document, '[data-notification-count]')) {
    badge.textContent = count;
    badge.hidden = !isShown;
  }
  for (const shortcut of findAll(document, '[data-notification-shortcut]')) {
    shortcut.classList.toggle('has-unread', isShown);
    shortcut.setAttribute('aria-label', label);
  }
  for (const bell of findAll(document, '.v3-header-messages')) {
    bell.classList.toggle('has-unread', isShown);
    bell.setAttribute('aria-label', messagesLabel());
  }
};

const unreadIn = (payload: JsonRecord): number => Math.max(0, asNumber(payload.unreadCount));

/** Each reply has its whole list. A reply without one is broken, and must not pass for an empty inbox. */
export const siteNotificationsOf = (payload: JsonRecord) => {
  const notifications = readNotifications(payload.messages);
  if (!notifications) throw brokenReply();
  return { notifications, notificationsKnown: true, announcementUnreadCount: unreadIn(payload), notificationError: '' };
};

export const supportConversationsOf = (payload: JsonRecord) => {
  const supportConversations = readConversations(payload.conversations);
  if (!supportConversations) throw brokenReply();
  return { supportConversations, conversationsKnown: true, supportUnreadCount: unreadIn(payload), supportError: '' };
};

type InboxChange = Partial<ReturnType<typeof emptyInbox>>;

const readAnew = () => state.authed && syncSiteNotifications();

export const notificationAnswers = createAnswerOrder(readAnew);
export const conversationAnswers = createAnswerOrder(readAnew);

let failedDeeds = 0;

/** For what the learner has tried to do. A list that was asked for before doesn't take the message away. */
export const failedDeed = (message: InboxChange): InboxChange => {
  failedDeeds += 1;
  return message;
};

/** Call it before a request. The result gives the list that came with the answer, unless a newer one is held. */
export const newestList = (isNewest: StillCounts): ((list: InboxChange) => InboxChange) => {
  const failedBefore = failedDeeds;
  return (list) => {
    if (!isNewest()) return {};
    const { notificationError, supportError, ...records } = list;
    return failedDeeds === failedBefore ? list : records;
  };
};

/**
 * Puts the result of the requests into the state, or that of `ifFailed`. False when the owner has changed meanwhile.
 */
export const applyForOwner = async (asked: Promise<InboxChange>, ifFailed: (failure: unknown) => InboxChange) => {
  const sameOwner = rememberOwner();
  const change = await asked.catch(ifFailed);
  if (!state.authed || !sameOwner()) return false;
  Object.assign(state, change);
  updateSiteNotificationIndicators();
  return true;
};

export const syncSiteNotifications = async (): Promise<void> => {
  const unreadBefore = state.notificationUnreadCount;
  const newNotifications = newestList(notificationAnswers.read());
  const newConversations = newestList(conversationAnswers.read());
  const both = Promise.all([
    apiJson(NOTIFICATIONS).then(siteNotificationsOf),
    apiJson(CONVERSATIONS).then(supportConversationsOf),
  ]);
  const applied = await applyForOwner(
    both.then(([notifications, conversations]) => ({
      ...newNotifications(notifications),
      ...newConversations(conversations),
    })),
    (failure) => ({ notificationError: failureMessage(failure, '站内消息暂时无法加载') }),
  );
  if (!applied) return;
  // The other pages name the count in a sentence, not in a badge.
  renderWhenIdle(state.notificationUnreadCount === unreadBefore ? 'inbox' : 'account');
};

const poll = createSlot();

export const startSiteNotificationSync = (): void => {
  void syncSiteNotifications();
  poll.hold(every(POLL_EVERY, () => void syncSiteNotifications()));
};

export const resetSiteNotifications = (): void => {
  poll.clear();
  Object.assign(state, emptyInbox());
  updateSiteNotificationIndicators();
};
