// The two tasks of one course in one stage, each with its note and its tick.

import { fullCourseTitle } from '../catalogue/cards/course_title';
import { joinMeta } from '../core/values/labels';
import { boxText, classes, html, type Markup, type MarkupValue } from '../core/markup';
import { NOTE_LENGTH, workOn, type ActionPlan, type PlanBasis, type PlanCourseWork } from './action_plan';
import { isGeneric } from './plan_content';
import { activeStage, assignmentNote, pageButton, plannedCourse, titleOf, type PlannedCourse } from './plan_pieces';
import { planFeedbackNames } from './recommendations';
import { clipRange, type PlanTask } from './stage_tasks';

/**
 * An empty full title falls back to the short one. The two are then equal, and the fold-out with
 * the complete title is left out, as it would only repeat the heading.
 */
const heading = ({ course, assignment }: PlannedCourse, stageName: string): Markup => {
  const title = titleOf(course);
  const fullTitle = fullCourseTitle(course) || title;
  return html`
    <header class="v3-plan-detail-heading">
      ${pageButton('stage', '‹ 本阶段学习列表', 'v3-plan-back')}
      <small>${stageName}</small>
      <h1 title="${fullTitle}">${title}</h1>
      <p>${joinMeta([course.channel, assignment ? '推荐试学' : '自主选课'])}</p>
      ${
        fullTitle !== title &&
        html`<details class="v3-plan-full-title v3-fold"><summary>完整片名</summary><p>${fullTitle}</p></details>`
      }
    </header>`;
};

/**
 * Shown only when the review of the recommendation requires an adult; `tasksPage` decides that.
 */
const companionHint = (): Markup =>
  html`<p data-plan-companion>亲子陪同：由家长读问题、操作播放；孩子可以指认或说一个词。</p>`;

/**
 * Explains why the tasks below have lost their instructions and buttons, and offers the picker as
 * a way on. `role="status"` lets screen readers announce it.
 */
const blockedNotice = (): Markup => html`
  <section class="v3-plan-unavailable" role="status">
    <h2>本段暂不可开始</h2>
    <p>内容有更新或暂不适合当前学习者，原笔记仍然保留。可换一期，或自主选择其他节目。</p>
    ${pageButton('picker', '自主选择节目', 'v3-secondary')}
  </section>`;

/**
 * Without a recommendation, or with one that has no keywords, the list is empty and the result is
 * `false`, so no heading stands above an empty list.
 */
const keywordSection = ({ recommendation }: PlannedCourse): MarkupValue => {
  const items = recommendation?.clip.keywords.map(({ en, zh }) => html`<li><b lang="en">${en}</b> ${zh}</li>`) ?? [];
  return items.length > 0 && html`<section class="v3-plan-keywords"><h2>本段关键词</h2><ul>${items}</ul></section>`;
};

/** The sentence to repeat stands on a line of its own. */
const instruction = (copy: string, { recommendation }: PlannedCourse): MarkupValue => {
  // A generic recommendation has no sentence to set apart, so the copy is returned as it is.
  const sentence = recommendation && !isGeneric(recommendation) ? recommendation.clip.echo.en : '';
  // The empty text needs its own case, because `lastIndexOf('')` returns the length of the copy
  // and not -1. In `先听原声，再核对：Hello.` the sentence is found at 9, so the first nine characters stay
  // plain and the rest goes into the span. The last match is taken because the texts quote the
  // sentence after any advice for the parent, which might contain the same words.
  const place = sentence ? copy.lastIndexOf(sentence) : -1;
  if (place < 0) return copy;
  return html`${copy.slice(0, place)}<span lang="en">${sentence}</span>${copy.slice(place + sentence.length)}`;
};

/**
 * `endAt` decides whether there is a stretch to show; whole-episode tasks have none. It is
 * compared with `undefined`, and a missing start counts as 0. The answer stays folded so that the
 * learner can think first, and the button carries the task id for the code that opens the player.
 */
const taskBody = (
  { id, name, copy, answer, action, minutes, startAt, endAt }: PlanTask,
  planned: PlannedCourse,
) => html`
  <h2>${name}</h2>
  ${
    endAt !== undefined &&
    html`<p class="v3-plan-task-meta">${joinMeta([clipRange(startAt ?? 0, endAt), minutes && `约 ${minutes} 分钟`])}</p>`
  }
  <p>${instruction(copy, planned)}</p>
  ${
    answer &&
    html`
      <details class="v3-plan-answer">
        <summary>想好后，展开参考答案 <span aria-hidden="true">＋</span></summary>
        <p>${answer}</p>
      </details>`
  }
  <button type="button" class="v3-primary" data-plan-open="${id}">${action} →</button>`;

// The parser drops one line break after the opening tag, which would otherwise be the note's own.
const ownRecord = (
  { id, note, noteLabel, completionLabel }: PlanTask,
  { done, notes }: PlanCourseWork,
  { blocked, completed }: PlannedCourse,
) => html`
  <label class="v3-field v3-plan-note-label">
    <span>${noteLabel ?? '我的记录'}</span>
    <textarea data-plan-note="${id}" maxlength="${NOTE_LENGTH}" rows="3" placeholder="${note}"
      ${blocked && 'readonly'}>${boxText(notes[id])}</textarea>
  </label>
  <footer>
    <label class="v3-check v3-plan-complete">
      <input type="checkbox" data-plan-done="${id}" ${(completed || done[id]) && 'checked'}
        ${(completed || blocked) && 'disabled'}>
      <span>${completed ? '本课已完成' : (completionLabel ?? '我已完成这一项')}</span>
    </label>
    ${!blocked && html`<button type="button" class="v3-plan-next" data-plan-next="${id}">下一项 →</button>`}
  </footer>`;

/**
 * The buttons follow `planFeedbackNames`, so a kind added there appears here without further
 * change, with its key in `data-plan-feedback`.
 */
const feedbackSection = (): Markup => {
  const buttons = Object.entries(planFeedbackNames).map(
    ([kind, name]) => html`<button type="button" class="v3-secondary" data-plan-feedback="${kind}">${name}</button>`,
  );
  return html`
    <details class="v3-plan-feedback v3-fold-line">
      <summary>调整这期节目 <span aria-hidden="true">⌄</span></summary>
      <div><p>根据试学感受换一期，原笔记会保留。</p><div>${buttons}</div></div>
    </details>`;
};

/**
 * The course is resolved once and handed to all the pieces, so the heading, the notice and the
 * tasks agree on whether it is blocked.
 */
export const tasksPage = (plan: ActionPlan, basis: PlanBasis, focusTask: string): Markup => {
  const planned = plannedCourse(plan, plan.activeCourse, basis);
  const { blocked, recommendation } = planned;
  // A blocked course still lists its tasks, but with a plain numbered heading in place of the
  // body, so that old notes remain readable. `tabindex="-1"` lets a script move the focus to a
  // task without adding it to the tab order. If `focusTask` matches no id, no task is marked as
  // current.
  const tasks = planned.tasks.map(
    (task, index) => html`
      <article class="${classes('v3-plan-task', task.id === focusTask && 'is-current')}" data-plan-task="${task.id}"
        tabindex="-1">
        <span class="v3-plan-task-number" aria-hidden="true">${index + 1}</span>
        ${blocked ? html`<h2>原任务记录 · ${index + 1}</h2>` : taskBody(task, planned)}
        ${ownRecord(task, workOn(plan, plan.activeCourse), planned)}
      </article>`,
  );
  // Feedback depends on the assignment and not on the recommendation, so a blocked course that was
  // assigned can still be exchanged, while a course the learner chose alone has no such section.
  return html`
    ${heading(planned, activeStage(plan).name)}
    ${assignmentNote(planned, recommendation?.review.adultAccompanimentRequired && companionHint())}
    ${blocked && blockedNotice()}
    ${keywordSection(planned)}
    <div class="v3-plan-task-list">${tasks}</div>
    ${planned.assignment && feedbackSection()}
    <footer class="v3-plan-detail-footer">
      <button type="button" class="v3-secondary" data-plan-continue>继续未完成项</button>
      ${pageButton('stage', '返回学习列表', 'v3-secondary')}
      <p>打开任务和查看答案都不会自动记为完成。</p>
    </footer>`;
};
