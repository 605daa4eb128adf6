// Ties the start assessment to the account, the catalogue, the play queue and the player.

import { enterCourseWithAccount } from '../accounts/course_entry';
import type { LearnerProfileReply } from '../accounts/profile/learner_profile';
import { adoptAssessment, syncV3Profile } from '../accounts/profile/profile_sync';
import { mountAssessment } from '../assessment/start/start_screen';
import { isLearningComplete } from '../core/learning/progress_merge';
import { savedCourseProgress } from '../core/learning/resume_positions';
import { listen, type Dispose } from '../core/lifetime';
import { readHash } from '../core/routing/routes';
import { sourceAccountId } from '../core/session/account_session';
import { timedApiJson } from '../core/session/transport';
import { pageIsShown, renderWhenIdle } from '../core/shell/idle_redraw';
import { state } from '../core/state';
import { startActionPlan } from '../plans/current_plan';
import { commitPlaylistOrder } from '../source_player/queue/play_queue';
import { refreshCatalog } from './fresh_catalogue';
import { openTranscriptSource } from './passage_playback';

/**
 * Hands the start assessment its data from the account and the catalogue, and carries its outcomes
 * back. A result is adopted before the action plan is started, and recommended courses move to the
 * front of the queue before the first of them is opened. When the page is looked at again, the
 * profile is synchronised, and the plan and the account page follow only if it changed.
 */
const catalogue = () => state.v3Catalog ?? [];

/**
 * A completed course yields its id, any other an empty array, which `flatMap` dissolves, so one
 * pass both filters and maps.
 */
const completedCourseIds = (): string[] =>
  catalogue().flatMap((course) => (isLearningComplete(savedCourseProgress(state.progress, course)) ? course.id : []));

const playRecommended = (ids: string[]): void => {
  const [first] = ids;
  if (!first) return;
  // A Set keeps the first occurrence of each id, so the recommended courses lead in their given
  // order and none is queued twice. With ids [b, c] and a queue of [a, b] the new order is [b, c,
  // a].
  commitPlaylistOrder([...new Set([...ids, ...state.playlistQueue])], first);
  void enterCourseWithAccount('watch', first);
};

export const mountAssessmentFlow = (root: HTMLElement, data: LearnerProfileReply): Dispose =>
  mountAssessment(root, {
    account: sourceAccountId(state.account),
    data,
    opensReport: readHash(location.hash).id === 'report',
    api: timedApiJson,
    getCourses: catalogue,
    getCompletedIds: completedCourseIds,
    refreshCourses: () => refreshCatalog({ force: true }),
    // A synchronisation may have replaced the record in the state since the screen was mounted.
    onResult: ({ latestResult, latestCompletedAssessment, pendingAttempt }) => {
      adoptAssessment({ latestResult, latestCompletedAssessment, pendingAttempt });
      startActionPlan();
    },
    onPlaylist: playRecommended,
    onClip: (id, start, end) => void openTranscriptSource(id, start, end, { assessment: true }),
  });

/** What was measured on another device counts here as soon as this page is looked at again. */
export const followOtherDevices = (): void => {
  const readAgain = async () => {
    // The event fires on hiding as well as on showing.
    if (!pageIsShown()) return;
    // Compared as text, because a synchronisation may put an equal record in a new object.
    const earlier = JSON.stringify(state.v3Profile);
    // A failure is swallowed, and the comparison after it decides from whatever the state then
    // holds.
    await syncV3Profile().catch(() => undefined);
    if (JSON.stringify(state.v3Profile) === earlier) return;
    startActionPlan();
    renderWhenIdle('account');
  };
  listen(document, 'visibilitychange', () => void readAgain());
};
