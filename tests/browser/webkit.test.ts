// The main road, once in WebKit, where media and storage behave otherwise than in Chromium.

import { expect } from 'vitest';
import { sampleAccount } from '../../server/accounts/sample_account';
import { lighthouse } from './support/player';
import { test } from './support/webkit';

test('sentences end in a pause, and a word and a note reach the account', async ({ iphone, server }) => {
  const shows = (text: string) => expect.poll(() => iphone.evaluate(() => document.body.innerText)).toContain(text);
  await iphone.goto(`${server.origin}/#watch/${lighthouse.id}/read`);
  await iphone.click('[data-source-unified-login]');
  await iphone.type('[name=phone]', sampleAccount.phone);
  await iphone.type('[name=password]', sampleAccount.password);
  await iphone.click('[name=acceptedTerms]');
  await iphone.click('[type=submit]');

  await iphone.doubleClick('[data-source-shadow-line] [data-source-word-token="keeper"]');
  await iphone.click('[data-source-word-save]:enabled');
  // The card scrolls once more when the word is saved.
  await shows('已加入单词本。');
  await iphone.click('[data-source-word-close]');

  const restsAt = () =>
    iphone.evaluate(() => {
      const { paused, currentTime } = document.querySelector('video')!;
      return paused ? currentTime : NaN;
    });
  // The first tap leads to the first sentence, and the next one leaves it before its end.
  await iphone.click('[data-source-next]');
  // WebKit leaves out its "playing" after most jumps, but not after every one, so there are three.
  for (const { end } of [lighthouse.second, lighthouse.third, lighthouse.fourth]) {
    await iphone.click('[data-source-next]');
    await expect.poll(restsAt).toBeCloseTo(end, 0);
  }

  await iphone.click('.v3-shadow-actions [data-workbench-open]');
  await iphone.type('[data-workbench-note-input]', 'I wrote it down. 听懂了');
  await iphone.goto(`${server.origin}/#profile`);
  await iphone.click('[data-cloud-sync]');
  await shows('学习记录已同步。');
  const stored = await iphone.evaluate(async () => {
    const replies = await Promise.all(['/api/word-cards', '/api/v3/cloud/browser'].map((address) => fetch(address)));
    return Promise.all(replies.map((reply) => reply.text()));
  });
  expect(stored).toEqual([expect.stringContaining('"keeper"'), expect.stringContaining('I wrote it down. 听懂了')]);
  // A single Chinese character would double the room that the whole lesson takes.
  const lesson = await iphone.evaluate(
    () => Object.entries(localStorage).find(([key]) => key.startsWith('bcnCourseStudyV1:'))![1],
  );
  expect(lesson).toContain('I wrote it down. \\u542c\\u61c2');
});
