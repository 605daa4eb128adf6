// Asks a local server for the beginning of a film just before the learner plays it.

import type { Course } from '../../../catalogue/course';
import { mediaUrl } from '../../../catalogue/media_address';
import { closestTo } from '../../../core/elements';
import { courseById } from '../../../core/learning/courses';
import { asRecord, asText } from '../../../core/values/outside';
import { state } from '../../../core/state';
import { credentialsFor } from '../cue_files';
import { isNarrowScreen } from '../picture/mini_player';

const FIRST_BYTES = 'bytes=0-524287';

const savesData = (): boolean => {
  const { saveData, effectiveType } = asRecord(Reflect.get(navigator, 'connection'));
  return saveData === true || /(^|-)2g$/.test(asText(effectiveType));
};

export const prewarmCourseMedia = (course: Course | undefined): void => {
  if (!course?.videoPath || !state.liveLocalMode || state.mediaPrewarmCourseId === course.id) return;
  if (isNarrowScreen() || savesData()) return;
  state.mediaPrewarmCourseId = course.id;
  const address = mediaUrl(course.videoPath);
  fetch(address, { headers: { Range: FIRST_BYTES }, cache: 'force-cache', credentials: credentialsFor(address) })
    .then((reply) => reply.arrayBuffer())
    .catch(() => undefined);
};

/** The pointer goes down on a link a moment before the click. */
export const prewarmLinkedCourse = (event: Event): void => {
  const courseId = closestTo(event, '[data-route="learn"][data-course]')?.dataset.course;
  if (courseId) prewarmCourseMedia(courseById(courseId));
};
