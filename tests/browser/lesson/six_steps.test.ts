// One episode from its goals to "completed", and what another device then knows of it.

import { expect } from 'vitest';
import { giveLines } from '../shadowing/reader';
import { press } from '../support/accounts';
import { test, visit, type Device } from '../support/harness';
import { jumpInMedia, learnCard, openLearnPage } from '../support/learn';
import { goTo, playsOn } from '../support/player';
import { textOf } from '../support/screen';
import { enterStep, harbour, recordTake, toldOf } from './steps';

/**
 * Closes the open task with Escape, confirms the step, and waits for the heading to show the new
 * total. The count is the number of steps confirmed so far, so the calls have to follow one
 * another from 1 to 6.
 */
const confirmStep = async (device: Device, count: number): Promise<void> => {
  await device.keyboard.press('Escape');
  await device.click('[data-learning-complete]');
  await textOf(device, '.lm-method h2 b').toBe(`${count}/6`);
};

const completedThisWeek = async (device: Device): Promise<number> =>
  Number(/本周完成\s*(\d+)/.exec(await device.innerText('main'))?.[1]);

test('six steps complete a course, which today and a second device then count', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await giveLines(phone, [harbour.second]);
  await visit(phone, 'home');
  // Read before the lesson starts, because the account may already have completed courses this
  // week. The end of the test expects this number plus one.
  const completedBefore = await completedThisWeek(phone);
  await openLearnPage(phone, harbour);

  await enterStep(phone, 'goal-preview');
  await textOf(phone, '.lm-method__detail').toContain('听清每件事发生的时间');
  await confirmStep(phone, 1);

  await enterStep(phone, 'first-listen');
  // The note contains a closing tag on purpose. If it were put into the page as markup, the field
  // would end there; the second device has to show the text unchanged.
  await phone.fill('#lesson-note-0', '中午来电 </textarea>');
  await confirmStep(phone, 2);

  await enterStep(phone, 'sentence-listen');
  await phone.click(`${learnCard(3)} .practice-cue-select`);
  await phone.click(`${learnCard(3)} [data-lesson-status="hard"]`);
  await toldOf(phone, '已加入待复习');
  await press(phone, '只看难句（1）');
  // One sentence was marked as hard, so the filter must leave one card.
  expect(await phone.locator('.practice-cue').count()).toBe(1);
  await confirmStep(phone, 3);

  await enterStep(phone, 'language-understanding');
  await phone.click('[data-lesson-word="1"]');
  await press(phone, '加入我的词卡');
  await textOf(phone, '.study-word-list').toMatch(/be back on[^]*恢复了/);
  // One Escape closes one layer: of the word's popup and the dialog, exactly one is left. The
  // Escape in confirmStep then deals with that one.
  await phone.keyboard.press('Escape');
  expect(await phone.locator('.lt-dialog, [data-word-popover]').count()).toBe(1);
  await confirmStep(phone, 4);
  // With four of six steps confirmed, the course cannot be completed yet.
  expect(await phone.isDisabled('[data-action="completePlannedCourse"]')).toBe(true);

  await enterStep(phone, 'shadowing-score');
  await press(phone, '关闭跟读');
  await phone.click(`${learnCard(1)} .practice-cue-select`);
  // Cues are counted from 0, so this is the second sentence, the one whose line the microphone was
  // given at the start.
  await phone.click('[data-cue-shadow="1"]');
  await recordTake(phone);
  await press(phone, '提交发音评分');
  const score = await phone.locator('.pronunciation-result strong').first().innerText({ timeout: 90_000 });
  expect(Number(score)).toBeGreaterThan(65);
  await confirmStep(phone, 5);

  await enterStep(phone, 'review-consolidation');
  // The class [^] also matches line breaks, which a dot would not. The pattern thus asks for the
  // saved sentence first and the word card after it, with anything between them.
  await textOf(phone, '.lm-method__detail').toMatch(/已保存句子 · 1[^]*Two roofs[^]*本集词卡 · 1[^]*be back on/);
  await confirmStep(phone, 6);

  await jumpInMedia(phone, 25);
  await phone.click('.play-main');
  await playsOn(phone);
  await press(phone, '完成本课');
  await textOf(phone, '.lm-mastery h2').toBe('本课已完成');
  await goTo(phone, 'home');
  await expect.poll(() => completedThisWeek(phone)).toBe(completedBefore + 1);

  // The second device shares nothing with the phone but the account, so the completion, the note
  // and the hard sentence must all have come through the server.
  const desk = await openDevice({ signedIn: true, size: 'desktop' });
  await openLearnPage(desk, { ...harbour, legacy: true });
  await textOf(desk, '.lm-mastery').toMatch(/本课已完成[^]*6\/6/);
  await enterStep(desk, 'first-listen');
  expect(await desk.inputValue('#lesson-note-0')).toBe('中午来电 </textarea>');
  await desk.click('[data-lesson-mode="sentence-listen"]');
  await desk.getByText('只看难句（1）').waitFor();
});
