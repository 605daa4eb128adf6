/*
 * Drives the download dialog from request to saved file in three surroundings: a plain browser
 * that saves for itself, an Android host, and an iOS-style shell. With a host, the page sends a
 * save message carrying an address and headers, the test fetches or reports in the host's place,
 * and a bcn:download event brings the outcome back to the status line. File catchers and hosts
 * have to be installed before the press that needs them. The last test arms one fault before each
 * request, so its steps cannot change places.
 */
import { expect } from 'vitest';
import { press } from '../support/accounts';
import { installAndroidHost } from '../support/android_host';
import { browserNames, test, visit, type Device } from '../support/harness';
import { installIosShell } from '../support/ios_shell';
import { goTo, lighthouse, pause, watch } from '../support/player';
import { catchSavedFiles, DOCUMENT_ADDRESS, inkOnPage, visitPdfPage } from '../support/reading';
import { textOf } from '../support/screen';

const status = (device: Device) => textOf(device, '[data-download-status]');

const openFromOverview = async (device: Device) => {
  await visit(device, `content/${lighthouse.id}`);
  await press(device, '下载学习资料');
};

/** What a host does with a save: it asks for the ticket's address with the page's cookie and the given headers. */
const fetchAsHost = (device: Device, save: unknown) => {
  const { url, headers } = save as { url: string; headers: Record<string, string> };
  return device.request.get(url, { headers });
};

test.for(browserNames)('a PDF arrives in %s, whole and with its watermark', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true });
  const savedFiles = await catchSavedFiles(phone);
  await visitPdfPage(phone);
  await press(phone, '下载学习资料');
  await press(phone, '申请下载 · 双语文稿');
  await status(phone).toBe('已交给浏览器保存。若未开始下载，可点击「保存文件」。');
  const [file] = await savedFiles();
  expect(file?.name).toBe('没有守塔人的灯塔-双语文稿.pdf');

  await press(phone, '关闭');
  // The saved file takes the place of the document, so the page's own reader has to draw the very
  // bytes that were saved. The text holds one character per byte; latin1 turns each back into the
  // same byte, while UTF-8 would make two bytes of any character above 127 and break the PDF.
  await phone.route(DOCUMENT_ADDRESS, (route) => route.fulfill({ body: Buffer.from(file!.text, 'latin1') }));
  await phone.click('.transcript-hero');
  await phone.locator('[data-ready="true"]').waitFor();
  expect(await inkOnPage(phone, 0.95, 1)).toBeGreaterThan(50);
});

test.for([-2, 2])('files are saved while the phone is %i hours fast, and after that', async (hours, { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await openFromOverview(phone);
  // The count is the total of saves the host has received so far, not the number made by this
  // call, so the calls must go 1, 2. The newest save is then at count - 1.
  const savesWithin = async (count: number) => {
    await press(phone, '申请下载 · 双语文稿');
    await expect.poll(() => host.received('download-save')).toHaveLength(count);
    const save = (await host.received('download-save'))[count - 1]!;
    // Measured by the phone's own clock, right or wrong. A server time handed on unchanged would
    // be out by two hours: about -7,200,000 ms on a fast phone and +7,200,000 ms on a slow one,
    // and each breaks one of the two limits below.
    const lasts = Number(save.expiresAt) - (await phone.evaluate(() => Date.now()));
    expect(lasts).toBeGreaterThan(0);
    expect(lasts).toBeLessThan(300_000);
    await host.dispatch('bcn:download', { id: save.id, status: 'saved' });
    await status(phone).toBe('文件已保存至你选择的位置。');
  };
  await phone.evaluate((wrong) => {
    // The real function is kept first, as the replacement would otherwise call itself without end.
    const { now } = Date;
    Date.now = () => now() + wrong;
  }, hours * 3_600_000);
  await savesWithin(1);
  // The Date constructor does not go through Date.now, so this gives the true time again although
  // the real function was kept only inside the earlier call. The page stays open, so an offset it
  // worked out under the wrong clock is now stale.
  await phone.evaluate(() => void (Date.now = () => new Date().getTime()));
  await savesWithin(2);
});

test('the Android host saves the film by a ticket that works once, and hears once of a closed dialog', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  const host = await installAndroidHost(phone);
  await watch(phone);
  await pause(phone);
  // Sends the event straight to the button, without Playwright's checks that it is visible and
  // uncovered.
  await phone.getByRole('button', { name: '下载学习资料' }).dispatchEvent('click');
  await press(phone, '申请下载 · 本期视频');
  await status(phone).toBe('请确认保存文件，下载期间保持 App 打开。');
  const [save] = await host.received('download-save');
  expect(save).toMatchObject({ kind: 'media', fileName: '没有守塔人的灯塔-本期视频.mp4' });
  // The second fetch starts only when the first has been answered, so the order is fixed: the
  // first uses up the ticket and gets 200, the second gets 410.
  expect([(await fetchAsHost(phone, save)).status(), (await fetchAsHost(phone, save)).status()]).toEqual([200, 410]);

  // A report with an unknown id must leave the open save alone, so that the real failure sent next
  // still reaches the status line.
  await host.dispatch('bcn:download', { id: 'another', status: 'saved' });
  await host.dispatch('bcn:download', { id: save!.id, status: 'failed', phase: 'save', code: 'DISK_FULL' });
  await status(phone).toBe('系统未能将学习资料写入所选位置。请重新申请并选择可写目录。');
  expect(JSON.parse((await phone.textContent('.v4-download pre'))!)).toMatchObject({
    phase: 'save',
    code: 'DISK_FULL',
  });

  // This save gets no report and is still pending when the page changes. The first has already
  // failed, so the cancel list must hold the second id alone.
  await press(phone, '申请下载 · 双语字幕');
  await expect.poll(() => host.received('download-save')).toHaveLength(2);
  await goTo(phone, 'home');
  await expect.poll(() => phone.locator('.v4-download').count()).toBe(0);
  expect(await host.received('download-cancel')).toEqual([{ id: (await host.received('download-save'))[1]!.id }]);
});

test('on a phone held sideways a file can be saved, and the dialog closed', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // At this height the clicks are themselves the test: Playwright gives up on a control that it
  // cannot scroll into view or that something covers.
  await phone.setViewportSize({ width: 740, height: 360 });
  await openFromOverview(phone);
  await press(phone, '申请下载 · 双语字幕');
  await phone.getByRole('link', { name: '保存文件' }).click();
  await press(phone, '关闭');
  await expect.poll(() => phone.locator('.v4-download').count()).toBe(0);
});

test('the iOS-style shell saves the handout', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const shell = await installIosShell(phone);
  await openFromOverview(phone);
  await press(phone, '申请下载 · 学习讲义');
  await expect.poll(() => shell.received('quillonDownloads')).toMatchObject([{ action: 'save', kind: 'document' }]);
  const [save] = await shell.received('quillonDownloads');
  expect(await (await fetchAsHost(phone, save)).text()).toMatch(/^%PDF-/);

  // Runs inside the page, so it may use nothing from this test but its argument. The whole save is
  // echoed with a status added.
  const report = (detail: object) => void window.dispatchEvent(new CustomEvent('bcn:download', { detail }));
  await phone.evaluate(report, { ...Object(save), status: 'saved' });
  await status(phone).toBe('文件已保存至你选择的位置。');
});

test('a refusal, a foreign ticket and a wrong file are told, and nothing is saved', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const savedFiles = await catchSavedFiles(phone);
  // Set before the dialog opens, because opening it asks for the list. One request is spoilt; the
  // retry then succeeds without a reset.
  server.switches.drop('/api/downloads/resources');
  await openFromOverview(phone);
  await status(phone).toBe('授权资源清单暂未接通，请稍后重试。');
  await press(phone, '重试');

  // The tags must appear as plain characters. Were the message inserted as HTML, the status would
  // read without them.
  server.switches.fail('/api/downloads/ticket', { status: 429, error: '<b>次数已用完</b>' });
  await press(phone, '申请下载 · 学习讲义');
  await status(phone).toBe('<b>次数已用完</b>');
  await textOf(phone, ':focus').toBe('申请下载 · 学习讲义');

  // The path and the 32-character ticket have the usual form, so the foreign host is the only
  // reason left to refuse it.
  const downloadUrl = `https://elsewhere.example/api/downloads/${'t'.repeat(32)}`;
  server.switches.change('/api/downloads/ticket', (ticket: object) => ({ ...ticket, downloadUrl }));
  await press(phone, '申请下载 · 学习讲义');
  await status(phone).toBe('下载授权地址无效。');

  // A sign-in page answered with status 200: the request succeeds, and only a look at what came
  // can tell that it is no file.
  await phone.route(/downloads\/[\w-]{32}$/, (route) =>
    route.fulfill({ body: '<p>登录</p>', contentType: 'text/html' }),
  );
  await press(phone, '申请下载 · 学习讲义');
  await status(phone).toBe('收到的文件格式不正确，请重新申请。');
  expect(await savedFiles()).toEqual([]);
});
