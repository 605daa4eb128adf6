// The three tasks of a lesson: listening with a question, sentence by sentence, and expressions to take along.

import { journalFields, journalStatus } from '../../accounts/journal/journal';
import type { Course } from '../../catalogue/course';
import { timeLabel2 } from '../../core/values/labels';
import { LONGEST_NOTE } from '../../core/learning/lesson_work';
import { boxText, html, type Markup, type MarkupValue } from '../../core/markup';
import { asRecord, asText } from '../../core/values/outside';
import { state } from '../../core/state';
import { renderCueCards } from '../../player/learn/cue_cards';
import type { LearnCue } from '../../player/learn/cues';
import type { PanelView } from '../../player/learn/ports';
import { renderWordPanel } from '../../words/learn_page/word_panel';
import { lessonCueKey, matchLessonAnchor } from './anchors';
import { hardCues, lessonWork } from './notes_and_marks';
import { lessonPack, listeningTemplate, type ListeningTip, type PackExpression, type PackQuestion } from './packs';

type Cues = readonly LearnCue[];

export const journalStatusLine = (): Markup => html`<span data-journal-status>${journalStatus()}</span>`;

const taskHead = (eyebrow: string, title: string, line: string, button?: Markup): Markup =>
  html`<header class="lt-head"><small>${eyebrow}</small><h2>${title}</h2><p>${line}</p>${button}</header>`;

/**
 * The button carries the passage and not its time. The click handler matches it again, so the time
 * on the label is for display only.
 */
const lessonAnchorButton = (cues: Cues, anchor: string): Markup => {
  const range = matchLessonAnchor(cues, anchor);
  return range
    ? html`<button type="button" data-lesson-anchor="${anchor}">回听依据 ${timeLabel2(range.start)}</button>`
    : html`<p class="lt-unmatched">字幕尚未匹配，暂不提供时间跳转</p>`;
};

const lessonSourceLabel = (page: number): Markup =>
  html`<p class="lt-source">依据：本集双语文稿，第 ${page} 页 · 练习内容待校订，请结合原文核对</p>`;

/**
 * The answer sits in a closed details element, so the learner has to open it before seeing the
 * solution.
 */
const referenceAnswer = ({ answer, anchor, page }: PackQuestion, cues: Cues): Markup => html`
  <details>
    <summary>查看参考答案与原片依据</summary>
    <p>${answer}</p>${lessonAnchorButton(cues, anchor)}${lessonSourceLabel(page)}
  </details>`;

/**
 * The id is the question's index and also the key under which the input handler saves the note.
 * Reordering the questions would put existing notes under different ones.
 */
const noteBox = (id: number, note: string): Markup => html`
  <label for="lesson-note-${id}">我的理解</label>
  <textarea id="lesson-note-${id}" data-lesson-note="${id}" maxlength="${LONGEST_NOTE}" rows="2"
    placeholder="先记关键词也可以；输入会保存在本机当前账号下。">${boxText(note)}</textarea>`;

/**
 * Pack questions and general prompts share one layout and one numbering. Notes are read by index
 * in both cases, so note 0 appears under the first question whichever list is shown.
 */
export const renderFirstListenTasks: PanelView = (course, cues) => {
  const pack = lessonPack(course.id);
  const { name, prompts } = listeningTemplate(course);
  const { notes } = lessonWork(course);
  const [eyebrow, line] = pack
    ? ['本集配套 · 待校订练习', '先看问题、听完整集，再用自己的话回答。参考答案默认收起，不自动判分。']
    : [`通用自学 · ${name}`, '以下是可复用的自学提示，没有预设标准答案。请根据本集内容作答；无法判断时可保留疑问。'];
  // Only tasks of a pack pass an answer. The general prompts have none, as their introduction
  // tells the learner.
  const task = (prompt: string, index: number, answer?: Markup) =>
    html`<article><h3>${index + 1}. ${prompt}</h3>${noteBox(index, asText(notes[index]))}${answer}</article>`;
  const tasks = pack
    ? pack.questions.map((question, index) => task(question.prompt, index, referenceAnswer(question, cues)))
    : prompts.map((prompt, index) => task(prompt, index));
  return html`
    <section class="lt-tasks">
      ${taskHead(eyebrow, '带着问题听一遍', line, html`<button type="button" data-lesson-start>播放本集</button>`)}
      ${tasks}
      <footer>${journalStatusLine()}；不会自动计入完成或评分。</footer>
    </section>`;
};

/** The cue of the sentence that the learner has come to review. */
export const reviewedCue = (cues: Cues): LearnCue | undefined =>
  cues.find((cue) => lessonCueKey(cue) === state.pendingJournalReview?.cueKey);

/**
 * Without a cue the section still appears, but replay gives way to a message and both grades are
 * disabled, so a sentence can't be graded unheard.
 */
const renderSentenceReview = (course: Course, cues: Cues): MarkupValue => {
  const review = state.pendingJournalReview;
  // The optional access also covers the case of no pending review, where undefined differs from
  // the course's id.
  if (review?.courseId !== course.id) return false;
  const cue = reviewedCue(cues);
  // The original text comes from the journal entry and not from the cue, so it can be revealed
  // even when the subtitles no longer match. The translation does need the cue.
  const { text } = asRecord(journalFields()[review.key]?.value);
  return html`
    <section class="lt-review">
      <h2>今日复习 · 先听再核对</h2>
      ${
        cue
          ? html`<button type="button" data-journal-play>回听原句 ${timeLabel2(cue.start)}</button>`
          : html`<p class="lt-unmatched">正在匹配原字幕，暂不支持回听或提交。</p>`
      }
      <details>
        <summary>揭晓原文</summary>
        <p lang="en">${asText(text)}</p><p>${cue?.zh}</p>
        <div>
          <button type="button" data-journal-result="again" ${!cue && 'disabled'}>还没记住 · 10分钟后</button>
          <button type="button" data-journal-result="good" ${!cue && 'disabled'}>记住了 · 稍后复习</button>
        </div>
      </details>
    </section>`;
};

/**
 * Each tip gets its own replay control, so one passage missing from the subtitles doesn't affect
 * the others.
 */
const listeningTips = (tips: readonly ListeningTip[], cues: Cues): Markup => html`
  <details>
    <summary>本集 3 处听辨提示 · 待校订练习</summary>
    ${tips.map(
      ({ anchor, explanation, page }) => html`
        <article>
          <b lang="en">${anchor}</b><p>${explanation}</p>${lessonAnchorButton(cues, anchor)}${lessonSourceLabel(page)}
        </article>`,
    )}
  </details>`;

/**
 * The order is the due review, then the tools, then the cue cards. With the filter on and no hard
 * sentence left, for example after the last was marked as understood, a hint replaces the cards.
 */
export const renderSentenceTasks: PanelView = (course, cues) => {
  const { lessonOnlyDifficult: onlyHard, lessonHideText: hidden } = state;
  const tips = lessonPack(course.id)?.difficult;
  // One predicate gives both the number on the filter button and the filtered cards, so the two
  // agree.
  const isHard = hardCues(course);
  // This is counted with the filter off as well, because the button then announces how many
  // sentences it would show.
  const hardCount = cues.filter(isHard).length;
  const line = '标记没听清的句子，只练薄弱处。隐藏模式同时遮住页面字幕，但无法隐藏视频自带的字幕。';
  return html`
    ${renderSentenceReview(course, cues)}
    <section class="lt-tasks lt-tools">
      ${taskHead('逐句精听 · 我的难句', '先听，再核对文字', line)}
      <div>
        <button type="button" data-lesson-filter
          aria-pressed="${String(onlyHard)}">${onlyHard ? '查看全部句子' : `只看难句（${hardCount}）`}</button>
        <button type="button" data-lesson-hide aria-pressed="${String(hidden)}">${hidden ? '显示文字' : '隐藏文字'}</button>
        <button type="button" data-lesson-stop>停止循环</button>
      </div>
      ${tips && listeningTips(tips, cues)}
    </section>
    ${
      onlyHard && hardCount === 0
        ? html`<p class="lt-none">还没有标记难句。点击“查看全部句子”，听原声后标记“没听清”。</p>`
        : renderCueCards(cues, onlyHard ? isHard : undefined)
    }`;
};

/**
 * The index ends up in data-lesson-word, and the click handler uses it to look up the expression
 * in the pack. The list must therefore be rendered in the pack's order, without sorting or
 * filtering. The button is disabled by the same match that the handler requires, so an expression
 * without its passage can't be kept.
 */
const expressionCard = (
  { term, meaning, anchor, usage, example, page }: PackExpression,
  index: number,
  cues: Cues,
) => html`
  <article class="lt-expression">
    <h3 lang="en">${term}</h3><p>${meaning}</p>
    <blockquote lang="en">${anchor}</blockquote><small>本集文稿摘录；不一定与视频字幕逐词一致</small>
    <p>${usage}</p>
    <small>迁移例句 · 平台编写，非原片原句</small><p lang="en">${example}</p>
    <div>
      ${lessonAnchorButton(cues, anchor)}
      <button type="button" data-lesson-word="${index}" ${!matchLessonAnchor(cues, anchor) && 'disabled'}>收藏表达</button>
    </div>
    ${lessonSourceLabel(page)}
  </article>`;

/**
 * Without a pack, the section gives general advice and says that no expressions were prepared,
 * rather than borrowing those of another episode.
 */
export const renderLanguageTasks: PanelView = (course, cues) => {
  const expressions = lessonPack(course.id)?.expressions;
  // As a data-panel control, this button also falls under the click rules that close the lesson
  // dialog and stop the excerpt.
  const back = html`<button type="button" data-panel="sentences">回到逐句字幕选词</button>`;
  const advice =
    '先选 1—3 个影响理解的表达：读上下文、判断本句含义，再用自己的话造句。双击字幕中的英文单词可查词和收藏。';
  const tasks = expressions
    ? [
        taskHead(
          '本集精选 · 待校订练习',
          '5 个值得带走的表达',
          '原片用法与练习例句分开呈现；核对原句后，可加入已有词卡复习。',
          back,
        ),
        expressions.map((expression, index) => expressionCard(expression, index, cues)),
      ]
    : [
        taskHead('通用词句学习', '从本集挑选有用表达', advice, back),
        html`<footer>本集暂未制作精选表达，不使用其他集的词汇填充。</footer>`,
      ];
  // The word panel follows in both cases, so it doesn't depend on a pack.
  return html`<section class="lt-tasks">${tasks}</section>${renderWordPanel(course)}`;
};
