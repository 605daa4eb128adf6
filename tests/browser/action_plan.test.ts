/*
 * Takes learners of several ages through their plan: an answered assessment fills it, tasks are
 * opened from it and played, and notes and ticks have to outlast a reload. openPlanOf creates the
 * learner on the server before the phone opens the plan, and openListeningTasks goes on from that
 * page. leaveTasksBackwards undoes the path one step at a time and works only if home was the page
 * before the plan. Two tests make the catalogue fail until the switches are reset and an online
 * event is sent.
 */
import { expect } from 'vitest';
import { startCandidate } from '../../server/assessment/test_candidate';
import type { RunningServer } from '../../server/start';
import { press } from './support/accounts';
import { addLearner, visitAs } from './support/assessment';
import { test, visit, type Device } from './support/harness';
import { BEDTIME_AUDIO, BEDTIME_TOGGLE, sounds, stories } from './support/listening';
import { countOf, viewOf } from './support/screen';
import { comesToRest, goTo, mediaTime, playsOn } from './support/player';

const NOTE = '[data-plan-note=listen-1]';

/**
 * The assessment is answered before the plan is first opened, so the page finds a result to plan
 * from. Waiting for the three arranged courses lets callers click into the plan at once, and the
 * returned learner lets a second device enter the same space.
 */
const openPlanOf = async (
  server: RunningServer,
  device: Device,
  profile: Parameters<typeof addLearner>[1],
  band: number,
) => {
  const { client, learner } = await addLearner(server, profile);
  await (await startCandidate(server, client, learner)).answerUpTo(band);
  await visitAs(device, learner, 'my-plan');
  await device.getByText('已安排 3 期').waitFor();
  return learner;
};

/**
 * Has to start on the plan's first page. nth counts from zero, so the second course of the stage
 * is opened. The three clicks cost only two steps back, as leaveTasksBackwards shows.
 */
const openListeningTasks = async (device: Device) => {
  await device.getByText('查看完整学习路径').click();
  await device.click('[data-plan-stage=listen]');
  await device.locator('[data-plan-course]').nth(1).click();
};

/** From the tasks of a stage through the pages of the plan to the home page, from which it was opened. */
const leaveTasksBackwards = async (device: Device) => {
  // What each page shows is awaited before the next step, because a step within the app can be
  // over before the new view is drawn.
  await device.goBack();
  await device.waitForSelector('[data-plan-course]');
  await device.goBack();
  await device.getByText('查看完整学习路径').waitFor();
  await device.goBack();
  await viewOf(device).toBe('home');
};

test('"back" leads through the pages of the plan, also after a task, and then out of it', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const profile = { age: 13, englishLevel: 'unsure', goal: 'school' };
  await openPlanOf(server, phone, profile, 1);
  // Puts a home entry directly before the plan, which the last step of leaveTasksBackwards has to
  // reach.
  await goTo(phone, 'home');
  await viewOf(phone).toBe('home');
  await goTo(phone, 'my-plan');
  await openListeningTasks(phone);
  await phone.click('[data-plan-open=listen-1]');
  await playsOn(phone);
  await phone.goBack();
  await phone.waitForSelector('[data-plan-task=listen-1]');
  await leaveTasksBackwards(phone);
});

// Only the first row has an end, the second at which its clip has to stop by itself. The other
// rows leave it undefined and so take the branch that merely checks that playback goes on.
test.for([
  { age: 6, englishLevel: 'beginner', goal: 'daily', band: 0, task: '一起听一句', end: 3.64 },
  { age: 13, englishLevel: 'unsure', goal: 'school', band: 1, task: '先听清一个短句' },
  { age: 35, englishLevel: 'summit', goal: 'work', band: 4, task: '先听清一个短句' },
])(
  'a learner of $age gets a plan, plays a task, and keeps a note and a tick',
  async ({ band, task, end, ...profile }, { openDevice, server }) => {
    const phone = await openDevice({ signedIn: true });
    await openPlanOf(server, phone, profile, band);
    await openListeningTasks(phone);
    expect(await phone.innerText('[data-plan-task=listen-1] h2')).toBe(task);
    await phone.click('[data-plan-open=listen-1]');
    if (end) {
      // With an end of 3.64 this waits until the video has passed 3.34; once at rest it must stand
      // before 4.34. A page without a video counts as 0 and keeps waiting.
      await phone.waitForFunction((end) => (document.querySelector('video')?.currentTime ?? 0) > end - 0.3, end);
      await comesToRest(phone);
      expect(await mediaTime(phone)).toBeLessThan(end + 0.7);
    } else {
      await playsOn(phone, 2);
    }

    await phone.getByRole('button', { name: '返回学习计划' }).click();
    // The text is chosen to break careless drawing: HTML drops a line break that directly follows
    // an opening textarea tag, and the b tags would turn into markup if they were not escaped.
    await phone.fill(NOTE, '\n听到了 <b>water</b>');
    await phone.check('[data-plan-done=listen-1]');
    await phone.reload();
    expect(await phone.inputValue(NOTE)).toBe('\n听到了 <b>water</b>');
    await goTo(phone, 'home');
    await phone.getByText('计划 1 / 24 项').waitFor();
    await goTo(phone, 'course-records/playback');
    await countOf(phone, '.lr-record').toBe(1);
  },
);

test('the morning after a bedtime story begins with the next lesson of the plan, on another phone, too', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  const learner = await openPlanOf(server, phone, { age: 9, englishLevel: 'beginner' }, 0);
  await goTo(phone, `bedtime/${stories.lantern}`);
  await phone.click(BEDTIME_TOGGLE);
  await sounds(phone, BEDTIME_AUDIO, stories.lantern);
  // The position is moved before the second tap pauses the story, so that there is a place to be
  // found again at the end of the test.
  await phone.fill('[data-bedtime-seek]', '50');
  await phone.click(BEDTIME_TOGGLE);

  const tablet = await openDevice({ signedIn: true });
  await visitAs(tablet, learner, 'my-plan');
  await tablet.getByText('已安排 3 期').waitFor();
  // Both devices must offer the plan's next lesson, although the story was the last thing heard on
  // the phone.
  for (const device of [phone, tablet]) {
    await goTo(device, 'home');
    await device.reload();
    await expect.poll(() => device.innerText('.home112-course')).toContain('计划中的下一期');
    await goTo(device, 'course-records');
    await expect.poll(() => device.innerText('.lc-now')).toContain('个人计划 · 下一课');
  }
  await goTo(phone, 'bedtime');
  // Accepts 3:00 to 3:09, which leaves room for the seconds played between the seek and the pause.
  await expect.poll(() => phone.innerText('[data-bedtime-time]')).toMatch(/^3:0\d/);
});

test('a catalogue that comes late brings the plan to the home page', async ({ openDevice, server }) => {
  const { client, learner } = await addLearner(server, { age: 9, englishLevel: 'beginner' });
  await (await startCandidate(server, client, learner)).answerUpTo(0);
  // Infinity keeps every request for the catalogue failing until the reset, so no repeated attempt
  // can succeed too early.
  server.switches.fail('/api/v3/catalog', { times: Infinity });
  const phone = await openDevice({ signedIn: true });
  await visitAs(phone, learner, 'home');
  await phone.getByText('节目暂时未能加载').waitFor();
  server.switches.reset();
  await phone.evaluate(() => void window.dispatchEvent(new Event('online')));
  await phone.getByText('计划 0 / 24 项').waitFor();
});

test('a redraw of the page leaves a half-typed note alone, and an exchange keeps it in the archive', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openPlanOf(server, phone, { age: 9, englishLevel: 'intermediate' }, 2);
  await openListeningTasks(phone);
  await phone.fill(NOTE, 'half a note');
  // The handle is taken before the redraw and stays bound to this very element. A new field with
  // the same text would look alike, but the old one would then be disconnected.
  const field = await phone.$(NOTE);
  await phone.evaluate(() => window.dispatchEvent(new HashChangeEvent('hashchange', { newURL: location.href })));
  expect(await field!.evaluate((element) => element.isConnected)).toBe(true);

  await phone.getByText('调整这期节目').click();
  await phone.click('[data-plan-feedback=hard]');
  expect(await phone.innerText('[data-plan-save]')).toContain('已换一期');
  await phone.getByText('返回学习列表').click();
  // textContent also returns text that is not rendered, which innerText would leave out.
  expect(await phone.textContent('.v3-plan-archived')).toContain('half a note');
});

test('while the catalogue is missing no planned course is called gone, and the plan comes back with it', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  server.switches.fail('/api/v3/catalog', { times: Infinity });
  await visit(phone, 'my-plan');
  await phone.getByText('内容暂时无法加载').waitFor();
  await phone.getByRole('heading', { name: '我的计划' }).waitFor();
  server.switches.reset();
  await phone.evaluate(() => void window.dispatchEvent(new Event('online')));
  await phone.locator('[data-action-plan]').waitFor();
});

test('a task whose source asks for a sign-in leads back to the plan afterwards', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  await openPlanOf(server, phone, { englishLevel: 'summit' }, 4);
  await goTo(phone, 'home');
  await viewOf(phone).toBe('home');
  await goTo(phone, 'my-plan');
  await openListeningTasks(phone);
  // The request shares the browser's cookies but runs beside the page. It comes after the tasks
  // are open, so the page meets the lost connection only when the task is opened.
  await phone.request.post('/api/v3/source/learn/disconnect', { data: {}, headers: { 'X-BCN-Source-Request': '1' } });
  await phone.click('[data-plan-open=listen-1]');
  await phone.click('[data-source-login] button');
  await press(phone, '继续学习');
  await phone.locator(NOTE).waitFor();
  // The learner must still stand in the address before the hash, or the plan of another space
  // would be open.
  expect(phone.url()).toMatch(/learner=.*#my-plan$/);

  // The detour through the sign-in must leave no entry of its own: the same three steps as without
  // it lead home.
  await leaveTasksBackwards(phone);
});
