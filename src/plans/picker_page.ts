// The page on which the learner searches the catalogue, and puts courses into the plan or takes them out.

import type { Course } from '../catalogue/course';
import { suitsAge } from '../catalogue/eligibility';
import { remembered } from '../core/values/lazy';
import { html, type Markup, type MarkupValue } from '../core/markup';
import type { ActionPlan, PlanBasis } from './action_plan';
import { courseRow, detailHeading, pageButton, unavailableCourse } from './plan_pieces';

export const PICKER_STEP = 12;

export interface PickerSearch {
  text: string;
  /** How many rows are shown. */
  limit: number;
}

/** What suits the learner's age comes first. */
const orderedCourses = remembered(({ courses, profile }: PlanBasis): Course[] => {
  const fitting = new Set(courses.filter((course) => suitsAge(profile?.age, course)));
  return [...fitting, ...courses.filter((course) => !fitting.has(course))];
});

/** Of the ordered courses, one by one. */
const searchedTexts = remembered((basis: PlanBasis) =>
  orderedCourses(basis).map(({ title, titleZh, channel, category }) =>
    [title, titleZh, channel, category].join(' ').toLowerCase(),
  ),
);

const pickerRow = (course: Course, { courseIds }: ActionPlan): Markup =>
  courseIds.includes(course.id)
    ? courseRow(course, '已选入本轮', html`<button type="button" data-plan-remove="${course.id}">移出</button>`)
    : courseRow(course, '自主选课', html`<button type="button" data-plan-add="${course.id}">选入</button>`);

/** The regions of the page that a search changes, by their attribute. */
export const pickerRegions = (plan: ActionPlan, basis: PlanBasis, { text, limit }: PickerSearch) => {
  const term = text.trim().toLowerCase();
  const courses = orderedCourses(basis);
  const matches = term ? courses.filter((_, place) => searchedTexts(basis)[place]!.includes(term)) : courses;
  // Planned courses that have left the catalogue are listed, too, because the learner could not remove them otherwise.
  const gone = plan.courseIds.filter((courseId) => !term && courses.every(({ id }) => id !== courseId));
  const shown = [...gone.map(unavailableCourse), ...matches.slice(0, limit)];
  const rows = shown.map((course) => pickerRow(course, plan));
  return {
    'data-plan-count': `${matches.length} 期可浏览 · 已选 ${plan.courseIds.length} 期`,
    'data-plan-catalog': rows.length > 0 ? rows : html`<p class="v3-plan-hint">没有找到对应节目，换个关键词试试。</p>`,
    'data-plan-more-slot':
      matches.length > limit && html`<button type="button" class="v3-secondary" data-plan-more>查看更多节目</button>`,
  } satisfies Record<string, MarkupValue>;
};

export const pickerPage = (plan: ActionPlan, basis: PlanBasis, search: PickerSearch): Markup => {
  const regions = pickerRegions(plan, basis, search);
  const isEmpty = plan.courseIds.length === 0;
  return html`
    ${detailHeading('选择本轮节目', '每期都可按四个阶段逐步学习，可选多期。')}
    <p class="v3-plan-hint">自主选课，请按自己的兴趣与年龄选择；观看权限以原节目为准。</p>
    <div class="v3-plan-search">
      <label class="v4-search">
        <input type="search" data-plan-search aria-label="搜索节目" placeholder="节目名、标题或主题" autocomplete="off"
          value="${search.text}">
      </label>
    </div>
    <div class="v3-plan-picker-actions">
      <p data-plan-count>${regions['data-plan-count']}</p>
      <button type="button" class="v3-primary" data-plan-continue ${isEmpty && 'disabled'}>继续学习 →</button>
    </div>
    <div data-plan-catalog>${regions['data-plan-catalog']}</div>
    <div data-plan-more-slot>${regions['data-plan-more-slot']}</div>
    ${pageButton('stage', '进入本阶段学习列表 →', 'v3-primary')}`;
};
