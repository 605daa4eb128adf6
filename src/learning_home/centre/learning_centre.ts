// The learning centre: a frame with the tabs "我的课程" and "待复习", and the controls that move between its pages.

import type { ClickRule } from '../../core/clicks';
import { closestTo, findByAttribute, revealSection } from '../../core/elements';
import { nextFrame } from '../../core/lifetime';
import { html, insertMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { go } from '../../core/routing/router';
import { v3Enabled } from '../../core/shell/appearance';
import { appShell } from '../../core/shell/frame';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import {
  COURSES_PER_PAGE,
  learningCenterUI,
  learningPositionKey,
  returnsToLearning,
  returnToLearning,
  SCOPE_SELECTOR,
  type LearningTab,
} from './centre_state';
import { dueBadge, learningReviewModel, renderJournalReview } from './due_review';
import { renderLearningCourses } from './my_courses_view';
import { fillArchive, renderReviewArchive } from './review_archive';
import type { ReviewScopeModel } from './review_scope';

/**
 * Draws the learning page with its two tabs, and turns clicks, arrow keys and the course filter
 * into moves between pages. One review model feeds both the badge on the review tab and the panel
 * below it, so their figures agree. learningCenterUI holds the chosen tab, the length of the
 * course lists and where the focus belongs after a move; the handlers for tabs and filter set that
 * focus before they navigate. showRequestedSection and offerWayBack work on a surface that has
 * already been drawn.
 */
const toolsRow = (): Markup => html`
  <div class="lc-tools">
    <button type="button" data-route="words">
      <strong>单词<span aria-hidden="true"> ›</span></strong><small>收藏词 · 不熟悉的词 · 每日复习</small>
    </button>
    <nav aria-label="学习工具">
      <button type="button" data-route="assessment-entry">起点测评</button>
      <button type="button" data-route="continuous">连续跟读</button>
    </nav>
  </div>`;

/**
 * Separate from the tab button, because a journal change redraws just this label inside the
 * existing button.
 */
export const reviewTabLabel = (model: ReviewScopeModel): Markup => html`待复习${dueBadge(model)}`;

/**
 * The selected tab alone is in the Tab order; the other has tabindex -1 and is reached with the
 * arrow keys.
 */
const tabButton = (tab: LearningTab, label: MarkupValue): Markup => {
  const selected = tab === learningCenterUI.tab;
  return html`
    <button type="button" role="tab" class="v3-tab" id="lc-tab-${tab}" data-learning-tab="${tab}"
      aria-selected="${String(selected)}" aria-controls="lc-panel-${tab}"
      tabindex="${selected ? 0 : -1}">${label}</button>`;
};

/**
 * The content is a function, so the hidden panel costs nothing to build. Its empty element is
 * still drawn, since the aria-controls of its tab must name an existing id.
 */
const tabPanel = (tab: LearningTab, content: () => MarkupValue): Markup => {
  const selected = tab === learningCenterUI.tab;
  return html`
    <div role="tabpanel" id="lc-panel-${tab}" aria-labelledby="lc-tab-${tab}" ${!selected && 'hidden'}>
      ${selected && content()}
    </div>`;
};

export const renderLearningCentre = (): Markup => {
  // Needed on the courses tab as well, because the badge of the review tab is visible there.
  const model = learningReviewModel();
  const courses = () => renderLearningCourses(state.courses, state.progress, state.catalogError);
  // The inner div holds the review section alone. A journal change updates the content of the
  // section's parent, so an archive placed in the same div would be caught up in that update.
  const review = () => html`<div id="experience-review">${renderJournalReview(model)}</div>${renderReviewArchive()}`;
  const frame = html`
    <section class="lc-centre" data-learning-center data-learning-key="${learningPositionKey()}">
      <header><h1>学习</h1><p>继续上次，记牢所学。</p></header>
      <div class="lc-tabs" role="tablist" aria-label="学习内容">
        ${tabButton('courses', '我的课程')}${tabButton('review', reviewTabLabel(model))}
      </div>
      ${tabPanel('courses', courses)}${tabPanel('review', review)}
    </section>`;
  return appShell([v3Enabled() && toolsRow(), frame]);
};

const homeReviewTargets = { words: '.journal-word-review', sentences: '.lc-sentences .lt-task' };

/**
 * For a link that names a section of the page. It waits a frame, because the place noted on the last visit is restored
 * first.
 */
export const showRequestedSection = (surface: HTMLElement): void => {
  // Both requests are taken and cleared before the frame is awaited. Another drawing in the
  // meantime then finds nothing pending and does not scroll a second time.
  const { pendingHomeReview: round, requestedSection: archiveId } = state;
  if (!round && !archiveId) return;
  state.pendingHomeReview = undefined;
  state.requestedSection = undefined;
  nextFrame(() => {
    // The learner may have moved to another page during the frame.
    if (state.view !== 'review') return;
    if (round) surface.querySelector(homeReviewTargets[round])?.scrollIntoView({ block: 'center' });
    const section = archiveId && findByAttribute(surface, 'id', archiveId);
    if (!section) return;
    // The order matters: fillArchive ignores a closed disclosure, and revealSection should find
    // the section at its full height.
    if (section instanceof HTMLDetailsElement) section.open = true;
    fillArchive(section);
    revealSection(section);
  });
};

/** For a course that was opened from the centre and not found. The learn page itself has a back button. */
export const offerWayBack = (surface: HTMLElement): void => {
  const content = surface.querySelector('.legacy-upgrade-content');
  // The button appears only for a course that was noted as opened from the centre.
  if (!content || !returnsToLearning(state.currentId)) return;
  const button = html`<button type="button" class="lc-return" data-learning-return>‹ 返回学习与复习</button>`;
  insertMarkup(content, 'afterbegin', button);
};

/**
 * Anything but 'review', a missing value included, leads to the courses. In the current interface
 * these have a page of their own, 'course-records'.
 */
const openTab = (tab: string | undefined): void => {
  learningCenterUI.focusOnArrival = 'tab';
  if (tab === 'review') go('review');
  else if (v3Enabled()) go('course-records');
  else go('learning', 'courses');
};

/**
 * With two tabs, both arrows lead to the other one, while Home and End name a fixed tab. The
 * default action is cancelled only for these four keys, so typing and Tab keep working.
 */
export const handleLearningTabKey = (event: KeyboardEvent): void => {
  const tab = closestTo(event, '[role="tab"][data-learning-tab]')?.dataset.learningTab;
  const other = tab === 'review' ? 'courses' : 'review';
  const tabsByKey = { ArrowLeft: other, ArrowRight: other, Home: 'courses', End: 'review' };
  if (!tab || !hasKey(tabsByKey, event.key)) return;
  event.preventDefault();
  openTab(tabsByKey[event.key]);
};

/**
 * A missing scope becomes an empty one. Encoding keeps a scope in one piece within the route:
 * 'a/b' is passed as 'a%2Fb'.
 */
const reviewCourse = (scope = ''): void => go('review', encodeURIComponent(scope));

export const handleReviewScopeChange = (event: Event): void => {
  const select = closestTo<HTMLSelectElement>(event, SCOPE_SELECTOR);
  if (!select) return;
  learningCenterUI.focusOnArrival = 'scope';
  reviewCourse(select.value);
};

export const centreClickRules: ClickRule[] = [
  { name: 'learning-tab', selector: '[data-learning-tab]', act: ({ dataset }) => openTab(dataset.learningTab) },
  { name: 'learning-return', selector: '[data-learning-return]', act: returnToLearning },
  {
    name: 'learning-course-review',
    selector: '[data-learning-course-review]',
    act: ({ dataset }) => reviewCourse(dataset.learningCourseReview),
  },
  {
    name: 'learning-more',
    selector: '[data-learning-more]',
    act: () => {
      // The limit is shared by the ongoing and the completed list, so both grow. No route changes
      // here, hence the explicit render.
      learningCenterUI.limit += COURSES_PER_PAGE;
      render();
    },
  },
];
