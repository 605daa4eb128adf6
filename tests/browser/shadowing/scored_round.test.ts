// From the list of episodes to read along with to a report of real scores.

import { expect } from 'vitest';
import { test, visit } from '../support/harness';
import { openLearnPage } from '../support/learn';
import { goTo } from '../support/player';
import { countOf, focusIsOn, textOf, waitForText } from '../support/screen';
import { giveLines, marks, microphones, press, pressDuring, reach } from './reader';

const UMBRELLA = 'daily-share-an-umbrella';
const SENTENCES = 3;

test('a round with a skip, a pause and a repeat ends in a report of real scores', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // One recording is used up by each take: silence for the sentence that is skipped, a wrong
  // sentence for the second, and the right words for the third. Changing the order of presses
  // below would shift the lines against the sentences.
  await giveLines(phone, ['', 'Bananas are yellow fruit.', 'I left it at home, next to the door.']);
  await phone.route('**/media/subtitles/*', async (route) => {
    // Blocks are parted by blank lines and one block precedes the cues, so 1 + 3 keeps that block
    // and three sentences. The round then ends by itself after the third.
    const blocks = (await (await route.fetch()).text()).split('\n\n');
    await route.fulfill({ body: blocks.slice(0, 1 + SENTENCES).join('\n\n') });
  });
  await visit(phone, 'continuous');
  const counted = await phone.innerText('.v4-library-modes [data-route="continuous"] small');
  await countOf(phone, '[data-cr-prepare-course]').toBe(Number(counted));
  await phone.click('[data-cr-series="cnn10"]');
  await textOf(phone, '.cr-library-list').toContain('本栏目暂未开放连续跟读');
  await phone.click('[data-cr-series="easy"]');
  await phone.click(`[data-cr-prepare-course="${UMBRELLA}"]`);
  await phone.waitForSelector('.following-cues-head');
  // Opening the preparation must not ask for the microphone yet.
  expect(await microphones(phone)).toEqual([]);

  await press(phone, 'begin');
  await pressDuring(phone, 'recording', 'pause');
  expect(await microphones(phone)).toEqual(['closed']);
  await pressDuring(phone, 'paused', 'skip', 'repeat');
  await reach(phone, 'report');
  // The pause closed the first grant and going on asked for a second, hence two entries.
  expect(await microphones(phone)).toEqual(['closed', 'closed']);

  await phone.waitForSelector('text=分析已结束', { timeout: 90_000 });
  // A missing mark becomes an empty string, which parses to NaN and fails both comparisons below.
  const [skipped, wrong = '', right = ''] = await marks(phone);
  expect(skipped).toBe('已跳过');
  // The wide gap between 50 and 65 leaves room for the scorer to vary, while still telling wrong
  // words from right ones.
  expect(parseFloat(wrong)).toBeLessThan(50);
  expect(parseFloat(right)).toBeGreaterThan(65);
  expect(await phone.innerText('.cr-recommendations article')).toContain('Where is your umbrella');

  // The report has released the sound; the retry has to find it again.
  await press(phone, 'retry-weak');
  // The three lines are used up, so this take is silent and the sentence stays weak.
  await pressDuring(phone, 'recording', 'finish');
  await press(phone, 'return');
  await countOf(phone, '.cr-dialog').toBe(0);
  await phone.click('.lm-method__tab[data-learning-step="review-consolidation"]');
  // [^] also matches line breaks. The count of 1 shows that the sentence read well is not listed
  // as weak.
  await textOf(phone, '.lm-method__detail').toMatch(/待加强跟读 · 1[^]*Where is your umbrella/);

  await goTo(phone, 'course-records/playback');
  await waitForText(phone, '可以一起撑伞吗');
});

test('whoever closes the report with the keyboard is back on the entry of the learn page', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // Even without lines this call is needed, as it puts the test's microphone into the page.
  await giveLines(phone, []);
  await openLearnPage(phone, { id: UMBRELLA });
  // The dialog is opened by key from a focused button, so there is a definite place for the focus
  // to return to after Escape.
  await phone.focus('[data-cr-start]');
  await phone.keyboard.press('Enter');
  await pressDuring(phone, 'original', 'finish');
  expect(await phone.innerText('.cr-course')).toBe('可以一起撑伞吗');
  await phone.keyboard.press('Escape');
  await countOf(phone, '.cr-dialog').toBe(0);
  await focusIsOn(phone, '[data-cr-start]');
});
