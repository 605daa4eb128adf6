// The learner's saved words as a list, with its search, its filters and the form that adds one more.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import type { Collection } from '../collection';
import { action, back, backLabel, link, primary, secondary, unreadWords } from '../pieces';
import { PLAN_KEY } from '../rules/practice_records';
import { usefulMeaning, type WordRow } from '../rules/word_rows';
import { addWord, typedTerm } from './lookup';
import {
  queueEntry,
  ROWS_PER_PAGE,
  wordsOf,
  type Page,
  type PageCommands,
  type PageForms,
  type VocabularyPageState,
} from './page_state';
import { meaningLabel } from './word_content';

/**
 * The keys serve as the value of ui.filter and as the data of the chips. The groups overlap: a
 * word can be both due and hard, so the counts of the chips need not add up to the total.
 */
const filters = {
  all: { label: '全部', heading: '全部收藏', admits: () => true },
  due: { label: '待复习', heading: '到期复习', admits: ({ due }: WordRow) => due },
  hard: { label: '需加强', heading: '需要加强', admits: ({ hard }: WordRow) => hard },
};

/** The first row that holds names the word's state. */
const rowStates = [
  { flag: 'hard', look: 'is-hard', label: '不熟悉' },
  { flag: 'due', look: 'is-due', label: '待复习' },
  { flag: 'consolidated', look: 'is-ripe', label: '已巩固' },
  { flag: 'fresh', look: '', label: '新收藏' },
] as const;

const methodCard = (): Markup => html`
  <details class="vw-method v3-fold">
    <summary>怎样把单词记牢？</summary>
    <ol>
      <li>先处理到期词和不熟悉的词，每组不超过 5 个。</li>
      <li>认读、听发音，联系原句，写一个自己的记忆提示。</li>
      <li>遮盖后拼写，打乱顺序检查，错词回看再练。</li>
      <li>10 分钟后回看易忘词，记住后逐步延长复习间隔。</li>
    </ol>
    <p>词义、听辨、拼写、运用分别保存。提示、自检和选择题不会当作长期独立回忆；延迟检验通过需要跨日到期后多次独立完成。未练的项目保持待练习。</p>
  </details>`;

/**
 * The button stays disabled until the learner's progress has arrived along with the cards.
 */
const savedPrompt = (ready: boolean): Markup => html`
  <div class="vw-saved" role="status">
    <h3>单词已准备好</h3><p>现在进入每日学词，认读后打乱检查。</p>
    ${action('quick-start', '进入每日学词 →', { ...primary, disabled: !ready })}
  </div>`;

/**
 * The term is written back from the page's state, so a redraw during the lookup keeps it in the
 * field.
 */
const addForm = ({ addTerm, busy }: VocabularyPageState): Markup => html`
  <form class="vw-add" data-vw-form="add">
    <label class="v3-field">
      <span>遇到的英文单词</span>
      <input name="term" autocomplete="off" autocapitalize="off" maxlength="80" required placeholder="例如 explore"
        value="${addTerm}">
    </label>
    <p>查询原有词典后加入收藏；原句收藏会自动保留来源。</p>
    <button class="v3-primary" ${busy && 'disabled'}>${busy ? '正在查询…' : '查词并收藏'}</button>
  </form>`;

/**
 * A row has three kinds of label. Without synced progress it says so and claims no state; with it,
 * the first matching flag wins, and a row with no flag counts as being learned.
 */
const rowButton = (row: WordRow, ready: boolean): Markup => {
  // For a word that is both hard and due, this finds the hard entry first, so the row reads 不熟悉.
  const state = ready ? (rowStates.find(({ flag }) => row[flag]) ?? { look: '', label: '学习中' }) : undefined;
  const content = html`
    <b lang="en">${row.card.term}</b><span>${meaningLabel(row)}</span>
    <small class="${state?.look}">${state?.label ?? '进度待同步'}</small>`;
  return action('detail', content, { data: { id: row.card.id } });
};

const emptyCard = (heading: string, line: string, buttons: MarkupValue): Markup =>
  html`<div class="v3-empty"><h3>${heading}</h3><p>${line}</p>${buttons}</div>`;

/**
 * The cases go from the least known to the most: cards not read yet, rows to show, a search
 * without a result, and an empty filter. An unread collection must come first, or it would be
 * shown as an empty one.
 */
const listBody = ({ query, filter, limit }: VocabularyPageState, words: Collection, found: WordRow[]): Markup => {
  if (!words.cardsReady) return html`<div class="v3-empty">${unreadWords(words.loading)}</div>`;
  if (found.length > 0) {
    // With a limit of 10 and 12 words found, ten rows are drawn and the button for more appears;
    // with exactly 10 found it does not.
    const rows = found.slice(0, limit).map((row) => rowButton(row, words.ready));
    return html`<div class="vw-rows">${rows}${found.length > limit && action('more', '显示更多', secondary)}</div>`;
  }
  const waysOn = [action('add', '添加单词', secondary), action('discover', '去发现内容', secondary)];
  if (query) return emptyCard('没有找到这个词', '换个词搜索，或添加到收藏本。', waysOn);
  return emptyCard(
    filter === 'all' ? '词本等你来填满' : '这里暂时没有单词',
    '收藏的单词和原句会一起保存在这里。',
    waysOn,
  );
};

/** Straightens apostrophes, which a phone's keyboard and many subtitles curl. */
const plain = (text: string): string => text.toLowerCase().replace(/[’‘]/g, "'");

/**
 * The query must already have gone through plain(), as only the row's texts are straightened here.
 * They are joined by blanks, so "tide 潮" finds a word "tide" with the meaning "潮汐". An empty query
 * admits every row.
 */
const holds = ({ card, meaning }: WordRow, query: string): boolean =>
  !query || plain([card.term, meaning, card.sentence].join(' ')).includes(query);

/**
 * Search and filter apply together to the rows and to the count beside the heading, while the
 * chips count the whole collection, whatever is searched for.
 */
export const wordList = ({ ui }: Page, words: Collection): Markup => {
  const { rows, ready } = words;
  // A filter name that is not in the table falls back to the whole collection.
  const chosen = hasKey(filters, ui.filter) ? filters[ui.filter] : filters.all;
  const query = plain(ui.query);
  const found = rows.filter((row) => chosen.admits(row) && holds(row, query));
  // Answers of another device may still be missing, and a wrong count is worse than none.
  const count = ({ length }: WordRow[]) => (ready ? length : '—');
  const chips = Object.entries(filters).map(([filter, { label, admits }]) =>
    action('filter', html`${label} <small>${count(rows.filter(admits))}</small>`, {
      look: 'v3-chip',
      data: { filter },
      pressed: filter === ui.filter,
    }),
  );
  return html`
    <section class="vw-list">
      ${action('word-home', backLabel('返回学习首页'), back)}
      <header><h2>我的收藏</h2>${action('add', ui.add ? '收起' : '＋ 添加单词', link)}</header>
      <form class="v4-search" data-vw-form="search" role="search">
        <input type="search" name="query" aria-label="搜索已收藏单词" placeholder="搜索单词、释义或原句" value="${ui.query}">
        <button>搜索</button>
      </form>
      ${ui.savedPrompt && savedPrompt(ready)}${ui.add && addForm(ui)}
      <div class="vw-filter" role="group" aria-label="词卡分类">${chips}</div>
      <header class="vw-list-heading"><h3>${ui.query ? '搜索结果' : chosen.heading}</h3><span>${count(found)} 个</span></header>
      ${listBody(ui, words, found)}${methodCard()}
    </section>`;
};

export const listCommands: PageCommands = {
  // The limit goes back to one page, so a long list opened under another filter does not carry
  // over. The search text is kept.
  filter: ({ ui }, { filter = 'all' }) => Object.assign(ui, { filter, limit: ROWS_PER_PAGE }),
  more: ({ ui }) => (ui.limit += ROWS_PER_PAGE),
  add: ({ ui }) => (ui.add = !ui.add),
  discover: ({ options }) => options.go('library'),
  'quick-start': (page) => {
    // The prompt is dropped before the learning starts, so it does not greet the learner again on
    // returning to the list.
    page.ui.savedPrompt = false;
    queueEntry(page, 'learn');
  },
};

export const listForms: PageForms = {
  // The chosen filter stays, so a search under the due words looks through those alone.
  search: ({ ui }, field) => Object.assign(ui, { query: field('query').trim(), limit: ROWS_PER_PAGE }),
  // The lookup takes time, and the page stays usable meanwhile. The text as sent and the query of
  // that moment are kept for comparison, so that the callback resets just what the learner has
  // left untouched.
  add: async (page, field) => {
    const { ui, options } = page;
    const sent = field('term');
    // While one lookup is running, a second submission ends here without calling typedTerm.
    const term = !ui.busy && typedTerm(page, sent);
    if (!term) return;
    const { query } = ui;
    await addWord(page, term, (card) => {
      // The new word belongs to no theme and no film, so it is only found in the whole collection.
      const plan = wordsOf(page).plan();
      // With a book still chosen, the new word would be missing from the plan's words. The rest of
      // the plan is kept.
      if (plan.book) options.save(PLAN_KEY, { ...plan, book: '' });
      const savedPrompt = usefulMeaning(card) !== '';
      // Meanwhile the learner may have begun to type the next word, or a search.
      if (ui.addTerm === sent) Object.assign(ui, { add: false, addTerm: '' });
      // A search that was there at the start would probably hide the new word, so it is cleared;
      // one entered during the lookup differs from it and stays.
      if (ui.query === query) ui.query = '';
      Object.assign(ui, { filter: 'all', savedPrompt });
      ui.message = savedPrompt
        ? '已加入单词本，可以进入每日学词。'
        : '已加入单词本，但词典里没有这个词。请检查拼写，或在词卡里补充释义。';
    });
  },
};
