// The programmes that are offered after a start assessment. A list stays short rather than take in what doesn't fit.

import type { Course } from '../../catalogue/course';
import type { AssessmentResult } from '../../core/learning/assessment_result';
import { isPlannable } from '../../plans/action_plan';
import type { PlanProfile } from '../../plans/plan_content';
import { PLAN_CONTENT_REVIEWS, type PlanContentReview } from '../../plans/reviewed_clips';
import { clipMatches, describeClipRow } from './clip_rows';
import { courseRecommendationRows, isSensitive, tryoutCandidates, tryoutRows } from './course_rows';
import { assessmentEvidenceByDomain, evidenceFocusText } from './evidence';
import { ASSESSMENT_PLAYLIST_SIZE, skillAims, type Audience } from './matching';
import { titleKeys } from './safe_texts';

export interface RecommendationOptions {
  /** Courses that have been shown already. Neither these nor other parts of their programmes count as new. */
  previousIds?: readonly string[];
  /** The clip rows to keep, in this order, while they are still eligible. */
  selectedIds?: readonly string[];
  /** The try-outs and course rows to keep, in this order, while they are still eligible. */
  selectedTrialIds?: readonly string[];
  excludedIds?: readonly string[];
  feedback?: Audience['feedback'];
  reviews?: readonly PlanContentReview[];
  now?: number;
}

const TWO_LISTS = 2 * ASSESSMENT_PLAYLIST_SIZE;

interface Row {
  course: Course;
}

/** Keeps the first row of each programme. */
const dedupeRows = <Listed extends Row>(rows: Listed[]): Listed[] => {
  const taken = new Set<string>();
  return rows.filter((row) => {
    if (isAmong(taken, row)) return false;
    for (const key of titleKeys(row.course)) taken.add(key);
    return true;
  });
};

const keysOf = (courses: readonly Course[]) => new Set(courses.flatMap(titleKeys));

const isAmong = (keys: Set<string>, { course }: Row) => titleKeys(course).some((key) => keys.has(key));

/** The kept rows, followed by unseen ones. Reads `rows` only as far as needed, since each costs a review. */
const offeredRows = <Listed extends Row>(
  rows: Iterable<Listed>,
  seen: Set<string>,
  selectedIds: readonly string[],
  limit: number,
): Listed[] => {
  const kept = new Map<string, Listed>();
  const unseen: Listed[] = [];
  const offer = () => dedupeRows([...selectedIds.flatMap((id) => kept.get(id) ?? []), ...unseen]).slice(0, limit);
  let enough = limit;
  for (const row of rows) {
    if (selectedIds.includes(row.course.id)) kept.set(row.course.id, row);
    if (!isAmong(seen, row)) unseen.push(row);
    if (kept.size < selectedIds.length || unseen.length < enough) continue;
    if (offer().length === limit) break;
    enough *= 2;
  }
  return offer();
};

/** Only one kind of list is shown, so the two that stand in for the clips are worked out on demand. */
export const buildAssessmentRecommendations = (
  courses: readonly Course[],
  result: AssessmentResult,
  profile: PlanProfile,
  options: RecommendationOptions = {},
) => {
  const { selectedIds = [], selectedTrialIds = [], reviews = PLAN_CONTENT_REVIEWS, now = Date.now() } = options;
  const feedback: Audience['feedback'] = options.feedback ?? new Map();
  const evidence = assessmentEvidenceByDomain(result, now);
  const audience = { age: profile?.age, goal: profile?.goal ?? '', aims: skillAims(evidence, feedback), feedback, now };
  const [previousIds, excludedIds] = [new Set(options.previousIds), new Set(options.excludedIds)];
  const seen = keysOf(courses.filter(({ id }) => previousIds.has(id)));
  const isOffered = (course: Course) =>
    isPlannable(course) &&
    titleKeys(course).length > 0 &&
    !isSensitive(course) &&
    !excludedIds.has(course.id) &&
    (feedback.get(course.id)?.kind ?? 'liked') === 'liked';

  const matches = () => clipMatches(courses, audience, isOffered);
  const clips = offeredRows(matches(), seen, selectedIds, TWO_LISTS);
  const rows = clips.slice(0, ASSESSMENT_PLAYLIST_SIZE).map(describeClipRow);
  const candidates = () => tryoutCandidates(courses.filter(isOffered), reviews, audience);
  return {
    rows,
    /** Whether there are enough unseen clips for a second list. */
    refreshReady: clips.length === TWO_LISTS,
    basis: `按听力、文字理解各自的作答依据匹配已核对的片段。单组表现只作为试练参考。 ${evidenceFocusText(evidence)}`,
    courseRows: () =>
      offeredRows(courseRecommendationRows(candidates(), audience), seen, selectedTrialIds, ASSESSMENT_PLAYLIST_SIZE),
    trialRows: () => {
      // With two full lists of reviewed programmes, try-outs only fill the places that those leave free.
      const reviewed = [...matches()];
      const readyForPilot = dedupeRows(reviewed).length >= TWO_LISTS;
      const reviewedKeys = keysOf(readyForPilot ? reviewed.map(({ course }) => course) : []);
      const tryouts = tryoutRows(candidates(), audience).filter((row) => !isAmong(reviewedKeys, row));
      const limit = ASSESSMENT_PLAYLIST_SIZE - (readyForPilot ? rows.length : 0);
      return offeredRows(tryouts, seen, selectedTrialIds, limit);
    },
  };
};
