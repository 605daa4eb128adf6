// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { applyForOwner, resetSiteNotifications, siteNotificationsOf } from './messages';

const receive = (payload: Record<string, unknown>) =>
  applyForOwner(Promise.resolve(payload).then(siteNotificationsOf), () => ({ notificationError: 'failed' }));

beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'A', phone: '' }, supportUnreadCount: 1 });
  document.body.innerHTML = '<b data-notification-count></b>';
});

test.for([
  [98, '99'],
  [99, '99+'],
  [-5, '1'],
] as const)('%i unread notices and one unread answer show as %s', async ([unreadCount, badge]) => {
  await receive({ messages: [], unreadCount });
  expect(document.body.textContent).toBe(badge);
});

test('a reply without its list keeps the list that was there', async () => {
  await receive({ messages: [{ title: 'kept' }, null] });
  await receive({});
  expect(state).toMatchObject({ notifications: [{ title: 'kept' }], notificationError: 'failed' });
});

test("nothing of one account's inbox reaches the next, not even a late reply", async () => {
  const late = receive({ messages: [{ title: 'private' }] });
  resetSiteNotifications();
  state.account = { userId: 'B', phone: '' };
  await late;
  expect(JSON.stringify(state)).not.toContain('private');
});
