// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { html, markupText } from '../../core/markup';
import { settings } from '../../core/settings';
import { startAppState, state } from '../../core/state';
import { accountTools } from './account_tools';
import { personalView } from './centre_view';
import { renderProfileDetails } from './profile_page';

const summary = { started: 0, completed: 0, scoredSentences: 0, understanding: '', next: '' };

/**
 * Reads the state when called, so a test sets its fields first and draws afterwards.
 */
const centre = () => markupText(personalView(state, { summary, recentPlayback: html``, identityFooter: html`` }));

beforeEach(() => {
  startAppState();
  state.account = { userId: '7', phone: '13900000001' };
});

test('an account without a content source has no course access to check, and nothing to close', () => {
  // The `s` flag lets the dot match line breaks, as the two texts stand on different lines of the
  // markup.
  expect(centre()).toMatch(/本机体验空间.*登录 \/ 注册/s);
  expect(centre()).not.toMatch(/data-access-status|注销账号|退出登录|历史学习档案/);
});

test('an account is called after the source that it came from', () => {
  state.account = { userId: '7', phone: '13900000001', authSource: 'kids' };
  expect(centre()).toContain('已登录柏川账号 13900000001');
});

test('the inbox row counts unread messages only when there are some', () => {
  expect(centre()).toContain('>消息中心<');
  state.notificationUnreadCount = 3;
  expect(centre()).toContain('>消息中心 · 3 条未读<');
});

test('scores that could not be read are not shown as zero', () => {
  // The summary still says 0 scored sentences, so the dash can come only from the load state.
  state.pronunciationLoadState = 'unavailable';
  expect(markupText(renderProfileDetails(summary))).toContain('<strong>—</strong><span>有评分的句子');
});

// Only the web address may become a link. One with a script scheme would run in the page when
// pressed, and an empty one leads nowhere.
test.for([
  ['https://kids.example/account', true],
  ['javascript:alert(1)', false],
  ['', false],
] as const)("the link to the source's account page at '%s' is shown: %s", ([address, shown]) => {
  settings.accountPageUrls.kids = address;
  // The settings object is shared by the cases, so the address is emptied again even when an
  // expectation fails.
  onTestFinished(() => void (settings.accountPageUrls.kids = ''));
  state.account = { userId: '7', phone: '', authSource: 'kids' };
  expect(markupText(accountTools()).includes('原网站账号管理')).toBe(shown);
});
