// A word's whole way: from a film into the word book, through a set, back to its sentence, and into the next day.

import { expect } from 'vitest';
import { knownDevice, member, press, registerMember } from '../support/accounts';
import { signIn, test, visit } from '../support/harness';
import { comesToRest, lighthouse, mediaTime, pause, playsOn, restAtRow, watch } from '../support/player';
import { answerUpTo, savedCards, synchronised, workshop } from '../support/word_practice';

/**
 * Keeps the real `now` before replacing it, as the new one would otherwise call itself without
 * end. As an init script it runs anew in each document, so a reload does not add a second day.
 */
const A_DAY_LATER = `{
  const { now } = Date;
  Date.now = () => now() + 86_400_000;
}`;

test('a new learner keeps a word of a film, learns it, hears it there again, and finds it due next day', async ({
  openDevice,
  server,
}) => {
  await registerMember(server, ['Phone']);
  const phone = await openDevice({ storage: knownDevice });
  await signIn(phone, member);
  await watch(phone);
  await pause(phone);
  await restAtRow(phone, 2);
  // A tap on the film's controls layer, 20 px from its left and 80 px from its top edge, before
  // the word in the caption is used.
  await phone.tap('[data-media-controls]', { position: { x: 20, y: 80 } });
  await phone.dblclick('[data-source-current-caption] [data-source-word-token="wrote"]');
  await phone.click('[data-source-word-save]');
  await phone.click('[data-source-word-learn]');

  await expect.poll(() => phone.innerText('.ws-head')).toMatch(/语境学词\s+1\/3/);
  // Places count from 0, so this answers the questions at 0 and 1 and stops at the third.
  await answerUpTo(phone, 2);
  // Chosen but not checked: the reload has to bring back the open question together with this
  // choice.
  await phone.click('[data-ws="choice"][data-index="1"]');
  const question = await phone.innerText('.ws-practice');
  await phone.reload();
  await expect.poll(() => phone.innerText('.ws-practice')).toBe(question);
  expect(await phone.getAttribute('.ws-options [aria-pressed="true"]', 'data-index')).toBe('1');
  // Without a place the limit is Infinity, so it runs on to the report.
  await answerUpTo(phone);
  // `[^]*` also crosses line breaks, which a dot would not.
  expect(await phone.innerText('.ws-report')).toMatch(/这一组，完成了！[^]*需要再练\s+0\s+write\s+本组已练\s+复习/);

  await workshop(phone, 'finish');
  await press(phone, '我的收藏');
  await phone.click('[data-vw="detail"]:has-text("write")');
  await press(phone, '回到原句');
  await playsOn(phone);
  await comesToRest(phone);
  // The player has to stop by itself at the end of the word's sentence, within half a second.
  expect(Math.abs((await mediaTime(phone)) - lighthouse.third.end)).toBeLessThan(0.5);
  await phone.getByRole('button', { name: '返回单词练习' }).first().click();
  await expect.poll(() => phone.innerText('.vw-detail h2')).toBe('write');

  // Takes effect with the reload below, not on the page that is open.
  await phone.addInitScript(A_DAY_LATER);
  await phone.reload();
  await expect.poll(() => phone.innerText('.ws-today')).toMatch(/连续 1 天\s+待复习\s+3[^]*开始复习/);

  // The review goes on to the new words although its answers are still on their way.
  const exchange = server.switches.hold('/api/learning/journal');
  await workshop(phone, 'today');
  await answerUpTo(phone, 3);
  // Place 3 is shown as 4, since the heading counts from 1. The set got there while the server's
  // answer was still held back.
  expect(await phone.innerText('.ws-head')).toMatch(/主动回忆\s+4\/9/);
  exchange.release();
  await answerUpTo(phone);
  expect(await phone.innerText('.ws-report')).toMatch(/这两组，完成了！\s+练习词数\s+6/);
});

test('a set outlasts a visit to the film and a lost connection, and its answers arrive afterwards', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, 'words');
  await workshop(phone, 'more', 'skills');
  await phone.click('[data-mode="spelling"]');
  // An unfinished answer, which has to survive the way to the film and back.
  await phone.fill('#ws-answer', 'hal');
  await workshop(phone, 'hint');
  await phone.click('[data-vw="source"]');
  await playsOn(phone);
  await phone.getByRole('button', { name: '返回单词练习' }).first().click();
  await expect.poll(() => phone.inputValue('#ws-answer')).toBe('hal');

  // Clears the earlier failures first, so each call names the complete list of addresses that fail
  // from then on. Called with none, it brings the connection back.
  const loseAnswers = (...addresses: string[]) => {
    server.switches.reset();
    for (const address of addresses) server.switches.fail(address, { times: Infinity });
  };
  loseAnswers('/api/learning/journal');
  await answerUpTo(phone, 1);
  await workshop(phone, 'pause');
  await expect.poll(() => phone.innerText('[data-vw-status]')).toContain('同步未完成');
  // With the cards failing too, the word page has to open from what the device itself remembers.
  loseAnswers('/api/learning/journal', '/api/word-cards');
  await visit(phone, 'home');
  await visit(phone, 'words');
  // An enabled button shows that the attempt to synchronise is over.
  await phone.waitForSelector('[data-vw="sync"]:enabled');
  await workshop(phone, 'resume');
  // The cards must answer again here, because `answerUpTo` fetches them itself to know the terms.
  loseAnswers('/api/learning/journal');
  await answerUpTo(phone);
  await workshop(phone, 'finish', 'today', 'study-next');
  await answerUpTo(phone);
  await workshop(phone, 'finish');
  loseAnswers();
  await press(phone, '重试同步');
  await synchronised(phone);

  // A second device has storage of its own, so what it shows has come by way of the server.
  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  await visit(tablet, 'words');
  await press(tablet, '我的收藏');
  await expect.poll(() => tablet.innerText('.vw-rows')).not.toMatch(/新收藏|进度待同步/);
});

test("a watched line is known in the film's word pack, whose words become a word book", async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  // The word pack can know of the watched line only after it has been noted on the device.
  await phone.waitForFunction(() => Object.keys(localStorage).some((key) => key.startsWith('bcnWordSeenCuesV1:')));
  // Sends the event directly, without the checks for visibility and position that a real click
  // waits for.
  await phone.locator('[data-source-word-pack]').first().dispatchEvent('click');
  await expect.poll(() => phone.innerText('.ws-pick')).toContain('你刚看过');

  await workshop(phone, 'add-video-pack');
  await expect.poll(() => phone.innerText('.vw-page')).toContain('4 个词已保存');
  // Leaves out cards that belong to other courses. The terms are then compared in the order in
  // which the server lists them.
  const ofFilm = (await savedCards(phone)).filter(({ courseId }) => courseId === lighthouse.id);
  expect(ofFilm.map(({ term }) => term)).toEqual(['keeper', 'climb', 'stormy', 'village']);
});
