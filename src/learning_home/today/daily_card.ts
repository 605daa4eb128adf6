// The home page's card "今天怎么学": the course of the day, the two reviews, and what is known of the level.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { ClickRule } from '../../core/clicks';
import { durationLabel, joinMeta } from '../../core/values/labels';
import { isCatalogAwaited } from '../../core/learning/courses';
import { html, type Markup } from '../../core/markup';
import { go } from '../../core/routing/router';
import type { View } from '../../core/routing/routes';
import { chevron } from '../../core/shell/icons';
import { state } from '../../core/state';
import type { TodayPlanSummary } from '../../plans/current_plan';
import { nextEpisodeTexts, type NextEpisode } from '../../plans/next_episode';
import type { LearningHomeOptions } from '../model/home_options';

/**
 * The plan is optional; without one the card still offers a course and only leaves out the plan's
 * count.
 */
export type TodayModel = LearningHomeOptions & { actionPlan?: TodayPlanSummary };

/**
 * Typing the route as View makes the compiler refuse a name that is not a view.
 */
export const homeLink = (route: View, label: string): Markup =>
  html`<button type="button" class="home112-link" data-route="${route}">${label} ›</button>`;

/**
 * The plan's count appears only if the offered course is part of the plan. It counts the whole
 * plan: with 2 of 5 items done it reads 2 / 5, whichever course is offered.
 */
const offeredCourse = ({ course, reason }: NextEpisode, plan?: TodayPlanSummary): Markup => {
  // The reason sets the wording and also the resume attribute, which is true only for 'continue'.
  // String() turns it into text, since these templates use a bare false to print nothing.
  const { label, button } = nextEpisodeTexts[reason];
  return html`
    <p class="home112-course-label">
      <span>▷ ${label}</span>
      ${plan?.courseIds.includes(course.id) && html`<span>计划 ${plan.completed} / ${plan.total} 项</span>`}
    </p>
    <h3 title="${fullCourseTitle(course)}">${fullCourseTitle(course)}</h3>
    <p>${joinMeta([course.channel, durationLabel(course.durationMinutes)])}</p>
    <button type="button" class="home112-primary" data-learning-upgrade-action="course"
      data-learning-upgrade-course-id="${course.id}" data-learning-upgrade-resume="${String(reason === 'continue')}">
      <span aria-hidden="true">▷ </span>${button}<span aria-hidden="true"> →</span>
    </button>`;
};

const missingCourse = (catalogFailed: boolean): Markup => {
  // Checked before the failure, so that a catalogue still on its way is announced as loading even
  // if the caller passes catalogFailed.
  if (isCatalogAwaited()) return html`<h3>正在载入节目…</h3>`;
  return html`
    <h3>${catalogFailed ? '节目暂时未能加载' : '从一段原声开始'}</h3>
    <p>到资源库挑选感兴趣的节目</p>
    <button type="button" class="home112-primary" data-route="library">浏览资源库 →</button>`;
};

/**
 * A count of 0 changes only the small text. Both buttons stay usable, because saved sentences and
 * words can be opened when none is due.
 */
export const reviewButtons = ({ dueSentences, dueWords }: TodayModel['review']): Markup => html`
  <div class="home112-reviews">
    <button type="button" data-home-review="sentences">
      <strong>复听难句</strong>
      <small>${dueSentences > 0 ? `${dueSentences} 句待复习` : '收藏难句，随时回听'}</small>${chevron()}
    </button>
    <button type="button" data-home-review="words">
      <strong>词卡复习</strong>
      <small>${dueWords > 0 ? `${dueWords} 个词待复习` : '查看收藏的词句'}</small>${chevron()}
    </button>
  </div>`;

/**
 * The course, the plan and the review counts come from the model, while the caller decides on
 * assessed and catalogFailed. The header promises a lesson as soon as there is one or the
 * catalogue is still awaited; otherwise it asks the learner to choose.
 */
export const dailyCard = (
  { next, actionPlan, review }: TodayModel,
  assessed: boolean,
  catalogFailed = false,
): Markup => html`
  <section class="home112-paper home112-daily">
    <header>
      <h2>今天怎么学</h2>
      <p>${next || isCatalogAwaited() ? '一课、一遍复听、一轮复习' : '先选一课，按自己的节奏开始'}</p>
      ${homeLink('my-plan', '我的计划')}
    </header>
    <article class="home112-course">
      ${next ? offeredCourse(next, actionPlan) : missingCourse(catalogFailed)}
    </article>
    ${reviewButtons(review)}
    <footer class="home112-level">
      <span>${assessed ? '测评记录已保存' : '还不确定适合的难度？'}</span>
      ${assessed && homeLink('assessment-entry', '查看测评')}${homeLink('levels', '等级指南')}
    </footer>
  </section>`;

export const homeReviewRule: ClickRule = {
  name: 'home-review',
  selector: '[data-home-review]',
  act: (control) => {
    // Stored before go(), so that the choice is already in place when the review view opens. Any
    // value other than 'words' counts as sentences.
    state.pendingHomeReview = control.dataset.homeReview === 'words' ? 'words' : 'sentences';
    go('review');
  },
};
