// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { syncWordCards } from '../accounts/account_syncs';
import { answerWith, lateReply } from '../accounts/test_replies';
import { markupText } from '../core/markup';
import { accountStateKey } from '../core/session/learner_scope';
import { startAppState, state } from '../core/state';
import { deleteWordCard, groupWordCardsByChannel, renderSavedWordCards } from './saved_cards';
import { playerWordApi } from './word_card_service';

// A blank channel and an absent one fall into the same group, which comes first with three cards.
// The card without a date counts as the oldest.
test('the largest channel comes first, equal ones by their Chinese name, each with its newest card on top', () => {
  const groups = groupWordCardsByChannel([
    { id: 'news', channel: '新闻' },
    { id: 'undated', channel: ' ' },
    { id: 'story', channel: '故事' },
    { id: 'old', addedAt: '2020-01-01' },
    { id: 'new', addedAt: '2020-02-01' },
  ]);
  expect(groups.map(({ channel, cards }) => [channel, ...cards.map(({ id }) => id)].join(' '))).toEqual([
    '未分类词卡 new old undated',
    '故事 story',
    '新闻 news',
  ]);
});

// The header must count 200, although only 80 articles are drawn.
test('a large channel shows 80 cards and counts them all', () => {
  state.wordCards = Array.from({ length: 200 }, (_, index) => ({ id: String(index), term: 'tide', channel: '新闻' }));
  const markup = markupText(renderSavedWordCards());
  expect(markup.match(/<article/g)).toHaveLength(80);
  expect(markup).toContain('<h4>新闻</h4><span>200 个</span>');
});

// The two orders are independent: the first says when the service changes its list, the second
// when the page hears of it. An answer that arrives last may therefore hold an older list.
describe.for([
  ['as they were sent', 'the other way round'],
  ['the other way round', 'the other way round'],
  ['the other way round', 'as they were sent'],
])('two requests that are carried out %s, and answered %s', ([carriedOut, answered]) => {
  test.for([
    ['read', 'add d'],
    ['read', 'delete a'],
    ['delete a', 'delete b'],
    ['add d', 'add e'],
    ['delete a', 'add d'],
    ['add d', 'delete a'],
  ])('%s, %s: the list is right in the end', async (names) => {
    startAppState();
    Object.assign(state, { authed: true, account: { userId: 'a' }, wordCards: [{ id: 'a' }, { id: 'b' }] });
    const requests = names.map((name) => {
      const [deed = '', id = ''] = name.split(' ');
      return { deed, id, late: lateReply(), cards: state.wordCards };
    });
    // Replies of one address are listed in the order of sending, so that two deletions each get
    // their own.
    const repliesTo = (deed: string) => requests.flatMap((one) => (one.deed === deed ? one.late.reply : []));
    // A spare reply for a further read, which the page may send when answers overlap. It follows
    // the test's own read in the list for that address.
    const readAnew = lateReply();
    answerWith({
      '/api/word-cards': [...repliesTo('read'), readAnew.reply],
      '/api/word-cards/add': repliesTo('add'),
      '/api/word-cards/delete': repliesTo('delete'),
    });
    // Both requests are started before either is answered, so they really overlap.
    const endings = requests.map(({ deed, id }) => {
      if (deed === 'read') return syncWordCards();
      return deed === 'add' ? playerWordApi(accountStateKey())!('add', { term: id }) : deleteWordCard(id);
    });

    // Plays the service: each request keeps the list as it was just after its own turn. For
    // `delete a` and `add d` the other way round, the addition holds a, b, d and the deletion
    // holds b, d, which is also the final list.
    let cards = state.wordCards;
    const inOrder = (order = '') => (order === 'as they were sent' ? requests : [...requests].reverse());
    for (const request of inOrder(carriedOut)) {
      const { deed, id } = request;
      if (deed === 'add') cards = [...cards, { id }];
      if (deed === 'delete') cards = cards.filter((card) => card.id !== id);
      request.cards = cards;
    }
    readAnew.send({ cards });
    for (const request of inOrder(answered)) {
      request.late.send({ cards: request.cards });
      // Waits until the page has dealt with this answer, so the next one cannot overtake it.
      await endings[requests.indexOf(request)];
    }
    // The further read may still be running when both requests have ended, hence the repeated
    // check.
    await vi.waitFor(() => expect(state.wordCards).toEqual(cards));
  });
});
