// Starting a course of the play queue, by a tap or because the one before it has ended.

import { go } from '../../core/routing/router';
import { accountStateKey } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { enterCourse } from '../episode_entry';
import { closeRetainedPlayer, retainedCourseId } from '../retained_player';
import { changePlaylist, isQueued, nextV3PlaylistCourse, preparePlaylistCourse } from './play_queue';
import { v3PlaylistUi } from './queue_view';

/** Plays the course on the watch view, from its beginning. */
export const playV3QueueCourse = async (courseId: string, { repeatCurrent = false } = {}): Promise<void> => {
  if (!isQueued(courseId) && !(repeatCurrent && courseId === state.currentId)) return;
  const beforeNavigate = () => {
    v3PlaylistUi.edit = undefined;
    state.v3WordReturn = undefined;
    state.v3TranscriptPlayback = undefined;
    state.v3PlanPlayback = undefined;
    state.v3PlaybackStart = { id: courseId, owner: accountStateKey() };
    changePlaylist({ playlistIndex: state.playlistQueue.indexOf(courseId) });
    // A player that is kept would go on where it stands.
    if (retainedCourseId() === courseId) void closeRetainedPlayer();
  };
  await enterCourse('watch', courseId, beforeNavigate);
};

/** If the film ends in the small player over another page, the learner stays on that page. */
export const continueAfterEpisode = (courseId: string): void => {
  if (retainedCourseId() !== courseId || state.view !== 'watch' || state.currentId !== courseId) return;
  if (state.playlistMode === 'repeat-one') return void playV3QueueCourse(courseId, { repeatCurrent: true });
  const next = isQueued(courseId) && nextV3PlaylistCourse(courseId);
  if (next) void playV3QueueCourse(next);
};

export const playOnLearnPage = (courseId: string | null | undefined): void => {
  if (courseId && preparePlaylistCourse(courseId)) go('learn', courseId);
};
