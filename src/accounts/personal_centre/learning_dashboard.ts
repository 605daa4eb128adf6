// The block "课程与学习计划", which stands below the word dashboard and leads to the other ways of learning.

import type { Course } from '../../catalogue/course';
import { html, type Markup } from '../../core/markup';
import { renderV4Icon } from '../../core/shell/icons';

/**
 * `as const` keeps each route and icon as its literal name instead of a plain string, and the type
 * of a tile is derived from this list. A new entry appears as a tile without further code.
 */
const trainings = [
  { route: 'assessment-entry', icon: 'difficulty', title: '测评与路径', line: '找到适合自己的起点' },
  { route: 'continuous', icon: 'mic', title: '跟读训练', line: '一句一句，练好表达' },
  { route: 'review', icon: 'review', title: '词句复习', line: '回顾原句与学习记录' },
  { route: 'my-plan', icon: 'list', title: '学习计划', line: '安排今天的学习' },
] as const;

const trainingTile = ({ route, icon, title, line }: (typeof trainings)[number]) => html`
  <button type="button" data-route="${route}">${renderV4Icon(icon)}<b>${title}</b><small>${line}</small></button>`;

/**
 * With a course, the button carries its id and asks to resume; without one, the link leads to the
 * library. The title is shown as the course holds it, without knownCourseTitle.
 */
const wayOn = (recent: Course | undefined): Markup =>
  recent
    ? html`
      <p>${recent.title}</p>
      <button type="button" class="v3-primary" data-route="learn" data-course="${recent.id}" data-resume="true">
        从上次的位置继续 →
      </button>`
    : html`
      <p>还没有正在学习的课程。</p>
      <button type="button" class="v3-link" data-route="library">发现感兴趣的内容 ›</button>`;

/** `recent` is the course that was studied last. */
export const learningDashboard = ({ recent }: { recent?: Course }): Markup => html`
  <details class="v3-fold-line" data-v3-learning-tools>
    <summary>课程与学习计划</summary>
    <section><h2>继续学习</h2>${wayOn(recent)}</section>
    <nav aria-label="学习训练">${trainings.map(trainingTile)}</nav>
  </details>`;
