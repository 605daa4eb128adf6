// Keeps the page in step with the journal, which may change at any moment. So only the parts that show its values are
// touched.

import { journalFields, journalStatus } from '../../accounts/journal/journal';
import { readJournalKey, type JournalFields } from '../../accounts/journal/journal_rules';
import { showText } from '../../core/controls';
import { findAll, scrollToHeight } from '../../core/elements';
import { createLearningMethodState } from '../../core/learning/method_steps';
import { updateMarkup } from '../../core/markup_update';
import type { JsonRecord } from '../../core/values/outside';
import { state } from '../../core/state';
import { openDisclosures, reopenDisclosures } from './centre_state';
import { learningReviewModel, renderJournalReview } from './due_review';
import { reviewTabLabel } from './learning_centre';

/** The journal's word counts for every step that it knows. The other steps stay as this device has them. */
export const withJournalSteps = (learningMethods: JsonRecord, fields: JournalFields): JsonRecord => {
  const methods = new Map(Object.entries(learningMethods));
  // A word book has thousands of fields, and a list of entries would take longer than the look at them.
  for (const key of Object.keys(fields)) {
    const { value } = fields[key]!;
    const step = typeof value === 'boolean' && readJournalKey(key);
    if (!step || step.kind !== 'step') continue;
    const { courseId, id } = step;
    const method = createLearningMethodState(methods.get(courseId));
    const others = method.completedStepIds.filter((other) => other !== id);
    methods.set(courseId, { ...method, courseId, completedStepIds: value ? [...others, id] : others });
  }
  return Object.fromEntries(methods);
};

/** Updates in place: elements that stay keep the focus, the scroll position and a tap that has just begun. */
const updateCentre = (): void => {
  const tab = document.getElementById('lc-tab-review');
  if (!tab) return;
  const model = learningReviewModel();
  updateMarkup(tab, reviewTabLabel(model));
  const review = document.querySelector('[data-journal-review]')?.parentElement;
  if (!review) return;
  const open = openDisclosures(review);
  // A status line may appear or go above the card that the learner is working on.
  const card = review.querySelector('.lt-task:focus, .lt-task :focus');
  const height = card?.getBoundingClientRect().top ?? 0;
  updateMarkup(review, renderJournalReview(model));
  reopenDisclosures(review, open);
  if (card?.isConnected) scrollToHeight(card, height);
};

export const followJournalChange = (): void => {
  state.learningMethods = withJournalSteps(state.learningMethods, journalFields());
  for (const line of findAll(document, '[data-journal-status]')) showText(line, journalStatus());
  updateCentre();
};
