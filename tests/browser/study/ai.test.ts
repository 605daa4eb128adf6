// The coach and the assistant, from the button through our server to a provider and back.

import { expect } from 'vitest';
import { saying, startTestProvider } from '../../../server/study/test_provider';
import { test, visit } from '../support/harness';
import { lighthouse, mediaTime } from '../support/player';

test('the coach comments on an answer after a failed try, and its quotation plays', async ({ openDevice, server }) => {
  const feedback = { encouragementZh: '<b>很好</b>', explanationZh: '理由清楚。', rows: [3] };
  // The replies are handed out in order: the first is not JSON, so the coach fails, and the second
  // answers the retry. That makes `asked[1]` the provider's record of the retry.
  const asked = await startTestProvider(saying('no JSON'), saying(feedback));
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `watch/${lighthouse.id}/think`);
  await phone.fill('[data-study-thinking]', 'He loves it.');
  await phone.click('[data-study-think] [data-study-ai]');
  await phone.click('[data-ai-submit]');
  await phone.getByText('重新尝试').click();
  // The tags show up as text. Had the provider's words been inserted as markup, innerText would
  // give 很好 alone.
  await expect.poll(() => phone.innerText('[data-ai-result] h3')).toBe('<b>很好</b>');
  expect(asked[1]?.messages[1]?.content).toContain('He loves it.');
  // Both requests went from the page to our server. Equal bodies mean that trying again sends the
  // same answer and not an emptied or changed one.
  const [first, retry] = server.switches.requests(/study-coach/).map(({ body }) => body);
  expect(retry).toEqual(first);

  await phone.getByText('查看原文依据').click();
  await phone.click('[data-ai-evidence]');
  // The feedback cites row 3, so its quotation has to start the film at the third sentence.
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(lighthouse.third.start);
});

test('without a provider the assistant keeps the question, and answers it once there is one', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'ai');
  await phone.click('[data-product-ai=speak]');
  await phone.keyboard.type('hello');
  // An Enter pressed while composing belongs to the input method. The question must still stand in
  // the box afterwards, and only the plain Enter below sends it.
  await phone.dispatchEvent('#aiInput', 'keydown', { key: 'Enter', isComposing: true });
  const question = await phone.inputValue('#aiInput');
  expect(question).toMatch(/适用场景：\nhello$/);
  await phone.keyboard.press('Enter');
  await expect.poll(() => phone.innerText('[role=alert]')).toContain('尚未开通');
  expect(await phone.getAttribute(':focus', 'id')).toBe('aiInput');

  // The provider starts only now, on the same server and with the page still open, so the kept
  // question needs neither a reload nor retyping.
  await startTestProvider(saying('Hello 用于打招呼。'));
  await phone.getByText('重新发送问题').click();
  // Exactly two entries: sending the question again must not list it twice.
  await expect
    .poll(() => phone.locator('[role=log] > div').allTextContents())
    .toEqual([question, 'Hello 用于打招呼。']);
});
