// The programmes that are offered after a start assessment. No rule is ever widened to fill a list.

import type { Course } from '../../catalogue/course';
import type { AssessmentResult } from '../../core/learning/assessment_result';
import { planCourses } from '../../plans/action_plan';
import type { PlanProfile } from '../../plans/plan_content';
import { PLAN_CONTENT_REVIEWS, type PlanContentReview } from '../../plans/reviewed_clips';
import { clipRows } from './clip_rows';
import { courseRecommendationRows, isSensitive, tryoutCandidates, tryoutRows } from './course_rows';
import { assessmentEvidenceByDomain, evidenceFocusText } from './evidence';
import { ASSESSMENT_PLAYLIST_SIZE, skillAims, type Audience, type RecommendedRow } from './matching';
import { titleKeys } from './safe_texts';

export interface RecommendationOptions {
  /** Courses that have been shown. Neither they nor other parts of their programmes are offered as new. */
  previousIds?: readonly string[];
  /** The clip rows to keep, in this order, while they are still eligible. */
  selectedIds?: readonly string[];
  /** The same for try-outs and course rows. */
  selectedTrialIds?: readonly string[];
  excludedIds?: readonly string[];
  feedback?: Audience['feedback'];
  reviews?: readonly PlanContentReview[];
  now?: number;
}

/** One row for each programme: the first. */
const dedupeRows = (rows: RecommendedRow[]): RecommendedRow[] => {
  const taken = new Set<string>();
  return rows.filter(({ course }) => {
    const keys = titleKeys(course);
    if (keys.some((key) => taken.has(key))) return false;
    for (const key of keys) taken.add(key);
    return true;
  });
};

const keysOf = (courses: readonly Course[]) => new Set(courses.flatMap(titleKeys));

const isAmong = (keys: Set<string>, { course }: Pick<RecommendedRow, 'course'>) =>
  titleKeys(course).some((key) => keys.has(key));

/** `remaining` counts the unseen rows that did not fit. */
const selectPlaylistRows = (
  rows: RecommendedRow[],
  seen: Set<string>,
  selectedIds: readonly string[],
  limit: number,
) => {
  const kept = selectedIds.flatMap((id) => rows.find(({ course }) => course.id === id) ?? []);
  const offered = dedupeRows([...dedupeRows(kept).slice(0, limit), ...rows.filter((row) => !isAmong(seen, row))]);
  return {
    rows: offered.slice(0, limit),
    remaining: Math.max(0, offered.length - limit),
    total: dedupeRows(rows).length,
  };
};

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
  const pool = planCourses(courses).filter(
    (course) =>
      course.hasMedia !== false &&
      titleKeys(course).length > 0 &&
      !isSensitive(course) &&
      !excludedIds.has(course.id) &&
      (feedback.get(course.id)?.kind ?? 'liked') === 'liked',
  );

  const allClipRows = clipRows(pool, audience);
  const reviewed = selectPlaylistRows(allClipRows, seen, selectedIds, ASSESSMENT_PLAYLIST_SIZE);
  // With two full lists of reviewed programmes, try-outs only fill what those leave free.
  const readyForPilot = reviewed.total >= 2 * ASSESSMENT_PLAYLIST_SIZE;
  const reviewedKeys = keysOf(readyForPilot ? allClipRows.map(({ course }) => course) : []);
  const candidates = tryoutCandidates(pool, reviews, audience);
  const unreviewed = candidates.filter((candidate) => !isAmong(reviewedKeys, candidate));
  const trialLimit = ASSESSMENT_PLAYLIST_SIZE - (readyForPilot ? reviewed.rows.length : 0);
  const courseRows = courseRecommendationRows(candidates, audience);
  return {
    reviewed,
    trial: selectPlaylistRows(tryoutRows(unreviewed, audience), seen, selectedTrialIds, trialLimit),
    course: selectPlaylistRows(courseRows, seen, selectedTrialIds, ASSESSMENT_PLAYLIST_SIZE),
    basis:
      reviewed.total > 0
        ? '按听力、文字理解各自的作答依据匹配已核对的片段。单组表现只作为试练参考。'
        : '暂没有同时符合当前学习者和内容审核要求的节目。试学节目供自主选择。',
    focus: evidenceFocusText(evidence),
  };
};
