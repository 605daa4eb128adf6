// The card of a word that was picked on the learn page.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import {
  cardBasicMeaning,
  cardCollocations,
  cardContextMeaning,
  cardEnglishDefinition,
  cardList,
  cardPartOfSpeech,
  cardSentenceMeaning,
} from '../card_texts';
import { phoneticLabel } from '../core_words';
import { normalizeWord, type WordCard, type WordCardSource } from '../word_card';

const spelling = (term: string | undefined): string => normalizeWord(term).toLowerCase();

/** If a word is saved again from another sentence, the server adds that to the `sources` of the first card. */
export const isWordCardSaved = (card: WordCard): boolean => {
  // Course and sentence must match in the same place. Missing values count as an empty course and
  // sentence 0 on both sides, so a saved card without an index matches a shown one at index 0.
  const isSamePlace = ({ courseId = '', cueIndex = 0 }: WordCardSource) =>
    courseId === (card.courseId ?? '') && cueIndex === (card.cueIndex ?? 0);
  // The card counts as saved under its term or under `savedAs`, whichever of the two a saved card
  // bears. Case is ignored, so `Storm` finds `storm`.
  const spellings = [card.term, card.savedAs].map(spelling);
  // The saved card is a place itself, beside its `sources`. If it was saved at `c0`/1 with the
  // source `c1`/2, both places count, but `c1`/1 does not.
  return state.wordCards.some(
    (saved) => spellings.includes(spelling(saved.term)) && [saved, ...(saved.sources ?? [])].some(isSamePlace),
  );
};

/**
 * An empty or absent text is handed back as it is, so that no empty paragraph is made.
 */
const line = (text: string | undefined, attributes?: Markup): MarkupValue => text && html`<p ${attributes}>${text}</p>`;

/**
 * The length is tested first, because the label alone is a text that `line` would print with
 * nothing behind it.
 */
const listLine = (name: string, items: string[]): MarkupValue => items.length > 0 && line(name + items.join(' · '));

const dailyWordsTip = (saved: boolean): Markup =>
  saved
    ? html`
      <p>已加入单词本，现在可以进入每日学词。</p>
      <button type="button" data-route="words" data-word-mode="learn">进入每日学词 →</button>`
    : html`<p>添加单词到单词本，即可进入每日学词，连同原句一起练。</p>`;

/**
 * Reads nothing but the state and gives false without a term. This is how a refresh with no card
 * leaves the page without a popup.
 */
export const renderWordPopup = (): MarkupValue => {
  const { wordPopup: card, wordCardBusy: saving } = state;
  if (!card?.term) return false;
  // Being saved wins over a running save in the button's label. Either one disables the button,
  // and since the saving flag is not tied to a card, a word picked during a save has to wait too.
  const saved = isWordCardSaved(card);
  // Put on the definition and the sentence, as the page around them is Chinese and a screen reader
  // picks its voice by language.
  const english = html`lang="en"`;
  const status = html`role="status"`;
  // The popup stays open when another course is opened, in which `cueIndex` is another sentence.
  const canPlay = card.courseId === state.currentId;
  return html`
    <div class="study-word-popup" data-word-popover>
      <section>
        <button type="button" data-action="closeWordPopup" aria-label="关闭">×</button>
        <small>加入词卡</small>
        <h3 lang="en">${card.term}</h3>
        <p class="study-word-sound">${phoneticLabel(card.term, card)}</p>
        ${line(`${cardPartOfSpeech(card)} ${cardBasicMeaning(card)}`.trim(), html`class="study-word-meaning"`)}
        ${line(cardEnglishDefinition(card), english)}${line(cardContextMeaning(card))}
        ${line(card.sentence, html`class="study-word-sentence" ${english}`)}${line(cardSentenceMeaning(card))}
        ${listLine('其他用法/常见搭配：', cardCollocations(card))}${listLine('同近义：', cardList(card, 'synonyms'))}
        ${listLine('词形：', cardList(card, 'forms'))}${line(card.usageNote)}
        ${state.wordLookupBusy && line('正在查询词典...', status)}${line(state.wordCardNotice, status)}
        ${v3Enabled() && dailyWordsTip(saved)}
        <div>
          <button type="button" data-action="addWordCard"
            ${(saved || saving) && 'disabled'}>${saved ? '已加入' : saving ? '保存中...' : '加入我的词卡'}</button>
          <button type="button" data-action="speakWordPopupTerm">读单词</button>
          <button type="button" data-action="speakWordPopupSentence">读原句</button>
          <button type="button" data-action="playWordPopupSentence" ${!canPlay && 'disabled'}>播放视频原句</button>
        </div>
      </section>
    </div>`;
};
