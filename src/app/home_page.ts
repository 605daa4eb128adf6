// What comes alive on the home page: its greeting and magazine card, and the button of the course of the day.

import { publishedMagazineCourse } from '../catalogue/discovery/discovery_rules';
import { mountEditorialHome } from '../catalogue/home/editorial_home';
import { createLifetime, type Dispose } from '../core/lifetime';
import { go } from '../core/routing/router';
import { apiJson } from '../core/session/transport';
import { state } from '../core/state';
import { learningUpgradeBindInteractions, type LearningAction } from '../learning_home/interactions';
import type { Surfaces } from './surfaces';

/**
 * Connects the learning part of the home page to its course buttons and its editorial content, and
 * returns one function that ends both, or undefined if that part was not drawn.
 */
const watchCourse = ({ courseId, resume }: LearningAction): void => {
  // Set before the route changes, so that the page being opened already finds the choice.
  state.resumeOnNextLearn = resume;
  go('watch', courseId);
};

export const mountHomePage = ({ routeSurface }: Surfaces): Dispose | undefined => {
  const root = routeSurface.querySelector<HTMLElement>('[data-learning-upgrade-root]');
  if (!root) return undefined;
  const lifetime = createLifetime();
  lifetime.add(learningUpgradeBindInteractions(root, { onCourseSelect: watchCourse }));
  // Passed as a function, so the course is looked up in the catalogue held at the time of the
  // call.
  lifetime.add(mountEditorialHome(root, apiJson, () => publishedMagazineCourse(state.v3Catalog)));
  return lifetime.end;
};
