// Choosing the word book that the tools work on, and adding one of the eight theme books.

import { selectOptions } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { STARTER_PACKS } from '../../words/starter_packs';
import { CORE_COURSE } from '../../words/word_card';
import { cardCourseTitle } from '../../words/card_texts';
import type { Collection } from '../collection';
import { link, primary, workshopAction } from '../pieces';
import { courseBook, packBook } from '../rules/daily_practice';
import { sightingsOf, spelling } from '../rules/word_rows';
import { saveWords } from './word_saving';
import {
  changePlan,
  closePanelWith,
  collectionOf,
  type Workshop,
  type WorkshopChanges,
  type WorkshopCommands,
} from './workshop_state';

/**
 * Saved terms pass through `spelling` but theme terms are looked up as written, so a theme term
 * counts as saved only if it is already in the form that `spelling` returns.
 */
const savedTerms = ({ rows }: Collection): Set<string> => new Set(rows.map(({ card }) => spelling(card.term)));

/**
 * Keeps the order of the theme, which `addPack` relies on when it cuts off the words that were
 * saved before a failure.
 */
const unsavedTerms = ({ packKey }: Workshop, saved: Set<string>): string[] =>
  STARTER_PACKS[packKey].words.map(({ term }) => term).filter((term) => !saved.has(term));

/**
 * The map goes from the value of a book to its label, and its insertion order is the order of the
 * options. The empty value stands for all saved words.
 */
export const savedBookSelector = (words: Collection): Markup => {
  const current = words.plan().book;
  const saved = savedTerms(words);
  const books = new Map([['', '全部收藏']]);
  for (const [key, pack] of Object.entries(STARTER_PACKS)) {
    const book = packBook(key);
    // The chosen theme is listed even when none of its words is saved. Otherwise the select would
    // have no option for the current value.
    if (book === current || pack.words.some(({ term }) => saved.has(term))) books.set(book, `主题 · ${pack.title}`);
  }
  for (const sighting of words.rows.flatMap(({ card }) => sightingsOf(card))) {
    const { courseId, channel } = sighting;
    const kind = courseId === CORE_COURSE ? '基础' : '视频';
    // Many cards can share a course, so the first sighting of it sets the label. Sightings without
    // a course can't form a book.
    if (!courseId || books.has(courseBook(courseId))) continue;
    books.set(courseBook(courseId), `${kind} · ${cardCourseTitle(sighting) || channel || '视频词本'}`);
  }
  return html`
    <label class="v3-field"><span>已存词本</span><select data-ws-book>${selectOptions([...books], current)}</select></label>`;
};

export const themeBooksView = (workshop: Workshop, words: Collection): Markup => {
  const { packKey, busy } = workshop;
  const saved = savedTerms(words);
  const packs = Object.entries(STARTER_PACKS).map(([pack, { title }]) =>
    workshopAction('pack', html`<b>${title}</b><small>10 词</small>`, { data: { pack }, pressed: pack === packKey }),
  );
  const preview = STARTER_PACKS[packKey].words.map(
    ({ term, meaning }) =>
      html`<li><b lang="en">${term}</b><span>${meaning}${saved.has(term) && ' · 已加入'}</span></li>`,
  );
  // With 3 of 10 words saved, this is 7 and the button offers to add 7. At 0 it only offers to
  // switch.
  const missing = unsavedTerms(workshop, saved).length;
  const offer = missing > 0 ? `加入 ${missing} 个新词，学习这一组` : '切换到这个主题词本';
  return html`
    <section class="ws-themes ws-panel">
      <header><h2>主题词库</h2>${workshopAction('books', '分级词本 ›', link)}</header>
      ${savedBookSelector(words)}
      <h3>自由选词 · 8 组 / 80 词</h3>
      <p>按主题自由选择；不是教材词表，也不代表考试等级。加入时会保留已收藏的同名词。</p>
      <div class="ws-packs">${packs}</div>
      <ul class="ws-preview">${preview}</ul>
      <div class="ws-foot">
        ${workshopAction('add-pack', busy ? '正在加入…' : offer, { ...primary, disabled: busy || !words.cardsReady })}
      </div>
    </section>`;
};

const addPack = (workshop: Workshop): Promise<void> => {
  const { packKey: key, pending } = workshop;
  // After a failure, a retry for the same theme sends just the words that were left over. For
  // another theme, or the first time, the list comes from comparing the theme with the saved
  // words.
  const terms = pending?.key === key ? pending.terms : unsavedTerms(workshop, savedTerms(collectionOf(workshop)));
  const requests = terms.map((term) => ({ term }));
  return saveWords(workshop, requests, {
    saved: () => {
      workshop.pending = undefined;
      // The panel closes only if the plan took the new book; otherwise it stays open.
      if (changePlan(workshop, { book: packBook(key) }))
        closePanelWith(workshop, '词本已准备好，接下来的新词先学这一组。');
    },
    failed: (count, reason) => {
      // `count` words from the front are done. If 7 were sent and 5 were saved, the last 2 wait
      // for the retry.
      workshop.pending = { key, terms: terms.slice(count) };
      workshop.message = `这次已加入 ${count} 个词；其余词未改动。${reason || '请重试。'}`;
    },
  });
};

export const themeBookCommands: WorkshopCommands = {
  'theme-books': (workshop) => (workshop.panel = 'theme-books'),
  pack: (workshop, { pack = '' }) => {
    // The views index the themes by `packKey` without a check, so an unknown key must not get in
    // here.
    if (hasKey(STARTER_PACKS, pack)) workshop.packKey = pack;
    workshop.pending = undefined;
  },
  'add-pack': addPack,
};

export const bookChanges: WorkshopChanges = {
  'data-ws-book': (workshop, { value }) => changePlan(workshop, { book: value }),
};
