// One stage of the plan: how to work in it, and the planned courses.

import { html, type Markup } from '../core/markup';
import { isDone, type ActionPlan, type PlanBasis } from './action_plan';
import {
  activeStage,
  archiveSection,
  assignmentNote,
  courseRow,
  detailHeading,
  pageButton,
  plannedCourse,
} from './plan_pieces';
import { planEvidence } from './recommendations';
import type { StageId } from './stage_tasks';

/**
 * The advice texts are all built on each call, although only the one for the given stage is shown.
 * `Record<StageId, string>` makes the compiler demand a text for a newly added stage.
 */
const explanation = (stage: StageId, { result, profile }: PlanBasis): Markup => {
  const { listening, reading, goal } = planEvidence(result, profile);
  const advice: Record<StageId, string> = {
    prepare: '先认识片段中的关键词，带着问题开始观看。',
    watch: `${listening} ${reading}`,
    listen: listening,
    express: goal,
  };
  const hint = stage === 'express' ? '口语与写作是自由练习，不计入测评成绩。' : '先完成一小段，再根据感受调整节目。';
  return html`
    <section class="v3-plan-explanation">
      <h2>这一阶段怎么学</h2>
      <p>${advice[stage]}</p>
      <p class="v3-plan-hint">${hint}</p>
    </section>`;
};

/**
 * A blocked course returns before its ticks are counted, so its row offers only a way to the old
 * records and shows no progress.
 */
const stageRow = (plan: ActionPlan, courseId: string, basis: PlanBasis): Markup => {
  const planned = plannedCourse(plan, courseId, basis);
  const button = (label: string) => html`<button type="button" data-plan-course="${courseId}">${label}</button>`;
  if (planned.blocked) return courseRow(planned.course, '本期暂不可开始，原记录保留', button('记录'));
  // With two tasks, no tick gives 开始, one gives 继续 and two give 回看. The test for completion has to
  // come first, because two ticks also satisfy `done > 0`. The 2 in the status is fixed text, so
  // it must change if a stage ever gets another number of tasks.
  const done = planned.tasks.filter(({ id: taskId }) => isDone(plan, { courseId, taskId }, basis)).length;
  const label = done === planned.tasks.length ? '回看' : done > 0 ? '继续' : '开始';
  const status = `本阶段 ${done} / 2 项 · ${planned.recommendation ? '推荐试学' : '自主选课'}`;
  return courseRow(planned.course, status, button(label), assignmentNote(planned));
};

/**
 * Takes the place of the list when the plan holds no courses, and leads to the picker instead.
 */
const shortage = (): Markup => html`
  <div class="v3-empty">
    <p data-plan-shortage>暂时没有适合的推荐内容。可以先自主选择感兴趣的节目。</p>
    ${pageButton('picker', '自主选择节目', 'v3-primary')}
  </div>`;

/**
 * The archive stands below the list in either case, so it is also reached from a plan without
 * courses.
 */
export const stagePage = (plan: ActionPlan, basis: PlanBasis): Markup => {
  const { id, name, caption } = activeStage(plan);
  return html`
    ${detailHeading(name, caption)}
    ${explanation(id, basis)}
    <section>
      <header class="v3-plan-list-heading">
        <h2>本阶段学习列表</h2>
        ${pageButton('picker', '＋ 添加节目', 'v3-link')}
      </header>
      ${plan.courseIds.length > 0 ? plan.courseIds.map((courseId) => stageRow(plan, courseId, basis)) : shortage()}
    </section>
    ${archiveSection(plan, basis)}
    <p class="v3-plan-hint">完成后由你勾选。记录按当前学习者保存在本机。</p>`;
};
