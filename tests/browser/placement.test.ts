/*
 * Walks through the listening placement in a browser: start, hear a recording, lock an answer, go
 * on, and get a result and a plan. The small helpers press the page's own buttons and build on
 * each other, from play and choose up to answerMany. The tests then disturb that path with
 * reloads, a second tab, interruptions, failed replies and a full storage, and check which answers
 * and which plan remain. Failures are set up on the server's switches before the step that meets
 * them.
 */
import { expect } from 'vitest';
import { optionAt, takePlacement, TEST_ADDRESS } from '../../server/assessment/placement/test_learner';
import type { ListeningLevel } from '../../src/core/learning/placement_records';
import { addLearner, visitAs } from './support/assessment';
import { test, visit, type Device } from './support/harness';
import { focusIsOn, waitForText } from './support/screen';

const press = (device: Device, action: string) => device.click(`[data-action=${action}]`);
/**
 * The time is capped at the length of the recording, so a large value such as 999 means the end.
 */
const seek = (device: Device, time: number) =>
  device.$eval('audio', (audio, to) => void (audio.currentTime = Math.min(to, audio.duration)), time);

/**
 * The click returns before sound runs. Waiting for the clock to move makes sure that playback has
 * begun before a test seeks, chooses or interrupts.
 */
const play = async (device: Device) => {
  await press(device, 'play');
  await device.waitForFunction(() => document.querySelector('audio')!.currentTime > 0);
};

/**
 * The option is looked up by the question on the screen, so this works for whichever question
 * comes next. Without a level the answers count as wrong, as the result of 0/8 below shows; with
 * C1 they give 8/8.
 */
const choose = async (device: Device, level?: ListeningLevel) =>
  device.getByText(optionAt(level, await device.innerText('.lp-answer h1')), { exact: true }).click();

/** Locks an answer after a part of the recording. */
const answer = async (device: Device, level?: ListeningLevel) => {
  await play(device);
  await seek(device, 5);
  await choose(device, level);
  await press(device, 'submit-first');
};

/**
 * Ends one step past the last answer, because next is pressed after each one. After the final
 * question that press asks for the result.
 */
const answerMany = async (device: Device, count: number, level?: ListeningLevel) => {
  for (let done = 0; done < count; done += 1) {
    await answer(device, level);
    await press(device, 'next');
  }
};

const begin = async (device: Device, address = '/assessment') => {
  await device.goto(address);
  await press(device, 'start');
};

test('a learner is placed, and the main page shows the plan', async ({ openDevice, server }) => {
  const { learner } = await addLearner(server, { age: 13 });
  const phone = await openDevice({ signedIn: true });
  await phone.goto(`/study/?learner=${learner}#my-plan`);
  await waitForText(phone, '先找到合适的起点');
  await begin(phone, `/study/assessment?learner=${learner}`);
  // The length of a pass depends on the answers. These eight lead to a ninth question of ten,
  // while the passes with no level or with C1 end after eight.
  await answerMany(phone, 8, 'B2');
  await waitForText(phone, '09 / 10');
  await answerMany(phone, 2, 'B2');
  expect(await phone.innerText('.lp-rail .is-active')).toBe('B2');

  await phone.getByText('提高日常交流').click();
  await phone.getByText('每天 15 分钟', { exact: true }).click();
  await press(phone, 'generate-plan');
  await waitForText(phone, '8 周第一阶段 · 已匹配 10 课');
  await phone.getByText('查看我的学习计划').click();
  await waitForText(phone, 'B2 · 听力参考');
  expect(await phone.locator('.v3-plan-courses li').count()).toBe(10);
  // Several rows match, and the text of the first one is read.
  expect(await phone.innerText('.v3-plan-courses li')).toMatch(/^1\s+.+\s+巩固课 · 第 1 天 · 预计 \d+ 分钟$/);
  expect(await phone.innerText('.v3-plan-preferences')).toContain('提高日常交流 · 科学与自然 · 每天 15 分钟');
  await phone.getByText('调整目标、时间与兴趣').click();
  await waitForText(phone, '调整下一步学习安排');
  expect(phone.url()).toContain(`learner=${learner}`);
});

test('a tab that was forgotten at an earlier question takes no later answer away', async ({ openDevice }) => {
  const forgotten = await openDevice({ signedIn: true });
  await begin(forgotten);
  // The answer is locked but next is not pressed, so this tab stays at question 1.
  await answer(forgotten);
  // A page of the same context shares the storage with the first tab. It resumes at question 1,
  // goes on, answers question 2 and stands at 3.
  const phone = await forgotten.context().newPage();
  await phone.goto('/assessment');
  await phone.getByText('继续上次测试 · 第 1 题').click();
  await press(phone, 'next');
  await answerMany(phone, 1);
  await waitForText(phone, '03 / 08');
  // Leaves the old page, whose own state still says question 1, and loads the pass anew. It must
  // come back at 3, the later state.
  await forgotten.goto('/assessment');
  await waitForText(forgotten, '继续上次测试 · 第 3 题');
});

test('a pass outlasts an interruption and a reload, and a second hearing leaves the first answer alone', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'home');
  await phone.goto('/assessment');
  await press(phone, 'sound-check');
  await waitForText(phone, '测试音播放完成');
  await press(phone, 'start');
  // An answer can't be chosen before the recording has been started.
  expect(await phone.isDisabled('[data-action=choose]')).toBe(true);
  await play(phone);
  await choose(phone);
  // Position and interruption are set in one call, so playback can't run on between them. The time
  // 7.2 is shown as 00:07.
  await phone.evaluate(() => {
    document.querySelector('audio')!.currentTime = 7.2;
    window.dispatchEvent(new Event('qlw:native-interruption'));
  });
  await waitForText(phone, '本遍播放在 00:07 处被系统中断');
  // An option is chosen already, yet an interrupted hearing can't be locked.
  expect(await phone.isDisabled('[data-action=submit-first]')).toBe(true);

  await phone.reload();
  await phone.getByText('继续上次测试 · 第 1 题').click();
  await waitForText(phone, '本遍播放在 00:07 处被系统中断');
  await play(phone);
  await seek(phone, 999);
  await waitForText(phone, '音频已结束，请锁定首遍答案');
  // No option is chosen again after the reload, so the lock depends on the choice having been
  // kept. The double click hits the same point twice, whatever the first click has put there, and
  // must not carry the pass past this question.
  await phone.click('[data-action=submit-first]', { clickCount: 2, position: { x: 300, y: 20 } });
  await waitForText(phone, '首遍答案已记录');
  await play(phone);
  // This choice belongs to the second hearing of question 1. It is the one recovery in the result,
  // and the first answer still counts as wrong.
  await choose(phone, 'A2');
  await seek(phone, 999);
  await press(phone, 'lock-second');

  // Without a second hearing, a change of mind after the lock does not count.
  await answer(phone);
  await phone.keyboard.press('Tab');
  expect(await phone.innerText(':focus')).toBe('不复听，进入下一题');
  await choose(phone, 'C1');
  await press(phone, 'next');
  await phone.getByText('返回学习首页').click();
  await phone.locator('.home112-quick').waitFor();
  await phone.goto('/assessment');
  await phone.getByText('继续上次测试 · 第 3 题').click();
  // Questions 3 to 8. Together with the two before them they make the eight of the result.
  await answerMany(phone, 6);
  await waitForText(phone, '0/8 题首遍识别正确');
  await waitForText(phone, '有 1 题在二遍恢复');
});

test('the plan of a placement that was taken elsewhere arrives on the open plan page', async ({
  openDevice,
  server,
}) => {
  const { client, learner } = await addLearner(server, {});
  // The placement goes straight to the server, so the browser has no record of its own to show.
  await takePlacement(client, 'B1', 'B1', { 'x-bcn-learner': learner });
  const phone = await openDevice({ signedIn: true });
  // Held before the page opens, so that the state without a plan can be seen first. The plan then
  // has to appear without a reload.
  const reply = server.switches.hold('GET /api/learning/personal-plan');
  await visitAs(phone, learner, 'my-plan');
  await waitForText(phone, '先找到合适的起点');
  reply.release();
  await waitForText(phone, 'B1 · 听力参考');
});

test('a screen reader does not speak over a recording, and the arrow keys choose an answer', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await begin(phone);
  await play(phone);
  const spoken = await phone.evaluate(async () => {
    const texts: string[] = [];
    // A change counts as spoken if the nearest live region around it isn't switched off. The
    // target may be a text node, which has no closest(), hence the step to its parent.
    const note = ({ target }: MutationRecord) => {
      const region = (target instanceof Element ? target : target.parentElement!).closest('[aria-live]')!;
      if (region.getAttribute('aria-live') !== 'off') texts.push(target.textContent!);
    };
    const observer = new MutationObserver((changes) => changes.forEach(note));
    observer.observe(document.querySelector('main')!, { characterData: true, childList: true, subtree: true });
    const clock = document.querySelector('[data-elapsed]')!;
    const before = clock.textContent;
    // Waits for the clock to change at least once. Without that, an empty list would prove
    // nothing.
    while (clock.textContent === before) await new Promise(requestAnimationFrame);
    return texts;
  });
  expect(spoken).toEqual([]);

  // The keys go round: up from the first option reaches D, and down from there reaches A and
  // checks it.
  await phone.press('.lp-option', 'ArrowUp');
  expect(await phone.innerText('.lp-option:focus b')).toBe('D');
  await phone.keyboard.press('ArrowDown');
  expect(await phone.getAttribute('.lp-option:focus', 'aria-checked')).toBe('true');
  expect(await phone.innerText('[aria-checked=true] b')).toBe('A');
  // The options are one stop for the Tab key, so a single press leaves the group.
  await phone.keyboard.press('Tab');
  expect(await phone.locator('.lp-option:focus').count()).toBe(0);
});

test('the keyboard goes on from its place after the sound check, and when a second hearing begins and ends', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await phone.goto('/assessment');
  await phone.press('[data-action=sound-check]', 'Enter');
  await waitForText(phone, '测试音播放完成');
  await focusIsOn(phone, '[data-action=sound-check]');

  await press(phone, 'start');
  await answer(phone);
  await phone.press('.lp-answer-actions [data-action=play]', 'Enter');
  // Focus goes to the group around the buttons, and the next Tab reaches the button that ends the
  // hearing. When the recording ends by itself, focus returns to the group.
  await focusIsOn(phone, '.lp-answer-actions');
  await phone.keyboard.press('Tab');
  await focusIsOn(phone, '[data-action=finish-second]');
  await seek(phone, 999);
  await focusIsOn(phone, '.lp-answer-actions');
});

test('no failure on the way loses an answer', async ({ openDevice, server: { switches } }) => {
  const phone = await openDevice({ signedIn: true });
  const recording = /listening\/audio\/core-1/;
  switches.fail(recording, { times: Infinity });
  await begin(phone);
  await waitForText(phone, '这段录音未能载入');
  await press(phone, 'play');
  // One request from opening the question and one from pressing play. The button must still offer
  // the first hearing, as nothing was heard.
  await expect.poll(() => switches.requests(recording).length).toBe(2);
  await waitForText(phone, '这段录音未能载入');
  expect(await phone.innerText('.lp-play')).toContain('播放首遍');
  switches.reset();

  switches.fail(`${TEST_ADDRESS}/answer`);
  await answer(phone, 'C1');
  await waitForText(phone, '首听已保存在本机，服务端同步未完成：服务暂时不可用。');
  await press(phone, 'next');
  switches.drop(`${TEST_ADDRESS}/boundary`);
  // Questions 2 to 8. The last press on next meets the dropped reply, so the pass is still at
  // question 8 and next has to be pressed again.
  await answerMany(phone, 7, 'C1');
  await phone.locator('.lp-status', { hasText: '服务器的回复不完整' }).waitFor();

  switches.fail(`${TEST_ADDRESS}/complete`);
  await press(phone, 'next');
  await waitForText(phone, '你的答案都已保存，不用重新作答。');
  await press(phone, 'reload');
  await phone.getByText('继续上次测试 · 第 8 题').click();
  // Now the reply to the completion is lost. Asking once more must give the same pass its result,
  // with 8 of 8 answers.
  switches.drop(`${TEST_ADDRESS}/complete`);
  await press(phone, 'next');
  await press(phone, 'complete');
  await waitForText(phone, '8/8 题首遍识别正确');
  expect(await phone.innerText('.lp-rail .is-active')).toBe('C1');
});

test('the page builds the plan when the server does not, tells of a full storage, and refuses a bank with answers', async ({
  openDevice,
  server,
}) => {
  const { client } = await addLearner(server, {});
  await takePlacement(client, 'B1');
  const phone = await openDevice({ signedIn: true, theme: 'D' });
  await phone.goto('/assessment.html#personalize');
  await phone.getByText('每天 40 分钟以上').click();
  expect(await phone.getAttribute('html', 'data-v3-theme')).toBe('D');
  // An empty reply holds no plan, so the one that appears was built by the page.
  server.switches.change('POST /api/learning/personal-plan', () => ({}));
  await press(phone, 'generate-plan');
  await waitForText(phone, '4 周第一阶段 · 已匹配 10 课');
  // Replaced on the prototype, so that writing fails for local and session storage alike. It lasts
  // until the next page load.
  await phone.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new Error('full');
    };
  });
  await press(phone, 'generate-plan');
  await waitForText(phone, '本机未能保存');

  // Adds a solution to the first item of the bank, which the page must notice and refuse when the
  // pass is restarted.
  server.switches.change<{ bank: { items: object[] } }>(`${TEST_ADDRESS}/start`, (reply) => {
    Object.assign(reply.bank.items[0]!, { correctOptionId: 'a' });
    return reply;
  });
  await press(phone, 'restart');
  await waitForText(phone, '浏览器题库包含不应公开的评分数据');
});
