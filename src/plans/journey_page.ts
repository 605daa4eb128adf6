// The first page of the plan: the next task, the next episode, how far the round has come, and the track of its stages.

import { classes, html, type Markup, type MarkupValue } from '../core/markup';
import { chevron } from '../core/shell/icons';
import {
  assignmentOf,
  emptyActionPlan,
  nextPlanTask,
  openCourseIds,
  planProgress,
  type ActionPlan,
  type PlanBasis,
} from './action_plan';
import { nextEpisodeTexts, type NextEpisode } from './next_episode';
import type { PlanProfile } from './plan_content';
import { pageButton, plannedCourse, titleOf } from './plan_pieces';
import { planRecommendationAvailability } from './recommendations';
import type { OptionalResult } from './starting_point';

/**
 * The class of a button. Across wayOn, its ways in and the start card at most one button is
 * 'v3-primary', so changing a look in one of them means checking the others.
 */
type Look = 'v3-primary' | 'v3-secondary';

/**
 * The reason chooses the label, and the button text too unless the caller passes its own, so a
 * replaced button still stands under the label of its reason. data-resume is the text 'true' only
 * for 'continue'; the other four reasons give 'false'.
 */
const nextEpisodeCard = (
  { course, reason }: NextEpisode,
  look: Look,
  button = nextEpisodeTexts[reason].button,
): Markup => html`
  <article class="v3-plan-next-episode">
    <small>${nextEpisodeTexts[reason].label}</small>
    <h2>${titleOf(course)}</h2>
    <button type="button" class="${look}" data-learning-course="${course.id}"
      data-resume="${String(reason === 'continue')}">${button} →</button>
  </article>`;

/**
 * Takes two lookups: the plan names the next task by ids, and the planned course then supplies its
 * name and minutes. There is no card if nothing is left to do or if the course has no task of that
 * id.
 */
const nextTaskCard = (plan: ActionPlan, basis: PlanBasis): MarkupValue => {
  const next = nextPlanTask(plan, basis);
  if (!next) return '';
  const { course, tasks } = plannedCourse(plan, next.courseId, basis, next.stage);
  const task = tasks.find(({ id }) => id === next.taskId);
  return (
    task &&
    html`
      <article class="v3-plan-next-task">
        <h2>接下来：${task.name}</h2>
        <p>${titleOf(course)}</p>
        ${task.minutes && html`<small>预计 ${task.minutes} 分钟</small>`}
      </article>`
  );
};

/** The assessment makes the plan. If it could not, its report still has a list of courses. */
const assessmentWays: Partial<Record<string, Markup>> = {
  'not-assessed': html`<button type="button" class="v3-primary" data-route="assessment-entry">开始测评 →</button>`,
  'needs-evidence': html`
    <button type="button" class="v3-primary" data-route="assessment-entry" data-course="report">查看测评推荐的节目 →</button>`,
};

/**
 * The picker is only a link here, because wayOn shows this beside an episode card that already has
 * the primary look.
 */
const placedWayIn = (count: number): Markup => html`
  <p class="v3-plan-foot">听力测评已为你安排 ${count} 期节目，按顺序学就好。</p>
  ${pageButton('picker', '自主选择节目 →', 'v3-link')}`;

/**
 * Only undefined means that no placement was made. An empty list of placed courses counts as an
 * assessment taken, so the test must see the basis itself and not the [] that wayOn puts in for a
 * missing list.
 */
const hasTakenAssessment = ({ result, placedCourseIds }: PlanBasis): boolean =>
  Boolean(result) || placedCourseIds !== undefined;

/** For whoever has taken no assessment. It leads the page as long as there is nothing to do in the plan. */
const startCard = (plan: ActionPlan, basis: PlanBasis): MarkupValue =>
  !hasTakenAssessment(basis) &&
  html`
    <article class="v3-card v3-plan-start">
      <h1 aria-level="2">先找到合适的起点</h1>
      <p>测评后结合目标、可用时间和兴趣，从通过审核的真实素材中选择。</p>
      <button type="button" class="${classes(planProgress(plan, basis).total === 0 && 'v3-primary')}"
        data-route="assessment-entry">选择测评 ›</button>
      <button type="button" data-route="library">先自由浏览 ›</button>
    </article>`;

/**
 * Used when the plan has no tasks and no placed course is open.
 */
const wayIn = (basis: PlanBasis): Markup => {
  // The start card below says what an assessment is good for.
  if (!hasTakenAssessment(basis)) return pageButton('picker', '自主选择节目 →', 'v3-link');
  const { status, message } = planRecommendationAvailability(basis.courses, basis.result, basis.profile);
  // Only the two statuses listed above have a button. For others this is undefined, and the picker
  // below takes over the primary look.
  const assessment = assessmentWays[status];
  return html`
    <p class="v3-plan-foot">${message}</p>
    ${assessment}
    ${pageButton('picker', '自主选择节目 →', assessment ? 'v3-link' : 'v3-primary')}`;
};

/**
 * Chooses between three pages by the count of tasks: none yet, all completed, or some still open.
 * The episode leads in the first two; in the third the next task leads and the episode moves to
 * the end.
 */
const wayOn = (plan: ActionPlan, basis: PlanBasis, next?: NextEpisode): MarkupValue => {
  const { placedCourseIds = [], isComplete } = basis;
  const { completed, total } = planProgress(plan, basis);
  // One unfinished placed course is enough. Without an isComplete function each placed course
  // counts as unfinished.
  const isPlaced = placedCourseIds.some((id) => !isComplete?.(id));
  // Whoever has no plan yet is led to the assessment that makes one.
  const episode = next && nextEpisodeCard(next, total > 0 || isPlaced ? 'v3-primary' : 'v3-secondary');
  // The number passed on is that of all placed courses: with five placed and two completed the
  // text still says 5. Once all are completed, wayIn takes over.
  if (total === 0) return [episode, isPlaced ? placedWayIn(placedCourseIds.length) : wayIn(basis)];
  const wayThrough = (label: string, look: Look) => html`
    <p class="v3-plan-foot">本轮 ${openCourseIds(plan, basis).length} 期 · 已记录 ${completed} / ${total} 项</p>
    <button type="button" class="${look}" data-plan-continue>${label}</button>`;
  // Has to come after the check for zero, since an empty plan with 0 of 0 would otherwise pass for
  // a completed one.
  if (completed === total) return [episode, wayThrough('查看本轮学习记录 →', 'v3-secondary')];
  // The same episode again, now secondary and with a button that offers the whole of it, because
  // continuing the plan is the main step here.
  const wholeEpisode = next && nextEpisodeCard(next, 'v3-secondary', '播放整期');
  return [nextTaskCard(plan, basis), wayThrough('继续我的学习 →', 'v3-primary'), wholeEpisode];
};

/**
 * Shows the stages in the order in which planProgress returns them, numbered from 1. A stage
 * without tasks gets no count instead of "0 / 0".
 */
const stageTrack = (plan: ActionPlan, basis: PlanBasis): Markup => {
  const { stages, nextStage } = planProgress(plan, basis);
  const stops = stages.map(
    ({ id, name, caption, completed, total }, index) => html`
      <button type="button" class="${classes('v3-plan-stop', id === nextStage && 'is-next')}" data-plan-stage="${id}">
        <span class="v3-plan-orb">${index + 1}</span>
        <span class="v3-plan-stop-copy"><strong>${name}</strong><small>${caption}</small></span>
        ${total > 0 && html`<em>${completed} / ${total} 项</em>`}
        ${chevron()}
      </button>`,
  );
  // The line is drawn for exactly four stops: its curve passes the heights 38, 114, 190 and 266,
  // which are 76 apart and fill the 304 of the view box. Another number of stages needs a new
  // path, and a new summary text in planJourneyView.
  return html`
    <div class="v3-plan-track" role="group" aria-label="学习路径阶段">
      <svg class="v3-plan-line" viewBox="0 0 40 304" aria-hidden="true" fill="none" stroke="currentColor">
        <path d="M20 38C0 60 0 92 20 114s20 54 0 76-20 54 0 76"/>
      </svg>
      ${stops}
    </div>`;
};

export const planJourneyView = (plan: ActionPlan, basis: PlanBasis, next?: NextEpisode): Markup => {
  const name = basis.profile?.name;
  // Counts the open courses that have an assignment in the plan. At zero the line in the header is
  // left out.
  const arranged = openCourseIds(plan, basis).filter((courseId) => assignmentOf(plan, courseId)).length;
  return html`
    <section class="v3-plan-scenery">
      <header class="v3-plan-intro">
        <small lang="en">YOUR LEARNING JOURNEY</small>
        <h1>我的计划</h1>
        <p>${name && `${name}，`}一次完成一个小任务。</p>
        ${arranged > 0 && html`<p data-plan-arranged>已安排 ${arranged} 期 · 从短片段开始</p>`}
      </header>
      <div class="v3-plan-paper">
        ${wayOn(plan, basis, next)}
        <nav class="v3-plan-quick" aria-label="单词与测评">
          <button type="button" data-route="words">记单词</button>
          <button type="button" data-route="assessment-entry">测评记录</button>
        </nav>
      </div>
    </section>
    ${startCard(plan, basis)}
    <details class="v3-plan-overview v3-fold-line">
      <summary>查看完整学习路径 · 四个阶段</summary>
      ${stageTrack(plan, basis)}
    </details>`;
};

/** The place for the plan screen, with an empty journey until the screen is mounted. */
export const actionPlanView = (result: OptionalResult, profile: PlanProfile): Markup => html`
  <div class="v3-results v3-results-path" data-action-plan>
    ${planJourneyView(emptyActionPlan(result), { courses: [], result, profile })}
  </div>`;
