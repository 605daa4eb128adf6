// What is due, grouped by the course that it comes from, and the choice of one of those courses.

import type { DueSentence } from '../../accounts/journal/journal_reviews';
import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { selectOptions } from '../../core/controls';
import { unlessAwaited } from '../../core/learning/courses';
import { html, type Markup } from '../../core/markup';
import type { DueWord } from '../../vocabulary/rules/daily_practice';
import { CORE_COURSE } from '../../words/word_card';

/** The scope of the items that name no course. */
export const UNLINKED_REVIEW = '__unlinked__';

export interface ReviewScopeModel {
  options: { courseId: string; count: number; title: string }[];
  /** Counts the items of all courses, whatever the scope. */
  total: number;
  words: DueWord[];
  /** Saved words that were never practised. They join the round after the due ones, but are not counted as due. */
  newWords: DueWord[];
  sentences: DueSentence[];
}

interface DueItems {
  findCourse: (id: string) => Course | undefined;
  words: DueWord[];
  newWords: DueWord[];
  sentences: DueSentence[];
  scope: string;
}

const sourceOf = (item: DueWord | DueSentence): string => {
  const courseId = ('card' in item ? item.card.courseId : item.courseId)?.trim();
  return courseId && courseId !== CORE_COURSE ? courseId : UNLINKED_REVIEW;
};

export const reviewScopeModel = ({ findCourse, words, newWords, sentences, scope }: DueItems): ReviewScopeModel => {
  const counts = new Map<string, number>();
  for (const source of [...words, ...sentences].map(sourceOf)) counts.set(source, (counts.get(source) ?? 0) + 1);
  // A course can be chosen for its new words alone, and a chosen one stays in the list after its last item.
  for (const source of [...newWords.map(sourceOf), scope]) if (source && !counts.has(source)) counts.set(source, 0);

  const titleOf = (source: string): string => {
    if (source === UNLINKED_REVIEW) return '未关联课程';
    const course = findCourse(source);
    return course ? fullCourseTitle(course) : unlessAwaited('课程暂不可用（记录保留）');
  };
  const isInScope = (item: DueWord | DueSentence) => !scope || sourceOf(item) === scope;
  return {
    options: Array.from(counts, ([courseId, count]) => ({ courseId, count, title: titleOf(courseId) })),
    total: words.length + sentences.length,
    words: words.filter(isInScope),
    newWords: newWords.filter(isInScope),
    sentences: sentences.filter(isInScope),
  };
};

export const renderReviewScope = ({ options, total }: ReviewScopeModel, scope: string): Markup => {
  const choices = [{ courseId: '', count: total, title: '所有课程' }, ...options].map(
    ({ courseId, count, title }) => [courseId, `${title} · ${count} 项`] as const,
  );
  return html`
    <label class="lc-scope">
      <span>复习范围</span>
      <select data-learning-review-scope aria-label="按来源课程筛选复习">${selectOptions(choices, scope)}</select>
      <span aria-hidden="true">⌄</span>
    </label>`;
};

/** Items that have not been loaded must never pass for "nothing is due". */
export const learningReviewBadge = (total: number, ready: boolean): string => {
  if (ready) return String(total);
  return total > 0 ? `${total}+` : '…';
};
