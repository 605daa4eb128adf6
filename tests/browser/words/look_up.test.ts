// From a tap on a word of a film to its card, its sounds and the word book.

import { expect } from 'vitest';
import { browserNames, type Device } from '../support/harness';
import { comesToRest, lighthouse, openAtRow, pause, restAtRow, row, watch } from '../support/player';
import { record, test } from '../support/speaking';

/** Notes the clips that have played to their end. They are not in the document, so no listener there would hear them. */
const noteClips = () => {
  // Kept from before the replacement, which has to call it for the clip to sound at all.
  const { play } = HTMLMediaElement.prototype;
  // An ordinary function, because an arrow function would not receive the media element as its
  // "this".
  HTMLMediaElement.prototype.play = function () {
    // Read when playing starts, so the note is right even if the element is given another source
    // later.
    const address = this.getAttribute('src');
    this.addEventListener('ended', () => (document.documentElement.dataset.heard = address ?? ''));
    return play.call(this);
  };
};

/**
 * Each clip that ends overwrites the one before, so this is awaited after every press. The file
 * ending matters: "us-weather-a.mp3" is not part of "us-weather-a-1.mp3", so the whole word and
 * its first part cannot be confused.
 */
const hears = (device: Device, clip: string) =>
  expect.poll(() => device.getAttribute('html', 'data-heard')).toContain(clip);

test.for(browserNames)('a word of the caption is looked up, heard and kept, in %s', async (browser, { openDevice }) => {
  const phone = await openDevice({ browser, signedIn: true, initScript: noteClips });
  await watch(phone);
  await pause(phone);
  // Rows count from 0, so row 2 is the third sentence, whose text and times the saved card must
  // carry.
  await restAtRow(phone, 2);
  const card = phone.locator('[data-source-panel="words"] [data-source-word]');
  const word = phone.locator('[data-source-current-caption] [data-source-word-token="weather"]');
  await phone.tap('[data-media-controls]', { position: { x: 20, y: 80 } });
  await word.tap();
  // A single tap on a word must neither open the card nor leave the controls showing; the double
  // one below opens it.
  expect([await card.isVisible(), await phone.locator('.controls-visible').count()]).toEqual([false, 0]);
  await word.dblclick();
  await expect.poll(() => card.innerText()).toMatch(/weather[^]*天气[^]*美音\s+\/ˈweðɚ\//);

  await card.getByText('试听').click();
  await hears(phone, 'us-weather-a.mp3');
  await card.getByText('音标拆分点读').click();
  // Exact, because the full transcription begins with the same characters and would match as well.
  await card.getByText('ˈwe', { exact: true }).click();
  await hears(phone, 'us-weather-a-1.mp3');
  await card.getByText('听单词发音').click();
  await hears(phone, '/assets/word-audio/weather.mp3');

  await card.getByText('加入单词本', { exact: true }).click();
  await card.getByText('进入每日学词').waitFor();
  // Asks the server itself, with the page's cookies, so a card that exists only on the page would
  // not pass.
  const { cards } = await (await phone.request.get('/api/word-cards')).json();
  const { en: sentence, zh: translation, start, end } = lighthouse.third;
  expect(cards.at(-1)).toMatchObject({ term: 'weather', courseId: lighthouse.id, sentence, translation, start, end });
});

test('after a card that was read to its end, the next word of the caption is seen from its top', async ({
  openDevice,
}) => {
  const phone = await openDevice({ signedIn: true });
  await openAtRow(phone, 2);
  // Waits until the card names the new word, so that nothing is measured on the card of the word
  // before.
  const look = async (nth: number) => {
    const word = phone.locator('[data-source-current-caption] [data-source-word-token]').nth(nth);
    await word.dblclick();
    await expect.poll(() => phone.innerText('[data-source-word-term]')).toBe(await word.innerText());
  };
  const isSeen = (selector: string) =>
    phone.locator(selector).evaluate((element) => {
      // Tests two points, 2 px inside the upper and lower left corners. For a term from 100 to 130
      // these lie at 102 and 128. What is covered there belongs to another element, and outside
      // the window there is none, so both cases count as unseen.
      const { left, top, bottom } = element.getBoundingClientRect();
      return [top + 2, bottom - 2].every((y) => element.contains(document.elementFromPoint(left + 2, y)));
    });
  await look(0);
  const readToEnd = async () => {
    // The card grows when its word has been found.
    await phone.locator('[data-word-recorder]').evaluate((end) => end.scrollIntoView({ block: 'end' }));
    return isSeen('[data-source-word-term]');
  };
  // The term must first be out of sight, or the last check would prove nothing. Each poll scrolls
  // again, as the end moves down while the card grows.
  await expect.poll(readToEnd).toBe(false);
  await look(1);
  await expect.poll(() => isSeen('[data-source-word-term]')).toBe(true);
});

test('a word of the transcript stops the film, is explained for its sentence, and can be spoken', async ({
  openDevice,
  say,
}) => {
  await say('keeper');
  const phone = await openDevice({ signedIn: true, initScript: noteClips });
  await watch(phone);
  const sentence = row(phone, 0).locator('[data-source-sentence]');
  await sentence.focus();
  // Eight steps forward and one back try both directions and come to rest on the word wanted.
  for (const key of [...Array(8).fill('ArrowRight'), 'ArrowLeft']) await phone.keyboard.press(key);
  expect(await phone.innerText(':focus')).toBe('keeper');
  await phone.keyboard.press('Enter');
  await comesToRest(phone);
  const card = phone.locator('dialog [data-source-word]');
  await expect.poll(() => card.innerText()).toMatch(/看守人\s+句中义\s+词典义 · 看守人，管理员/);

  await record(phone, { seconds: 1, within: '[data-word-recorder]' });
  await card.locator('[data-voice-assess]').click();
  await phone.getByLabel('关闭测评结果').click();
  // The score has to stay on the card after the result is closed, since its removal is checked
  // further down.
  await expect.poll(() => card.locator('[data-word-score-result]').innerText()).toMatch(/\d/);
  await phone.dblclick('.v3-cue-words [data-source-word-token="thirty"]');
  await expect.poll(() => card.innerText()).toContain('三十');
  // A word of the list is spoken at once. This browser has no voice, so the server's is heard.
  await hears(phone, 'us-thirty-b.mp3');
  // The card now shows another word, so the old score must be gone, and there is nothing to assess
  // until a new recording is made.
  expect(await card.locator('[data-word-score-result]').innerText()).toBe('');
  expect(await card.locator('[data-voice-assess]').isDisabled()).toBe(true);
});
