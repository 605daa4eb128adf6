// Where a learner's work on one episode is kept on the device, and which steps it has been through.

import type { OwnerMark } from '../core/late_answers';
import { asRecord, parseJson } from '../core/outside';
import { STUDY_STEPS, type StudyMode } from '../core/learning/study_steps';

export const studyStorageKey = ({ owner, learner }: OwnerMark, courseId: string): string =>
  `bcnCourseStudyV1:${encodeURIComponent(JSON.stringify([owner || 'guest', learner || 'self', courseId]))}`;

/** Work that cannot be read counts as not begun. */
export const visitedSteps = (storage: Storage, mark: OwnerMark, courseId: string): StudyMode[] => {
  const visited = asRecord(asRecord(parseJson(storage.getItem(studyStorageKey(mark, courseId)))).visited);
  return STUDY_STEPS.map(({ id }) => id).filter((id) => visited[id]);
};
