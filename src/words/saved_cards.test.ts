import { expect, test } from 'vitest';
import { markupText } from '../core/markup';
import { state } from '../core/state';
import { groupWordCardsByChannel, renderSavedWordCards } from './saved_cards';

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

test('a large channel shows 80 cards and counts them all', () => {
  state.wordCards = Array.from({ length: 200 }, (_, index) => ({ id: String(index), term: 'tide', channel: '新闻' }));
  const markup = markupText(renderSavedWordCards());
  expect(markup.match(/<article/g)).toHaveLength(80);
  expect(markup).toContain('<h4>新闻</h4><span>200 个</span>');
});
