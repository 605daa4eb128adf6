// The detailed page of the account: its shortcuts, the document library, and the tools of an account without a source.

import { expect } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import type { RunningServer } from '../../../server/start';
import { knownDevice, member, press, registerMember, signedInPhone } from '../support/accounts';
import { signIn, test, visit } from '../support/harness';
import { visitLegacy } from '../support/legacy_interface';
import { unfold } from '../support/personal_centre';
import { countOf, focusIsOn, textOf, viewOf } from '../support/screen';

const CARDS = '.profile-document-card';

/**
 * Lays the given fields over the user in the answer and leaves the others as the server sent them.
 * A field to be removed has to be passed as undefined, since one that is merely left out keeps the
 * server's value.
 */
const changeUser = (server: RunningServer, change: object) =>
  server.switches.change<{ user: object }>(
    '/api/auth/me',
    (answer) => ({ ...answer, user: { ...answer.user, ...change } }),
    Infinity,
  );

test("a source's account has no password tools here, and the shortcuts lead on", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'profile-archive');
  await textOf(phone, '.profile-head').toContain(`澄溪英语账号 ${sampleAccount.phone}`);
  await textOf(phone, '.profile-progress > strong').toBe('3 节开始 · 1 节完成');
  // A count of zero also holds on a page that has not been drawn yet, so this comes after the two
  // texts that show the page is filled.
  await countOf(phone, '[data-action=deleteAccount], [data-action=toggleProfilePassword]').toBe(0);

  await phone.click('[data-product-section=lm-review-documents]');
  await countOf(phone, '#lm-review-documents[open]').toBe(1);
  await phone.click('[data-product-section=lm-review-word-cards]');
  await expect.poll(() => phone.url()).toMatch(/#review$/);
  // The word cards shortcut leaves the page, unlike the documents shortcut, which unfolds a
  // section in place. The next button therefore needs the way back first.
  await phone.goBack();
  await press(phone, '管理与切换学习者');
  await countOf(phone, '#learner-archives[open]').toBe(1);
});

test('it promises as many episodes as the library offers', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'library');
  // The number is taken from the library page and built into the pattern below, so the test
  // compares two pages with each other and does not depend on the size of the catalogue.
  const offered = await phone.innerText('[data-v3-group=""] small');
  await visit(phone, 'profile-archive');
  await textOf(phone, '.profile-facts').toMatch(new RegExp(`可浏览内容\\s+${offered} 期`));
});

// Each row names the answer to hold back, the part of the page that depends on it, and the text
// that may appear there only afterwards. The second pattern asks for a digit from 1 to 9, so a
// count of 0 does not pass as the finished text.
test.for([
  ['/api/pronunciation/history', '.profile-progress', '仅包含有效的发音评分记录'],
  ['/api/v3/catalog', '.profile-facts', /可浏览内容\s+[1-9]/],
] as const)(
  'what the page says without %s is put right when the answer comes',
  async (late, { openDevice, server }) => {
    const [address, part, text] = late;
    const phone = await openDevice({ signedIn: true });
    // Held before the visit. Otherwise the answer could arrive with the first drawing, and the
    // page would never show what it says without it.
    const answer = server.switches.hold(address);
    await visit(phone, 'profile-archive');
    const said = expect.poll(() => phone.textContent(part));
    await said.not.toMatch(text);
    answer.release();
    await said.toMatch(text);
  },
);

test('documents are paged, filtered and searched, and the last one read is remembered', async ({
  openDevice,
  server,
}) => {
  // Indexes 0 to 3 get an empty channel, which makes the four courses behind the button 其他栏目 4.
  // The dates run from 2026-03-01 for index 0 to 2026-03-30 for index 29, so the newest course is
  // Episode 29, expected as the first card.
  const courses = Array.from({ length: 30 }, (_, index) => ({
    id: `audio-${index}`,
    mediaType: 'audio',
    title: `Episode ${index}`,
    channel: index < 4 ? '' : '慢慢聊',
    publishDate: `2026-03-${String(index + 1).padStart(2, '0')}`,
  }));
  // The film is a 31st course, but of type video. The full list below still ends at 30 cards, so
  // it must not be counted as a document.
  server.switches.change('/api/courses', () => ({ courses: [...courses, { id: 'film', mediaType: 'video' }] }), 2);
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(laptop, 'profile-archive');
  await unfold(laptop, '学习资料与阅读记录');
  await textOf(laptop, `${CARDS} h3`).toBe('Episode 29');
  // The button names what the next press adds: 12, then the remaining 6. With 30 courses that
  // means 12 cards were shown at the start.
  await press(laptop, '再显示 12 期');
  await press(laptop, '再显示 6 期');
  await countOf(laptop, CARDS).toBe(30);

  await press(laptop, '其他栏目 4');
  await countOf(laptop, CARDS).toBe(4);
  // Typed key by key, so that the list is filtered while the learner is still in the field. Among
  // all 30 titles the words would fit Episode 2 and Episodes 20 to 29, eleven in all. One card is
  // left only if the channel chosen before still applies and capitals make no difference.
  await laptop.locator('#profileDocumentSearch').pressSequentially('EPISODE 2');
  await countOf(laptop, CARDS).toBe(1);
  // A redraw that replaced the field would drop the focus in the middle of typing.
  await focusIsOn(laptop, '#profileDocumentSearch');

  await press(laptop, '完整文稿');
  await expect.poll(() => laptop.url()).toMatch(/#learn\/audio-2$/);
  await laptop.goBack();
  await unfold(laptop, '学习资料与阅读记录');
  // Folded before the reload, because the button that unfolds it can be pressed afterwards only if
  // the folded state was kept.
  await press(laptop, '折叠文档学习区');
  await laptop.reload();
  await unfold(laptop, '学习资料与阅读记录');
  await press(laptop, '展开文档学习区');
  await textOf(laptop, '.profile-document-recent').toMatch(/最近阅读 · 完整文稿\s+Episode 2\s/);
});

test('in the legacy interface an account sets a password, and is then closed with it', async ({
  openDevice,
  server,
}) => {
  await registerMember(server, ['Phone']);
  // Has to be in place before the sign-in, so that the page sees an account without a source and
  // without a password from the start.
  changeUser(server, { authSource: undefined, hasPassword: false });
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visitLegacy(phone, 'profile');
  await textOf(phone, '.profile-state').toBe('尚未设置');
  await countOf(phone, '#deleteSmsCode').toBe(1);
  await countOf(phone, '.profile-rows').toBe(0);

  server.switches.shiftClock(61_000);
  // The answer to the saving carries a user of its own, so the source has to be taken out here as
  // well. The server's own hasPassword stays in it.
  server.switches.change<{ user: object }>('/api/auth/password/set', ({ user }) => ({
    user: { ...user, authSource: undefined },
  }));
  await press(phone, '设置密码');
  await phone.fill('#profileNewPassword', 'second-password-2');
  await phone.click('[data-action=sendProfilePasswordSms]');
  // The code was requested for the password, yet the button for closing the account counts down
  // too: both share one waiting time.
  await textOf(phone, '[data-action=sendDeleteSmsCode]').toMatch(/\d+ 秒后重发/);
  // The countdown changes the page while the form is open, and the typed password must survive
  // that. It has to live in the field's value alone: content() returns the markup, where a value
  // written as an attribute would show up.
  expect(await phone.inputValue('#profileNewPassword')).toBe('second-password-2');
  expect(await phone.content()).not.toContain('second-password-2');
  await phone.fill('#profilePasswordSmsCode', server.switches.lastSmsCode(member.phone));
  await press(phone, '保存登录密码');
  // The changed /api/auth/me still reports hasPassword as false, so this state has to come from
  // the answer to the saving.
  await textOf(phone, '.profile-state').toBe('已设置');

  // Registered before the press, because without a listener Playwright dismisses a dialog, which
  // would count as a refusal to close the account.
  phone.on('dialog', (question) => void question.accept());
  await phone.fill('#deletePassword', 'second-password-2');
  await press(phone, '注销账号');
  await viewOf(phone).toBe('login');
  expect(await signedInPhone(phone)).toBeUndefined();
});

test('a learner without records is offered a first course', async ({ openDevice, server }) => {
  await registerMember(server, ['Phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await visit(phone, 'profile-archive');
  await press(phone, '开始短体验 →');
  // Any course will do; the pattern only asks that the address names one.
  await expect.poll(() => phone.url()).toMatch(/#watch\/[\w-]+$/);
});
