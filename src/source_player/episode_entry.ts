// Opens a course by a tap on its card. The small player may be playing the same episode.

import { enterCourseWithAccount, type CourseView } from '../accounts/course_entry';
import { closeRetainedExcerpt, retainedPlayerShows } from './retained_player';

/** The id may end in "/" and a mode. For `beforeNavigate` see `enterCourseWithAccount`. */
export const enterCourse = (view: CourseView, id: string, beforeNavigate?: () => void): Promise<void> => {
  if (view === 'watch') closeRetainedExcerpt();
  return enterCourseWithAccount(view, id, { beforeNavigate, playerHolds: retainedPlayerShows });
};
