/*
 * Takes the PDF reader through opening, paging, zooming and closing, and through files and scripts
 * that fail to load. Most tests visit the PDF page, open the document with a click and then follow
 * the status line, which names the page, the page count and the zoom. Waiting for that line comes
 * before reading ink, scroll positions or the canvas, since they depend on the page it reports.
 * Where an answer is replaced or held back, this is arranged before the visit, because a request
 * already sent would slip past it.
 */
import { expect } from 'vitest';
import { documentReaderMarkup } from '../../../src/catalogue/documents/reader_view';
import { markupText } from '../../../src/core/markup';
import { plainPdf } from '../../../tools/plain_pdf';
import { press } from '../support/accounts';
import { browserNames, test, visit, type Device } from '../support/harness';
import { goTo, lighthouse } from '../support/player';
import { DOCUMENT_ADDRESS, inkOnPage, visitPdfPage } from '../support/reading';
import { textOf } from '../support/screen';

const CANNOT_LOAD = 'PDF 暂时无法加载，可重试；如上方有“双语文本”，也可切换后继续阅读。';

/**
 * Hands back the poll itself, so the caller adds the expected text and must await the result. The
 * long limit leaves time for the renderer to load before the first page is reported.
 */
const status = (device: Device) =>
  expect.poll(() => device.textContent('.document-reader-status'), { timeout: 30_000 });

const canvasSize = (device: Device) => device.$eval('canvas', ({ width, height }) => ({ width, height }));

test.for(browserNames)(
  'the handout is drawn, paged and zoomed, and opens again where it was left, in %s',
  async (browser, { openDevice }) => {
    const phone = await openDevice({ browser, signedIn: true });
    const rendererFiles: string[] = [];
    phone.on('request', (request) => request.url().includes('pdf-renderer') && rendererFiles.push(request.url()));
    await visitPdfPage(phone);
    await press(phone, '学习讲义');
    // The renderer's files are to be fetched only when a document is opened. Listening began
    // before the visit, so an early request would be in the list.
    expect(rendererFiles).toEqual([]);

    await phone.click('.transcript-hero');
    await status(phone).toBe('第 1 / 4 页 · 100%');
    expect(await inkOnPage(phone)).toBeGreaterThan(2000);
    await press(phone, '下一页 ›');
    await status(phone).toBe('第 2 / 4 页 · 100%');
    // The round ends on page 2, which is not where a document opens at first. Coming back to it
    // later shows that the place was remembered.
    for (const page of ['4', '2']) {
      await phone.getByLabel('跳转页码').fill(page);
      await phone.keyboard.press('Enter');
      await status(phone).toBe(`第 ${page} / 4 页 · 100%`);
    }
    await phone.dblclick('canvas', { position: { x: 300, y: 100 } });
    await status(phone).toBe('第 2 / 4 页 · 200%');
    // At double size the point 300 from the left moves to 600, so a scroll of 300 keeps it under
    // the pointer. A precision of -2 allows a difference of just under 50.
    expect(await phone.$eval('.document-reader-viewport', ({ scrollLeft }) => scrollLeft)).toBeCloseTo(300, -2);

    await phone.keyboard.press('Escape');
    // Closing must give the focus back to the button that opened the reader and take the reader's
    // class off the body.
    await expect
      .poll(() => phone.evaluate(() => [document.activeElement?.className, document.body.className]))
      .toEqual(['transcript-hero', expect.not.stringContaining('document-reader')]);
    await phone.click('.transcript-hero');
    await status(phone).toBe('第 2 / 4 页 · 200%');
  },
);

test('a pinch enlarges the page around the fingers, and leaves the app as it is', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visitPdfPage(phone);
  await phone.click('.transcript-hero');
  await status(phone).toBe('第 1 / 1 页 · 100%');
  const tools = await phone.context().newCDPSession(phone);
  // Two touches lie evenly around x = 250: at 210 and 290 when 80 apart, at 170 and 330 when 160
  // apart. The distance doubles while the middle stays, which is why 200% is expected.
  const fingers = (apart: number) => [-1, 1].map((side, id) => ({ id, x: 250 + (side * apart) / 2, y: 400 }));
  await tools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: fingers(80) });
  await tools.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: fingers(160) });
  await tools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await status(phone).toBe('第 1 / 1 页 · 200%');
  expect(await phone.$eval('.document-reader-viewport', ({ scrollLeft }) => scrollLeft)).toBeCloseTo(240, -1);
  // The browser's own zoom would show here as a scale above 1, with the whole app enlarged and not
  // just the page.
  expect(await phone.evaluate(() => visualViewport?.scale)).toBe(1);
});

test('the full reader reads Chinese through the character maps, stands alone, and outlasts a redraw', async ({
  openDevice,
}) => {
  const desktop = await openDevice({ signedIn: true, size: 'desktop' });
  let requests = 0;
  await desktop.route('**/booklet.pdf', (route) => {
    requests += 1;
    return route.fulfill({ body: plainPdf({ pages: 5 }) });
  });
  await visit(desktop, 'terms');
  const placeholder = markupText(documentReaderMarkup('./booklet.pdf', '小册子'));
  // The reader's markup is put into the app by hand, and then the app goes to another page. The
  // reader has to come through that redraw and still show its document.
  await desktop.$eval('#app', (app, markup) => app.insertAdjacentHTML('afterbegin', markup), placeholder);
  await goTo(desktop, 'privacy');
  await status(desktop).toBe('第 1 / 5 页 · 100%');
  expect(await inkOnPage(desktop)).toBeGreaterThan(2000);

  // The booklet has five pages, so a number beyond the end must lead to the last one.
  await desktop.getByLabel('跳转页码').fill('99');
  await desktop.keyboard.press('Enter');
  await status(desktop).toBe('第 5 / 5 页 · 100%');
  await desktop.$eval('.document-reader-viewport', (viewport) => viewport.scrollTo(0, 200));
  await press(desktop, '放大文档');
  await status(desktop).toBe('第 5 / 5 页 · 125%');
  expect(await desktop.$eval('.document-reader-viewport', ({ scrollTop }) => scrollTop)).toBe(200);
  await press(desktop, '文字阅读');
  await textOf(desktop, '.document-reader-text').toMatch(/^第\s*5\s*页$/);

  await goTo(desktop, 'terms');
  await press(desktop, '查看原图');
  await desktop.click('canvas', { position: { x: 200, y: 200 } });
  await desktop.getByRole('dialog', { name: '小册子' }).waitFor();
  await desktop.keyboard.press('Escape');
  expect(await desktop.evaluate(() => document.activeElement?.textContent)).toBe('独立查看');
  // Two changes of page, the text view and the separate dialog all have to share the one download.
  expect(requests).toBe(1);
});

test('a broken file ends in a message and a way on, and a hostile one does no harm', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const dialogs: string[] = [];
  phone.on('dialog', (dialog) => dialogs.push(dialog.message()));
  // The 64 hex digits make 32 bytes, the length this kind of encryption uses for both entries.
  const secret = `<${'ab'.repeat(32)}>`;
  // In order: a PDF cut off after 120 bytes, a web page in place of a PDF, an encrypted file, and
  // a readable one that is extremely tall and carries a script to run on opening.
  const files = [
    plainPdf().subarray(0, 120),
    Buffer.from('<!doctype html><script>alert("page")</script>'),
    plainPdf({ trailer: `/ID [<01> <01>] /Encrypt <</Filter /Standard /V 1 /R 2 /P -4 /O ${secret} /U ${secret}>>` }),
    plainPdf({ size: '200 14400', catalog: '/OpenAction <</S /JavaScript /JS (app.alert\\("script"\\))>>' }),
  ];
  // Each request takes the next file from the list, so pressing reload moves on to the next case
  // and the length of the list tells how many have been asked for.
  await phone.route(DOCUMENT_ADDRESS, (route) =>
    route.fulfill({ body: files.shift(), contentType: 'application/pdf' }),
  );
  await visitPdfPage(phone);
  await phone.click('.transcript-hero');
  for (const left of [3, 2, 1]) {
    // The message is the same for all three broken files. Waiting for the next file to be taken
    // first ties the check below to a new request.
    await expect.poll(() => files.length).toBe(left);
    await status(phone).toBe(CANNOT_LOAD);
    await press(phone, '重新加载');
  }
  await status(phone).toBe('第 1 / 1 页 · 100%');
  // The page is 14400 units tall, so drawing it at full size would need a far larger canvas; the
  // reader has to cap the height.
  expect((await canvasSize(phone)).height).toBeLessThanOrEqual(4097);
  expect(dialogs).toEqual([]);
});

test('a text that comes late leaves the open PDF and the keyboard alone', async ({ openDevice, server }) => {
  const phone = await openDevice({ signedIn: true });
  const text = server.switches.hold(`/api/upgrade/transcripts/${lighthouse.id}`);
  await visitPdfPage(phone);
  await press(phone, '学习讲义');
  await phone.click('.transcript-hero');
  await status(phone).toBe('第 1 / 4 页 · 100%');
  await phone.focus('.document-reader-viewport');
  text.release();
  // The late text must have arrived before the key is pressed, or the test would not notice a
  // redraw that closes the reader or takes the focus.
  await phone.waitForLoadState('networkidle');
  // The key turns the page only while the reader still has the focus, so reaching page 2 proves
  // both that it is open and that it listens.
  await phone.keyboard.press('PageDown');
  await status(phone).toBe('第 2 / 4 页 · 100%');

  await phone.keyboard.press('Escape');
  await press(phone, '双语文本');
  await phone.locator('#transcript-segment-1 p').first().waitFor();
});

test('a scanned page in JPEG 2000 is drawn', async ({ openDevice }) => {
  const size = '00000040'.repeat(2);
  const scan = [
    `ff4f ff510029 0000 ${size} ${'0'.repeat(16)} ${size} ${'0'.repeat(16)} 0001 070101`,
    'ff52000c 00 00000100 0004040001 ff5c0004 4040 ff90000a 00000000000f0001 ff93 00 ffd9',
  ].join(' ');
  const phone = await openDevice({ signedIn: true });
  await phone.route(DOCUMENT_ADDRESS, (route) => route.fulfill({ body: plainPdf({ scan }) }));
  await visitPdfPage(phone);
  await phone.click('.transcript-hero');
  await status(phone).toBe('第 1 / 1 页 · 100%');
  // The status names the page but not what was painted, so the ink on the canvas has to show that
  // the scanned image was decoded.
  expect(await inkOnPage(phone, 0.5, 0.8)).toBeGreaterThan(2000);
});

test.for(['renderer.js', 'worker.js'])('a %s that did not arrive is asked for again', async (name, { openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // The route stays in place for the whole test. The second attempt can therefore succeed only
  // with a request that no longer fits the pattern, for example one with something added after the
  // file name.
  await phone.context().route(`**/${name}`, (route) => route.abort());
  await visitPdfPage(phone);
  await phone.click('.transcript-hero');
  await status(phone).toBe(CANNOT_LOAD);
  await press(phone, '重新加载');
  await status(phone).toBe('第 1 / 1 页 · 100%');
});
