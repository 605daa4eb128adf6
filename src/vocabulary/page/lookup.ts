// Looks up and saves a word that the learner has not met in a film.

import { html, type Markup } from '../../core/markup';
import { brokenReply } from '../../core/session/transport';
import { phoneticLabel } from '../../words/core_words';
import type { WordCard } from '../../words/word_card';
import type { Collection } from '../collection';
import { action, back, backLabel, cat, lookOfTerm, primary, secondary } from '../pieces';
import { correctSpelling, usefulMeaning, type WordRow } from '../rules/word_rows';
import { request, type Page, type PageCommands, type PageForms } from './page_state';

/**
 * Either written form is enough for a match, so a word kept under its `savedAs` spelling is not
 * offered for saving again.
 */
const isWord = ({ term, savedAs }: WordCard, { card }: WordRow): boolean =>
  [term, savedAs].some((written) => correctSpelling(card.term, written ?? ''));

const foundWord = (found: WordCard, busy: boolean, { rows }: Collection): Markup => {
  const meaning = usefulMeaning(found);
  // Searched at every drawing. Once a save has read the cards again, the same result shows the
  // button that opens the card in place of the one that saves.
  const saved = rows.find((row) => isWord(found, row));
  // A word without a meaning can still be kept. Only the label changes, beside the advice to check
  // the spelling.
  const keep = meaning ? '加入我的词本' : '仍然加入词本';
  return html`
    <article class="vw-found">
      <h3 lang="en" ${lookOfTerm(found.term)}>${found.term}</h3>
      <p>${phoneticLabel(found.term, found)}</p>
      <p class="vw-word-meaning">${meaning || '暂无释义'}</p>
      ${!meaning && html`<p>词典里没有这个词，请检查一下拼写。</p>`}
      ${
        saved
          ? action('detail', '已在词本，打开词卡', { ...secondary, data: { id: saved.card.id } })
          : action('save-lookup', busy ? '保存中…' : keep, { ...primary, disabled: busy })
      }
    </article>`;
};

export const lookupView = ({ ui: { lookupTerm, lookupResult, busy } }: Page, words: Collection): Markup => html`
  <section class="vw-lookup">
    ${action('word-home', backLabel('返回单词首页'), back)}
    <header><h2>查一个词</h2><p>遇见好词，留在自己的词本里。</p></header>
    <form class="v4-search" data-vw-form="lookup" role="search">
      <input type="search" name="lookup-term" aria-label="要查询的英文" placeholder="输入英文单词" maxlength="80"
        autocomplete="off" autocapitalize="off" value="${lookupTerm}">
      <button ${busy && 'disabled'}>${busy ? '查询中' : '查词'}</button>
    </form>
    ${lookupResult ? foundWord(lookupResult, busy, words) : cat('reading')}
  </section>`;

/**
 * The typed word or phrase with straight apostrophes, since a phone's keyboard curls them. If it is not English, shows
 * a message and returns an empty text.
 */
export const typedTerm = ({ ui }: Page, typed: string): string => {
  const term = typed.trim().replace(/[’‘]/g, "'");
  // After an optional apostrophe come one letter and up to 79 more letters, spaces, apostrophes or
  // hyphens. "Don’t give-up" passes once its apostrophe is straight, and so does "'em"; "3d" fails
  // on its first character and "café" on its last.
  if (/^'?[a-z][a-z '-]{0,79}$/i.test(term)) return term;
  ui.message = '请输入英文单词或短语。';
  return '';
};

/** `done` gets the card when the list has been read again. */
export const addWord = (page: Page, term: string | undefined, done: (card: WordCard) => void): Promise<void> => {
  // The cards are read again before the new one is returned, so `done` can already find its row. A
  // failure that has no message for the learner is shown as the `unexplained` text.
  const { api, refresh } = page.options;
  const add = async () => {
    const { card } = await api('add', { term });
    await refresh();
    return card;
  };
  return request(page, add, { done, unexplained: '未能收藏，请重试。' });
};

/**
 * Moves to the lookup section and clears the open card and the message. The last term and its
 * result are not touched here.
 */
export const openLookup = ({ ui, workshop }: Page): void => {
  workshop.closePanel();
  Object.assign(ui, { section: 'lookup', add: true, detail: '', message: '' });
};

/**
 * Saves the term of the card that was found, not what stands in the search field now, which may
 * have been edited since.
 */
export const lookupCommands: PageCommands = {
  lookup: openLookup,
  'save-lookup': (page) => addWord(page, page.ui.lookupResult?.term, () => (page.ui.message = '已加入词本。')),
};

export const lookupForms: PageForms = {
  lookup: async (page, field) => {
    const { ui, options } = page;
    // A second submit while a request is running is dropped, before it can overwrite the term on
    // screen.
    if (ui.busy) return;
    // Stored before it is checked, so a refused entry is still in the field for correction.
    ui.lookupTerm = field('lookup-term').trim();
    const term = typedTerm(page, ui.lookupTerm);
    if (!term) return;
    const lookUp = async () => {
      const { card } = await options.api('lookup', { term });
      // A reply without a term counts as a failure. Accepting it would draw a result with no word
      // and offer to save it.
      if (!card.term) throw brokenReply();
      return card;
    };
    await request(page, lookUp, {
      done: (card) => (ui.lookupResult = card),
      unexplained: '查词失败，请重试。',
    });
  },
};
