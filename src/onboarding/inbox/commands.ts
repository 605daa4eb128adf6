// What the learner does in the inbox: reading, filtering, asking a question and answering an answer.

import type { ClickRule, Command, Commands } from '../../core/clicks';
import { closestTo } from '../../core/elements';
import { asText, type JsonRecord } from '../../core/values/outside';
import { apiJson, failureMessage, timedApiJson } from '../../core/session/transport';
import { renderIfShown, renderWhenIdle } from '../../core/shell/idle_redraw';
import { showToast } from '../../core/shell/toast';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { forgetTypedTexts, keepTypedText, typedText } from '../../core/storage/typed_texts';
import { FIRST_CATEGORY } from './support_categories';
import { replyField } from './inbox_view';
import {
  applyForOwner,
  conversationAnswers,
  CONVERSATIONS,
  failedDeed,
  newestList,
  notificationAnswers,
  NOTIFICATIONS,
  siteNotificationsOf,
  supportConversationsOf,
  syncSiteNotifications,
} from './messages';

const markRead = async (which: object): Promise<boolean> => {
  const newList = newestList(notificationAnswers.change());
  const applied = await applyForOwner(
    timedApiJson(`${NOTIFICATIONS}/read`, which).then((reply) => newList(siteNotificationsOf(reply))),
    (failure) => failedDeed({ notificationError: failureMessage(failure, '消息状态更新失败') }),
  );
  renderIfShown('inbox');
  return applied;
};

/** Nobody has asked for this, so what the learner was told before still stands. */
const markAnswersRead = async (which: object, fallback: string): Promise<void> => {
  const newList = newestList(conversationAnswers.change());
  await applyForOwner(
    apiJson(`${CONVERSATIONS}/read`, which).then((reply) => {
      const { supportError, ...records } = newList(supportConversationsOf(reply));
      return records;
    }),
    (failure) => ({ supportError: state.supportError || failureMessage(failure, fallback) }),
  );
};

const readAnswers = async (): Promise<void> => {
  const fallback = '咨询记录加载失败';
  const newList = newestList(conversationAnswers.read());
  let hasFailed = false;
  const applied = await applyForOwner(
    apiJson(CONVERSATIONS).then((reply) => newList(supportConversationsOf(reply))),
    (failure) => {
      hasFailed = true;
      return { supportError: failureMessage(failure, fallback) };
    },
  );
  if (!applied) return;
  if (!hasFailed && state.supportUnreadCount > 0) await markAnswersRead({ all: true }, fallback);
  // A question may have been begun meanwhile. A redraw would end a word that is still being composed.
  renderWhenIdle('inbox');
};

export const showInboxMode = async (inboxMode: typeof state.inboxMode): Promise<void> => {
  Object.assign(state, { inboxMode, supportError: '', supportNotice: '' });
  render();
  if (inboxMode === 'support') await readAnswers();
};

/** The dot on the bell may stand for what is new on one tab alone. The inbox then opens with that tab. */
export const openInbox = async (): Promise<void> => {
  const onlyAnswersAreNew = state.supportUnreadCount > 0 && state.announcementUnreadCount === 0;
  if (onlyAnswersAreNew) state.inboxMode = 'support';
  // A question that is being written stays in sight.
  else if (state.announcementUnreadCount > 0 && !typedText('supportBody')) state.inboxMode = 'notifications';
  await syncSiteNotifications();
  if (onlyAnswersAreNew) await readAnswers();
};

/** The newest words of a long talk are many screens below its title. */
const showEndOfTalk = (): void => document.querySelector('.support-reply')?.scrollIntoView({ block: 'nearest' });

const toggleSupportConversation: Command = async ({ dataset: { conversationId = '' } }) => {
  const opens = state.supportExpandedId !== conversationId;
  Object.assign(state, { supportExpandedId: opens ? conversationId : '', supportError: '' });
  render();
  showEndOfTalk();
  if (!opens || !state.supportConversations.find(({ id }) => id === conversationId)?.unreadCount) return;
  await markAnswersRead({ conversationId }, '回复状态更新失败');
  renderWhenIdle('inbox');
};

/** The typed text stays until the server has it. */
const sendToSupport = async (
  path: string,
  body: object,
  fallback: string,
  fields: string[],
  afterSending: (reply: JsonRecord) => object,
) => {
  Object.assign(state, { supportBusy: true, supportError: '', supportNotice: '' });
  render();
  const newList = newestList(conversationAnswers.change());
  const applied = await applyForOwner(
    apiJson(CONVERSATIONS + path, body).then((reply) => ({
      ...newList(supportConversationsOf(reply)),
      supportError: '',
      ...afterSending(reply),
      supportBusy: false,
    })),
    (failure) => failedDeed({ supportError: failureMessage(failure, fallback), supportBusy: false }),
  );
  if (applied && !state.supportError) forgetTypedTexts(...fields);
  renderIfShown('inbox');
};

const sendSupportMessage = async () => {
  const question = {
    category: typedText('supportCategory') ?? FIRST_CATEGORY,
    subject: typedText('supportSubject') ?? '',
    body: typedText('supportBody') ?? '',
  };
  const fields = ['supportCategory', 'supportSubject', 'supportBody'];
  await sendToSupport('/send', question, '问题提交失败', fields, (reply) => ({
    supportExpandedId: asText(reply.createdId) || (supportConversationsOf(reply).supportConversations[0]?.id ?? ''),
    supportNotice: '问题已提交，管理员回复后会显示在这里。',
  }));
  document.querySelector('.inbox-support [role="alert"]')?.scrollIntoView({ block: 'center' });
};

const replySupportMessage: Command = async ({ dataset: { conversationId = '' } }) => {
  const field = replyField(conversationId);
  await sendToSupport('/reply', { conversationId, body: typedText(field) ?? '' }, '留言发送失败', [field], () => ({
    supportExpandedId: conversationId,
    supportNotice: '留言已发送。',
  }));
  showEndOfTalk();
  // The line with the failure may stand many screens above the text.
  if (state.supportError) showToast(state.supportError);
};

export const inboxCommands: Commands = {
  reloadMessages: () => {
    state.notificationError = '';
    render();
    return syncSiteNotifications();
  },
  markNotificationRead: ({ dataset: { messageId = '' } }) => markRead({ messageId }),
  markAllNotificationsRead: () => markRead({ all: true }),
  toggleSupportConversation,
  sendSupportMessage,
  replySupportMessage,
};

export const inboxRules: ClickRule[] = [
  {
    name: 'notification-filter',
    selector: '[data-notification-filter]',
    act: ({ dataset }) => {
      state.notificationFilter = dataset.notificationFilter === 'unread' ? 'unread' : 'all';
      render();
    },
  },
  {
    name: 'inbox-mode',
    selector: '[data-inbox-mode]',
    act: ({ dataset }) => showInboxMode(dataset.inboxMode === 'support' ? 'support' : 'notifications'),
  },
  {
    name: 'notification-card',
    selector: '.inbox-message.is-unread[data-message-id]',
    guard: (_card, event) => !closestTo(event, '[data-action]'),
    // Following the link at once would cut the request off. When the answer comes, the learner may have gone elsewhere.
    act: async ({ dataset: { messageId } }, event) => {
      const link = closestTo<HTMLAnchorElement>(event, 'a[href]:not([data-first-login-guide])');
      if (link) event.preventDefault();
      if ((await markRead({ messageId })) && link && state.view === 'inbox') location.assign(link.href);
    },
  },
];

/** Keeps what is typed for the next redraw, and for the next start of the app. */
export const captureSupportDrafts = (event: Event): void => {
  const field = closestTo<HTMLInputElement>(event, '.inbox-support [id]');
  if (field) keepTypedText(field.id, field.value);
};
