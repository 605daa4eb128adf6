import { expect } from 'vitest';
import { answerConversation, postNotice } from '../../server/onboarding/help_desk';
import { press } from './support/accounts';
import { test, visit } from './support/harness';
import { visitLegacy } from './support/legacy_interface';
import { countOf, textOf } from './support/screen';

test('notices are counted, run no markup or script, and are marked read before their link is followed', async ({
  openDevice,
  server,
}) => {
  postNotice(server.store, { title: '<img src=x onerror=alert(1)>', body: '一\n二', linkUrl: ' javascript:alert(1)' });
  postNotice(server.store, { title: '新一集', body: '来听', linkUrl: '#about', priority: 'important' });
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visitLegacy(desktop, 'inbox');
  const badge = () => desktop.getAttribute('[data-notification-shortcut]', 'aria-label');
  await expect.poll(badge).toBe('站内消息，2 条未读');
  await press(desktop, '未读 2');
  expect(await desktop.locator('.inbox-message').last().innerText()).toMatch(/<img src=x[^]*一\n二/);
  expect(await desktop.locator('.inbox-list a, .inbox-list img').count()).toBe(1);

  await desktop.click('.is-important a');
  await desktop.waitForURL(/#about$/);
  await desktop.goBack();
  await expect.poll(badge).toBe('站内消息，1 条未读');
  await press(desktop, '全部标为已读');
  await expect.poll(() => desktop.innerText('.inbox-list')).toContain('所有通知都已经读过了。');
  expect(await desktop.isHidden('[data-notification-count]')).toBe(true);
});

test('an inbox that is still on its way, or never came, does not pass for an empty one', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const reading = server.switches.hold('/api/notifications');
  await visit(phone, 'inbox');
  await reading.arrived;
  await textOf(phone, '.inbox-list').toContain('正在读取…');
  reading.release();
  await textOf(phone, '.inbox-list').toContain('欢迎来到青梧学堂');

  server.switches.fail('/api/notifications', { times: Infinity });
  await phone.reload();
  await phone.waitForSelector('.inbox-error');
  expect(await phone.locator('.inbox-empty').count()).toBe(0);
  server.switches.reset();
  await press(phone, '重试');
  await textOf(phone, '.inbox-list').toContain('欢迎来到青梧学堂');
  expect(await phone.locator('.inbox-error').count()).toBe(0);
  const listed = await phone.locator('.inbox-message').count();
  expect(await phone.innerText('[data-notification-filter=all]')).toBe(`全部 ${listed}`);
});

test('the bell has a dot while something is unread, and the inbox reads anew whenever it is opened', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  const unread = () => phone.locator('.v3-header-messages.has-unread').count();
  await expect.poll(unread).toBe(0);
  postNotice(server.store, { title: '新一集', body: '来听' });
  await phone.click('.v3-header-messages');
  await textOf(phone, '.inbox-list').toContain('新一集');
  await phone.getByRole('button', { name: '消息，1 条未读' }).waitFor();
  await press(phone, '标为已读');
  await expect.poll(unread).toBe(0);
});

test("the bell leads to an administrator's answer if nothing else is new, and afterwards to a new notice", async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const data = { category: 'other', subject: '字幕', body: '慢了半秒' };
  const { createdId } = await (await phone.request.post('/api/support/messages/send', { data })).json();
  answerConversation(server.store, createdId, '请重新打开这一期', false);
  await visit(phone, 'home');
  await phone.click('.v3-header-messages.has-unread');
  await textOf(phone, '.support-preview').toBe('请重新打开这一期');
  await countOf(phone, '.v3-header-messages.has-unread').toBe(0);

  await phone.click('.v3-nav [data-route=home]');
  postNotice(server.store, { title: '新一集', body: '来听' });
  await phone.click('.v3-header-messages');
  await phone.waitForSelector('.v3-header-messages.has-unread');
  await phone.click('.v3-nav [data-route=home]');
  await phone.click('.v3-header-messages.has-unread');
  await textOf(phone, '.inbox-list').toContain('新一集');
});

test('a question is asked and answered, and no failure, redraw or restart loses a word', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'inbox');
  await phone.click('[data-inbox-mode=support]');
  await phone.fill('#supportBody', '字幕慢了半秒');
  await phone.reload();
  await phone.click('[data-inbox-mode=support]');
  expect(await phone.inputValue('#supportBody')).toBe('字幕慢了半秒');
  await press(phone, '提交给管理员');
  await expect.poll(() => phone.innerText('.inbox-error')).toBe('请填写问题标题。');
  await phone.fill('#supportSubject', '字幕');
  const sending = server.switches.hold('/api/support/messages/send');
  await press(phone, '提交给管理员');
  await sending.arrived;
  expect(await phone.isEditable('#supportBody')).toBe(false);
  sending.release();
  await expect.poll(() => phone.innerText('.support-thread')).toContain('字幕慢了半秒');
  expect(await phone.inputValue('#supportBody')).toBe('');

  await phone.fill('.support-reply textarea', '\n还有第三句');
  answerConversation(
    server.store,
    (await phone.getAttribute('.support-summary', 'data-conversation-id'))!,
    '已经修好',
    true,
  );
  await phone.click('[data-inbox-mode=support]');
  await expect.poll(() => phone.innerText('.support-conversation')).toMatch(/已处理[^]*已经修好[^]*重新开启/);
  server.switches.fail('/api/support/messages/reply');
  await press(phone, '发送留言');
  await phone.waitForSelector('.inbox-error');
  expect(await phone.inputValue('.support-reply textarea')).toBe('\n还有第三句');
  await press(phone, '发送留言');
  await expect.poll(() => phone.innerText('.support-conversation')).toMatch(/处理中[^]*还有第三句/);
  expect(await phone.inputValue('.support-reply textarea')).toBe('');
});

test('a word that is being composed outlasts the arrival of the messages', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true, browser: "today's Chromium" });
  await visit(phone, 'inbox');
  const reading = server.switches.hold('/api/support/messages');
  await phone.click('[data-inbox-mode=support]');
  await reading.arrived;
  await phone.focus('#supportBody');
  const session = await phone.context().newCDPSession(phone);
  await session.send('Input.imeSetComposition', { text: 'ni hao', selectionStart: 6, selectionEnd: 6 });
  const read = phone.waitForResponse('**/api/support/messages*');
  reading.release();
  await (await read).finished();
  // By the time a later answer has been read, this one has been taken in.
  await phone.evaluate(() => fetch('/api/support/config').then((reply) => reply.text()));
  await session.send('Input.insertText', { text: '你好' });
  expect(await phone.inputValue('#supportBody')).toBe('你好');
});

test('a long talk opens at its newest words, and an answer that the learner answers is no longer new', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const beginning = `慢${'🙂'.repeat(89)}`;
  const data = { category: 'other', subject: '字幕', body: beginning + '慢了半秒\n'.repeat(60) };
  const asked = await phone.request.post('/api/support/messages/send', { data });
  const { createdId } = (await asked.json()) as { createdId: string };
  await visit(phone, 'inbox');
  await phone.click('[data-inbox-mode=support]');
  expect(await phone.textContent('.support-preview')).toBe(beginning);
  await phone.click('.support-summary');
  const sinksBelow = () =>
    phone.evaluate(() => {
      const [reply, bar] = ['.support-reply', '.v3-nav'].map((one) =>
        document.querySelector(one)!.getBoundingClientRect(),
      );
      return reply!.bottom > bar!.top;
    });
  await expect.poll(sinksBelow).toBe(false);

  // The answer is to come with the reply, and not with a list that is still on its way.
  await phone.waitForLoadState('networkidle');
  answerConversation(server.store, createdId, '请重新打开这一期', false);
  await phone.fill('.support-reply textarea', '好了');
  server.switches.fail('/api/support/messages/reply');
  await press(phone, '发送留言');
  await phone.waitForSelector('.toast');
  expect(await sinksBelow()).toBe(false);
  await press(phone, '发送留言');
  await expect.poll(() => phone.innerText('.support-thread')).toMatch(/请重新打开这一期[^]*好了/);
  expect(await phone.innerText('.inbox-head strong')).toBe('0条未读');
});

test('whoever uses the keyboard stays on the control that has redrawn the page', async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desktop, 'inbox');
  await desktop.focus('[data-inbox-mode=support]');
  await desktop.keyboard.press('Enter');
  await desktop.waitForSelector('#supportBody');
  await desktop.keyboard.press('Shift+Tab');
  expect(await desktop.getAttribute(':focus', 'data-inbox-mode')).toBe('notifications');

  await desktop.focus('[data-action=sendSupportMessage]');
  await desktop.keyboard.press('Enter');
  await desktop.waitForSelector('.inbox-error');
  expect(await desktop.getAttribute(':focus', 'data-action')).toBe('sendSupportMessage');
});

test('the link of a notice leads nowhere once the learner has left the inbox', async ({ openDevice, server }) => {
  postNotice(server.store, { title: '新一集', body: '来听', linkUrl: '#about' });
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'inbox');
  const reading = server.switches.hold('/api/notifications/read');
  await phone.click('.inbox-message a');
  await reading.arrived;
  await phone.click('.v3-nav [data-route=library]');
  await phone.waitForSelector('body[data-view=library]');
  const read = phone.waitForResponse('**/api/notifications/read*');
  reading.release();
  await (await read).finished();
  await phone.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
  expect(new URL(phone.url()).hash).toBe('#library');
});
