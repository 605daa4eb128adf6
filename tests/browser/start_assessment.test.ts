/*
 * Takes learners through the assessment in the browser against a running server, and disturbs it
 * on the way with lost replies, failing recordings, a second device and a page in the background.
 * Most tests let a candidate answer the early questions directly on the server, and then continue
 * that attempt on the page. The server's switches drop or fail chosen requests, and the texts on
 * the page show how far the attempt has come. Those texts are also what the steps wait for, since
 * an answer counts only after the server has taken it.
 */
import { expect } from 'vitest';
import { itemOf } from '../../server/assessment/bank/bank';
import { startCandidate } from '../../server/assessment/test_candidate';
import type { RunningServer } from '../../server/start';
import { addLearner, visitAs } from './support/assessment';
import { test, type Device } from './support/harness';
import { goTo, playsOn, setHidden } from './support/player';
import { focusIsOn, waitForText } from './support/screen';

/**
 * The request that carries the steps of an attempt. Dropping it loses the reply, which leaves the
 * page unsure whether the step has counted.
 */
const STEP = 'POST /api/v3/assessment';

/**
 * The page carries the question's id, and the bank lists the right option first. The button is
 * looked up by its text, so its position on the page does not matter.
 */
const rightOption = async (device: Device) => {
  const id = await device.getAttribute('[data-assessment-question]', 'data-assessment-question');
  return device.getByRole('button', { name: itemOf(id!).options[0], exact: true });
};

/** A beginner, whose recordings are the shortest, takes up an attempt with so many questions done. */
const resumeAfter = async (count: number, server: RunningServer, device: Device) => {
  const { client, learner } = await addLearner(server, { englishLevel: 'beginner' });
  const candidate = await startCandidate(server, client, learner);
  // These answers go straight to the server, which spares the browser from playing each recording.
  // The page then picks the attempt up from there.
  await candidate.answerUpTo(1, count);
  await visitAs(device, learner, 'assessment-entry');
  await device.click('.v3-primary[data-assessment-read]');
  await waitForText(device, `已完成 ${count} / 24 题`);
  return candidate;
};

test('a first question is heard, answered and heard again, and the attempt waits while the learner is away', async ({
  openDevice,
  server,
}) => {
  const { learner } = await addLearner(server, { englishLevel: 'beginner' });
  const phone = await openDevice({ signedIn: true });
  await visitAs(phone, learner, 'assessment-entry');
  await waitForText(phone, '题库已准备好');
  await phone.click('[data-assessment-sound]');
  await waitForText(phone, '正在播放试听。');
  // The start stays locked until the learner confirms that the sound check was heard.
  expect(await phone.isDisabled('[data-assessment-start]')).toBe(true);
  await phone.check('[data-assessment-confirm]');
  await phone.click('[data-assessment-start]');

  const right = await rightOption(phone);
  // No answer can be given before the recording has been played.
  expect(await right.isDisabled()).toBe(true);
  // The reply to the step sent on playing is lost, so the page offers a retry. The question must
  // go on from there without claiming that the playback was interrupted.
  server.switches.drop(STEP);
  await phone.click('[data-assessment-play]');
  await phone.click('[data-assessment-retry]');
  // Each control is disabled once it has done its part, and the keyboard goes on where the question does.
  await focusIsOn(phone, '[data-assessment-question] h2');
  await phone.click('[data-assessment-option=unsure]');
  expect(await phone.innerText('[data-assessment-question]')).not.toContain('本题播放发生中断');
  await waitForText(phone, '首听答案已保存并锁定：不确定。');
  await focusIsOn(phone, '.v3-assessment-locked');
  // The second hearing is kept apart from the first. The right answer given now does not change
  // the locked "unsure", and the question counts once.
  await phone.click('[data-assessment-play]');
  await right.click();
  await waitForText(phone, '复听答案已单独保存。');
  await phone.click('[data-assessment-next]');
  await waitForText(phone, '已完成 1 / 24 题');

  await phone.getByText('暂停，稍后继续').click();
  await phone.getByText('开始测评 ›').click();
  await waitForText(phone, '继续上次测评 · 已完成 1 题');
});

test('the keyboard keeps its place within a question, and begins the next at its heading', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await resumeAfter(12, server, phone);
  const familiar = '[data-assessment-familiar]';
  await phone.press(familiar, 'Space');
  // Ticking the box saves a step, and the question is busy meanwhile. Only afterwards does it show
  // whether the redraw kept both the tick and the focus.
  await phone.waitForFunction(() => !document.querySelector('[aria-busy]'));
  expect(await phone.isChecked(`${familiar}:focus`)).toBe(true);
  await phone.press('[data-assessment-option=unsure]', 'Enter');
  await waitForText(phone, '已完成 13 / 24 题');
  expect(await phone.innerText(':focus')).toBe('读一读');
});

test('a lost reply is sent again and counts once, and a second device cannot be overwritten', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  // The candidate stays signed in to the same attempt and later plays the second device.
  const other = await resumeAfter(12, server, phone);
  server.switches.drop(STEP);
  await (await rightOption(phone)).click();
  await phone.click('[data-assessment-retry]');
  await waitForText(phone, '已完成 13 / 24 题');
  // The first lost reply was repaired with the retry button, this one by choosing the answer
  // again. Either way the count rises by one only, from 12 to 13 and then to 14.
  server.switches.drop(STEP);
  await (await rightOption(phone)).click();
  await phone.locator('[data-assessment-retry]').waitFor();
  await (await rightOption(phone)).click();
  await waitForText(phone, '已完成 14 / 24 题');

  // The second device reads the current state first and then answers the fifteenth question. The
  // phone still believes in 14, so its answer must be refused, and recovering brings it to 15.
  await other.act('read');
  await other.answerUpTo(1, 15);
  await phone.click('[data-assessment-option=unsure]');
  await waitForText(phone, '进度可能已在另一设备更新');
  await phone.click('[data-assessment-recover]');
  await waitForText(phone, '已完成 15 / 24 题');
});

test('a recording that will not load is downloaded, then skipped; one that is cut off does not count', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await resumeAfter(0, server, phone);
  const recordings = /assessment\/audio/;
  // With every request for audio failing, neither playing nor downloading can succeed, and
  // skipping is the way on.
  server.switches.fail(recordings, { times: Infinity });
  await phone.click('[data-assessment-play]');
  await waitForText(phone, '原声暂时无法播放。可以重试，也可跳过本题。');
  await phone.click('[data-assessment-unavailable]');
  await waitForText(phone, '已跳过声音故障题，未计为错题。');

  server.switches.reset();
  // Only requests made by a media element are cut off. A download by script passes, so the page
  // has to take that path.
  await phone.route(recordings, (route) =>
    route.request().resourceType() === 'media' ? route.abort() : route.continue(),
  );
  // The app goes into the background just as the start is reported.
  await phone.evaluate(() => {
    const send = window.fetch;
    // Suspends the audio at the moment the start of listening is sent, but still sends the
    // request. The server thus hears of a start whose playback breaks off.
    window.fetch = (address, request) => {
      if (typeof request?.body === 'string' && request.body.includes('listen-start'))
        window.__qlwAudioRuntime?.suspend();
      return send(address, request);
    };
  });
  await expect
    .poll(async () => {
      // On a slow machine the tap runs out during the download, and a second one is asked for.
      await phone.$eval('[data-assessment-play]', (button: HTMLElement) => button.click());
      return phone.innerText('[data-assessment-question]');
    })
    .toContain('本题播放发生中断');
});

test('the last answer leads to the report even when its reply is lost, and on to a playlist, a crown and a plan', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await resumeAfter(23, server, phone);
  // The reply to the 24th answer is lost, and the page must reach the report all the same, without
  // a retry by the learner.
  server.switches.drop(STEP);
  await (await rightOption(phone)).click();
  await waitForText(phone, '听读答题报告已保存');
  expect(await phone.locator('[data-result-topic]').allInnerTexts()).toEqual(['基础 · 日常对话', '基础 · 生活短文']);
  await goTo(phone, 'home');
  await waitForText(phone, '计划中的下一期');
  await goTo(phone, 'assessment-entry/report');

  const titles = () => phone.locator('[data-result-recommended-course]').allInnerTexts();
  // The first recommendation will be rejected. The others are remembered in their order.
  const [rejected, ...kept] = await titles();
  await phone.getByText('调整这期推荐').first().click();
  await phone.locator('[data-result-feedback=uninterested]').first().click();
  await waitForText(phone, '已保存反馈');
  await phone.click('[data-assessment-home]');
  const openReport = phone.getByText('查看最近一次测评报告');
  await openReport.click();
  await waitForText(phone, '查看首次保存的节目');
  // The report is opened a second time, so that the changed list is seen to hold beyond the first
  // visit.
  await phone.goBack();
  await openReport.click();
  await waitForText(phone, '查看首次保存的节目');
  // The kept titles must have moved up to the front in the same order. Whatever may follow them is
  // left open here, except that the rejected one must not return.
  expect((await titles()).slice(0, kept.length)).toEqual(kept);
  expect(await titles()).not.toContain(rejected);

  await phone.click('[data-result-playlist-start]');
  await playsOn(phone);
  await goTo(phone, 'profile');
  await phone.locator('[data-crown-tier="2"]').first().waitFor();
  await goTo(phone, 'my-plan');
  await waitForText(phone, '已安排 3 期');
});

test('a level measured on another device counts as soon as this one is taken up again', async ({
  openDevice,
  server,
}) => {
  const { client, learner } = await addLearner(server, { englishLevel: 'beginner' });
  const phone = await openDevice({ signedIn: true });
  await visitAs(phone, learner, 'levels');
  await waitForText(phone, '不确定从哪开始？');
  // The level is measured on the server while the phone still shows the page for learners without
  // one.
  await (await startCandidate(server, client, learner)).answerUpTo(3);
  // Reports the page as visible again, which is the cue to ask for news. There is no reload, so
  // the new level must arrive in the running page.
  await setHidden(phone, false);
  await waitForText(phone, '听力：高阶');
});
