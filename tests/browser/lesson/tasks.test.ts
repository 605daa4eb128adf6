// The lesson's dialog, the word popup and the short experience.

import { expect } from 'vitest';
import { press } from '../support/accounts';
import { browserNames, test, visit } from '../support/harness';
import { jumpInMedia, learnCard, openLearnPage } from '../support/learn';
import { visitLegacy } from '../support/legacy_interface';
import { goTo, lighthouse, media } from '../support/player';
import { countOf, focusIsOn, hashOf, textOf } from '../support/screen';
import { enterStep, harbour, toldOf } from './steps';

test.for(browserNames)(
  'the dialog plays passages and gives the page back as it was, in %s',
  async (browser, { openDevice }) => {
    const desk = await openDevice({ browser, signedIn: true, size: 'desktop' });
    await openLearnPage(desk, harbour);
    // The panel of words and the place in the film are set before the dialog opens, because both
    // are compared after it has closed.
    await desk.click('[data-panel="words"]');
    await jumpInMedia(desk, 20);

    await enterStep(desk, 'first-listen');
    await desk.getByText('查看参考答案与原片依据').first().click();
    await desk.getByText('回听依据 0:03').click();
    await toldOf(desk, '本段播放结束');
    // The film stood at 20 and the passage begins at 0:03, so a time below 10 shows that the
    // passage was played and that the film stayed there afterwards.
    expect((await media(desk)).time).toBeLessThan(10);

    await desk.click('[data-lesson-mode="sentence-listen"]');
    await press(desk, '隐藏文字');
    await desk.click(`${learnCard(2)} .practice-cue-select`);
    await desk.click('[data-practice-loop="2"]');
    await textOf(desk, learnCard(2)).toMatch(/文字已隐藏[^]*正在循环本段原声/);
    // Exactly one cover for the film's own subtitles must exist while the text is hidden, or the
    // sentence could still be read there.
    expect(await desk.locator('.study-shell.lt-hide-overlay').count()).toBe(1);
    await press(desk, '停止循环');
    await textOf(desk, '[data-excerpt-status="2"]').toBe('原声已停止');
    expect(await desk.getAttribute('[data-practice-loop="2"]', 'aria-pressed')).toBe('false');

    // A click near the corner of the page falls outside the dialog and closes it. It is forced
    // because Playwright would otherwise refuse a click on html that another element on top
    // receives.
    await desk.click('html', { position: { x: 5, y: 5 }, force: true });
    // The dialog was opened from first-listen but closed in sentence-listen. The focus goes to the
    // tab of the task shown last.
    await focusIsOn(desk, '.lm-method__tab[data-learning-step="sentence-listen"]');
    expect(await media(desk)).toMatchObject({ time: 20, paused: true });
    // The child selectors ask for the exact place in the page, so a panel that came back somewhere
    // else would fail.
    expect(await desk.locator('.study-shell > .sentence-area > .study-words').count()).toBe(1);
    expect(await desk.locator('.lt-dialog, .lt-hide-overlay, .lt-dialog-open').count()).toBe(0);
  },
);

test('a word opens at the second tap, and its popup cannot play the sentence of another course', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openLearnPage(phone, harbour);
  const word = phone.locator(`${learnCard(1)} [data-word-pick="harbour"]`);
  await word.tap();
  // The first tap neither opens the popup nor selects the card.
  expect(await phone.locator(`[data-word-popover], ${learnCard(1)}.is-selected`).count()).toBe(0);
  await word.dblclick();
  await textOf(phone, '[data-word-popover]').toContain('港口\n');
  await press(phone, '加入我的词卡');
  await phone.getByText('进入每日学词 →').waitFor();
  await press(phone, '播放视频原句');
  // The passage is short and may be over before the text is read, so both messages count as
  // success.
  await textOf(phone, '[data-excerpt-status="1"]').toMatch(/正在播放本段原声|本段播放结束/);

  await goTo(phone, `learn/${lighthouse.id}`);
  // The popup stays open across the change of course, but its sentence belongs to the film that
  // was left. The button is therefore disabled.
  await countOf(phone, '[data-action="playWordPopupSentence"]:disabled').toBe(1);
  await press(phone, '关闭');
  await enterStep(phone, 'first-listen');
  await textOf(phone, '.lt-head small').toBe('通用自学 · 人物与情节');
  // An open task takes up one step of the history: the first step back closes it, the second
  // returns to the earlier course.
  await phone.goBack();
  await countOf(phone, '.lt-dialog').toBe(0);
  await phone.goBack();
  await hashOf(phone).toBe(`#learn/${harbour.id}`);
  await phone.click('[data-panel="words"]');
  await textOf(phone, '.study-word-list h5').toBe('harbour');
});

test('the short experience plays its sentences, keeps the rating, and outlasts a step and a question', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visitLegacy(phone, 'my-plan');
  await phone.click('label:has([name="experience-minutes"][value="10"])');
  await phone.click('[data-experience-start]');
  await press(phone, '听第 3 句原声');
  await textOf(phone, '.practice-cue.active .practice-cue-select').toContain('第 3 段');
  await press(phone, '有些吃力');
  await enterStep(phone, 'goal-preview');
  await textOf(phone, '[data-experience-result]').toContain('下次可先选更短');

  await phone.getByText('核对原文').first().click();
  // Read from the page, so that the question for the AI is compared with the very sentence that
  // the learner had opened.
  const sentence = await phone.innerText('.lt-experience details[open] [lang="en"]');
  await press(phone, '请 AI 解释这句');
  expect(await phone.inputValue('#aiInput')).toContain(`含义与听辨重点：${sentence}`);
  await phone.goBack();
  await textOf(phone, '.lt-experience [aria-pressed="true"]').toBe('有些吃力');
  await press(phone, '结束短体验，回到普通学习');
  await countOf(phone, '.lt-experience').toBe(0);
});

test('a due sentence is heard with its text covered, and grading it leads back to the review', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'review');
  await press(phone, '开始本轮复习 →');
  await phone.click('[data-journal-open]');
  // The list below would follow the place in the film two frames after it has been drawn.
  await phone.waitForSelector('.lt-dialog .practice-cue.active');
  // The timeout inside the second frame lets that frame's work finish before the boxes are
  // measured.
  await phone.evaluate(
    () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(done)))),
  );
  const [tabs, card] = await Promise.all(
    ['.lt-dialog nav', '.lt-review'].map((part) => phone.locator(part).boundingBox()),
  );
  // The top of the card must lie below that of the tabs, so the list has not scrolled the card
  // away under them.
  expect(card!.y).toBeGreaterThan(tabs!.y);

  await phone.click('.lt-review [data-journal-play]');
  await expect.poll(async () => (await media(phone)).time).toBeGreaterThan(1);
  // The texts may be in the page but none may be visible while the sentence is playing, since the
  // learner is to recall it by ear.
  expect(await phone.locator('[data-cue-text]:visible').count()).toBe(0);

  await phone.getByText('揭晓原文').click();
  await press(phone, '记住了 · 稍后复习');
  await phone.waitForSelector('[data-journal-review]');
  expect(await phone.locator('[data-journal-open], .lt-dialog-open').count()).toBe(0);
});

test('a note that was written on another device meanwhile is shown, so that typing goes on from it', async ({
  openDevice,
}) => {
  // Both devices open the empty field before anything is written, so the phone holds an outdated
  // note once the tablet has saved its own.
  const [phone, tablet] = [await openDevice({ signedIn: true }), await openDevice({ signedIn: true, size: 'tablet' })];
  for (const device of [phone, tablet]) {
    await openLearnPage(device, harbour);
    await enterStep(device, 'first-listen');
  }
  await tablet.fill('#lesson-note-0', '中午');
  // Waits until the note has reached the account. If the phone asked earlier, it could still get
  // the old state.
  await textOf(tablet, '.lt-tasks [data-journal-status]').toBe('已同步到当前账号');
  // A focus event stands for the learner's return to the window, upon which the phone fetches what
  // has changed.
  await phone.evaluate(() => dispatchEvent(new Event('focus')));
  await expect.poll(() => phone.inputValue('#lesson-note-0')).toBe('中午');
});
