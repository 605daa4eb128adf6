// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal } from '../accounts/test_replies';
import { findAll, partOf } from '../core/elements';
import { accountStateKey } from '../core/session/learner_scope';
import { state } from '../core/state';
import { mountWordLookupCard } from './lookup_card';
import type { WordCard } from './word_card';
import { playerWordApi, requestWordCard, type WordApi } from './word_card_service';
import { createSubtitleWordLookup, createWordActivation } from './word_lookup';

const LOOKUP = '/api/word-cards/lookup';
const ADD = '/api/word-cards/add';

/**
 * It has no `wordPosition`, and the capital in "Tide" lets a test show that letter case does not
 * matter to the memory.
 */
const selection = {
  term: 'Tide',
  sentence: 'Tide is in.',
  translation: '涨潮了。',
  courseId: 'c1',
  courseTitle: '',
  channel: '',
  cueIndex: 0,
  start: 1,
  end: 2,
};

// A tap reads "word time detail", with a detail of 1 if none is given. In the second case 401 ms
// is too late, but that tap arms the word anew, and 700 - 401 = 299 opens it. A detail of 2 counts
// at any distance, though only on the same element. A detail of 0 without a pointer type is the
// keyboard.
test.for([
  ['two taps 400 ms apart, and a third', ['a 0', 'a 400', 'a 500'], [false, true, false]],
  ['a late second tap, which arms again', ['a 0', 'a 401', 'a 700'], [false, false, true]],
  ['a slow double click', ['a 0', 'a 900 2'], [false, true]],
  ['taps on two words', ['a 0', 'b 100 2'], [false, false]],
  ['a tap beside the words in between', ['a 0', '- 50', 'a 100'], [false, false, false]],
  ['the keyboard', ['a 0 0'], [true]],
] as const)('a word opens after %s', ([, taps, opens]) => {
  const activate = createWordActivation();
  // Taps are compared by element, not by text, so two separate elements are needed. "-" has no
  // entry and stands for a click beside the words, which disarms.
  const words: Record<string, Element> = { a: document.createElement('b'), b: document.createElement('b') };
  const answers = taps.map((tap) => {
    const [word = '', timeStamp, detail = 1] = tap.split(' ');
    return activate({ timeStamp: Number(timeStamp), detail: Number(detail) } as MouseEvent, words[word]);
  });
  expect(answers).toEqual(opens);
});

test("a failure is asked again, and the sentence's meaning is fetched once", async () => {
  const first = { card: { meaning: '潮' }, contextPending: true };
  // The refused reply is forgotten, so the same key asks again. The second look-up returns false
  // from its callback and stops before the context request. The third reuses the remembered card
  // and then fetches the meaning in the sentence.
  const requests = answerWith({ [LOOKUP]: [refusal(500), first, { card: { contextMeaning: '潮水' } }] });
  const lookUp = createSubtitleWordLookup(requestWordCard);
  const onCard = vi.fn();
  await expect(lookUp(selection, onCard)).rejects.toThrow('请求失败');
  await lookUp(selection, () => false);
  await lookUp(selection, onCard);
  // "tide" has the same key as "Tide" and gets the completed card from memory in one call, without
  // a fourth request.
  await lookUp({ ...selection, term: 'tide' }, onCard);
  expect(onCard.mock.calls).toEqual([[first.card], [{ contextMeaning: '潮水' }, true], [{ contextMeaning: '潮水' }]]);
  expect(requests.map(({ body }) => body?.phase)).toEqual([undefined, undefined, 'context']);
});

test('the 121st word pushes out the first, however lately that was used', async () => {
  const api = vi.fn<WordApi>(async () => ({ card: {}, contextPending: false }));
  const lookUp = createSubtitleWordLookup(api);
  // The first 120 indexes fill the memory, and the repeated 0 is answered from it. Index 120 then
  // drops 0, because reading an entry does not move it back in the map. Index 1 is still there,
  // but 0 has to be asked for again: 120 + 1 + 1 = 122.
  for (const cueIndex of [...Array(120).keys(), 0, 120, 1, 0]) await lookUp({ ...selection, cueIndex }, () => {});
  expect(api).toHaveBeenCalledTimes(122);
});

test("a save counts only with a whole reply, and only for the player's own learner", async () => {
  Object.assign(state, { authed: true, account: { userId: 'a', phone: '' }, wordCards: [] });
  const late = lateReply();
  // A reply that breaks off, a list whose number id becomes text and whose number term is dropped,
  // and a reply held back until the learner has changed.
  answerWith({ [ADD]: [new Response('{"card'), { cards: [{ id: 1, term: 7 }] }, late.reply] });
  const api = playerWordApi(accountStateKey())!;
  // Any Chinese character will do: the message has to be one for the learner, not the parser's
  // own.
  await expect(api('add', selection)).rejects.toThrow(/[\u4e00-\u9fff]/);
  await api('add', selection);
  const saving = api('add', selection);
  // The switch comes while the save is under way. The empty list that arrives afterwards must not
  // replace the one stored by the second save.
  state.account = { userId: 'b', phone: '' };
  late.send({ cards: [] });
  await expect(saving).rejects.toThrow('学习者已切换');
  expect([state.wordCards, state.wordCardsLoadState]).toEqual([[{ id: '1' }], 'ready']);
});

/**
 * `lines` holds the visible paragraphs after the first update and does not follow later ones.
 */
const shownCard = (card: WordCard, flags = {}, term = 'Tide') => {
  const root = document.createElement('div');
  const playAudio = vi.fn();
  const view = mountWordLookupCard(root.appendChild(document.createElement('p')), playAudio);
  view.update({ ...selection, term }, card, flags);
  return { root, view, playAudio, lines: findAll(root, 'p:not([hidden])').map((line) => line.textContent) };
};

// The older field `meaning` serves as the dictionary meaning, and its markup is shown as plain
// text. A phrase that equals the word but for its case, as "TIDE" does, adds no line. A longer
// phrase takes the headline and moves the word's own meaning below.
test.for([
  [{}, { busy: true }, ['正在查词…']],
  [{}, {}, ['暂未收录这个词的释义', '整句 · 涨潮了。']],
  [{}, { failed: true }, ['', '整句 · 涨潮了。']],
  [{ meaning: '<b>潮</b>', partOfSpeech: 'n.', phrase: { term: 'TIDE' } }, {}, ['<b>潮</b>', 'n.']],
  [{ basicMeaning: '潮', partOfSpeech: 'n.', contextMeaning: '潮水' }, {}, ['潮水', '句中义', '词典义 · 潮']],
  [
    { basicMeaning: '潮', phrase: { term: 'tide over', basicMeaning: '渡过' } },
    {},
    ['渡过', '短语 tide over', '词典义 · 潮'],
  ],
] as const)('the card %j %j reads %j', ([card, flags, lines]) => {
  expect(shownCard(card, flags).lines).toEqual(lines);
});

test('nothing is called missing while the server is being asked', () => {
  expect(shownCard({}, { busy: true }).root.textContent).not.toContain('暂缺');
  expect(shownCard({}).root.textContent).toContain('音标暂缺');
});

test('a core word shows its meaning while the server is being asked', () => {
  expect(shownCard({}, { busy: true }, 'Cat').lines).toEqual(['猫']);
});

// The odd variants each change one field of the good one. Neither the accent "constructor" nor the
// clip id "../x" may turn up in an address.
test('only clips with a proper name are offered, and the second card leaves them as they are', () => {
  const syllables = [
    { ipa: 'gəʊ', stress: 'ˈ' },
    { ipa: 'ɪ', stress: '' },
  ];
  const variant = { accent: 'uk', ipa: '/ˈgəʊɪ/', phones: ['g', 'əʊ'], syllables, audio: 'go-v' };
  const odd = [
    { accent: 'constructor' },
    { ipa: '' },
    { accent: 'us', phones: ['ɡ'] },
    { audio: '../x', phones: ['p'] },
  ];
  const { root, view, playAudio } = shownCard({
    pronunciation: [variant, ...odd.map((one) => ({ ...variant, ...one }))],
  });
  // Taken before the second update, so that the check below proves the same element stayed, not an
  // equal one drawn anew.
  const breakdown = partOf(root, 'details');
  view.update(selection, { contextMeaning: '去' }, { preservePronunciation: true });
  expect(root.contains(breakdown)).toBe(true);
  for (const button of findAll(root, 'button')) button.click();
  // Both the common start of the address and its ".mp3" ending are cut off, which leaves the clip
  // names in the order of their buttons.
  expect(playAudio.mock.calls.map(([address]) => address.replace(/^\/api\/word-cards\/audio\/|\.mp3$/g, ''))).toEqual(
    'uk-go-v us-go-v uk-go-v-1 uk-go-v-2 uk-phone-5 uk-phone-48 uk-phone-0'.split(' '),
  );
});
