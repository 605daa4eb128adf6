/*
 * Follows the magazine from its archive to an issue that is read, heard or watched, and saved as
 * PDF. Visitors get the text alone; members also get two narrators or, for issue 4, a film. Sound
 * is checked by reading the state of the audio element and of the film, and files either through
 * the browser's saves or through the messages that an Android host receives. Faults and the client
 * attribute are set before the view that has to meet them is opened.
 */
import { expect } from 'vitest';
import { sampleAccount } from '../../../server/accounts/sample_account';
import { fillSignIn, press } from '../support/accounts';
import { installAndroidHost } from '../support/android_host';
import { browserNames, test, visit, type Device } from '../support/harness';
import { goTo, media, pause, playsOn } from '../support/player';
import { catchSavedFiles } from '../support/reading';
import { textOf } from '../support/screen';

/**
 * Takes all three values in one call, so they belong to the same moment. The pattern removes
 * everything up to the last slash: an address ending in /female gives "female".
 */
const reading = (device: Device) =>
  device.$eval('.bcn-issue audio', ({ src, currentTime, paused }: HTMLAudioElement) => ({
    narrator: src.replace(/.*\//, ''),
    time: currentTime,
    paused,
  }));

test('a visitor finds an earlier issue in the archive, and may read but not hear it', async ({
  openDevice,
  server,
}) => {
  server.switches.fail('/api/v3/magazine/issues');
  const phone = await openDevice();
  await phone.goto('/?v3=0#magazines');
  await press(phone, '重新加载');
  await phone.getByRole('link', { name: '第 005 期' }).click();
  await expect
    .poll(() => phone.locator('.bcn-issue-article > small').allInnerTexts())
    .toEqual(['精读', '趣闻 1', '趣闻 2', '趣闻 3']);
  // The whole list is compared, so a play or download button left over for visitors would fail
  // here.
  expect(await phone.locator('.bcn-issue button').allInnerTexts()).toEqual(['登录后收听', '登录后申请下载']);

  // The two ids fail for different reasons: issue-9 is well formed but not out yet, while issue-05
  // must not pass for issue-5, even though the archive prints that number as 005.
  for (const [id, notice] of [
    ['issue-9', '本期外刊尚未发布。'],
    ['issue-05', '本期外刊不存在。'],
  ]) {
    await goTo(phone, `magazine/${id}`);
    await textOf(phone, '.bcn-issue h1').toBe(notice);
  }
  await press(phone, '查看往期外刊');
  await phone.getByRole('link', { name: '第 005 期' }).waitFor();
});

test.for(browserNames)(
  'a member hears either narrator and saves the handout, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    const savedFiles = await catchSavedFiles(phone);
    await visit(phone, 'magazine/issue-5');
    await press(phone, '男一号');
    await expect.poll(async () => (await reading(phone)).time).toBeGreaterThan(0);
    // A second press on the narrator already chosen must not start the recording over. From 20
    // seconds it can only go on, whereas a restart would show a time near 0.
    await phone.$eval('.bcn-issue audio', (audio: HTMLAudioElement) => void (audio.currentTime = 20));
    await press(phone, '男一号');
    expect((await reading(phone)).time).toBeGreaterThanOrEqual(20);
    await press(phone, '女一号');
    expect(await reading(phone)).toMatchObject({ narrator: 'female', paused: false });

    await press(phone, '授权下载 PDF');
    await textOf(phone, '[data-download-status]').toBe('已交给浏览器保存 PDF。');
    expect(await savedFiles()).toEqual([
      { name: '睡在雪山里的种子-学习讲义.pdf', text: expect.stringMatching(/^%PDF-/) },
    ]);
  },
);

test('under the Android host an early issue is a film, to which the sign-in leads back', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice();
  const host = await installAndroidHost(phone);
  await visit(phone, 'magazine/issue-4');
  await phone.locator('[data-source-unified-login]').waitFor();
  expect(await phone.isVisible('.bcn-downloads')).toBe(false);
  await press(phone, '登录 / 注册');
  await fillSignIn(phone, sampleAccount);
  await phone.press('[name=password]', 'Enter');
  // The downloads were hidden before the sign-in. That they appear without another visit shows
  // that the learner was led back to this issue.
  await phone.locator('.bcn-downloads').waitFor();
  await playsOn(phone, 1);
  await pause(phone);
  await textOf(phone, '[data-source-transcript]').toContain('一座小岛');
  expect(await phone.textContent('[data-voice-assessment-status]')).toContain('当前课程暂不支持在线测评');

  await press(phone, '下载本期题库');
  const [save] = await host.received('download-save');
  expect(save).toMatchObject({ fileName: '第004期-题库与答案.pdf', id: expect.stringMatching(/^dl[\da-f]{24}$/) });
  expect(await (await phone.request.get(String(save!.url))).text()).toMatch(/^%PDF-/);

  // The host was never told how the save ended, so leaving the issue has to cancel it, once and by
  // its own id.
  await press(phone, '返回今日外刊');
  await expect.poll(() => phone.url()).toMatch(/#library\/magazine$/);
  expect(await host.received('download-cancel')).toEqual([{ id: save!.id }]);
  const keys = await phone.evaluate(() => Object.keys(localStorage));
  expect(keys).toContainEqual(expect.stringMatching(/^bcnV3SourcePosition:magazine:magazine-[\w-]+:self:issue-4$/));
  // Looks at all requests of the test, hence its place at the end: the film has been played and
  // left without a single authorize, heartbeat or stop.
  expect(server.switches.requests().filter(({ path }) => /heartbeat|authorize|stop/.test(path))).toEqual([]);
});

test('on the web client film and narrator take turns, and a damaged PDF is not offered', async ({ openDevice }) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  const savedFiles = await catchSavedFiles(desktop);
  await visit(desktop, 'about');
  // Set on another page first, so that the issue is drawn with the attribute already there. The
  // way to the issue must not reload the document, which would drop it.
  await desktop.evaluate(() => void (document.documentElement.dataset.client = 'web'));
  await goTo(desktop, 'magazine/issue-4');
  await playsOn(desktop);
  await desktop.getByText('双语原文、朗读与练习').click();
  await press(desktop, '播放整期 · 男女合播');
  // Both states are compared as a pair, so the poll does not pass while film and narrator play
  // together or while both are silent.
  await expect
    .poll(async () => [(await media(desktop)).paused, (await reading(desktop)).paused])
    .toEqual([true, false]);
  await desktop.click('[data-source-play]');
  await expect
    .poll(async () => [(await media(desktop)).paused, (await reading(desktop)).paused])
    .toEqual([false, true]);

  // The content type is right but the body is just three letters, without the %PDF- that opens a
  // PDF. The type alone must not be enough.
  await desktop.route('**/quiz.pdf', (route) => route.fulfill({ body: 'PDF', contentType: 'application/pdf' }));
  await press(desktop, '下载本期题库');
  await textOf(desktop, '.bcn-downloads p').toBe('收到的 PDF 不完整，请重试。');
  await press(desktop, '下载本期 PDF');
  await textOf(desktop, '.bcn-downloads p').toContain('已交给浏览器保存');
  // The array must match in length too, so the damaged quiz would show up here as a second file.
  expect(await savedFiles()).toMatchObject([{ name: '第004期-双语讲义.pdf' }]);
});
