// Where the controls of a learning-home page lead, in both interfaces.

import { openLearnPage } from '../core/learning/learn_start';
import type { Dispose } from '../core/lifetime';
import { go } from '../core/routing/router';
import { learnerUrl } from '../core/session/learner_scope';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { beginsAgain } from '../source_player/queue/film_start';
import { startFromBeginning } from './course_opening';
import { learningUpgradeBindInteractions, type LearningAction } from './interactions';
import { updatePersonalPlanFromFeedback } from './legacy/plan_feedback';

const placementAddresses = new Map([
  ['assessment', './assessment'],
  ['assessment-personalize', './assessment#personalize'],
]);

const onNavigate = ({ action, view = 'home', pathId }: LearningAction): void => {
  state.experienceOpen = false;
  const address = placementAddresses.get(action);
  // The address has to name the learner. Otherwise a child's placement would be stored for the account's holder.
  if (address) location.assign(learnerUrl(address));
  else if (action === 'path') go('path', pathId);
  else go(view);
};

const onCourseSelect = ({ courseId = '', resume }: LearningAction): void => {
  // A film that goes on may still play in the small player, and has reached its last seconds there.
  const restarts = !resume && beginsAgain(courseId);
  if (!v3Enabled()) return openLearnPage(courseId, { plays: resume, restarts });
  if (restarts) startFromBeginning(courseId);
  go('watch', courseId);
};

const onAction = ({ action, courseId, feedback }: LearningAction): void => {
  if (action === 'plan-feedback' && courseId) void updatePersonalPlanFromFeedback(courseId, feedback);
};

export const mountLearningActions = (surface: HTMLElement): Dispose | undefined => {
  const root = surface.querySelector<HTMLElement>('[data-learning-upgrade-root]');
  if (!root) return undefined;
  return learningUpgradeBindInteractions(root, { onNavigate, onCourseSelect, onReview: () => go('review'), onAction });
};
