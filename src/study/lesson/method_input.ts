// Entering a step of the method, confirming it, and confirming the whole course.

import { changeMethod, completeCourse, confirmStep } from '../../accounts/progress/completion';
import { isContinuousReadingPilot } from '../../catalogue/continuous/pilots';
import type { Course } from '../../catalogue/course';
import type { ClickRule } from '../../core/clicks';
import { findByAttribute, focusQuietly, partOf } from '../../core/elements';
import type { MethodStepId } from '../../core/learning/method_steps';
import { elementFrom } from '../../core/markup';
import { updateElement } from '../../core/markup_update';
import { hasKey } from '../../core/values/outside';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { trySaveLocal } from '../../core/storage/persistence';
import { getCurrentCues } from '../../player/learn/cues';
import { recordCourseProgress } from '../../player/learn/media/progress_recorder';
import { onPage, shownPage, type LearnPage } from '../../player/learn/shown_page';
import { lessonDialogIsOpen, openLessonDialog } from './dialog';
import { stopLessonRange } from './excerpt';
import { renderCourseMasteryPanel } from './mastery';
import { methodDetails, showLearningMethodDetail } from './method_details';
import { learningMethodMarkup } from './method_navigator';

/** Draws only the navigator, so that a short experience above it goes on. */
const redrawNavigator = (course: Course): HTMLElement => {
  const navigator = elementFrom(learningMethodMarkup(course));
  document.querySelector('.lm-method')?.replaceWith(navigator);
  return navigator;
};

/** For changes that no click here has made: the film has played on, or another device has confirmed a step. */
export const showMethodProgress = (): void => {
  const course = shownPage()?.course;
  const card = document.querySelector('.course-mastery-card');
  if (!course || !card) return;
  const freshCard = elementFrom(renderCourseMasteryPanel(course));
  partOf<HTMLDetailsElement>(freshCard, 'details').open = partOf<HTMLDetailsElement>(card, 'details').open;
  // Updates in place. A new card would lose the focus, and make the browser style all sentences beside it again.
  updateElement(card, freshCard);
  const freshSteps = partOf(elementFrom(learningMethodMarkup(course)), 'ol');
  if (!freshSteps.isEqualNode(document.querySelector('.lm-method > ol'))) redrawNavigator(course);
};

const openShadowing = ({ course, ports }: LearnPage, single: boolean): void => {
  if (!single && isContinuousReadingPilot(course)) ports.shadowing.start();
  else if (getCurrentCues().length > 0) ports.shadowing.openPanel(Math.max(0, state.activeCue));
  else showToast('字幕尚未加载，请稍后重试');
};

/** With `single`, one sentence is practised even if the course offers continuous shadowing. */
const enterLearningMethodStep = (stepId: string, page: LearnPage, single = false): void => {
  stopLessonRange();
  changeMethod(page.course, { type: 'activate', stepId });
  const steps = partOf(redrawNavigator(page.course), 'ol');
  trySaveLocal();
  // An open sheet returns the focus by itself when it closes.
  if (!lessonDialogIsOpen()) focusQuietly(findByAttribute(steps, 'data-learning-step', stepId));
  if (hasKey(methodDetails, stepId)) showLearningMethodDetail(stepId, page.course);
  else if (stepId === 'shadowing-score') openShadowing(page, single);
  else openLessonDialog(stepId);
};

/** Waits until the redraw is over, since that would scroll the page under the dialog. */
export const openPendingReview = (): void =>
  queueMicrotask(() => {
    const page = shownPage();
    const review = state.pendingJournalReview;
    const isDue = page && review?.courseId === page.course.id && !review.putAside;
    if (isDue && !lessonDialogIsOpen()) enterLearningMethodStep('sentence-listen', page);
  });

const confirmShownStep = ({ course }: LearnPage, { dataset }: HTMLElement): void => {
  confirmStep(course, dataset.learningComplete as MethodStepId, dataset.learningReopen !== 'true');
  focusQuietly(partOf(redrawNavigator(course), '[data-learning-complete]'));
  showMethodProgress();
};

const completeShownCourse = ({ course }: LearnPage): void => {
  recordCourseProgress({ force: true });
  // Draws no more than that, because the learner may be in a task or recording.
  if (completeCourse(course)) showMethodProgress();
};

export const methodRules: ClickRule[] = [
  {
    name: 'lesson-mode',
    selector: '[data-lesson-mode]',
    act: onPage((page, { dataset }) => enterLearningMethodStep(dataset.lessonMode ?? '', page)),
  },
  { name: 'course-mastery', selector: '[data-action="completePlannedCourse"]', act: onPage(completeShownCourse) },
  {
    name: 'method-extra',
    selector: '[data-learning-extra]',
    act: onPage((page, { dataset }) =>
      dataset.learningExtra === 'pilots'
        ? showLearningMethodDetail('pilots', page.course)
        : enterLearningMethodStep('shadowing-score', page, true),
    ),
  },
  {
    name: 'method-step',
    selector: '[data-learning-step]',
    act: onPage((page, { dataset }) => enterLearningMethodStep(dataset.learningStep ?? '', page)),
  },
  { name: 'method-complete', selector: '[data-learning-complete]', act: onPage(confirmShownStep) },
];
