// An account's notifications, and its conversations with the operator of this server.

import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import * as v from 'valibot';
import { sum } from '../../src/core/values/numbers';
import type { SiteNotification, SupportMessage } from '../../src/onboarding/inbox/messages';
import { BODY_LENGTH, SUBJECT_LENGTH, supportCategories } from '../../src/onboarding/inbox/support_categories';
import { notFound, Refusal } from '../core/failures';
import { requireSession } from '../core/guard';
import { identifier, readBody, REPEATED_WITHIN, text } from '../core/input';
import { accountOwner, recordsOfKind, type Owner, type Records } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

type Category = keyof typeof supportCategories;

/**
 * The form in which a conversation is stored. Its id is the key of the record and joins it only in
 * the reply to the page.
 */
export interface Conversation {
  subject: string;
  category: Category;
  status: 'open' | 'closed';
  /**
   * Answers of the operator since the learner last read the conversation or wrote in it.
   */
  unreadCount: number;
  /**
   * Oldest first, and not empty once stored: conversationsReply relies on a last message, and the
   * send route stores a conversation together with its first one.
   */
  messages: Required<SupportMessage>[];
}

const notifications = recordsOfKind<SiteNotification>('notification');
export const conversations = recordsOfKind<Conversation>('support-conversation');

/**
 * A missing flag means false. A read request with neither an id nor this flag therefore marks
 * nothing and just returns the list.
 */
const everything = v.optional(v.boolean(), false);
const readNotificationSchema = v.object({ messageId: v.optional(text(200)), all: everything });
const readConversationSchema = v.object({ conversationId: v.optional(text(200)), all: everything });
/**
 * Object.keys gives plain strings, so the cast restores the type that Conversation needs.
 */
const category = v.picklist(Object.keys(supportCategories) as Category[]);
const questionSchema = v.object({ category, subject: text(SUBJECT_LENGTH), body: text(BODY_LENGTH) });
const replySchema = v.object({ conversationId: identifier, body: text(BODY_LENGTH) });

/**
 * Refuses text that is only white space, with a message for the learner. The trimmed text is what
 * gets stored and compared, so a repeat that differs only in outer spaces is still recognised.
 */
const filledIn = (typed: string, request: string): string => {
  if (!typed.trim()) throw new Refusal(400, 'EMPTY_FIELD', request);
  return typed.trim();
};

/**
 * The spread comes last, so a notification that brings its own createdAt keeps it. Each call makes
 * a new id, so posting the same notice twice stores two.
 */
export const addNotification = (store: Store, owner: Owner, notification: SiteNotification, now: number) =>
  notifications(store, owner).put(randomUUID(), { createdAt: new Date(now).toISOString(), ...notification });

/**
 * A message of the learner opens the conversation again, and marks it as read. One of the administrator makes it
 * unread.
 */
export const withMessage = (
  conversation: Conversation,
  sender: 'admin' | 'user',
  body: string,
  now: number,
): Conversation => ({
  ...conversation,
  ...(sender === 'admin' ? { unreadCount: conversation.unreadCount + 1 } : { status: 'open', unreadCount: 0 }),
  messages: [...conversation.messages, { sender, body, createdAt: new Date(now).toISOString() }],
});

/** If no answer comes, the learner sends the same words again, and some browsers repeat a request by themselves. */
const isRepeated = ({ messages }: Conversation, body: string, now: number): boolean => {
  const last = messages.at(-1);
  // Only the last message counts. If the operator has answered in between, the same words are a
  // new message, and so they are once the age reaches REPEATED_WITHIN.
  return last?.sender === 'user' && last.body === body && now - Date.parse(last.createdAt) < REPEATED_WITHIN;
};

const notificationsReply = (records: Records<SiteNotification>) => {
  // Whether a notification is read follows from readAt alone; isRead is worked out for the reply
  // and not stored by this module.
  const messages = records
    .entries()
    .map(([id, one]) => ({ ...one, id, isRead: Boolean(one.readAt) }))
    .reverse();
  return { messages, unreadCount: messages.filter(({ isRead }) => !isRead).length };
};

const conversationsReply = (records: Records<Conversation>) => {
  const listed = records.entries().map(([id, one]) => ({
    ...one,
    id,
    categoryLabel: supportCategories[one.category],
    updatedAt: one.messages.at(-1)!.createdAt,
  }));
  // The newest activity comes first. All dates come from toISOString, in UTC and in one format, so
  // comparing them as text gives the order of time.
  return {
    conversations: listed.sort((one, other) => other.updatedAt.localeCompare(one.updatedAt)),
    unreadCount: sum(listed.map(({ unreadCount }) => unreadCount)),
  };
};

export const messageRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;
  const notificationsOf = (request: FastifyRequest) =>
    notifications(store, accountOwner(requireSession(services, request)));
  const conversationsOf = (request: FastifyRequest) =>
    conversations(store, accountOwner(requireSession(services, request)));

  app.get('/api/notifications', (request) => notificationsReply(notificationsOf(request)));

  app.post('/api/notifications/read', (request) => {
    const records = notificationsOf(request);
    const { messageId, all } = readBody(request, readNotificationSchema);
    return store.transaction(() => {
      for (const [id, one] of records.entries()) {
        // What has been read before is skipped, so readAt keeps the moment of the first reading.
        if ((all || id === messageId) && !one.readAt)
          records.put(id, { ...one, readAt: new Date(now()).toISOString() });
      }
      return notificationsReply(records);
    });
  });

  app.get('/api/support/messages', (request) => conversationsReply(conversationsOf(request)));

  app.post('/api/support/messages/read', (request) => {
    const records = conversationsOf(request);
    const { conversationId, all } = readBody(request, readConversationSchema);
    return store.transaction(() => {
      for (const [id, one] of records.entries()) {
        if (all || id === conversationId) records.put(id, { ...one, unreadCount: 0 });
      }
      return conversationsReply(records);
    });
  });

  app.post('/api/support/messages/send', (request) => {
    const records = conversationsOf(request);
    const question = readBody(request, questionSchema);
    const subject = filledIn(question.subject, '请填写问题标题。');
    const body = filledIn(question.body, '请填写问题详情。');
    // The list of messages is empty only here in memory. withMessage adds the question before the
    // record is written.
    const begun: Conversation = { subject, category: question.category, status: 'open', unreadCount: 0, messages: [] };
    // The search for a repeat and the write belong to one transaction, so that no other write
    // comes between them.
    return store.transaction(() => {
      // A repeat has the same subject and the same last message; the category is not compared. If
      // the learner has since added other words, the same question begins a new conversation.
      const sent = records.entries().find(([, one]) => one.subject === subject && isRepeated(one, body, now()));
      // For a repeat this is the id of the conversation that exists, so the page gets the same
      // answer as it would have the first time.
      const createdId = sent?.[0] ?? randomUUID();
      if (!sent) records.put(createdId, withMessage(begun, 'user', body, now()));
      return { ...conversationsReply(records), createdId };
    });
  });

  app.post('/api/support/messages/reply', (request) => {
    const records = conversationsOf(request);
    const { conversationId, body: typed } = readBody(request, replySchema);
    const body = filledIn(typed, '请先写下要补充的内容。');
    return store.transaction(() => {
      // The records are those of the signed-in account, so an id from another account is not found
      // either.
      const conversation = records.get(conversationId);
      if (!conversation) throw notFound();
      // A repeat is not refused. It gets the usual list, so the page can treat its second attempt
      // as a success.
      if (!isRepeated(conversation, body, now())) {
        records.put(conversationId, withMessage(conversation, 'user', body, now()));
      }
      return conversationsReply(records);
    });
  });
};
