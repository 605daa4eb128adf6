// The line that says what is missing before the episode can be completed, with the button for it. It stands beside the
// text in the player, and under the steps of the episode's overview.

import { completeCourse, countStudyStep, courseCompletion } from '../../accounts/progress/completion';
import type { Course } from '../../catalogue/course';
import type { ClickRule } from '../../core/clicks';
import { findAll } from '../../core/elements';
import { catalogCourse } from '../../core/learning/courses';
import { stepsFor } from '../../core/learning/study_steps';
import { elementFrom, html, type Markup, type MarkupValue } from '../../core/markup';
import { updateElement } from '../../core/markup_update';
import type { Player } from '../player_record';

/** Empty while the episode is neither complete nor close to it. */
const noteText = (course: Course): MarkupValue => {
  const { isComplete, isReady, isWatched, missingSteps } = courseCompletion(course);
  if (isComplete) return '✓ 本课已完成';
  if (isReady) {
    return html`<span>确认学完，计入本周完成的课</span>
      <button type="button" class="v3-primary" data-complete-course="${course.id}">完成本课</button>`;
  }
  if (isWatched) return `再学 ${missingSteps} 个环节，就能完成本课`;
  return missingSteps === 0 && stepsFor(course).length > 0 && '播放到 80%，就能完成本课';
};

export const completionNote = (course: Course, text = noteText(course)): Markup =>
  html`<p class="v3-completion" role="status" data-course-completion="${course.id}" ${!text && 'hidden'}>${text}</p>`;

const updateNotes = (selector = '[data-course-completion]'): void => {
  for (const note of findAll(document, selector)) {
    const course = catalogCourse(note.dataset.courseCompletion ?? '');
    if (course) updateElement(note, elementFrom(completionNote(course)));
  }
};

/**
 * For progress from another device. The note in the player waits, since its text must not move while the film plays.
 */
export const followCompletion = (): void => updateNotes('[data-study-overview] [data-course-completion]');

export const completeCourseRule: ClickRule = {
  name: 'complete-course',
  selector: '[data-complete-course]',
  act: ({ dataset }) => {
    const course = catalogCourse(dataset.completeCourse ?? '');
    if (course && completeCourse(course)) updateNotes();
  },
};

/** Drawn when the mode changes or the episode ends, so that the text does not move while the learner works. */
export const mountCompletionNote = ({ options, state, signals }: Player): void => {
  const { course, wordPracticeContext } = options;
  if (wordPracticeContext || courseCompletion(course).isComplete) return;
  const follow = () => {
    if (!state.authorization) return;
    countStudyStep(course, state.mode);
    updateNotes();
    signals.layoutChanged.announce();
  };
  signals.accessChanged.listen(follow);
  signals.modeChanged.listen(follow);
  signals.episodeFinished.listen(follow);
};
