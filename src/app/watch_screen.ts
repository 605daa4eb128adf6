// The watch view: puts the source player for the route's course into its layer, and ties it to the account.

import { syncProgressFromServer } from '../accounts/progress/progress_sync';
import { writeReturnContext } from '../accounts/return_context';
import type { Course } from '../catalogue/course';
import { isCurrentOwner, ownerMark, rememberOwner, type OwnerMark } from '../core/late_answers';
import { catalogCourse } from '../core/learning/courses';
import { sourceIdentity } from '../core/learning/resume_positions';
import { wait } from '../core/lifetime';
import { go } from '../core/routing/router';
import { CONTENT_SOURCES, sourceAccountId } from '../core/session/account_session';
import { sourceHeaders } from '../core/session/device';
import { browserLearnerId } from '../core/session/learner_scope';
import { state } from '../core/state';
import {
  restoreScopedPlaybackRecords,
  saveSourceCloudProgress,
  sourceCloudPosition,
} from '../source_player/playback_progress';
import type { SourcePlayerOptions } from '../source_player/player_record';
import { sourcePlayerView } from '../source_player/player_view';
import { closeRetainedPlayer, hasRetainedPlayer, openRetainedPlayer } from '../source_player/retained_player';
import type { Surfaces } from './surfaces';

/** Another device may have played on. A slow server must not keep the film waiting for that news. */
const PROGRESS_WAIT = 1800;

const contentSourceOf = (course: Course) => CONTENT_SOURCES.find((source) => source === course.sourceSystem);

const ifForThisCourse = <Asked extends OwnerMark & { courseId: string }>(asked: Asked | undefined) =>
  asked && isCurrentOwner(asked) && asked.courseId === state.currentId ? asked : undefined;

/** The stretch that another screen has asked for, and the way back there. Only a plan's request outlasts this visit. */
const takePlaybackRequest = () => {
  const { v3PlaybackStart: restart, currentId } = state;
  const passage = ifForThisCourse(state.v3TranscriptPlayback);
  const task = ifForThisCourse(state.v3PlanPlayback);
  const restarts = restart?.id === currentId && restart.owner === ownerMark().owner;
  state.v3PlaybackStart = undefined;
  state.v3TranscriptPlayback = undefined;
  return {
    startAt: restarts ? 0 : (passage ?? task)?.start,
    endAt: (passage ?? task)?.end,
    returnToPlan: task !== undefined,
    returnToTranscript: passage !== undefined && !passage.assessment,
  };
};

const signInFor = (course: Course, mode: string, returnToPlan: boolean): void => {
  const wanted = { course: course.id, learner: browserLearnerId(), requiredSource: contentSourceOf(course) };
  const plan = {
    type: 'plan' as const,
    account: sourceAccountId(state.account),
    contentVersion: course.contentVersion ?? '',
    assessmentId: state.v3Profile?.latestCompletedAssessment?.id ?? '',
  };
  writeReturnContext(returnToPlan ? { ...wanted, ...plan } : { ...wanted, mode });
  go('login');
};

type AccountHooks = Pick<SourcePlayerOptions, 'beforeStart' | 'readCloudPosition' | 'saveCloudPosition' | 'onSession'>;

const accountHooks = (course: Course): AccountHooks => {
  const sameOwner = rememberOwner();
  const isOwned = () => state.authed && sameOwner();
  const source = contentSourceOf(course);
  const lastLeaseEnded = closeRetainedPlayer();
  const progressRead = Promise.race([syncProgressFromServer(), wait(PROGRESS_WAIT)]);
  return {
    beforeStart: () => Promise.all([lastLeaseEnded, progressRead]),
    readCloudPosition: () => (isOwned() ? sourceCloudPosition(course) : undefined),
    saveCloudPosition: (position, { accountKey }) => {
      const sameSourceAccount = accountKey === sourceIdentity(state.v3SourceAccounts, course);
      if (isOwned() && sameSourceAccount) saveSourceCloudProgress(course, position);
    },
    onSession: ({ accountKey }) => {
      if (!isOwned() || !source) return;
      state.v3SourceAccounts = { ...state.v3SourceAccounts, [source]: accountKey };
      restoreScopedPlaybackRecords([course]);
    },
  };
};

export const mountWatchScreen = ({ playerLayer }: Surfaces): void => {
  if (state.view !== 'watch' || hasRetainedPlayer()) return;
  const course = catalogCourse(state.currentId);
  const asked = { ...takePlaybackRequest(), mode: state.v3StudyMode };
  const options: SourcePlayerOptions | undefined = course && {
    ...ownerMark(),
    ...asked,
    ...accountHooks(course),
    course,
    deviceHeaders: sourceHeaders,
    onLogin: (mode) => signInFor(course, mode, asked.returnToPlan),
    onStudyMode: (mode) => (state.v3StudyMode = mode),
    onMiniRestore: () => go('watch', `${course.id}/watch`),
    onMiniClose: () => void closeRetainedPlayer(),
  };
  const scope = { ...ownerMark(), courseId: state.currentId };
  openRetainedPlayer(playerLayer, scope, sourcePlayerView(course, asked), options);
};
