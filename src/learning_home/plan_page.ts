// "我的计划": the action plan, and for a learner without a start assessment what a listening placement has planned.

import { isCompletedCourse } from '../accounts/progress/completion';
import { fullCourseTitle } from '../catalogue/cards/course_title';
import { missingCatalogue } from '../catalogue/discovery/page';
import { dayOf } from '../core/values/device_days';
import { joinMeta } from '../core/values/labels';
import { sum } from '../core/values/numbers';
import type { AssessmentResult } from '../core/learning/assessment_result';
import { catalogCourse } from '../core/learning/courses';
import type {
  PersonalCourseAssignment,
  PersonalLearningPlan,
  PlacementResult,
} from '../core/learning/placement_records';
import { html, type Markup, type MarkupValue } from '../core/markup';
import { browserLearnerId, learnerUrl } from '../core/session/learner_scope';
import { v3Frame } from '../core/shell/frame';
import type { AppState } from '../core/state';
import { actionPlanView } from '../plans/journey_page';
import { reasonBesideZone } from '../plans/personal/course_fit';
import type { StoredPlan } from '../plans/stored_plan';

/**
 * The card's heading is an h1 announced at level two through aria-level, in line with the h2
 * headings of the other cards. An empty bankVersion reads 待核实. The last line depends on
 * browserLearnerId: with an id the records are said to belong to the current learner, without one
 * to the original account.
 */
const resultCard = ({ level, levelLabel, completedAt, bankVersion }: PlacementResult): Markup => html`
  <article class="v3-card v3-plan-result">
    <h1 aria-level="2">${level} · 听力参考</h1>
    <p>${levelLabel}</p>
    <p>测评完成 ${dayOf(completedAt)} · 题包 ${bankVersion || '待核实'}</p>
    <p>${browserLearnerId() ? '本页记录仅属于当前学习者。' : '本页记录属于原账号；可从学习者档案进入独立空间。'}</p>
  </article>`;

const shortageCard = (): Markup => html`
  <article class="v3-card v3-plan-start">
    <h2>暂时没有更多合适素材</h2>
    <p>测评与偏好已保存；当前候选未通过完整适龄、授权及配套审核，不凑数生成课程。</p>
    <button type="button" data-route="learning">先复习已学内容 ›</button>
    <button type="button" data-route="library">自由浏览节目 ›</button>
  </article>`;

/** Which days of study a course takes up, if the plan says how many it needs. */
const daysLabel = (rows: PersonalCourseAssignment[], index: number): string => {
  // The running total through this row is its last day, and the row's own share leads back to its
  // first. With splitDays of 2, 1 and 3 the rows read 第 1–2 天, 第 3 天 and 第 4–6 天.
  const last = sum(rows.slice(0, index + 1).map(({ splitDays }) => splitDays));
  const first = last - rows[index]!.splitDays + 1;
  // A row with splitDays 0 has a first day one past its last, so it gets no label.
  if (first > last) return '';
  return first === last ? `第 ${last} 天` : `第 ${first}–${last} 天`;
};

/**
 * Serves as a map callback, so index and rows come from the array being mapped. The number shown
 * and the days in daysLabel both rest on that same array.
 */
const assignmentRow = (
  assignment: PersonalCourseAssignment,
  index: number,
  rows: PersonalCourseAssignment[],
): Markup => {
  const { courseId, reason, zoneLabel, estimatedMinutes } = assignment;
  const course = catalogCourse(courseId);
  // A course that is no longer in the catalogue keeps its place. The rows after it keep their
  // numbers, and its splitDays still count towards their days.
  if (!course) {
    return html`
      <li class="is-gone">
        <b>${index + 1}</b>
        <div><h3>原计划内容暂不可用</h3><p>学习记录和原推荐理由保留：${reason}</p></div>
      </li>`;
  }
  return html`
    <li>
      <b>${isCompletedCourse(courseId) ? html`<span aria-label="已完成">✓</span>` : index + 1}</b>
      <div>
        <h3><a href="#content/${courseId}" data-route="content" data-course="${courseId}">${fullCourseTitle(course)}</a></h3>
        <p>${joinMeta([zoneLabel, daysLabel(rows, index), `预计 ${estimatedMinutes} 分钟`])}</p>
        <p>${reasonBesideZone(assignment)}</p>
      </div>
    </li>`;
};

/**
 * Without a plan each field is undefined: goal and interest read 待选择, no daily minutes are given
 * and the version is 1.
 */
const preferencesCard = (plan: PersonalLearningPlan | null): Markup => {
  const { goalLabel, interestLabel, dailyMinutes, revision } = plan ?? {};
  const wishes = [goalLabel || '待选择', interestLabel || '待选择', dailyMinutes && `每天 ${dailyMinutes} 分钟`];
  return html`
    <article class="v3-card v3-plan-preferences">
      <h2>我的偏好</h2>
      <p>${joinMeta(wishes)}</p>
      <a class="v3-link" href="${learnerUrl('./assessment#personalize')}">调整目标、时间与兴趣 ›</a>
      <p>计划版本 ${revision || 1} · 调整后保留原来的学习记录</p>
    </article>`;
};

const placedPlan = (result: PlacementResult, plan: PersonalLearningPlan | null): MarkupValue => {
  // Null rows must go before the map, since assignmentRow and daysLabel read fields of each row.
  // Numbering then runs on without gaps.
  const rows = plan?.courseAssignments.filter((row) => row !== null).map(assignmentRow) ?? [];
  // With no plan, or a plan without rows, the shortage card takes the place of the list; the two
  // are never shown together.
  return [
    resultCard(result),
    rows.length === 0 && shortageCard(),
    rows.length > 0 && html`<ol class="v3-plan-courses">${rows}</ol>`,
    preferencesCard(plan),
  ];
};

/** Puts a journey between the summary of a result and the note on its material. */
type ResultSurround = (result: AssessmentResult, journey: Markup) => Markup;

export const v3Plan = (state: AppState, stored: StoredPlan, withResult: ResultSurround): Markup => {
  const { authed, v3Profile, v3Catalog } = state;
  // Without the catalogue the plan would report each of its courses as gone.
  if (!v3Catalog?.length) return v3Frame('我的计划', missingCatalogue(state), { titleIsHeading: true });
  // An assessment result takes precedence: the stored placement is looked at only when there is
  // none.
  const result = v3Profile?.latestResult;
  const journey = actionPlanView(result, v3Profile?.profile);
  // Signed in, the journey stands alone. Otherwise the caller's withResult puts the result around
  // it.
  if (result) return authed ? v3Frame('学习计划', journey) : v3Frame('我的计划', withResult(result, journey));
  const { placementResult, personalPlan } = stored;
  // Without a placement result the page holds just the journey, even if a personal plan is stored.
  return v3Frame('我的计划', [journey, placementResult && placedPlan(placementResult, personalPlan)]);
};
