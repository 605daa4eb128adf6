// How the legacy learning pages show a course and a path.

import { joinMeta } from '../../core/values/labels';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { classes, html, type Markup } from '../../core/markup';
import {
  learningUpgradeCourseStatus,
  learningUpgradeLevelLabel,
  learningUpgradeMinutes,
  type HomeCourse,
} from '../model/home_courses';
import type { LearningPath, PathCourse } from '../model/learning_paths';
import { buttonOverCard, learningUpgradeIcon, opensCourse, opensPath, percentBar, tags, toneClasses } from './frame';

/**
 * Limits both the audience labels and the stacked covers.
 */
const MOST_ON_PATH_CARD = 3;
/** From here on the bar would look full, although the course is not. */
const NEARLY_DONE_PERCENT = 95;

export const courseFacts = ({ channel, durationMinutes }: HomeCourse): string =>
  joinMeta([channel, learningUpgradeMinutes(durationMinutes)]);

/**
 * The result of `courseFacts` goes in as a single part, with the level after it.
 */
export const courseFactsWithLevel = (course: HomeCourse): string =>
  joinMeta([courseFacts(course), learningUpgradeLevelLabel(course.level)]);

/**
 * Without a poster the fallback class is there from the start; with one that fails to load,
 * `dropFailedImage` adds the same class later. It finds the cover by its class name, so the two
 * must keep agreeing. The channel name stays in either case.
 */
export const learningUpgradeCoursePoster = ({ poster, channel }: HomeCourse): Markup => html`
  <span class="${classes('learning-upgrade-course-cover', !poster && 'learning-upgrade-course-cover--fallback')}"
    data-learning-upgrade-channel="${channel}">
    ${poster && html`<img src="${poster}" alt="" loading="lazy" decoding="async">`}<span>${channel}</span>
  </span>`;

/** A page's main course: its picture, with the rest beside or below it. */
export const leadCard = (picture: Markup, copy: Markup): Markup =>
  html`<article class="learning-upgrade-card learning-upgrade-lead">${picture}<div>${copy}</div></article>`;

/**
 * A stated count wins over the listed courses, which may be fewer: 12 stated and 3 listed give 12.
 * A count of 0 falls back to the list, which `??` would not do.
 */
export const pathCourseCount = ({ courseCount, courses }: LearningPath): number => courseCount || courses.length;

/**
 * The covers are a sample, the number beside them is the whole: a path of 8 courses shows three
 * covers and "8 课". They are hidden from screen readers, which get the number instead. A path at 0
 * percent has no bar at all.
 */
const learningUpgradePathCard = (path: LearningPath): Markup => {
  const { id, tone, eyebrow, title, description, audienceLabels, courses, durationWeeks, percent } = path;
  return html`
    <article class="learning-upgrade-card learning-upgrade-path ${toneClasses(tone)}">
      ${buttonOverCard(opensPath(id), `查看${title}`)}
      <header><small>${eyebrow}</small>${learningUpgradeIcon('arrow')}</header>
      <h3>${title}</h3>
      <p>${description}</p>
      ${tags(audienceLabels.slice(0, MOST_ON_PATH_CARD))}
      <footer>
        <span class="learning-upgrade-stack" aria-hidden="true">
          ${courses.slice(0, MOST_ON_PATH_CARD).map(learningUpgradeCoursePoster)}
        </span>
        <span>${pathCourseCount(path)} 课</span><span>${durationWeeks} 周</span>
      </footer>
      ${percent > 0 && html`<div class="learning-upgrade-progress">${percentBar(percent)}<span>${percent}%</span></div>`}
    </article>`;
};

export const pathGrid = (paths: readonly LearningPath[]): Markup =>
  html`<div class="learning-upgrade-grid">${paths.map(learningUpgradePathCard)}</div>`;

/**
 * Any progress above 0 turns the label of the button from "开始" to "继续" and passes true to
 * `opensCourse`, so wording and behaviour change together. At 40 percent the row shows a bar; at
 * 0, and from 95 on, the status label stands alone. The check mark depends on the status key, not
 * on the percentage, so a course at 96 percent does not get one unless its status is "completed".
 */
export const learningUpgradeCourseRow = (course: PathCourse, progress: ProgressMap): Markup => {
  const { key, label, percent } = learningUpgradeCourseStatus(course, progress);
  const { id, title, learningUpgradeOptional, learningUpgradeFocus, summaryZh, category } = course;
  // The description is the first text that is not empty, from the path's own focus to a general
  // phrase, so the paragraph is never blank.
  return html`
    <article class="learning-upgrade-row learning-upgrade-row--${key}">
      ${buttonOverCard(opensCourse(id, percent > 0), `${percent > 0 ? '继续' : '开始'}${title}`)}
      ${learningUpgradeCoursePoster(course)}
      <div>
        <small>${joinMeta([courseFacts(course), learningUpgradeOptional && '选修挑战'])}</small>
        <h4>${title}</h4>
        <p>${learningUpgradeFocus || summaryZh || category || '真实英语精听课程'}</p>
      </div>
      <footer>
        <i>${key === 'completed' && learningUpgradeIcon('check')}</i><b>${label}</b>
        ${percent > 0 && percent < NEARLY_DONE_PERCENT && percentBar(percent)}
      </footer>
    </article>`;
};
