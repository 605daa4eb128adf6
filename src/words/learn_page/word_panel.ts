// The saved words of the open course, in the order of its sentences.

import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import { joinMeta } from '../../core/values/labels';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { state } from '../../core/state';
import { cardBasicMeaning, cardContextMeaning, cardOtherUsage, cardSentenceMeaning } from '../card_texts';
import { phoneticLabel } from '../core_words';
import { dictionaryLookup } from '../dictionary';
import { newestCardFirst, wordCardButtons } from '../saved_cards';
import type { WordCard } from '../word_card';

/**
 * A limit for the narrow list here; the card itself keeps its further usages.
 */
const USAGE_LINES = 2;

/**
 * Each later comparison counts only when the one before gives 0. Cards of sentences 3 and 5 give
 * -2, so sentence 3 comes first; within one sentence the start time decides, then the newer card.
 * A missing index or time counts as 0.
 */
const inStudyOrder = (one: WordCard, other: WordCard): number =>
  (one.cueIndex ?? 0) - (other.cueIndex ?? 0) || (one.start ?? 0) - (other.start ?? 0) || newestCardFirst(one, other);

/**
 * `filter` makes a new array, so the sort leaves the order of `state.wordCards` alone. Only the
 * card's own course counts here, not its `sources`.
 */
export const currentCourseWordCards = (course: Pick<Course, 'id'>): WordCard[] =>
  state.wordCards.filter(({ courseId }) => courseId === course.id).sort(inStudyOrder);

/**
 * The English sentence appears only together with its meaning. The part of speech comes from the
 * card or else from the dictionary on the device, and the origin falls back from channel to source
 * to a fixed text.
 */
const cardView = (card: WordCard): Markup => {
  const { term, partOfSpeech, channel, source, sentence } = card;
  const sentenceMeaning = cardSentenceMeaning(card);
  const contextMeaning = cardContextMeaning(card);
  return html`
    <article class="vw-card">
      <h5 lang="en">${term}</h5><span>${phoneticLabel(term, card)}</span>
      <small>${joinMeta([partOfSpeech || dictionaryLookup(term).pos, channel || source || '当前视频'])}</small>
      <p class="vw-card-meaning">${cardBasicMeaning(card)}</p>
      ${contextMeaning && html`<p>${contextMeaning}</p>`}
      ${sentenceMeaning && html`<blockquote><p>${sentenceMeaning}</p><p lang="en">${sentence}</p></blockquote>`}
      ${cardOtherUsage(card)
        .slice(0, USAGE_LINES)
        .map((usage) => html`<small>${usage}</small>`)}
      <div>${wordCardButtons(card)}</div>
    </article>`;
};

/**
 * The hint for an empty list is part of the list's own markup, so an update swaps it for the first
 * card and brings it back after the last one is deleted.
 */
const renderCourseWordCardsHtml = (cards: readonly WordCard[]): MarkupValue =>
  cards.length > 0
    ? cards.map(cardView)
    : html`
      <div class="study-words-empty">
        <strong>当前视频还没有收藏词卡</strong><p>播放时双击英文字幕里的单词，再点“加入我的词卡”。</p>
      </div>`;

/**
 * The class `study-word-list` is how `renderCurrentWordPanelList` finds the list again, and both
 * fill it through the same function.
 */
export const renderWordPanel = (course: Course): Markup => html`
  <section class="study-words">
    <h2>重点词卡</h2>
    <p>这里只显示当前视频中你已经收藏的词卡。双击视频字幕中的英文单词或短语，可以加入这里；全部词卡可在「学习 → 单词」中记忆和复习。</p>
    <div class="study-word-list">${renderCourseWordCardsHtml(currentCourseWordCards(course))}</div>
  </section>`;

/** Called at every new sentence, so it only writes what differs. */
export const renderCurrentWordPanelList = (): void => {
  // Without the panel in the page, or without an open course, there is nothing to update.
  const list = document.querySelector('.study-word-list');
  const course = currentCourse();
  if (list && course) updateMarkup(list, renderCourseWordCardsHtml(currentCourseWordCards(course)));
};
