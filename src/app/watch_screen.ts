// The watch view: puts the source player for the route's course into its layer, and ties it to the account.

import { writeReturnContext } from '../accounts/return_context';
import type { Course } from '../catalogue/course';
import { isCurrentOwner, ownerMark, type OwnerMark } from '../core/late_answers';
import { catalogCourse } from '../core/learning/courses';
import { html } from '../core/markup';
import { go } from '../core/routing/router';
import { CONTENT_SOURCES, sourceAccountId } from '../core/session/account_session';
import { sourceHeaders } from '../core/session/device';
import { browserLearnerId } from '../core/session/learner_scope';
import { state } from '../core/state';
import { routePlayerQueueMarkup } from '../learning_home/routes/route_page';
import { stopPlaybackLease } from '../player/learn/media/lease';
import { createAccountHooks } from '../source_player/account_hooks';
import { pauseBedtime } from '../source_player/bedtime/host';
import type { SourcePlayerOptions } from '../source_player/player_record';
import { sourcePlayerView } from '../source_player/player_view';
import { continueAfterEpisode } from '../source_player/queue/queue_start';
import { v3PlaylistMarkup } from '../source_player/queue/queue_view';
import { closeRetainedPlayer, hasRetainedPlayer, openRetainedPlayer } from '../source_player/retained_player';
import { createStudyCoachClient } from '../study/tools/coach_client';
import { playerWordApi } from '../words/word_card_service';
import { wordPracticeOptions } from '../vocabulary/source_visit';
import { playerTools, scoringOptions } from './player_tools';
import type { Surfaces } from './surfaces';

/**
 * Opens the source player for the course in `state.currentId`, if the watch view is shown and no
 * player is retained yet. Mounting takes the playback request that another screen left in the
 * state, joins it with the owner, the account hooks and the scoring into one options object, and
 * hands this to the retained player along with the markup. The callbacks in the options lead out
 * again: to the sign-in with a stored way back, to what follows an episode, or to the watch route.
 * A course that the catalogue lacks gives a player without options.
 */
const contentSourceOf = (course: Course) => CONTENT_SOURCES.find((source) => source === course.sourceSystem);

/**
 * A request counts only while its owner is the current one and its course is the one on screen.
 * Otherwise it is treated as if nobody had asked.
 */
const ifForThisCourse = <Asked extends OwnerMark & { courseId: string }>(asked: Asked | undefined) =>
  asked && isCurrentOwner(asked) && asked.courseId === state.currentId ? asked : undefined;

/**
 * The part of the film that another screen has asked for, and the way back. Only a request of the plan stays after this
 * visit.
 */
const takePlaybackRequest = () => {
  const { v3PlaybackStart: restart, currentId } = state;
  const passage = ifForThisCourse(state.v3TranscriptPlayback);
  const word = ifForThisCourse(state.v3WordReturn);
  const task = ifForThisCourse(state.v3PlanPlayback);
  const restarts = restart?.id === currentId && restart.owner === ownerMark().owner;
  // These are cleared even if they were meant for another course or owner, so an outdated request
  // cannot take effect on a later visit. The values needed below have been read before.
  state.v3PlaybackStart = undefined;
  state.v3TranscriptPlayback = undefined;
  state.v3WordReturn = undefined;
  // A restart decides only the start. With a restart and a passage from 40 to 55, the player gets
  // 0 as its start and still 55 as its end. Without a restart, a passage goes before a word, and a
  // word before a task of the plan.
  return {
    startAt: restarts ? 0 : (passage ?? word ?? task)?.start,
    endAt: (passage ?? word ?? task)?.end,
    returnToPlan: task !== undefined,
    returnToTranscript: passage !== undefined && !passage.assessment,
    ...wordPracticeOptions(word),
  };
};

/**
 * The way back is written before the route changes. From the plan it carries the account, content
 * version and assessment that the plan belongs to; otherwise it carries the study mode.
 */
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

/**
 * Calling this already has effects: it closes the retained player and starts to read the progress.
 * Both promises are kept, so that `beforeStart` waits for work that is under way and does not
 * begin it again.
 */
const accountHooks = (course: Course): Partial<SourcePlayerOptions> => {
  const account = createAccountHooks();
  const lastLeaseEnded = closeRetainedPlayer();
  const progressRead = account.refreshProgress();
  return {
    // One failure among the four rejects the whole promise.
    beforeStart: () => Promise.all([pauseBedtime(), lastLeaseEnded, stopPlaybackLease(), progressRead]),
    refreshPosition: account.refreshProgress,
    readCloudPosition: () => account.readCloudPosition(course),
    saveCloudPosition: (position, { accountKey }) => account.saveCloudPosition(course, position, accountKey),
    noteHeard: () => account.noteHeard(course),
    onSession: ({ accountKey }) => account.onSession(course, accountKey),
  };
};

export const mountWatchScreen = ({ playerLayer }: Surfaces): void => {
  // As long as a player is retained, a further call stops here, and so leaves the playback
  // requests in the state untouched.
  if (state.view !== 'watch' || hasRetainedPlayer()) return;
  const course = catalogCourse(state.currentId);
  // The request can be taken only once, because taking it clears the state. So the result is kept
  // and serves both the options and the view.
  const asked = { ...takePlaybackRequest(), mode: state.v3StudyMode, tools: playerTools };
  const options: SourcePlayerOptions | undefined = course && {
    ...ownerMark(),
    ...asked,
    ...accountHooks(course),
    ...scoringOptions(course),
    course,
    deviceHeaders: sourceHeaders,
    wordApi: playerWordApi(ownerMark().owner),
    coachApi: state.authed ? createStudyCoachClient(course) : undefined,
    onLogin: (mode) => signInFor(course, mode, asked.returnToPlan),
    // Kept in the state, from which the next mount reads its mode.
    onStudyMode: (mode) => (state.v3StudyMode = mode),
    onEpisodeEnd: () => continueAfterEpisode(course.id),
    onMiniRestore: () => go('watch', `${course.id}/watch`),
    onMiniClose: () => void closeRetainedPlayer(),
  };
  const scope = { ...ownerMark(), courseId: state.currentId };
  const playlist = v3PlaylistMarkup('player', state.currentId);
  const markup = html`${routePlayerQueueMarkup()}${sourcePlayerView(course, { ...asked, playlist })}`;
  openRetainedPlayer(playerLayer, scope, markup, options);
};
