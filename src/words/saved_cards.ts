// All saved word cards, grouped by the channel that they come from, and the removal of one.

import { wordCardAnswers } from '../accounts/account_syncs';
import { readWordCards } from '../accounts/word_card_reader';
import { groupBy } from '../catalogue/discovery/browse';
import { rememberOwner } from '../core/late_answers';
import { courseById } from '../core/learning/courses';
import { compareChinese } from '../core/values/lists';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { failureMessage, timedApiJson } from '../core/session/transport';
import { v3Enabled } from '../core/shell/appearance';
import { showToast } from '../core/shell/toast';
import { state } from '../core/state';
import {
  cardBasicMeaning,
  cardCollocations,
  cardContextMeaning,
  cardEnglishDefinition,
  cardList,
  cardPartOfSpeech,
  cardSentenceMeaning,
  cardCourseTitle,
} from './card_texts';
import { phoneticLabel } from './core_words';
import type { WordCard } from './word_card';

/**
 * Limits what is drawn and not what is kept, so that a large channel does not make the page heavy.
 */
const CARDS_PER_CHANNEL = 80;

interface ChannelGroup {
  channel: string;
  cards: WordCard[];
}

/**
 * An absent or unreadable date parses to NaN, which would spoil the sort. As 0 it puts the card
 * behind the dated ones of our time.
 */
const addedTime = ({ addedAt = '' }: WordCard): number => Date.parse(addedAt) || 0;

/**
 * A positive result moves `other` to the front: a card of 1 February comes before one of 1
 * January. Cards added at the same moment give 0, so they keep their order.
 */
export const newestCardFirst = (one: WordCard, other: WordCard): number => addedTime(other) - addedTime(one);

/** The largest group first. */
export const groupWordCardsByChannel = (cards: readonly WordCard[]): ChannelGroup[] => {
  // The name is trimmed before grouping, so a channel with stray spaces is not split in two, and a
  // blank name joins the cards without a channel.
  const groups = groupBy(cards, ({ channel }) => channel?.trim() || '未分类词卡');
  // Sorts each group's own list in place, then the groups: by size, and by Chinese name if the
  // sizes are equal.
  return Array.from(groups, ([channel, members]) => ({ channel, cards: members.sort(newestCardFirst) })).sort(
    (one, other) => other.cards.length - one.cards.length || compareChinese(one.channel, other.channel),
  );
};

/** The learn page only knows the courses of the legacy list, which has no slow lessons. */
const playsSentence = ({ id, courseId = '', start = 0, cueIndex = 0 }: WordCard): Markup =>
  courseById(courseId)
    ? html`data-route="learn" data-course="${courseId}" data-start-at="${start}" data-cue-index="${cueIndex}"`
    : html`data-action="playWordCardSource" data-word-card-id="${id}"`;

/**
 * Used by the learn page's word panel too. The buttons hold only the card's id, and a click
 * handler has to find the card again by it.
 */
export const wordCardButtons = (card: WordCard): Markup => html`
  <button type="button" data-action="speakWordCardTerm" data-word-card-id="${card.id}">读单词</button>
  <button type="button" data-action="speakWordCardSentence" data-word-card-id="${card.id}">读原句</button>
  <button type="button" ${playsSentence(card)}>播放原句</button>
  <button type="button" data-action="deleteWordCard" data-word-card-id="${card.id}">删除</button>`;

/**
 * The id comes from a data attribute and is text, so the card's id is compared as text as well.
 */
export const findWordCardById = (cardId: string): WordCard | undefined =>
  state.wordCards.find(({ id }) => String(id) === cardId);

const line = (text: string | undefined): MarkupValue => text && html`<p>${text}</p>`;

const englishLine = (text: string | undefined): MarkupValue => text && html`<p lang="en">${text}</p>`;

/**
 * Without a text the label is left out too. Joined empty lists give an empty text, so the callers
 * need no check of their own.
 */
const note = (label: string, text: string | undefined): MarkupValue => text && html`<small>${label}${text}</small>`;

const renderSavedWordCard = (card: WordCard): Markup => {
  const { id, term, sentence, translation } = card;
  // Empty parts are dropped before joining, so a card with only one of the two gets no stray
  // space, and one with neither gets no line.
  const meaning = [cardPartOfSpeech(card), cardBasicMeaning(card)].filter(Boolean).join(' ');
  // The sentence's meaning may quote the translation, which is then left out.
  const quote = [englishLine(sentence), line(cardSentenceMeaning(card))];
  return html`
    <article class="vw-card" data-word-card-id="${id}">
      <h5 lang="en">${term}</h5><span>${phoneticLabel(term, card)}</span>
      ${meaning && html`<p class="vw-card-meaning">${meaning}</p>`}
      ${englishLine(cardEnglishDefinition(card))}${line(cardContextMeaning(card))}
      ${(sentence || translation) && html`<blockquote>${quote}</blockquote>`}
      ${note('其他用法/搭配：', cardCollocations(card).join(' · '))}
      ${note('同近义：', cardList(card, 'synonyms').join(' · '))}
      ${note('词形：', cardList(card, 'forms').join(' · '))}
      ${note('提示：', card.usageNote)}
      <small>${cardCourseTitle(card) || '未关联课程'}</small>
      <div>${wordCardButtons(card)}</div>
    </article>`;
};

/**
 * The count is taken before the cut: a channel of 200 cards says 200 above the first 80.
 */
const channelGroup = ({ channel, cards }: ChannelGroup): Markup => html`
  <header class="vw-channel"><h4>${channel}</h4><span>${cards.length} 个</span></header>
  ${cards.slice(0, CARDS_PER_CHANNEL).map(renderSavedWordCard)}`;

/**
 * A failed synchronisation is told even if there are cards, because they may be out of date.
 * Otherwise a list with cards needs no line, and an empty one says whether it is still loading or
 * really has none.
 */
const loadStateLine = (hasCards: boolean): MarkupValue => {
  if (state.wordCardsLoadState === 'unavailable') {
    const text = hasCards
      ? '词卡暂时无法同步，以下是本次打开页面前的记录。'
      : '词卡暂时无法同步，已有词卡不会因此删除。';
    const retry = html`<button type="button" data-action="retryLearningRecords">重试同步</button>`;
    return html`<p class="v3-notice" role="status">${text}${retry}</p>`;
  }
  if (hasCards) return undefined;
  return line(
    state.wordCardsLoadState === 'loading' ? '正在同步词卡…' : '看视频时双击英文字幕里的单词，就可以加入这里。',
  );
};

export const renderSavedWordCards = (): Markup => {
  const cards = state.wordCards;
  return html`
    <section class="vw-cards">
      <header class="vw-cards-head">
        <h3>我的词卡</h3>
        ${v3Enabled() && html`<button type="button" class="v3-link" data-route="words">进入单词学习 ›</button>`}
        ${cards.length > 0 && html`<span>${cards.length} 个</span>`}
      </header>
      ${loadStateLine(cards.length > 0)}${groupWordCardsByChannel(cards).map(channelGroup)}
    </section>`;
};

/**
 * Says whether the card has left the state. A card that the server still has must stay, because the next
 * synchronisation would bring it back.
 */
export const deleteWordCard = async (id: string): Promise<boolean> => {
  // Without an id no card can be meant, so no request is sent.
  if (!id) return false;
  const sameOwner = rememberOwner();
  // Registered before the request is sent, so that an overlapping change of the cards can be
  // noticed when the answer comes.
  const isNewest = wordCardAnswers.change();
  try {
    const reply = await timedApiJson('/api/word-cards/delete', { id });
    // The state belongs to another learner by now, so the answer must not touch it.
    if (!sameOwner()) return false;
    // The reply's list replaces the local one only if no newer change has begun and the list can
    // be read. An older reply might lack a card that was added meanwhile, so the current list is
    // kept instead.
    const cards = (isNewest() && readWordCards(reply.cards)) || state.wordCards;
    // Applied to either list. If the local one was kept, this is what takes the deleted card out
    // of it.
    state.wordCards = cards.filter((card) => card.id !== id);
    return true;
  } catch (failure) {
    // The card stays in the list. The failure is told only to the learner who asked for the
    // deletion.
    if (sameOwner()) showToast(failureMessage(failure, '词卡删除失败，请重试。'));
    return false;
  }
};
