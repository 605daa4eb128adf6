// What ties a player to the signed-in learner's records. The film's player and the bedtime player share it.

import { adoptSourceAccounts } from '../accounts/profile/profile_sync';
import { syncProgressFromServer } from '../accounts/progress/progress_sync';
import type { Course } from '../catalogue/course';
import { rememberOwner } from '../core/late_answers';
import { sourceIdentity, type Position } from '../core/learning/resume_positions';
import { wait } from '../core/lifetime';
import { isOneOf } from '../core/values/outside';
import { CONTENT_SOURCES } from '../core/session/account_session';
import { state } from '../core/state';
import {
  noteSourceHeard,
  restoreScopedPlaybackRecords,
  saveSourceCloudProgress,
  sourceCloudPosition,
} from './playback_progress';

/** Another device may have played on, but a slow server must not delay the episode for long. */
const PROGRESS_WAIT = 1800;

/** The hooks serve the current owner, and do nothing after a change of owner. */
export const createAccountHooks = () => {
  const sameOwner = rememberOwner();
  const isOwned = () => state.authed && sameOwner();
  return {
    refreshProgress: async (): Promise<void> => {
      if (isOwned()) await Promise.race([syncProgressFromServer(), wait(PROGRESS_WAIT)]);
    },
    readCloudPosition: (course: Course): Position | undefined => (isOwned() ? sourceCloudPosition(course) : undefined),
    saveCloudPosition: (course: Course, position: Position, accountKey: string): void => {
      const sameSourceAccount = accountKey === sourceIdentity(state.v3SourceAccounts, course);
      if (isOwned() && sameSourceAccount) saveSourceCloudProgress(course, position);
    },
    noteHeard: (course: Course): void => {
      if (isOwned()) noteSourceHeard(course);
    },
    onSession: (course: Course, accountKey: string): void => {
      if (!isOwned() || !isOneOf(CONTENT_SOURCES, course.sourceSystem)) return;
      adoptSourceAccounts({ [course.sourceSystem]: accountKey });
      restoreScopedPlaybackRecords([course]);
    },
  };
};

export type AccountHooks = ReturnType<typeof createAccountHooks>;
