// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal } from '../../accounts/test_replies';
import { startAppState, state } from '../../core/state';
import { inboxCommands, showInboxMode } from './commands';
import { applyForOwner, resetSiteNotifications, siteNotificationsOf } from './messages';

/**
 * Runs a payload through the same steps as a real reply. `siteNotificationsOf` reads it inside the
 * promise, so its throw for a missing list becomes a rejection, and `applyForOwner` then stores
 * `failed` instead of a list.
 */
const receive = (payload: Record<string, unknown>) =>
  applyForOwner(Promise.resolve(payload).then(siteNotificationsOf), () => ({ notificationError: 'failed' }));

beforeEach(() => {
  startAppState();
  // Without `authed`, `applyForOwner` would drop every change. The one unread support answer stays
  // in the sum, as `receive` replaces only the announcement count.
  Object.assign(state, { authed: true, account: { userId: 'A', phone: '' }, supportUnreadCount: 1 });
  document.body.innerHTML = '<b data-notification-count></b>';
});

// The badge shows the sum of both counts: 98 + 1 gives 99, and 99 + 1 passes the limit and gives
// `99+`. A count of -5 is raised to 0 first, so 0 + 1 gives 1.
test.for([
  [98, '99'],
  [99, '99+'],
  [-5, '1'],
] as const)('%i unread notices and one unread answer show as %s', async ([unreadCount, badge]) => {
  await receive({ messages: [], unreadCount });
  expect(document.body.textContent).toBe(badge);
});

test('a reply without its list keeps the list that was there', async () => {
  // The `null` entry is dropped without spoiling the rest of the list.
  await receive({ messages: [{ title: 'kept' }, null] });
  await receive({});
  expect(state).toMatchObject({ notifications: [{ title: 'kept' }], notificationError: 'failed' });
});

test("nothing of one account's inbox reaches the next, not even a late reply", async () => {
  // `applyForOwner` notes the owner as soon as it is called, so this reply belongs to A although
  // it is handled after the switch to B.
  const late = receive({ messages: [{ title: 'private' }] });
  resetSiteNotifications();
  state.account = { userId: 'B', phone: '' };
  await late;
  expect(JSON.stringify(state)).not.toContain('private');
});

// Each row gives the ids still unread in the reply to b, then in the reply to a. Carried out as
// sent, a's reply still has b unread; the other way round, b's reply still has a unread.
test.for([
  ['as they were sent', [], ['b']],
  ['the other way round', ['a'], []],
] as const)('two marks that are carried out %s, and answered in the wrong order', async ([, afterB, afterA]) => {
  const unread = (ids: readonly string[]) => ({
    messages: ['a', 'b'].map((id) => ({ id, isRead: !ids.includes(id) })),
    unreadCount: ids.length,
  });
  const late = { a: lateReply(), b: lateReply() };
  answerWith({
    '/api/notifications/read': [late.a.reply, late.b.reply],
    '/api/notifications': unread([]),
    '/api/support/messages': { conversations: [] },
  });
  const markRead = (messageId: string) => {
    const button = document.createElement('button');
    button.dataset.messageId = messageId;
    return inboxCommands.markNotificationRead!(button, new MouseEvent('click'));
  };
  const marking = { a: markRead('a'), b: markRead('b') };
  late.b.send(unread(afterB));
  await marking.b;
  late.a.send(unread(afterA));
  await marking.a;
  const { messages: notifications } = unread([]);
  // The final list may come from a fresh read that no promise here stands for, hence the waiting.
  await vi.waitFor(() => expect(state).toMatchObject({ notifications, announcementUnreadCount: 0 }));
});

test('a list that comes late leaves standing what has failed meanwhile, and its answers count as read', async () => {
  const late = lateReply();
  const answered = { subject: 'earlier', unreadCount: 1 };
  answerWith({
    '/api/support/messages': late.reply,
    '/api/support/messages/send': refusal(400, { error: '请填写问题' }),
    '/api/support/messages/read': { conversations: [{ ...answered, unreadCount: 0 }] },
  });
  // The list is asked for first and answered last. `newestList` leaves out a list's empty errors
  // if a deed has failed since the request, so the message stays.
  const reading = showInboxMode('support');
  await inboxCommands.sendSupportMessage!(document.createElement('button'), new MouseEvent('click'));
  late.send({ conversations: [answered], unreadCount: 1 });
  await reading;
  expect(state).toMatchObject({ supportError: '请填写问题', supportConversations: [{ unreadCount: 0 }] });
});
