// The buttons that open a course from the learner's records, and the one that offers a first course.

import type { ClickRule } from '../core/clicks';
import { catalogCourse } from '../core/learning/courses';
import { openLearnPage } from '../core/learning/learn_start';
import { isOneOf } from '../core/values/outside';
import { go } from '../core/routing/router';
import { CONTENT_SOURCES } from '../core/session/account_session';
import { accountStateKey } from '../core/session/learner_scope';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { currentNextEpisode } from '../plans/current_plan';
import { enterCourse } from '../source_player/episode_entry';
import { closeRetainedPlayer, retainedPlayerShows } from '../source_player/retained_player';
import { rememberLearningReturn } from './centre/centre_state';

/**
 * The account key is stored with the course, tying the wish to whoever made it. A retained player
 * is closed only if it shows this same course, and nobody waits for the closing.
 */
export const startFromBeginning = (id: string): void => {
  state.v3PlaybackStart = { id, owner: accountStateKey() };
  if (retainedPlayerShows(id)) void closeRetainedPlayer();
};

export const learningCourseRule: ClickRule = {
  name: 'learning-course',
  selector: '[data-learning-course]',
  // Anything but the exact value "true", even a missing attribute, means starting over.
  act: ({ dataset }) => {
    const id = dataset.learningCourse ?? '';
    const resumes = dataset.resume === 'true';
    rememberLearningReturn(id);
    state.pendingJournalReview = null;
    if (!v3Enabled()) return openLearnPage(id, resumes ? { plays: true } : { restarts: true });
    // Only courses from CONTENT_SOURCES get the restart step; others are entered without it, even
    // when `resumes` is false. The step is handed to `enterCourse` as a callback, not run here.
    const replays = !resumes && isOneOf(CONTENT_SOURCES, catalogCourse(id)?.sourceSystem);
    const beforeNavigate = replays ? () => startFromBeginning(id) : undefined;
    return enterCourse('watch', id, beforeNavigate);
  },
};

export const experienceOpenRule: ClickRule = {
  name: 'experience-open',
  selector: '[data-experience-open]',
  // The legacy interface opens the plan page with a flag set beforehand, so that the page finds
  // it. The current one goes to the next planned episode, or to the library if there is none.
  act: () => {
    if (!v3Enabled()) {
      state.experienceOpen = true;
      return go('my-plan');
    }
    const next = currentNextEpisode();
    return next ? go('watch', next.course.id) : go('library');
  },
};
