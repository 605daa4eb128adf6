// Keeping the page in step with the journal. That reports every edit and every exchange, at any moment, so only what
// shows its values is touched.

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

/** The journal decides on every step that it knows of; the others stay as this device has them. */
export const withJournalSteps = (learningMethods: JsonRecord, fields: JournalFields): JsonRecord => {
  const methods = new Map(Object.entries(learningMethods));
  for (const [key, { value }] of Object.entries(fields)) {
    const step = typeof value === 'boolean' && readJournalKey(key);
    if (!step || step.kind !== 'step') continue;
    const { courseId, id } = step;
    const method = createLearningMethodState(methods.get(courseId));
    const others = method.completedStepIds.filter((other) => other !== id);
    methods.set(courseId, { ...method, courseId, completedStepIds: value ? [...others, id] : others });
  }
  return Object.fromEntries(methods);
};

/** Elements that stay keep the focus, the scroll position and a finger that is just coming down on them. */
const updateCentre = (): void => {
  const tab = document.getElementById('lc-tab-review');
  if (!tab) return;
  const model = learningReviewModel();
  updateMarkup(tab, reviewTabLabel(model));
  const review = document.querySelector('[data-journal-review]')?.parentElement;
  if (!review) return;
  const open = openDisclosures(review);
  // A status line comes or goes above the card that the learner has just turned to.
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
