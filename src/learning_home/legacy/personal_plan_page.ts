// "我的学习计划" in the legacy interface: the plan that follows a listening placement, or the step that is still missing.

import { suitsAge } from '../../catalogue/eligibility';
import { dayOf } from '../../core/values/device_days';
import { joinMeta, twoDigits } from '../../core/values/labels';
import type {
  PersonalCourseAssignment,
  PersonalLearningPlan,
  PlacementResult,
} from '../../core/learning/placement_records';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { sum } from '../../core/values/numbers';
import { reasonBesideZone } from '../../plans/personal/course_fit';
import { VERIFIED_ONLY_POLICY } from '../../plans/personal/recommender';
import { learningUpgradeCourseStatus, type LearningCourseStatus } from '../model/home_courses';
import type { LearningHomeModel } from '../model/home_model';
import type { LearningPath, PathCourse } from '../model/learning_paths';
import { readTone } from '../model/path_tables';
import { currentPathId } from '../routes/route_tables';
import { courseFacts, leadCard, learningUpgradeCoursePoster } from './cards';
import { learningUpgradeRenderExperience } from './experience_choice';
import {
  action,
  button,
  heading,
  learningUpgradePageShell,
  note,
  notice,
  numberedItem,
  opensCourse,
  opensPath,
  percentBar,
  tags,
  toneClasses,
  withArrow,
} from './frame';

const OPEN_ROWS = 5;
const USUAL_DAYS_PER_WEEK = 5;

const feedbackLabels = { 'too-hard': '太难', 'too-easy': '太简单', 'not-interested': '不感兴趣' };

const personalize = action('assessment-personalize');

interface PlanItem {
  course: PathCourse;
  status: LearningCourseStatus;
  assignment: PersonalCourseAssignment | null | undefined;
}

const supportingPath = ({ pathId, pathTitle }: PersonalLearningPlan, paths: readonly LearningPath[]) => {
  const wanted = currentPathId(pathId);
  return paths.find(({ id }) => id === wanted) ?? paths.find(({ title }) => title === pathTitle) ?? paths[0];
};

/**
 * If all courses of the plan have left the catalogue, those of its path take their place, unless the plan admits only
 * reviewed courses.
 */
const plannedCourses = (plan: PersonalLearningPlan, { catalog, age }: LearningHomeModel, path?: LearningPath) => {
  const matched = plan.courseIds.flatMap((id) => catalog.find((course) => course.id === id) ?? []);
  return matched.length > 0 || plan.eligibilityPolicy === VERIFIED_ONLY_POLICY
    ? matched
    : (path?.courses ?? []).filter((course) => suitsAge(age, course));
};

const planHero = (plan: PersonalLearningPlan): Markup => {
  const dailyMinutes = plan.dailyMinutes || sum(plan.routine.map(({ minutes }) => minutes));
  return html`
    <header class="learning-upgrade-hero ${toneClasses(readTone(plan.tone))}">
      <small>我的学习计划</small>
      <h1>${plan.pathTitle}</h1>
      <p>每天 ${dailyMinutes} 分钟 · 每周 ${plan.daysPerWeek || USUAL_DAYS_PER_WEEK} 天 · ${plan.level} 起点</p>
      <details class="learner-disclosure v3-fold-line">
        <summary>调整目标与查看安排</summary>
        <div>
          <p>${plan.summary}</p>
          ${tags([plan.goalLabel, plan.interestLabel, `${plan.durationWeeks} 周`])}
          <p>下次画像复核：${dayOf(plan.nextReviewAt)}</p>
          <div class="learning-upgrade-pair">
            ${button('secondary', personalize, '调整计划')}${button('secondary', action('assessment'), '重新测试')}
          </div>
        </div>
      </details>
    </header>`;
};

const planProgress = (items: PlanItem[]): Markup => {
  const completed = items.filter(({ status }) => status.key === 'completed').length;
  return html`
    <section class="learning-upgrade-done" aria-label="当前计划进度">
      <h2>一步一步，走得更远</h2>
      <p><b>${completed}</b> <small>/ ${items.length} 课已完成</small></p>
      <progress max="${Math.max(1, items.length)}" value="${completed}" aria-label="计划课程完成进度"></progress>
      ${note('按已确认的学习完成记录计算，不把播放次数当作掌握程度。')}
    </section>`;
};

const effortLine = ({ zoneLabel, estimatedMinutes, splitDays }: PersonalCourseAssignment): string =>
  joinMeta([zoneLabel, `预计 ${estimatedMinutes} 分钟`, splitDays > 1 && `建议分 ${splitDays} 天完成`]);

const todaysCourse = ({ course, status, assignment }: PlanItem): Markup => {
  const reason = (assignment && reasonBesideZone(assignment)) || course.learningUpgradeFocus || course.summaryZh;
  const label = status.key === 'mastery' ? '确认本课完成' : '开始今天学习';
  return leadCard(
    learningUpgradeCoursePoster(course),
    html`
      <small>${courseFacts(course)}</small>
      <h3>${course.title}</h3>
      <p>${reason || '按六步精听法完成首听、逐句理解和跟读复述。'}</p>
      ${assignment && html`<p>${effortLine(assignment)}</p>`}
      ${button('primary', opensCourse(course.id), withArrow(label))}`,
  );
};

const stageFinished = (): Markup =>
  notice({
    icon: 'lock',
    title: '本阶段课程已经完成',
    text: '你的学习记录已经保存，可以复测或调整目标生成下一阶段。',
    controls: button('secondary', personalize, '生成下一阶段'),
  });

const rowButtonLabel = ({ key, percent }: LearningCourseStatus): string => {
  if (key === 'completed') return '复习';
  return percent > 0 ? '继续' : '学习';
};

const renderPlanQueueItem = ({ course, status, assignment }: PlanItem, position: number): Markup => html`
  <article class="learning-upgrade-queue learning-upgrade-queue--${status.key}">
    <span>${twoDigits(position + 1)}</span>
    <div>
      <small>${courseFacts(course)}</small>
      <h3>${course.title}</h3>
      <p>${(assignment && reasonBesideZone(assignment)) || '按当前等级与目标匹配'}</p>
      <small>${assignment?.zoneLabel || '主训练'} · ${status.label}</small>
    </div>
    <footer>
      <div role="group" aria-label="调整本课">
        ${Object.entries(feedbackLabels).map(
          ([feedback, label]) => html`
            <button type="button" ${action('plan-feedback')} data-learning-upgrade-course-id="${course.id}"
              data-learning-upgrade-feedback="${feedback}">${label}</button>`,
        )}
      </div>
      ${button('secondary', opensCourse(course.id, status.percent > 0), rowButtonLabel(status))}
    </footer>
  </article>`;

const matchedCourses = (items: PlanItem[]): Markup => {
  const rows = items.map(renderPlanQueueItem);
  const others = rows.splice(OPEN_ROWS);
  const folded = html`
    <details class="learner-disclosure v3-fold-line">
      <summary>查看其余 ${others.length} 课 <small>展开</small></summary>
      ${others}
    </details>`;
  return html`
    <section>
      ${heading('MATCHED FOR YOU', '为什么推荐这些课', `${items.length} 课 · 会根据完成记录与反馈继续调整`)}
      ${rows}${others.length > 0 && folded}
    </section>`;
};

const routineAndSkills = ({ routine, focusSkills }: PersonalLearningPlan): Markup => html`
  <div class="learning-upgrade-grid">
    <section>
      ${heading('DAILY ROUTINE', '每天怎样学')}
      <ol class="learning-upgrade-rules">
        ${routine.map(({ label, minutes }, position) => numberedItem(position + 1, label, `${minutes} 分钟`))}
      </ol>
    </section>
    <section>
      ${heading('FOCUS SKILLS', '优先补齐')}
      ${focusSkills.length === 0 && note('暂无')}
      ${focusSkills.map(
        ({ label, score }) =>
          html`<div class="learning-upgrade-skill"><span>${label}</span><b>${score}</b>${percentBar(score)}</div>`,
      )}
      ${focusSkills.length > 0 && note('后续课程会持续采集有效表现，不会因为单次波动频繁调整等级。')}
    </section>
  </div>`;

const roadmap = ({ phases, durationWeeks }: PersonalLearningPlan): Markup => html`
  <section>
    ${heading('FIRST STAGE', '第一阶段怎么推进', `${durationWeeks} 周完成一轮`)}
    <ol class="learning-upgrade-rules">
      ${phases.map(({ index, title, description }, position) =>
        numberedItem(index || position + 1, title, description, position === 0 ? '当前阶段' : ''),
      )}
    </ol>
  </section>`;

const planPage = (plan: PersonalLearningPlan, model: LearningHomeModel): Markup => {
  const itemOf = (course: PathCourse): PlanItem => ({
    course,
    status: learningUpgradeCourseStatus(course, model.progress),
    assignment: plan.courseAssignments.find((assignment) => assignment?.courseId === course.id),
  });
  const path = supportingPath(plan, model.paths);
  const items = plannedCourses(plan, model, path).map(itemOf);
  const today = model.next && itemOf(model.next.course);
  return html`
    ${planHero(plan)}${planProgress(items)}
    <section>
      ${heading('TODAY', '今日主课', '按完成记录推进，不要求一次学完整期')}${today ? todaysCourse(today) : stageFinished()}
    </section>
    ${matchedCourses(items)}${routineAndSkills(plan)}${roadmap(plan)}
    ${notice({
      eyebrow: 'CURATED SUPPORT',
      title: `你的计划主要使用「${path?.title ?? plan.pathTitle}」专题课程`,
      text: '专题路线是课程内容组合；“我的学习计划”会根据你的等级、目标和学习表现决定具体顺序。',
      controls: path && button('secondary', opensPath(path.id), withArrow('查看专题课程')),
    })}
    ${note(plan.disclaimer || '本计划用于课程匹配和训练安排，不代表考试成绩预测。')}`;
};

const pendingPage = ({ level, cseReference }: PlacementResult): Markup => html`
  <section class="learning-upgrade-hero">
    <aside><small>当前起点</small><b>${level}</b><span>${cseReference}</span></aside>
    <small>PLACEMENT COMPLETE</small>
    <h1>测试完成，最后定制你的学习方式。</h1>
    <p>再选择学习目标、每天可用时间和内容兴趣，系统就会生成第一阶段学习计划。</p>
    ${button('primary', personalize, withArrow('完成 3 个选择'))}
  </section>`;

const planContent = (model: LearningHomeModel): MarkupValue => {
  const { placementResult, personalPlan, forceExperience, experiencePreferences } = model;
  if (!placementResult || forceExperience) return learningUpgradeRenderExperience(experiencePreferences);
  return personalPlan ? planPage(personalPlan, model) : pendingPage(placementResult);
};

export const learningUpgradeRenderPersonalPlan = (model: LearningHomeModel): Markup =>
  learningUpgradePageShell('personal-plan', planContent(model));
