import { expect } from 'vitest';
import { addModule } from '../../../tools/in_page';
import { test, visit } from '../support/harness';
import { lighthouse } from '../support/player';
import { giveLines, marks, microphones, press, pressDuring, reach } from './reader';

test('a round with a skip, a pause and a repeat ends in a report of real scores', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await giveLines(phone, ['', 'Bananas are yellow fruit.', lighthouse.third.en]);
  await visit(phone, 'home');
  await addModule(phone, 'tests/browser/shadowing/in_page/scoring_host.ts', 'host');
  await phone.evaluate(`host.shadow('${lighthouse.id}', 3)`);

  await press(phone, 'begin');
  await pressDuring(phone, 'recording', 'pause');
  expect(await microphones(phone)).toEqual(['closed']);
  await pressDuring(phone, 'paused', 'skip', 'repeat');
  await reach(phone, 'report');
  expect(await microphones(phone)).toEqual(['closed', 'closed']);

  await phone.waitForSelector('text=分析已结束', { timeout: 90_000 });
  const [skipped, wrong = '', right = ''] = await marks(phone);
  expect(skipped).toBe('已跳过');
  expect(parseFloat(wrong)).toBeLessThan(50);
  expect(parseFloat(right)).toBeGreaterThan(65);
  expect(await phone.innerText('.cr-recommendations article')).toContain('Every evening');

  // The report has released the film; the retry has to find it again.
  await press(phone, 'retry-weak');
  await reach(phone, 'recording');
  expect(await phone.$eval('video', (video) => video.currentTime)).toBeGreaterThan(lighthouse.second.end - 0.1);
});
