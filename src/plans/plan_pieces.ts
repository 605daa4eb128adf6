// What the pages of the plan share: a planned course as it stands today, its row, the heading and the archive.

import { courseCardTitle } from '../catalogue/cards/course_title';
import type { Course } from '../catalogue/course';
import { coverAddress } from '../catalogue/media_address';
import { dayOf } from '../core/values/device_days';
import { durationLabel, joinMeta } from '../core/values/labels';
import { classes, html, type Markup, type MarkupValue } from '../core/markup';
import { sum } from '../core/values/numbers';
import { hasKey } from '../core/values/outside';
import {
  assignmentOf,
  isBlocked,
  type ActionPlan,
  type PlanArchiveEntry,
  type PlanBasis,
  type PlanPage,
} from './action_plan';
import { planFeedbackNames, resolvePlanRecommendation } from './recommendations';
import { clipRange, PLAN_STAGES, stageTasks, taskIdsOf, type PlanStage } from './stage_tasks';

/**
 * Adds the two entries that stand beside the learner's own feedback. A value that is in neither
 * gets a general wording in archivedCourse.
 */
const archiveNames = { ...planFeedbackNames, removed: '已移出本轮', replaced: '之前的计划' };

/**
 * An empty title counts as missing at each step, which is why this uses || and not ??.
 */
export const titleOf = (course: Course): string => courseCardTitle(course) || course.title || '本期节目';

/**
 * A stored stage that no longer exists leads to the first one, so the pages always have a stage to
 * show.
 */
export const activeStage = (plan: ActionPlan): PlanStage =>
  PLAN_STAGES.find(({ id }) => id === plan.activeStage) ?? PLAN_STAGES[0];

/** Shown for a planned course that has left the catalogue. */
export const unavailableCourse = (id: string): Course => ({ id, title: '本期内容暂不可用' });

/**
 * Computed anew at each call from the plan and the basis, and never stored. Only the assignment
 * comes from the plan itself.
 */
export const plannedCourse = (plan: ActionPlan, id: string, basis: PlanBasis, stage = plan.activeStage) => {
  const { courses, result, profile } = basis;
  const usable = courses.find((candidate) => candidate.id === id);
  const course = usable ?? unavailableCourse(id);
  const assignment = assignmentOf(plan, id);
  const recommendation = resolvePlanRecommendation(usable, assignment, profile);
  return {
    course,
    assignment,
    recommendation,
    blocked: isBlocked(plan, id, basis),
    completed: basis.isComplete?.(id) === true,
    tasks: stageTasks(stage, course, result, profile, assignment),
  };
};

export type PlannedCourse = ReturnType<typeof plannedCourse>;

/**
 * The page is named in the attribute alone. The screen's '[data-plan-page]' command reads it, so
 * the button needs no handler of its own.
 */
export const pageButton = (page: PlanPage, label: string, className: string): Markup =>
  html`<button type="button" class="${className}" data-plan-page="${page}">${label}</button>`;

/**
 * The screen brings the h1 into view after each change of page, so this heading must keep one.
 */
export const detailHeading = (title: string, line: string): Markup => html`
  <header class="v3-plan-detail-heading">
    ${pageButton('journey', '‹ 我的计划', 'v3-plan-back')}
    <h1>${title}</h1>
    <p>${line}</p>
  </header>`;

export const assignmentNote = ({ recommendation, tasks }: PlannedCourse, hint?: MarkupValue): MarkupValue => {
  if (!recommendation) return '';
  // A task without a length adds 0, so lengths of 10, none and 5 give 15 minutes.
  const minutes = sum(tasks.map((task) => task.minutes ?? 0));
  return html`
    <div class="v3-plan-assignment">
      <strong>${clipRange(recommendation.clip.start, recommendation.clip.end)} · 本阶段约 ${minutes} 分钟</strong>
      <p>${recommendation.reason}</p>
      ${hint}
    </div>`;
};

/**
 * Takes the place of an image that failed to load. Unlike the sign for a course without a cover,
 * it is announced to screen readers.
 */
export const failedCover = (): Markup =>
  html`<span class="v3-plan-cover-empty" role="img" aria-label="封面暂未加载">▶</span>`;

/**
 * data-plan-cover marks the image for the screen's error listener, which swaps it for failedCover.
 */
const cover = (course: Course): Markup =>
  coverAddress(course)
    ? html`<img src="${coverAddress(course)}" alt="" loading="lazy" data-plan-cover>`
    : html`<span class="v3-plan-cover-empty" aria-hidden="true">▶</span>`;

/**
 * An empty recommendation, such as the '' from assignmentNote, adds neither the class nor the last
 * part of the row.
 */
export const courseRow = (course: Course, status: string, button: Markup, recommendation?: MarkupValue): Markup => {
  const facts = joinMeta([course.channel, durationLabel(course.durationMinutes)]);
  return html`
    <article class="${classes('v3-plan-course', Boolean(recommendation) && 'is-recommended')}">
      ${cover(course)}
      <div class="v3-plan-course-main">
        <h3>${titleOf(course)}</h3>
        ${facts && html`<p>${facts}</p>`}
        <small>${status}</small>
      </div>
      ${button}
      ${recommendation}
    </article>`;
};

/**
 * Goes through the stages in their fixed order and not through the record, so notes appear in the
 * order of study.
 */
const archivedTasks = ({ work: { done, notes } }: PlanArchiveEntry): Markup[] =>
  PLAN_STAGES.flatMap(({ id, name }) =>
    taskIdsOf(id).flatMap((taskId, index) => {
      // Tasks with neither note nor tick are left out but still count: if only the second of a
      // stage has a note, it is shown as number 2.
      const note = notes[taskId];
      if (!note && !done[taskId]) return [];
      return html`<li>${joinMeta([name, `第 ${index + 1} 项`, done[taskId] && '已完成'])}${note && html`<p>${note}</p>`}</li>`;
    }),
  );

/**
 * Needs nothing from the catalogue but the title, so the record outlives its course. The line
 * about missing notes appears only if the course is not complete either.
 */
const archivedCourse = (entry: PlanArchiveEntry, { courses, isComplete }: PlanBasis): Markup => {
  const { courseId, feedback, at } = entry;
  const course = courses.find(({ id }) => id === courseId);
  const completed = isComplete?.(courseId) === true;
  const tasks = archivedTasks(entry);
  return html`
    <article class="v3-plan-archived">
      <h3>${course ? titleOf(course) : '之前的节目'}</h3>
      <p>${hasKey(archiveNames, feedback) ? archiveNames[feedback] : '已调整'} · ${dayOf(at)}</p>
      ${completed && html`<p>本课已完成</p>`}
      ${tasks.length > 0 && html`<ul>${tasks}</ul>`}
      ${!completed && tasks.length === 0 && html`<p>这期还没有留下笔记或完成记录。</p>`}
    </article>`;
};

/**
 * An empty archive gives false in place of markup, and the page then shows no fold at all.
 */
export const archiveSection = ({ archived }: ActionPlan, basis: PlanBasis): MarkupValue =>
  archived.length > 0 &&
  html`
    <details class="v3-plan-archives v3-fold-line">
      <summary>之前的学习记录 ${archived.length} 期</summary>
      <div>${archived.map((entry) => archivedCourse(entry, basis))}</div>
    </details>`;
