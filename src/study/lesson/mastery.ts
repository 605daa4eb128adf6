// When a course counts as completed: most of it watched, most steps confirmed, and the learner's own word for it.

import type { Course } from '../../catalogue/course';
import { courseProgress } from '../../core/learning/courses';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import { isLearningComplete, mastery, reachesMastery, type ProgressEntry } from '../../core/learning/progress_merge';
import { classes, html, type Markup } from '../../core/markup';
import { clamp } from '../../core/values/numbers';
import { asNumber } from '../../core/values/outside';
import { courseMethod } from './method_navigator';

export const courseMasteryModel = (course: Course) => {
  const entry = courseProgress(course) ?? {};
  const duration = asNumber(entry.duration) || (course.durationMinutes ?? 0) * 60;
  const played = asNumber(entry.watchPercent) || (duration && (asNumber(entry.time) / duration) * 100);
  const percent = clamp(played, 0, 100);
  const methodSteps = courseMethod(course).completedStepIds.length;
  const masteryCompleted = isLearningComplete(entry);
  return {
    watchPercent: Math.round(percent),
    methodSteps,
    methodTotal: METHOD_STEP_IDS.length,
    masteryCompleted,
    masteryReady: !masteryCompleted && reachesMastery({ watchPercent: percent, methodSteps }),
  };
};

const editedEntry = (course: Course): ProgressEntry => ({
  ...courseProgress(course),
  courseId: course.id,
  methodTotal: METHOD_STEP_IDS.length,
  completionVersion: 2,
  updatedAt: new Date().toISOString(),
});

/** After a step was completed or reopened. A completed course stays so. */
export const entryWithSteps = (course: Course): ProgressEntry => {
  const { methodSteps, masteryCompleted } = courseMasteryModel(course);
  const entry = { ...editedEntry(course), methodSteps };
  return {
    ...entry,
    masteryReady: masteryCompleted || reachesMastery(entry),
    masteryCompleted,
    completed: masteryCompleted,
  };
};

export const masteredEntry = (course: Course): ProgressEntry => {
  const model = courseMasteryModel(course);
  const entry = editedEntry(course);
  return {
    ...entry,
    watchPercent: Math.max(mastery.watchPercent, asNumber(entry.watchPercent) || model.watchPercent),
    methodSteps: Math.max(mastery.methodSteps, asNumber(entry.methodSteps) || model.methodSteps),
    masteryReady: true,
    masteryCompleted: true,
    completed: true,
    completedAt: entry.completedAt || entry.updatedAt,
  };
};

const figure = (name: string, value: string, done: boolean): Markup =>
  html`<div class="${done && 'is-done'}"><dt>${name}</dt><dd>${value}</dd></div>`;

export const renderCourseMasteryPanel = (course: Course): Markup => {
  const { watchPercent, methodSteps, methodTotal, masteryCompleted: done, masteryReady } = courseMasteryModel(course);
  return html`
    <section class="${classes('lm-mastery course-mastery-card', done && 'is-complete', masteryReady && 'is-ready')}"
      aria-label="本课完成条件">
      <h2>${done ? '本课已完成' : '本课进度'}</h2>
      <details>
        <summary>完成条件</summary>
        <p>播放进度达到 80%，并自行确认完成六步法中的至少 4 步，再确认完成本课。播放位置和步骤记录不代表已听懂或掌握。</p>
      </details>
      <dl>
        ${figure('播放进度', `${watchPercent}%`, watchPercent >= mastery.watchPercent)}
        ${figure('学习步骤', `${methodSteps}/${methodTotal}`, methodSteps >= mastery.methodSteps)}
      </dl>
      <button type="button" data-action="completePlannedCourse"
        ${!done && !masteryReady && 'disabled'}>${done ? '已完成' : '完成本课'}</button>
    </section>`;
};
