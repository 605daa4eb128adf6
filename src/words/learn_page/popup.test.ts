// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal } from '../../accounts/test_replies';
import { findAll, partOf } from '../../core/elements';
import { html, setMarkup } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import { renderClickableText } from './clickable_text';
import { closeWordPopup, showWordPopup, wordPickRules, wordPopupCommands } from './popup';
import { isWordCardSaved } from './popup_view';

const LOOKUP = '/api/word-cards/lookup';
const ADD = '/api/word-cards/add';

const host = { cues: () => [], playCue: vi.fn(), speakWord: vi.fn(), speakText: vi.fn() };
const popupText = () => document.querySelector('[data-word-popover]')?.textContent;

/**
 * Runs the rules by hand in list order, so the tap test has decided before the pick reads its
 * answer. The promise ends only after the look-up that the pick waits for, so a late reply keeps
 * it open. The target is pinned to the button because the rules run after the dispatch is over.
 */
const pick = (word: string) => {
  const button = partOf(document, `[data-word-pick="${word}"]`);
  const byKeyboard = new MouseEvent('click', { detail: 0 });
  button.dispatchEvent(byKeyboard);
  Object.defineProperty(byKeyboard, 'target', { value: button });
  return Promise.all(wordPickRules(host).map(({ act }) => act(button, byKeyboard)));
};

const save = () => wordPopupCommands(host).addWordCard!(document.body, new MouseEvent('click'));

beforeEach(() => {
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'u1' }, courses: [{ id: 'c1' }], currentId: 'c1' });
  const sentence = renderClickableText("I <b> it's Storm- clock don’t", 0, 'sentence');
  setMarkup(document.body, html`<main class="study-shell">${sentence}</main>`);
});

// The single letters `I` and `b` get no button, `it's` is looked up as `it`, `Storm-` loses its
// hyphen, and the curly apostrophe of `don’t` becomes a straight one. The visible text keeps every
// character, `<b>` included.
test('every word of two letters or more is a button for its plain form', () => {
  expect(findAll(document, 'button').map(({ dataset }) => dataset.wordPick)).toEqual(['it', 'Storm', 'clock', "don't"]);
  expect(document.body.textContent).toBe("I <b> it's Storm- clock don’t");
});

// The reply for `clock` arrives while `Storm` is shown and must change neither the card nor its
// waiting line. The second reply says `storm` where `Storm` was picked, so a check by term would
// wrongly drop it.
test('a slow look-up leaves a newer word alone, whose own ends the wait even in another spelling', async () => {
  const [first, second] = [lateReply(), lateReply()];
  answerWith({ [LOOKUP]: [first.reply, second.reply] });
  const picks = [pick('clock'), pick('Storm')];
  first.send({ card: { term: 'clock', basicMeaning: '钟' } });
  await picks[0];
  expect(popupText()).toMatch(/Storm[^]*正在查询词典/);
  second.send({ card: { term: 'storm', basicMeaning: '风暴' } });
  await picks[1];
  expect(popupText()).toContain('风暴');
  expect(popupText()).not.toContain('正在查询词典');
});

// The look-up is never answered, so only the opening or closing of a card can clear its busy flag.
test('an expression does not inherit the wait of a closed popup', () => {
  answerWith({ [LOOKUP]: lateReply().reply });
  void pick('clock');
  closeWordPopup();
  showWordPopup({ term: 'by noon' });
  expect(popupText()).not.toContain('正在查询词典');
});

// The second save is answered after `u1` has become `u2`. The list must stay empty, yet the busy
// flag must still be cleared, or the new learner could not save.
test('a refused save is told and can be tried again; the reply for an earlier learner is dropped', async () => {
  const late = lateReply();
  answerWith({ [ADD]: [refusal(400, { error: '词卡已满' }), late.reply] });
  showWordPopup({ term: 'clock' });
  await save();
  expect(popupText()).toMatch(/词卡已满[^]*加入我的词卡/);
  const saving = save();
  Object.assign(state, { account: { userId: 'u2' } });
  late.send({ cards: [{ id: 'w1', term: 'clock' }] });
  await saving;
  expect(state).toMatchObject({ wordCards: [], wordCardBusy: false });
});

test('a saved card holds nothing that the service has not sent', async () => {
  const variant = { accent: 'uk', ipa: '/klɒk/', phones: ['k'], syllables: [], audio: 'clock-n' };
  const received = answerWith({
    [LOOKUP]: { card: { term: 'clock', pronunciation: [variant] } },
    [ADD]: { cards: [] },
  });
  await pick('clock');
  await save();
  expect(received.at(-1)?.body?.pronunciation).toEqual([variant]);
});

// The saved card stands for sentence 1 of `c0` and sentence 2 of `c1`. Sentence 1 of `c1` mixes
// the two places, so it does not count.
test('a word counts as saved only for the sentences that it was saved from', () => {
  state.wordCards = [{ term: 'storm', courseId: 'c0', cueIndex: 1, sources: [{ courseId: 'c1', cueIndex: 2 }] }];
  const savedAt = (cueIndex: number) => isWordCardSaved({ term: 'Storm', courseId: 'c1', cueIndex });
  expect([savedAt(1), savedAt(2)]).toEqual([false, true]);
});
