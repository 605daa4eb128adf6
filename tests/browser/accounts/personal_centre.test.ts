// The personal centre: the profile and its sheet, the saved records, course access, and the ways out of the account.

import { expect } from 'vitest';
import { press, signedInPhone } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import { openCentre, unfold } from '../support/personal_centre';
import { countOf, focusIsOn, redraw, textOf, viewOf } from '../support/screen';

/**
 * One element in three roles: it opens the sheet, shows the saved name and avatar, and gets the
 * focus back when the sheet closes.
 */
const IDENTITY = '[data-personal-appearance]';
const NAME_FIELD = '[data-appearance-form] [name=name]';
/**
 * A closed sheet may remain in the document, so the open attribute is part of the selector.
 */
const OPEN_SHEET = '.v3-profile-sheet[open]';
const HISTORY = '/api/v3/account/history';

/**
 * Does not wait for the save to end. Callers go on to check for success, a conflict or a failure,
 * and one of them holds the request to act in the middle of it.
 */
const rename = async (device: Device, name: string) => {
  await device.click(IDENTITY);
  await device.fill(NAME_FIELD, name);
  await press(device, '保存修改');
};

const openHistory = async (device: Device) => {
  await unfold(device, '课程进度与练习');
  await press(device, '历史学习记录');
};

test('a visitor is asked to sign in first', async ({ openDevice }) => {
  const phone = await openDevice();
  await visit(phone, 'profile');
  await viewOf(phone).toBe('login');
});

test.for(browserNames)(
  'name, avatar and basic facts are saved for every device, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    await openCentre(phone);
    await textOf(phone, '.v3-personal-stats').toMatch(/3\s+开始课程\s+1\s+完成课程\s+6\s+收藏单词/);

    await phone.click(IDENTITY);
    // A name that looks like markup must come out letter for letter. If it were inserted as HTML,
    // the text read back would lack the tags and the comparison would fail.
    await phone.fill(NAME_FIELD, '<i>小满</i>');
    await phone.click('text=星光梦想');
    await press(phone, '保存修改');
    await textOf(phone, `${IDENTITY} strong`).toBe('<i>小满</i>');
    await focusIsOn(phone, IDENTITY);

    // The basic facts are a second form in the same sheet, with a save and a confirmation box of
    // their own.
    await phone.click(IDENTITY);
    await press(phone, '基础资料');
    await phone.fill('[name=age]', '31');
    await phone.check('[name=confirmed]');
    await press(phone, '保存资料');
    await countOf(phone, OPEN_SHEET).toBe(0);

    // Another device shares no storage with the phone, so what it shows was saved on the server.
    const laptop = await openDevice({ browser, signedIn: true, size: 'desktop' });
    await openCentre(laptop);
    expect(await laptop.getAttribute(`${IDENTITY} .v3-avatar`, 'data-avatar-id')).toBe('logo-dreamer');
    expect(await laptop.inputValue('[name=age]')).toBe('31');
  },
);

test('what was typed and not saved is given up on the way to another page', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  // Both values are read before anything is typed, so the test does not depend on what the sample
  // account contains.
  const name = await phone.innerText(`${IDENTITY} strong`);
  const age = await phone.inputValue('[name=age]');
  await phone.click(IDENTITY);
  await phone.fill(NAME_FIELD, '小满');
  await press(phone, '基础资料');
  await phone.fill('[name=age]', '99');
  await press(phone, '关闭个人资料');
  // Leaves by the navigation and returns through the history, so unsaved text would reappear if
  // the app had kept it between pages.
  await phone.click('[data-route=home]');
  await viewOf(phone).toBe('home');
  await phone.goBack();

  await phone.click(IDENTITY);
  expect(await phone.inputValue('[name=age]')).toBe(age);
  // Nor is it saved with something else.
  await phone.click('text=星光梦想');
  await press(phone, '保存修改');
  // The new avatar shows that the save has gone through. Reading the name before that would prove
  // nothing, since an abandoned name could still arrive with the answer.
  await countOf(phone, `${IDENTITY} [data-avatar-id=logo-dreamer]`).toBe(1);
  expect(await phone.innerText(`${IDENTITY} strong`)).toBe(name);
});

test('a save that another device has overtaken keeps what was typed, and works after a re-read', async ({
  openDevice,
}) => {
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true })];
  // Both devices read the profile before either one saves, so the first save leaves the other with
  // an outdated state.
  await Promise.all([openCentre(phone), openCentre(tablet)]);
  await rename(tablet, '平板');
  // The tablet's save must have landed before the phone tries, or the phone might be the one to
  // win.
  await textOf(tablet, `${IDENTITY} strong`).toBe('平板');

  await rename(phone, '手机');
  await textOf(phone, `${OPEN_SHEET} [role=alert]`).toContain('资料已有新的修改');
  expect(await phone.inputValue(NAME_FIELD)).toBe('手机');

  await press(phone, '读取最新资料并重新填写');
  await expect.poll(() => phone.inputValue(NAME_FIELD)).toBe('平板');

  // The re-read renewed the form in which it was pressed. The basic facts still rest on the old
  // state and are refused, and that refusal must not spoil the renewed name form, which saves
  // afterwards.
  await press(phone, '基础资料');
  await phone.check('[name=confirmed]');
  await press(phone, '保存资料');
  await textOf(phone, '[data-personal-form] [role=alert]').toContain('资料已有新的修改');
  await press(phone, '头像与名称');
  await phone.fill(NAME_FIELD, '手机');
  await press(phone, '保存修改');
  await textOf(phone, `${IDENTITY} strong`).toBe('手机');
});

test('the sheet cannot be left during a save, and stays when the save fails', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  const save = server.switches.hold('POST /api/v3/learner-profile');
  // The server refuses a name of blanks.
  await rename(phone, ' ');
  // The attempts to leave count only while the save is under way, so the request must have reached
  // the server first.
  await save.arrived;
  // Escape, the close button and the other form are tried in turn. The visible alert in the name
  // form below shows that none of them had an effect.
  await phone.keyboard.press('Escape');
  await press(phone, '关闭个人资料');
  await press(phone, '基础资料');
  save.release();

  await countOf(phone, `${OPEN_SHEET} [data-appearance-form] [role=alert]:visible`).toBe(1);
  // Reading the profile again helps after a conflict. This save failed for another reason, so the
  // button must stay hidden.
  expect(await phone.isVisible('[data-appearance-form] [data-profile-reread]')).toBe(false);
  // Tab on the last control goes round to the close button, so the focus stays inside the sheet.
  await phone.press('[data-appearance-form] [type=submit]', 'Tab');
  await focusIsOn(phone, '[data-profile-dialog] [data-sheet-close]');
  // A point near the corner of the window, outside the sheet. With no save running, this click may
  // close it.
  await phone.mouse.click(10, 10);
  await countOf(phone, OPEN_SHEET).toBe(0);
});

test('a redraw waits for an open sheet, and then keeps the open rows', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // Held before the visit, because the page asks for the word cards while it loads and shows a
  // dash until they arrive.
  const wordCards = server.switches.hold('/api/word-cards');
  await visit(phone, 'profile');
  await unfold(phone, '帮助与反馈');
  await phone.click(IDENTITY);
  await phone.fill(NAME_FIELD, '还没写完');
  // A field with the focus would hold the redraw back by itself.
  await press(phone, '头像与名称');
  // Set up before the release; requestfinished fires when the whole body has been received, so the
  // page then has what it needs for a redraw.
  const arrival = phone.waitForEvent('requestfinished', (request) => request.url().includes('/api/word-cards'));
  wordCards.release();
  await arrival;
  // Gives the page its chance to redraw before the checks, which could otherwise pass simply by
  // coming too early.
  await redraw(phone);

  expect(await phone.inputValue(`${OPEN_SHEET} ${NAME_FIELD}`)).toBe('还没写完');
  // The dash shows that the redraw is still waiting although the answer is here. Closing the sheet
  // then lets it happen, and the focus and the unfolded row must survive it.
  expect(await phone.innerText('.v3-personal-stats')).toContain('—');
  await phone.keyboard.press('Escape');
  await textOf(phone, '.v3-personal-stats').not.toContain('—');
  await focusIsOn(phone, IDENTITY);
  expect(await phone.isVisible('text=使用帮助')).toBe(true);
});

test('the saved records come after a failed try, with those of earlier learners', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  // The error text given here has to appear word for word in the status line. The second reading
  // succeeds without a reset.
  server.switches.fail(HISTORY, { error: '记录服务正在维护。' });
  await openHistory(phone);
  await textOf(phone, '[data-history-status]').toBe('记录服务正在维护。');
  await press(phone, '重新读取');
  await textOf(phone, '[data-history-status]').toBe('4 门课程的记录 · 只读查看');

  await phone.press('[data-history-dialog] [data-sheet-close]', 'Tab');
  await focusIsOn(phone, '[data-history-content] summary');
  await unfold(phone, '土星环');
  // The two headings stand on different lines, which a plain dot would not match across.
  await textOf(phone, '[data-history-content] [open]').toMatch(/阳阳的播放进度[\s\S]*历史记录/);
  await press(phone, '继续学习本课程 ›');
  await expect.poll(() => phone.url()).toMatch(/#learn\/.*saturn/);
  await countOf(phone, 'dialog[open]').toBe(0);
});

test('long histories come twenty at a time, and the drafts of this device last', async ({ openDevice, server }) => {
  // The part of the key after the colon names the draft's owner and has to match the entry in
  // localOwners of the altered answer below.
  const draft = JSON.stringify({ questions: [1, 2], results: [{ answer: 'harbour' }] });
  const phone = await openDevice({ signedIn: true, storage: { 'bcnWordWorkshopV2:earlier': draft } });
  // One record more than a portion of twenty, so exactly one is left for the button. The 45
  // courses likewise come as 20, 40 and 45.
  const records = Array.from({ length: 21 }, (_, index) => ({ label: `记录 ${index}`, lines: ['<b>一行</b>'] }));
  const courses = Array.from({ length: 45 }, (_, index) => ({ courseId: `c${index}`, title: `第${index}课`, records }));
  server.switches.change(HISTORY, () => ({ courses, localOwners: ['earlier'], warnings: ['部分记录稍后可见'] }));
  await openCentre(phone);
  await openHistory(phone);
  await textOf(phone, '[data-history-status]').toBe('45 门课程的记录 · 只读查看；部分记录稍后可见');

  // The extra one is the section with this device's drafts, which is present from the start: 21
  // and 41 here, and 46 when all 45 courses are shown.
  for (const shown of [20, 40]) {
    await countOf(phone, '[data-history-content] details').toBe(shown + 1);
    await press(phone, '显示更多课程');
  }
  await countOf(phone, '[data-history-content] details').toBe(46);
  await countOf(phone, '[data-history-more-courses]').toBe(0);
  await textOf(phone, '[data-history-content] > :last-child').toMatch(/本机练习与待同步笔记\s+1 条/);

  // Courses count from zero, so this is the last of the 45 and can be unfolded only after both
  // presses for more.
  await unfold(phone, '第44课');
  await countOf(phone, '[open] > .v3-record').toBe(20);
  await press(phone, '显示更多记录');
  // The twenty-first record has index 20. Its line keeps the tags as plain text, so text from the
  // server is not treated as markup.
  await textOf(phone, '[open] > .v3-record:last-child').toMatch(/记录 20\s+<b>一行<\/b>/);
});

test('course access tells a refusal from a failure, and leads to the sign-in', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  // Clears the earlier rules first, so each call describes both sources completely. A status of
  // 200 sets no rule and leaves the server's own answer in place.
  const answer = (kids: number, learn: number) => {
    server.switches.reset();
    for (const [source, status] of Object.entries({ kids, learn })) {
      if (status !== 200) server.switches.fail(`/api/v3/source/${source}/session`, { status, times: Infinity });
    }
  };
  answer(503, 200);
  await openCentre(phone);
  await unfold(phone, '账号与安全');
  // The pattern is anchored at both ends, so a button for restoring access would make it fail: a
  // 503 is a passing failure, not a refusal.
  await textOf(phone, '.v3-access').toMatch(/^暂时无法检查课程访问，请稍后重试。\s+重新检查$/);

  // One source still fails while the other now refuses. The refusal decides what is offered, and
  // the note in session storage names learn, the source that answered 401.
  answer(503, 401);
  await press(phone, '重新检查');
  await textOf(phone, '.v3-access').toMatch(/^部分课程需要恢复访问.*\s+恢复课程访问\s+重新检查$/);
  await press(phone, '恢复课程访问');
  await viewOf(phone).toBe('login');
  expect(await phone.evaluate(() => sessionStorage.bcnAfterAccount)).toContain('"requiredSource":"learn"');

  // Set before going back, so the page meets the good answers when it checks again.
  answer(200, 200);
  await phone.goBack();
  await unfold(phone, '账号与安全');
  await textOf(phone, '.v3-access').toBe('课程访问正常，可在当前账号继续学习。');
});

test("an earlier learner's archive opens with that learner's records, and can be left", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  await unfold(phone, '历史学习档案');
  await phone.click('text=阳阳 · 查看原档案');
  await textOf(phone, `${IDENTITY} strong`).toBe('阳阳');
  await textOf(phone, '.lr-resume h3').toContain('土星环');

  // Leads back from the archive to the account's own profile, which is recognised by its name.
  await unfold(phone, '历史学习档案');
  await phone.click('text=我的账号资料与记录');
  await textOf(phone, `${IDENTITY} strong`).toBe('小梧');
});

// The const assertion keeps each case a pair of literal strings, which fill the two places in the
// title in order.
test.for([
  ['同步', '/v3-cloud-workspace.html'],
  ['注销账号', '/v3-account-deletion.html'],
] as const)('"%s" hands over to %s', async ([label, path], { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  await unfold(phone, '账号与安全');
  await press(phone, label);
  // Compares the path alone, so a query or hash in the address makes no difference.
  await expect.poll(() => new URL(phone.url()).pathname).toBe(path);
});

test('on a wide screen the sync panel follows the last course, whatever is unfolded', async ({ openDevice }) => {
  const laptop = await openDevice({ signedIn: true, size: 'desktop' });
  await openCentre(laptop);
  await unfold(laptop, '课程进度与练习');
  // Measured anew on each try, because unfolding a row can shift the layout. With the last record
  // ending at 900 and the panel starting at 924 the gap is 24 and passes; 40 or more does not.
  const gap = () =>
    laptop.evaluate(() => {
      const box = (selector: string) => document.querySelector(selector)!.getBoundingClientRect();
      return box('.v3-cloud-panel').top - box('.v3-personal-record').bottom;
    });
  await expect.poll(gap).toBeLessThan(40);
});

test('signing out ends the session', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await openCentre(phone);
  await unfold(phone, '账号与安全');
  await press(phone, '退出登录');
  await viewOf(phone).toBe('login');
  expect(await signedInPhone(phone)).toBeUndefined();
});

test('the sheets also work in a web view without modal dialogs', async ({ openDevice }) => {
  // Runs in the page before the app's own scripts, which therefore find no showModal from the
  // start. The void drops the boolean that deleteProperty returns.
  const initScript = () => void Reflect.deleteProperty(HTMLDialogElement.prototype, 'showModal');
  const phone = await openDevice({ signedIn: true, initScript });
  await openCentre(phone);
  await rename(phone, '旧手机');
  await textOf(phone, `${IDENTITY} strong`).toBe('旧手机');
  // Opening, saving and redrawing without modal support must not leave a second copy of the sheet
  // in the document.
  await countOf(phone, '[data-profile-dialog]').toBe(1);
});
