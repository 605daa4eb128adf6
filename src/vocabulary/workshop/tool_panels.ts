// The ways to practise beside the daily set: their list, free practice in one mode, challenge levels and the duel.

import { QUESTION_MODES } from '../../accounts/journal/word_values';
import { selectOptions } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { renderV4Icon, type IconName } from '../../core/shell/icons';
import { shuffled } from '../../core/values/lists';
import { hasKey, isOneOf } from '../../core/values/outside';
import type { Collection } from '../collection';
import { primary, secondary, stars, workshopAction } from '../pieces';
import { bookChallenges, SET_SIZE, wordPracticedToday, type ChallengeLevel } from '../rules/daily_practice';
import { MODES2 } from '../rules/practice_records';
import type { WordRow } from '../rules/word_rows';
import { resumeUnfinished, start } from './sets';
import { collectionOf, type Workshop, type WorkshopChanges, type WorkshopCommands } from './workshop_state';

/**
 * The keys are also the option values of the range select and the values of `source`. Each `rows`
 * runs when it is called, so a range follows the current collection.
 */
const practiceRanges = {
  book: { label: '当前词本', rows: ({ bookRows }) => bookRows() },
  hard: { label: '我的错词与不熟词', rows: ({ rows }) => rows.filter(({ hard }) => hard) },
  due: { label: '当前到期词', rows: ({ rows }) => rows.filter(({ due }) => due) },
  today: { label: '今天学过的词', rows: ({ rows, now }) => rows.filter((row) => wordPracticedToday(row, now)) },
} satisfies Record<string, { label: string; rows: (words: Collection) => WordRow[] }>;

/**
 * `source` is any string that the select has stored. An unknown one gives no rows, which the
 * `practice` command answers with its message for an empty range.
 */
const practiceRows = ({ source }: Workshop, words: Collection): WordRow[] =>
  hasKey(practiceRanges, source) ? practiceRanges[source].rows(words) : [];

const way = (icon: IconName, title: string, line: string): Markup =>
  html`<i class="ws-ring">${renderV4Icon(icon)}</i><b>${title}</b><small>${line}</small>`;

export const toolsView = (_workshop: Workshop, { ready, bookRows }: Collection): Markup => {
  // Listening and reading aloud work on the chosen book, so an empty book disables both. Listening
  // also waits until the collection is ready.
  const bookIsEmpty = bookRows().length === 0;
  const listening = way('headphones', '听单词', '听词音与例句，不是睡前节目听单');
  const reading = way('mic', '跟读自检', '录下声音，自己听一听');
  return html`
    <section class="ws-more ws-panel">
      <header><h2>练习工具</h2><p>按需要选择，不必每项都做</p></header>
      <div class="ws-ways">
        ${workshopAction('challenge', way('flag', '单词闯关', '五词一关，巩固记忆'))}
        ${workshopAction('listen-list', listening, { disabled: bookIsEmpty || !ready })}
        ${workshopAction('skills', way('letters', '专项练习', '辨义 · 拼写 · 原句'))}
        ${workshopAction('read-aloud', reading, { disabled: bookIsEmpty })}
        ${workshopAction('duel', way('rivals', '单词 PK', '本机双人 · 轮流挑战'))}
        ${workshopAction('video-packs', way('caption', '视频选词', '从真实原句开始记'))}
        ${workshopAction('theme-books', way('review', '主题词库', '换个主题，继续探索'))}
      </div>
    </section>`;
};

export const skillsView = ({ source }: Workshop, { ready, rows, bookRows }: Collection): Markup => {
  const ranges = Object.entries(practiceRanges).map(([value, { label }]) => [value, label] as const);
  // The buttons look at all saved words, not at the chosen range. An empty range therefore leaves
  // them enabled, and the `practice` command explains it after the press.
  const modes = Object.entries(MODES2).map(([mode, { icon, label, hint }]) =>
    workshopAction('practice', way(icon, label, hint), { data: { mode }, disabled: !ready || rows.length === 0 }),
  );
  return html`
    <section class="ws-skills ws-panel">
      <header><h2>专项练习</h2><p>最多 10 词一组</p></header>
      <label class="v3-field"><span>练习范围</span><select data-ws-source>${selectOptions(ranges, source)}</select></label>
      <div class="ws-ways">${modes}</div>
      <div class="ws-also">
        ${workshopAction('read-aloud', '跟读自检', { ...secondary, disabled: bookRows().length === 0 })}
        ${workshopAction('books', '选择学习词本', secondary)}
      </div>
      <p>先看词选义，再逐步减少提示；拼写错的词会留在错词表。</p>
    </section>`;
};

/**
 * The view and the `level` command both build their levels here, so the index that a button
 * carries finds the same level again as long as the collection and plan are unchanged.
 */
const challengeLevels = ({ bookRows, fields, plan }: Collection): ChallengeLevel[] =>
  bookChallenges(bookRows(), fields, plan().book);

/**
 * `number` counts from 1 for display, while the button's data holds the index from 0. A best score
 * of 0 still reads as a first start.
 */
const levelContent = (level: ChallengeLevel, number: number): Markup => html`
  <i class="ws-ring" aria-hidden="true">${number}</i><b>第 ${number} 关</b>
  <small lang="en">${level.rows.map(({ card }) => card.term).join('\u00a0· ')}</small>
  ${stars(level.stars)}<em>${level.unlocked ? (level.best ? '再挑战' : '开始') : '待解锁'}</em>`;

export const challengeView = (_workshop: Workshop, words: Collection): Markup => {
  const levels = challengeLevels(words);
  // Takes the unlocked levels to be an unbroken run from the first. With 3 unlocked, index 2 is
  // marked as the learner's place; with none, -1 matches no level.
  const furthest = levels.filter(({ unlocked }) => unlocked).length - 1;
  const path = levels.map((level, index) =>
    workshopAction('level', levelContent(level, index + 1), {
      data: { level: index },
      look: index === furthest ? 'is-here' : '',
      disabled: !level.unlocked || !words.ready,
    }),
  );
  return html`
    <section class="ws-challenge ws-panel">
      <header>
        <small>每一步，都算数</small><h2>单词闯关</h2>
        <p>每关最多 5 个词：先认读，再选义、拼词、独立拼写。本关任务答对 80% 解锁下一关，全部答对获得 3 颗星；字母拼词含字母提示。</p>
      </header>
      ${path.length > 0 ? html`<div class="ws-path">${path}</div>` : workshopAction('books', '选词书，开启第一关', primary)}
      <p>关卡成绩与长期记忆分开保存；短时间重复闯关不会直接变成“已巩固”。</p>
    </section>`;
};

/**
 * Players see the Chinese and spell the English, so a word without a meaning can't be asked.
 */
const duelWords = ({ bookRows }: Collection): WordRow[] => bookRows().filter(({ meaning }) => meaning);

export const duelView = (_workshop: Workshop, words: Collection): Markup => {
  // The `duel-start` command repeats this limit, so the button and the command agree on when a
  // duel can begin.
  const tooFew = duelWords(words).length < SET_SIZE;
  return html`
    <section class="ws-duel ws-panel">
      <strong class="ws-badge" aria-hidden="true">VS</strong>
      <h2>和身边的伙伴，一起挑战</h2>
      <p>两个人轮流使用这台设备。每人 5 题，看中文拼英文，答对一题 10 分。准备好后再揭开题目。</p>
      <p>本机双人对战；不进行在线匹配，也不把伙伴的答案计入你的记忆进度。</p>
      ${workshopAction('duel-start', '开始双人 PK', { ...primary, disabled: tooFew || !words.ready })}
      ${tooFew && html`<p>先准备至少 5 个有释义的单词。</p>${workshopAction('books', '选择词本', secondary)}`}
    </section>`;
};

export const toolCommands: WorkshopCommands = {
  more: (workshop) => (workshop.panel = 'more'),
  skills: (workshop) => (workshop.panel = 'skills'),
  challenge: (workshop) => (workshop.panel = 'challenge'),
  duel: (workshop) => (workshop.panel = 'duel'),
  practice: (workshop, { mode }) => {
    const rows = practiceRows(workshop, collectionOf(workshop));
    // Checked before `start`, whose message for a set without questions blames the mode and not
    // the range.
    if (rows.length === 0) workshop.message = '这个范围暂时没有单词，请换一个练习范围。';
    else if (isOneOf(QUESTION_MODES, mode)) start(workshop, { purpose: 'practice', rows, mode });
  },
  level: (workshop, data) => {
    // A missing or malformed index becomes NaN or finds no level, and then nothing starts.
    const level = challengeLevels(collectionOf(workshop))[Number(data.level)];
    // The lock is tested again on a freshly built level, because the button's disabled state dates
    // from when the view was drawn. `start` gets all rows of the level and cuts them to the set
    // size itself.
    if (level?.unlocked) start(workshop, { purpose: 'challenge', rows: level.rows });
  },
  'duel-start': (workshop) => {
    // Must come before the new words are picked. It closes the panel and goes back to the open
    // set, while `start` would only show a message and leave this panel open.
    if (resumeUnfinished(workshop)) return;
    const rows = duelWords(collectionOf(workshop));
    // `start` takes the first words it is given, so without the shuffle each duel on an unchanged
    // book would ask the same ones. Both players get the same words, in turns: with words A and B,
    // the order is A for one player, A for the other, then B for each.
    if (rows.length >= SET_SIZE) start(workshop, { purpose: 'duel', rows: shuffled(rows) });
  },
};

/**
 * Stores the value unchecked, since `practiceRows` tests it at each use.
 */
export const toolChanges: WorkshopChanges = {
  'data-ws-source': (workshop, { value }) => (workshop.source = value),
};
