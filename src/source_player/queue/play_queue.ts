// The learner's list of courses to play one after another: its edits, and the choice of what comes next.

import { playbackIsBlocked } from '../../catalogue/media_issues';
import { catalogCourse, courseById } from '../../core/learning/courses';
import { askLearnStart } from '../../core/learning/learn_start';
import { v3Enabled } from '../../core/shell/appearance';
import { showToast } from '../../core/shell/toast';
import { state, type AppState } from '../../core/state';
import { trySaveLocal } from '../../core/storage/persistence';
import { preferenceChoices } from '../../core/storage/preferences';
import { STORAGE_FULL_MESSAGE } from '../../core/storage/storage';
import { beginsAgain } from './film_start';
import { schedulePlaylistSync } from './server_sync';
import { noteChange, shownPlaylist } from './shared_playlist';

type Queue = readonly string[];

type PlaylistFields = Pick<
  AppState,
  'playlistQueue' | 'playlistIndex' | 'playlistMode' | 'playlistPanelOpen' | 'profilePlaylistOpen'
>;

/** For every change that the learner makes. On a full device it still counts, and is sent to the server. */
export const changePlaylist = (change: Partial<PlaylistFields>): void => {
  const before = shownPlaylist();
  Object.assign(state, change);
  noteChange(before);
  if (trySaveLocal()) return;
  schedulePlaylistSync();
  showToast(STORAGE_FULL_MESSAGE);
};

export const isQueued = (courseId: string): boolean => state.playlistQueue.includes(courseId);

const trackedCourse = (): string | undefined => {
  const isPlaying = (state.view === 'learn' || state.view === 'watch') && isQueued(state.currentId);
  return isPlaying ? state.currentId : state.playlistQueue[state.playlistIndex];
};

/** Sets a new content or order. The index stays on its course, or goes to `preferredId`. */
export const commitPlaylistOrder = (nextQueue: Queue, preferredId = ''): void => {
  const position = nextQueue.indexOf(preferredId || (trackedCourse() ?? ''));
  changePlaylist({
    playlistQueue: [...nextQueue],
    playlistIndex: position >= 0 ? position : Math.min(state.playlistIndex, nextQueue.length - 1),
  });
};

/** An added course goes to the front. */
export const addToPlaylist = (courseId: string): void => {
  if (!courseId || isQueued(courseId)) return;
  const isTracked = courseId === state.currentId || state.playlistIndex < 0;
  commitPlaylistOrder([courseId, ...state.playlistQueue], isTracked ? courseId : '');
};

export const removeFromPlaylist = (courseId: string): void => {
  if (!isQueued(courseId)) return;
  const rest = state.playlistQueue.filter((id) => id !== courseId);
  commitPlaylistOrder(rest, rest.includes(state.currentId) ? state.currentId : '');
};

/** Swaps the course with the one `delta` places further on. Returns the given list itself if there is none. */
export const swapNeighbours = (queue: Queue, courseId: string, delta: number): Queue => {
  const position = queue.indexOf(courseId);
  const neighbour = position < 0 ? undefined : queue[position + delta];
  if (neighbour === undefined) return queue;
  return Object.assign([...queue], { [position]: neighbour, [position + delta]: courseId });
};

/**
 * Moves the selected courses as one block before `beforeId`, or to the end. Returns the given list itself if nothing
 * moves.
 */
export const movePlaylistSelection = (queue: Queue, selected: ReadonlySet<string>, beforeId = ''): Queue => {
  const rest = queue.filter((id) => !selected.has(id));
  const place = beforeId ? rest.indexOf(beforeId) : rest.length;
  if (place < 0) return queue;
  const moved = [...rest.slice(0, place), ...queue.filter((id) => selected.has(id)), ...rest.slice(place)];
  return moved.every((id, position) => id === queue[position]) ? queue : moved;
};

export const cyclePlaylistMode = (): void => {
  const modes = preferenceChoices.playlistMode;
  changePlaylist({
    playlistMode: modes[(modes.indexOf(state.playlistMode) + 1) % modes.length]!,
    playlistIndex: state.playlistQueue.indexOf(state.currentId),
  });
};

/** The learn page has a player for the courses of the legacy list only. The others open in the source player. */
const hasPlayer = (courseId: string): boolean => {
  const course = v3Enabled() ? catalogCourse(courseId) : undefined;
  return courseById(courseId) !== undefined || (course !== undefined && !playbackIsBlocked(course));
};

interface NextOptions {
  /** Courses that have failed to play. */
  excludeIds?: Queue;
  currentId?: string;
  hasCourse?: (courseId: string) => boolean;
  /** The learner has asked for the next course, so even an episode on repeat is left. */
  manual?: boolean;
}

export const nextPlaylistCourse = (options: NextOptions = {}): string | null => {
  const { excludeIds = [], currentId = state.currentId, hasCourse = hasPlayer, manual = false } = options;
  const { playlistQueue: queue, playlistMode: mode } = state;
  if (queue.length === 0) return null;
  const isPlayable = (id: string) => hasCourse(id) && !excludeIds.includes(id);
  const position = queue.indexOf(currentId);

  if (mode === 'repeat-one' && !manual && position >= 0 && isPlayable(currentId)) return currentId;
  if (mode === 'shuffle') {
    const pool = queue.filter((id) => id !== currentId && isPlayable(id));
    return pool[Math.floor(Math.random() * pool.length)] ?? (isPlayable(currentId) ? currentId : null);
  }
  const ahead = queue.slice(position + 1);
  return ahead.find(isPlayable) ?? (mode === 'loop' ? queue.find(isPlayable) : null) ?? null;
};

/** From the catalogue of the current interface. Leaves out broken episodes, which would end the listening. */
export const nextV3PlaylistCourse = (currentId: string, manual = false): string | null => {
  const playable = new Set(state.v3Catalog?.flatMap((course) => (playbackIsBlocked(course) ? [] : [course.id])));
  return nextPlaylistCourse({ currentId, manual, hasCourse: (id) => playable.has(id) });
};

/** Asks the learn page to play a queued course. False when the course is not queued. */
export const preparePlaylistCourse = (courseId: string): boolean => {
  if (!isQueued(courseId)) return false;
  askLearnStart(courseId, { plays: true, restarts: beginsAgain(courseId) });
  changePlaylist({ playlistIndex: state.playlistQueue.indexOf(courseId) });
  return true;
};
