// The learner's progress in the open course, and the button that completes it.

import { courseCompletion } from '../../accounts/progress/completion';
import type { Course } from '../../catalogue/course';
import { METHOD_STEP_IDS } from '../../core/learning/method_steps';
import { classes, html, type Markup } from '../../core/markup';

/**
 * `value` comes ready for display, with its unit or total, and `done` only affects the class.
 */
const figure = (name: string, value: string, done: boolean): Markup =>
  html`<div class="${done && 'is-done'}"><dt>${name}</dt><dd>${value}</dd></div>`;

/**
 * All conditions come from `courseCompletion`, so the panel decides nothing itself. The button is
 * disabled only while the course is neither done nor ready. The steps figure turns done once
 * `missingSteps` is 0, which can be at 4/6, because the total counts all steps and not the
 * required ones. `showMethodProgress` builds this markup again and carries over whether the
 * details were open.
 */
export const renderCourseMasteryPanel = (course: Course): Markup => {
  const { watchPercent, methodSteps, isWatched, missingSteps, isComplete: done, isReady } = courseCompletion(course);
  return html`
    <section class="${classes('lm-mastery course-mastery-card', done && 'is-complete', isReady && 'is-ready')}"
      aria-label="本课完成条件">
      <h2>${done ? '本课已完成' : '本课进度'}</h2>
      <details>
        <summary>完成条件</summary>
        <p>播放进度达到 80%，并自行确认完成六步法中的至少 4 步，再确认完成本课。播放位置和步骤记录不代表已听懂或掌握。</p>
      </details>
      <dl>
        ${figure('播放进度', `${watchPercent}%`, isWatched)}
        ${figure('学习步骤', `${methodSteps}/${METHOD_STEP_IDS.length}`, missingSteps === 0)}
      </dl>
      <button type="button" data-action="completePlannedCourse"
        ${!done && !isReady && 'disabled'}>${done ? '已完成' : '完成本课'}</button>
    </section>`;
};
