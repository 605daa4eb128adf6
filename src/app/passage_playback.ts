// Playing a passage of a course for the transcript reader, the start assessment or the archive of scores, in whichever
// player suits it.

import { enterCourseWithAccount } from '../accounts/course_entry';
import { keptText, readPassage } from '../catalogue/transcripts/bilingual_text';
import { isCurrentOwner, ownerMark } from '../core/late_answers';
import { catalogCourse } from '../core/learning/courses';
import { openLearnPage } from '../core/learning/learn_start';
import { isOneOf } from '../core/values/outside';
import { CONTENT_SOURCES } from '../core/session/account_session';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { closeRetainedPlayer } from '../source_player/retained_player';

type Time = number | string | undefined;

/**
 * Without times the course plays from where it was left. The player then leads back to the reader, unless the passage
 * was asked for by an assessment or a score.
 */
export const openTranscriptSource = async (
  courseId: string,
  start?: Time,
  end?: Time,
  { assessment = false, mode = 'watch' } = {},
) => {
  const passage = readPassage(start, end);
  if (!v3Enabled() || !isOneOf(CONTENT_SOURCES, catalogCourse(courseId)?.sourceSystem)) {
    return openLearnPage(courseId, { at: passage.start });
  }

  const owner = ownerMark();
  const { hash } = location;
  await closeRetainedPlayer();
  if (!isCurrentOwner(owner) || location.hash !== hash) return undefined;
  const returnsToLine = !assessment && passage.start !== undefined;
  const line = returnsToLine
    ? keptText(courseId)?.segments.find((segment) => segment.start === passage.start)
    : undefined;
  state.v3TranscriptPlayback = { ...owner, courseId, ...passage, assessment };
  state.transcriptReturnAnchor = line && { ...owner, courseId, index: line.index };
  return enterCourseWithAccount('watch', `${courseId}/${mode}`);
};
