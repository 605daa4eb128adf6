// The markup of the workbench: everything about one sentence, the notes of the episode, and the practice so far.

import { timeLabel2 } from '../../core/values/labels';
import { LONGEST_NOTE } from '../../core/learning/lesson_work';
import { boxText, html, type Markup } from '../../core/markup';
import { difficultCueKey } from '../../player/cue_keys';
import { lastCueStarted } from '../../player/cue_lists';
import { difficultCues } from '../lesson/notes_and_marks';
import { wordKey } from '../model/english_words';
import type { StudyRow } from '../model/passages';
import { readingGroups, sentenceGuide, vocabularyForCue } from '../model/sentence_help';
import type { StudyGuide } from '../model/study_guide';
import { studyRoute } from '../model/study_route';
import { entryOf } from '../model/study_work';
import type { StudyDesk } from './study_desk';
import { closeButton } from './study_dialog';

/**
 * The keys are used as tab ids, in the class name of the content and to look up the function that
 * draws the tab. The order here is the order of the buttons.
 */
export const workbenchTabs = { cue: '当前句', notes: '我的笔记', route: '学习小结' };
export type WorkbenchTab = keyof typeof workbenchTabs;

/**
 * Used for the first drawing and again after a click, so the two wordings cannot drift apart.
 */
export const difficultLabel = (difficult: boolean): string => (difficult ? '已标记难句' : '标记难句');

const senseFold = (row: StudyRow, guide: StudyGuide): Markup => {
  const notes = sentenceGuide(row, guide);
  // The groups of a note are used only if together they make up the whole sentence: ['When it
  // rains', 'we stay in'] fits a row that reads 'When it rains we stay in'. A note on a part of it
  // does not fit, but its explanation is still shown. Without a match the sentence is divided by
  // `readingGroups`.
  const taught = notes.find(({ groups }) => wordKey(groups.join(' ')) === wordKey(row.en))?.groups;
  // The slash stands before each group except the first, so three groups get two slashes. It is
  // hidden from screen readers, which would otherwise read it out within the sentence.
  const groups = (taught ?? readingGroups(row.en)).map((group, place) => [
    place > 0 && html` <span aria-hidden="true">/</span> `,
    group,
  ]);
  const explanations = notes.map(({ explanation }) => html`<p>${explanation}</p>`);
  const withoutNotes = html`<p>这句尚无专属语法讲义。先找出谁、做了什么，再关注时间和原因；不要把字幕断行当成句子结构。</p>`;
  return html`
    <details class="v3-fold">
      <summary>停顿与句子理解</summary>
      <p class="v3-sense-groups" lang="en">${groups}</p>
      <small>${taught ? '按本期讲义标注意群。' : '按原文标点提示停顿，不是语法分析；没有标点时保留原句。'}</small>
      ${notes.length > 0 ? explanations : withoutNotes}
    </details>`;
};

const vocabularyFold = (row: StudyRow, guide: StudyGuide, cueIndex: number): Markup => {
  // Each term is a button with the attributes of a word in the subtitles. The workbench clones it
  // to start the look-up, so the term and the index have to be on the button itself.
  const words = vocabularyForCue(row, guide).map(
    ({ term, meaning, source }) => html`
      <div>
        <button type="button" lang="en" data-source-word-token="${term}" data-source-word-index="${cueIndex}">${term}</button>
        <span>${meaning}</span><small>${source}</small>
      </div>`,
  );
  // A fold that says 0 would be of no use, so a hint on looking up words takes its place.
  if (words.length === 0) return html`<p class="v3-workbench-hint">返回字幕后，双击英文词可查词或跟读。</p>`;
  return html`
    <details class="v3-fold">
      <summary>词汇与表达 · ${words.length}</summary>
      ${words}
      <small>双击单词可查释义、听发音、收藏和跟读测评。</small>
    </details>`;
};

/** `cueIndex` is the sentence's index among the player's rows, which include those without English. */
export const cueTab = (desk: StudyDesk, row: StudyRow, cueIndex: number): Markup => {
  const { work } = desk.keeper;
  const { rows, guide } = desk.materials;
  // `difficultCues` gives a test for a row. `routeTab` counts with the same test, so the number
  // there agrees with the state of this button.
  const difficult = difficultCues(desk.course, work)(row);
  // The start and the text of the sentence go along as attributes. The button is put in only if
  // the coach is not 'absent'.
  const askCoach = html`<button type="button" data-study-ai="sentence" data-ai-start="${row.start}"
    data-ai-sentence="${row.en}">AI 解析本句</button>`;
  // The number shown is the position among the desk's rows, counted from one: index 4 is 第 5 句. It
  // can differ from `cueIndex`. The pressed state is written with `String`, because the template
  // treats a plain false as nothing, and `toggleDifficult` compares the text with 'true'.
  return html`
    <p>第 ${lastCueStarted(rows, row.start) + 1} 句 · ${timeLabel2(row.start)}</p>
    <blockquote lang="en">${row.en}</blockquote>
    <p lang="zh">${row.zh || '本句暂无中文译文'}</p>
    <div class="v3-workbench-actions">
      <button type="button" data-workbench-replay>▶ 回听原声</button>
      <button type="button" data-workbench-favorite aria-pressed="${String(difficult)}">${difficultLabel(difficult)}</button>
      ${desk.coach() !== 'absent' && askCoach}
    </div>
    ${senseFold(row, guide)}
    ${vocabularyFold(row, guide, cueIndex)}
    <label class="v3-field">
      <span>我的理解与表达</span>
      <textarea data-workbench-note-input maxlength="${LONGEST_NOTE}" rows="3"
        placeholder="记下有用的搭配，或写一句自己的例句…">${boxText(entryOf(work.cueNotes, difficultCueKey(row))?.text)}</textarea>
    </label>
    <p data-workbench-status role="status">笔记自动保存到当前学习者；不会自动上传录音。</p>`;
};

export const noCueTab = (): Markup => html`
  <div class="v3-empty"><p role="status">字幕尚未就绪。载入后可打开当前句工具，不会生成虚构的句子。</p></div>`;

export const notesTab = ({ keeper, materials }: StudyDesk): Markup => {
  const keys = new Set(materials.rows.map(difficultCueKey));
  // A note whose text has been emptied counts as none, both in the list and in the comparison at
  // the end.
  const notes = Object.entries(keeper.work.cueNotes ?? {}).filter(([, { text }]) => text);
  // Only notes that belong to a present row are listed, so each of their buttons leads to a
  // sentence. With five notes of which three fit, the heading says 3, and the line about changed
  // subtitles appears because 3 is less than 5.
  const active = notes.filter(([key]) => keys.has(key));
  // The sentence and the time come from the note itself, as they were stored with it, and not from
  // the row.
  const cards = active.map(
    ([key, { en, text, start }]) => html`
      <article>
        <p lang="en">${en}</p>
        <p>${text}</p>
        <button type="button" data-workbench-note="${key}">回听与编辑 · ${timeLabel2(start)}</button>
      </article>`,
  );
  const heading = html`<h3>本期词句笔记 · ${active.length}</h3>`;
  const invitation = html`
    <div class="v3-empty">
      ${heading}
      <p>遇到有用的表达，打开「当前句」写下笔记。笔记使用现有账号学习草稿同步。</p>
      <p>在其他设备写的笔记，到「我的」点「同步」就会出现：先点那台，再点这台。</p>
    </div>`;
  return html`
    ${active.length > 0 ? [heading, cards] : invitation}
    ${active.length < notes.length && html`<p>字幕已更新，旧版笔记不会错配到新字幕。</p>`}`;
};

export const routeTab = ({ course, keeper, materials }: StudyDesk): Markup => {
  const { stages, next, replayed, recorded, dictations, scores } = studyRoute(course, keeper.work);
  // Counts only the rows at hand, so a mark on a sentence that is no longer there does not raise
  // the number.
  const remaining = materials.rows.filter(difficultCues(course, keeper.work)).length;
  // `done` decides the class, the sign and the label of the button together. The mode in the
  // attribute is what the workbench passes to `setMode`.
  const steps = stages.map(
    ({ mode, title, hint, done }) => html`
      <li ${done && html`class="is-done"`}>
        <span>${done ? '✓' : '○'}</span>
        <div><strong>${title}</strong><small>${hint}</small></div>
        <button type="button" data-workbench-mode="${mode}">${done ? '再练' : '开始'}</button>
      </li>`,
  );
  const figures = [
    ['已回听', `${replayed} 句`],
    ['已录音', `${recorded} 句`],
    ['已核对听写', `${dictations} 段`],
    ['真实评分', `${scores} 次`],
  ];
  // No `next` means that no stage is left to suggest. Difficult sentences do not affect this; they
  // only add their own remark after it.
  const advice = next ? `下一步建议：${next.title}。` : '这轮练习已完成，可以换一小段再练。';
  return html`
    <h3>一次只前进一小步</h3>
    <p>任选一小段完成下面的练习，不要求一口气学完整集。</p>
    <ol>${steps}</ol>
    <h3>本期真实练习记录</h3>
    <dl>${figures.map(([name, figure]) => html`<div><dt>${name}</dt><dd>${figure}</dd></div>`)}</dl>
    <p>${advice}${remaining > 0 && ` 还有 ${remaining} 条难句值得回听。`}</p>
    <small>勾选表示做过对应练习，不表示已经掌握。只统计升级后本期最近 300 次操作；未提交测评不生成分数。</small>`;
};

/**
 * The content starts empty and no tab is marked as pressed. The frame is complete only after
 * `showTab` has filled the one and marked the other.
 */
export const workbenchView = (): Markup => html`
  <dialog class="v3-cue-dialog v3-workbench" aria-label="词句与学习工具">
    <header><h2>词句与学习</h2>${closeButton('data-workbench-close', '关闭词句工具')}</header>
    <nav aria-label="学习工具">
      ${Object.entries(workbenchTabs).map(
        ([tab, label]) => html`<button type="button" class="v3-tab" data-workbench-tab="${tab}">${label}</button>`,
      )}
    </nav>
    <div data-workbench-content></div>
  </dialog>`;
