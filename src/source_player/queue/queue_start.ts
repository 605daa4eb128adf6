// Starting a course of the play queue, by a tap or because the one before it has ended.

import { courseById } from '../../core/learning/courses';
import { go } from '../../core/routing/router';
import { accountStateKey } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { awaitNextFilm } from '../background/between_films';
import { enterCourse } from '../episode_entry';
import { closeRetainedPlayer, resumeRetained, retainedCourseId, retainedPlayerShows } from '../retained_player';
import { beginsAgain } from './film_start';
import { changePlaylist, isQueued, nextV3PlaylistCourse, preparePlaylistCourse } from './play_queue';
import { v3PlaylistUi } from './queue_view';

/** Plays the course on the watch view. */
export const playV3QueueCourse = async (courseId: string, { repeatCurrent = false } = {}): Promise<void> => {
  if (!isQueued(courseId) && !(repeatCurrent && courseId === state.currentId)) return;
  const beforeNavigate = () => {
    v3PlaylistUi.edit = undefined;
    state.v3WordReturn = undefined;
    state.v3TranscriptPlayback = undefined;
    state.v3PlanPlayback = undefined;
    changePlaylist({ playlistIndex: state.playlistQueue.indexOf(courseId) });
    // In a queue of one, the next film is the open one.
    const followsItself = retainedPlayerShows(courseId);
    // A player that is kept may be paused, or stand at the end.
    if (retainedCourseId() === courseId) void closeRetainedPlayer();
    const restarts = followsItself || beginsAgain(courseId);
    state.v3PlaybackStart = restarts ? { id: courseId, owner: accountStateKey() } : undefined;
  };
  await enterCourse('watch', courseId, beforeNavigate);
};

/** For a tap on a row of the queue. The film that is open comes into view, and does not begin again. */
export const playV3QueueRow = (courseId: string): void => {
  if (resumeRetained(courseId)) go('watch', courseId);
  else void playV3QueueCourse(courseId);
};

/** If the film ends in the small player over another page, the learner stays on that page. */
export const continueAfterEpisode = (courseId: string): void => {
  if (retainedCourseId() !== courseId || state.view !== 'watch' || state.currentId !== courseId) return;
  const repeatCurrent = state.playlistMode === 'repeat-one';
  const next = repeatCurrent ? courseId : isQueued(courseId) && nextV3PlaylistCourse(courseId);
  if (!next) return;
  awaitNextFilm();
  void playV3QueueCourse(next, { repeatCurrent });
};

/** Plays the course on the learn page, or on the watch view if only that has it. */
export const playQueuedCourse = (courseId: string | null | undefined, { followsFilm = false } = {}): void => {
  if (!courseId) return;
  if (!courseById(courseId)) {
    if (followsFilm) awaitNextFilm();
    void playV3QueueCourse(courseId);
  } else if (preparePlaylistCourse(courseId)) go('learn', courseId);
};
