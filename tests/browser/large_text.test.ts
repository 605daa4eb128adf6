// Many read with larger text, and some on the narrowest phone: words keep their room, and drawings yield to them.

import { expect, vi } from 'vitest';
import { knownDevice, member, registerMember } from './support/accounts';
import { signIn, test, visit } from './support/harness';
import { unreadableOn } from './support/legibility';
import { waitForText } from './support/screen';
import { textZoom } from './support/text_zoom';
import { beginWalk, everyRoute } from './support/views';

test.for([
  ['text of 200 %', 2, 390],
  ['a narrow phone', 1, 320],
] as const)('the questions of both assessments can be read with %s', async ([, zoom, width], { openDevice }) => {
  const phone = await openDevice({ signedIn: true, initScript: textZoom(zoom) });
  await phone.setViewportSize({ width, height: 740 });
  await phone.goto('/assessment');
  await phone.waitForSelector('.lp-hero');
  expect(await unreadableOn(phone)).toEqual([]);
  await phone.click('[data-action=start]');
  await phone.waitForSelector('.lp-answer');
  expect(await unreadableOn(phone)).toEqual([]);

  await visit(phone, 'assessment-entry');
  await phone.check('[data-assessment-confirm]');
  await phone.click('[data-assessment-start]');
  await phone.waitForSelector('.v3-assessment-question');
  expect(await unreadableOn(phone)).toEqual([]);
});

test.for([
  ['text of 130 %', 1.3, 390, true],
  ['text of 130 %, as a visitor', 1.3, 390, false],
  ['text of 200 %', 2, 390, true],
  ['a narrow phone', 1, 320, true],
  ['a narrow phone and the older interface', 1, 320, true, '/?v3=0'],
] as const)('every view can be read with %s', async ([, zoom, width, signedIn, page], { openDevice }) => {
  const phone = await openDevice({ signedIn, initScript: textZoom(zoom) });
  await phone.setViewportSize({ width, height: 740 });
  const show = await beginWalk(phone, page);
  const unreadable: Record<string, string[]> = {};
  for (const route of everyRoute) {
    await show(route);
    // A view that was just drawn may still move, and a manual takes its time to draw the first page.
    const isReadable = async () => (unreadable[route] = await unreadableOn(phone)).length === 0;
    if (await vi.waitUntil(isReadable, { timeout: 10_000 }).catch(() => false)) delete unreadable[route];
  }
  expect(unreadable).toEqual({});
});

test.for([
  ['learner-info', 'a narrow phone', 1, 320, '先认识正在学习的你'],
  ['profile', 'text of 200 %', 2, 390, '我的学习空间'],
] as const)('a newcomer can read %s with %s', async ([route, , zoom, width, words], { openDevice, server }) => {
  await registerMember(server, ['Phone']);
  const phone = await openDevice({ storage: knownDevice, initScript: textZoom(zoom) });
  await phone.setViewportSize({ width, height: 740 });
  await signIn(phone, member);
  await visit(phone, route);
  await waitForText(phone, words);
  expect(await unreadableOn(phone)).toEqual([]);
});

test('with text of 200 % the titles of the pages still have one line', async ({ openDevice }) => {
  const phone = await openDevice({ initScript: textZoom(2) });
  const titles = { levels: '从你的水平开始', paths: '按场景练习英语', learning: '你的学习空间' };
  for (const [route, title] of Object.entries(titles)) {
    await visit(phone, route);
    const heading = phone.getByRole('heading', { name: title });
    const lines = await heading.evaluate((element) => {
      const range = document.createRange();
      range.selectNodeContents(element);
      return range.getClientRects().length;
    });
    expect([title, lines]).toEqual([title, 1]);
  }
});
