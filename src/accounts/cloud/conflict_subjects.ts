// Says whose record a question is about, and on which episode. The documents themselves hold only ids.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { readCatalogPayload } from '../../catalogue/course';
import type { JsonApi } from '../../core/session/transport';
import { asList, asText, parseJson } from '../../core/values/outside';
import { readLearners } from '../profile/learner_profile';
import type { CloudDocument } from './cloud_documents';
import type { BrowserConflict } from './cloud_sync';

/**
 * Only a lesson names a course, as the second item of the list in its tail: `["x","c1"]` gives
 * `c1`. Other kinds give an empty text.
 */
const courseOf = ({ kind, tail }: CloudDocument): string =>
  kind === 'bcnCourseStudyV1' ? asText(asList(parseJson(tail))[1]) : '';

/** Never fails: a question whose names cannot be read is asked without them. */
export const nameSubjects = async (
  conflicts: readonly BrowserConflict[],
  api: JsonApi,
  account: string,
): Promise<BrowserConflict[]> => {
  if (conflicts.length === 0) return [];
  // A failed request becomes `undefined`, so one missing list neither rejects the whole nor costs
  // the names from the other.
  const read = (name: string) => api(`/api/v3/${name}?account=${encodeURIComponent(account)}`).catch(() => undefined);
  // The catalogue is fetched only when at least one question is about a course.
  const namesCourses = conflicts.some(({ mine }) => courseOf(mine));
  const [profiles, catalogue] = await Promise.all([read('learners'), namesCourses ? read('catalog') : undefined]);
  const learners = readLearners(profiles?.learners);
  const courses = readCatalogPayload(catalogue)?.courses ?? [];
  return conflicts.map((conflict) => {
    const learner = learners.find(({ id }) => id === conflict.mine.scope);
    const course = courses.find(({ id }) => id === courseOf(conflict.mine));
    // Whatever wasn't found drops out along with its separator: a learner `Mia` without a course
    // gives `Mia`, and neither gives an empty subject.
    return { ...conflict, subject: [learner?.name, course && fullCourseTitle(course)].filter(Boolean).join(' · ') };
  });
};
