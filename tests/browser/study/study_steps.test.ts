// A learner's way through the steps of an episode, and the work that it leaves on the device.

import { expect } from 'vitest';
import { goBack, openWorkspace, SYNCED } from '../support/cloud_workspace';
import { test, visit, type Device } from '../support/harness';
import { comesToRest, goTo, lighthouse, mediaTime, pause, restAtRow, row, watch } from '../support/player';
import { textOf } from '../support/screen';

const { id, second, third } = lighthouse;

const enter = (device: Device, mode: string) => device.click(`.bcn-mode-strip [data-source-mode=${mode}]`);

const feedbackScore = (device: Device) => device.innerText('.v3-study-feedback-score strong');

const takeFeedback = (device: Device) => device.getByText('收下鼓励，继续练习').click();

test('questions, dictation and thoughts are checked, and outlast a reload', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `content/${id}`);
  await phone.click('[data-study-entry=understand]');
  // Submitting without a choice has to ask for one and leave the question open, since the same
  // question is answered next.
  await phone.click('[data-study-understand-submit]');
  expect(await phone.innerText('[data-study-save-status]')).toBe('先选择一个答案，再核对。');
  await phone.locator('[data-study-choice]').first().check();
  await phone.click('[data-study-understand-submit]');
  // The end of the passage that supports the answer, in the seconds of the film. Replaying should
  // run up to it, and the tenth of a second below allows for a stop slightly early.
  const proof = Number(await phone.getAttribute('[data-study-understand] [data-study-end]', 'data-study-end'));
  await phone.getByText('回听这段原声').click();
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(proof - 0.1);
  // The film has to stand still before the step changes, or it would go on playing into the
  // dictation.
  await comesToRest(phone);

  await enter(phone, 'write');
  await phone.click('[data-study-dictation-next]');
  await phone.fill('[data-study-keyword="0"]', 'Climbed');
  await phone.fill('[data-study-keyword="1"]', 'stairs');
  await phone.click('[data-study-dictation-submit]');
  // Neither 0 nor 100: a partly right answer earns part of the score.
  expect(await feedbackScore(phone)).toBe('50');
  // This feedback is left by its button and the next one by Escape, so both ways out are used.
  await takeFeedback(phone);
  await phone.click('[data-study-dictation-next]');
  await phone.getByText('整句听写').click();
  // One wrong word in an otherwise perfect sentence. The result has to name glass as missing and
  // grass as extra at that very place, between "the" and "and", without marking the words around
  // them.
  await phone.fill('[data-study-dictation-input]', third.en.replace('glass', 'grass'));
  await phone.click('[data-study-dictation-submit]');
  await phone.keyboard.press('Escape');
  expect(await phone.innerText('[data-study-dictation-result]')).toContain('the 缺：glass 多：grass and');

  await enter(phone, 'think');
  // Each part is a trap for a page that writes the text into its markup: the parser drops a line
  // break right after an opening textarea tag, quotation marks can end an attribute, and the
  // closing tag would end the box early. After the reload the value must match to the character.
  const thought = '\nI like it because "he climbed ninety steps" </textarea>.';
  await phone.fill('[data-study-thinking]', thought);
  await phone.click('[data-thinking-check]');
  // These words are not in the typed thought, so the feedback quotes something other than the
  // learner's own answer.
  expect(await phone.innerText('.v3-study-feedback blockquote')).toContain('Every evening');

  await phone.reload();
  expect(await phone.inputValue('[data-study-thinking]')).toBe(thought);
  await enter(phone, 'write');
  await expect.poll(() => phone.innerText('[data-study-dictation]')).toContain('缺：glass');
  await enter(phone, 'understand');
  expect(await phone.locator('[data-study-choice]').first().isChecked()).toBe(true);
  // A single step back has to reach the entries again, although the learner changed between steps
  // several times.
  await phone.goBack();
  await expect.poll(() => phone.locator('[data-study-entry] small').count()).toBe(3);
});

test('listening by sentence keeps the place, and stops after each', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await pause(phone);
  // Rows count from zero here, so row 1 is the second sentence.
  await restAtRow(phone, 1);
  await enter(phone, 'listen');
  // With 0 digits the comparison allows just under half a second either way.
  expect(await mediaTime(phone)).toBeCloseTo(second.start, 0);
  await phone.getByText('单句精听').click();
  // Revealed for the second sentence only. Once the next one has played, its text has to be hidden
  // again, which is checked below.
  await phone.click('[data-study-reveal]');
  await phone.click('[data-source-next]');
  // The place may fall just short of the end, as the player need not stop on the exact moment.
  // Coming to rest afterwards shows that it does not run on into the fourth sentence.
  await expect.poll(() => mediaTime(phone)).toBeGreaterThan(third.end - 0.05);
  await comesToRest(phone);
  expect(await phone.isHidden('[data-study-listen-text]')).toBe(true);
  await phone.click('[data-study-reveal]');
  expect(await phone.innerText('[data-study-listen-text] [lang=en]')).toBe(third.en);

  await phone.click('.v3-listen-actions [data-workbench-open]');
  await phone.fill('[data-workbench-note-input]', 'write down 记下');
  await phone.getByText('我的笔记').click();
  expect(await phone.innerText('.v3-workbench article')).toContain('write down 记下');
  await phone.getByText('学习小结').click();
  // The full list is compared, so a step that was not done must not be ticked either.
  expect(await phone.locator('.v3-workbench .is-done strong').allInnerTexts()).toEqual(['听懂一小段', '听清这一句']);
  // Leaving through the workbench keeps the place too: reading aloud opens on the third sentence
  // and not on the first.
  await phone.click('[data-workbench-mode=read]');
  expect(await phone.innerText('[data-source-shadow-line]')).toBe(third.en);
  expect(phone.url()).toContain(`#watch/${id}/read`);
});

test('after the whole film its sentences are practised from the first', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await watch(phone);
  await pause(phone);
  // Row 8 is the last of the 9 sentences. Starting there brings the film to its end without
  // playing all of it.
  await restAtRow(phone, 8);
  await phone.click('[data-source-play]');
  await phone.waitForFunction(() => document.querySelector('video')!.ended);
  await enter(phone, 'read');
  // The place would otherwise be kept, as when changing from watching to listening, and practice
  // would open at 9 / 9.
  await textOf(phone, '[data-shadow-position]').toBe('1 / 9 句');
});

test('the transcript shows the difficult sentences alone', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  // Rows that the filter hides may stay in the document, so only the visible ones are read.
  const shownRows = () => phone.locator('[data-v3-practice-row]:visible [data-source-cue]').allInnerTexts();
  await watch(phone);
  await pause(phone);
  await restAtRow(phone, 2);
  await row(phone, 2).getByText('选择练习').click();
  await row(phone, 2).getByText('没听清').click();
  await phone.click('[data-player-more] > summary');
  await phone.getByText('只看难句（1）').click();
  // Row 2 counts from zero and the label from one, hence 第 3 段.
  await expect.poll(shownRows).toEqual(['第 3 段 · 0:09']);

  await row(phone, 2).getByText('选择练习').click();
  await row(phone, 2).getByText('前后文与更多').click();
  // The filter stays on while its only sentence stops being difficult, so the list runs empty. The
  // rows are read only after the note for an empty list has appeared.
  await row(phone, 2).getByText('已经听懂').click();
  await phone.waitForSelector('[data-v3-difficult-empty]');
  expect(await shownRows()).toEqual([]);
});

test('the workbench hands a word to its card, and never locks the page that follows', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  const openWorkbench = () => phone.click('.v3-listen-actions [data-workbench-open]');
  await watch(phone);
  await pause(phone);
  await restAtRow(phone, 0);
  await phone.click('[data-source-mode=listen]');
  await openWorkbench();
  await phone.getByText('词汇与表达').click();
  await phone.dblclick('.v3-workbench [data-source-word-token=keeper]');
  await expect.poll(() => phone.innerText('[data-source-word-term]')).toBe('keeper');
  await phone.click('[data-source-word-close]');

  await openWorkbench();
  // The workbench is still open when the page changes. A modal dialog left open would keep
  // everything behind it from being used.
  await goTo(phone, 'library');
  // Being in the document is enough here, as the element need not be visible.
  await phone.waitForSelector('.is-floating', { state: 'attached' });
  expect(await phone.locator('dialog[open]').count()).toBe(0);
});

test('an answer reaches a second device through the cloud page', async ({ openDevice }) => {
  const phone = await openDevice({ signedIn: true });
  await visit(phone, `watch/${id}/think`);
  await phone.fill('[data-study-thinking]', 'He misses the light.');
  // The cloud page is opened straight after typing, so the answer must already be stored by then.
  await openWorkspace(phone, SYNCED);

  const tablet = await openDevice({ signedIn: true, size: 'tablet' });
  await openWorkspace(tablet, SYNCED);
  // The button has another name here because the tablet has received records, which the app reads
  // when it is opened again.
  await goBack(tablet, '重新打开，读取已同步记录');
  await visit(tablet, `watch/${id}/think`);
  expect(await tablet.inputValue('[data-study-thinking]')).toBe('He misses the light.');
});

test('whoever reaches the last page by keyboard goes on from its way back', async ({ openDevice }) => {
  const desk = await openDevice({ signedIn: true, size: 'desktop' });
  await visit(desk, `watch/${id}/understand`);
  // Enter is pressed on the button itself, so the focus is there when the last page opens. It must
  // not be lost with a button that leads no further, but move to the one that leads back.
  await desk.press('[data-study-page="understand"]:enabled', 'Enter');
  expect(await desk.innerText(':focus')).toBe('上一题');
});

test('subtitles that arrive in the middle of a word leave the box as it is, and so the input method', async ({
  openDevice,
  server,
}) => {
  const phone = await openDevice({ signedIn: true });
  // Held before the visit, so that the box is there and in use while the subtitles are still on
  // their way.
  const slowSubtitles = server.switches.holdRequest(/--en$/);
  await visit(phone, `watch/${id}/think`);
  // A handle to this very element. A locator would look the box up anew and so would not notice
  // that another had taken its place.
  const box = await phone.waitForSelector('[data-study-thinking]');
  await box.click();
  await phone.keyboard.type('He loves');
  slowSubtitles.release();
  // Waits until the page has taken in the subtitles, so that the second half is typed after the
  // change.
  await phone.getByText('回顾本期内容与依据').waitFor();
  await phone.keyboard.type(' the sea.');
  // Both are needed: a box that was replaced is no longer connected, and one that lost its focus
  // or its text would lack part of the sentence.
  expect(await box.evaluate((box) => [box.isConnected, (box as HTMLTextAreaElement).value])).toEqual([
    true,
    'He loves the sea.',
  ]);
});
