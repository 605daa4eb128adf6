// Makes a personal plan from a placement result and the learner's choices. Server and placement page both use it.

import type { Course } from '../../catalogue/course';
import type { PersonalLearningPlan, PlacementResult, PlanFeedbackEntry } from '../../core/learning/placement_records';
import { isLearningComplete, type ProgressMap } from '../../core/learning/progress_merge';
import { weakestSkills } from './course_fit';
import {
  dailyTimeOf,
  labelFor,
  normalizePersonalPlanPreferences,
  PATHS,
  PERSONAL_PLAN_GOALS,
  PERSONAL_PLAN_INTERESTS,
  type PlanPathId,
  type PlanPreferences,
  type RawPreferences,
} from './preferences';
import { FEEDBACK_LIMIT, recommendPersonalCourses, type PersonalPlanOptions } from './recommender';

/**
 * Sets `nextReviewAt` when a plan is built. Replacing a course later changes `updatedAt` but
 * leaves the review date where it is.
 */
const DAYS_TO_REVIEW = 14;

/** By daily time: the length of the first phase in weeks, and the minutes of each step of a day. */
const schedules = {
  15: { weeks: 8, steps: { 首次理解: 4, 逐句精听: 7, 跟读复述: 4 } },
  25: { weeks: 6, steps: { 首次理解: 5, 逐句精听: 12, 跟读复述: 8 } },
  40: { weeks: 4, steps: { 首次理解: 8, 逐句精听: 20, 跟读与输出: 12 } },
};

/**
 * Object.entries keeps the order in which the steps are written, so the routine runs in that
 * order. The minutes of a schedule add up to its key, for example 4 + 7 + 4 = 15, and a changed
 * step has to keep that sum.
 */
const routineFor = ({ dailyTime }: PlanPreferences) =>
  Object.entries(schedules[dailyTime].steps).map(([label, minutes]) => ({ label, minutes }));

/**
 * The first match wins, so the order of the checks is the rule: a goal of news, exam or IELTS
 * outweighs the interest, while an interest in culture outweighs the goal of conversation.
 */
const pathFor = ({ score, recommendation }: PlacementResult, { goal, interest }: PlanPreferences): PlanPathId => {
  if (goal === 'news' || goal === 'exam') return 'news-confidence';
  // A score of 63 already leads to the science path, 62.9 does not.
  if (goal === 'ielts') return score >= 63 ? 'science-ideas' : 'news-confidence';
  if (interest === 'culture') return 'people-culture';
  if (goal === 'conversation' || interest === 'worklife') return 'bbc-listening-habit';
  // Only the goal 'overall' gets this far, with an interest in news, science or documentaries. An
  // interest in news gives the news path unless the placement itself recommends 'science-ideas'.
  return interest !== 'news' || recommendation.pathId === 'science-ideas' ? 'science-ideas' : 'news-confidence';
};

const phasesFor = (interestLabel: string, weakSkill: string) =>
  [
    { title: '建立首听基线', description: `用 ${interestLabel} 短材料稳定主旨理解，首遍不依赖中文字幕。` },
    { title: `补齐${weakSkill}`, description: '逐句定位听漏的位置，建立声音与表达之间的直接连接。' },
    { title: '从听懂到复述', description: '完成跟读、原声对比和一句话复述，把输入转化为表达。' },
    { title: '真实语速整合', description: '用接近当前等级上沿的材料检查迁移效果，并继续累计画像证据。' },
  ].map((phase, place) => ({ index: place + 1, ...phase }));

/** Counts calendar days, so that the hour stays the same across a change to summer time. */
const reviewTime = (now: number): string => {
  const date = new Date(now);
  // setDate carries over into the next month: from 31 January, day 31 + 14 = 45 becomes 14
  // February.
  date.setDate(date.getDate() + DAYS_TO_REVIEW);
  return date.toISOString();
};

/**
 * The ids fit the `completedCourseIds` option of the recommender, which leaves these courses out
 * of its picks.
 */
export const completedCourseIds = (progress: ProgressMap): string[] =>
  Object.keys(progress).filter((id) => isLearningComplete(progress[id]));

/**
 * Normalizes the choices first and derives path, routine, phases and courses from the same result,
 * so that they agree. The time comes in as `now` instead of being read from the clock. An empty
 * course list still gives a plan, whose summary says that no material fits.
 */
export const buildPersonalLearningPlan = (
  result: PlacementResult,
  choices: RawPreferences,
  now: number,
  courses: readonly Course[],
  options: PersonalPlanOptions & { feedbackHistory?: PlanFeedbackEntry[] } = {},
): PersonalLearningPlan => {
  const { level, skills } = result;
  // An empty level is refused like a missing one, but an empty list of skills passes.
  if (!level || !skills) throw new Error('缺少有效的听力定级结果');
  const preferences = normalizePersonalPlanPreferences(choices, { level, age: options.age });
  const { minutes, daysPerWeek } = dailyTimeOf(preferences);
  const goalLabel = labelFor(PERSONAL_PLAN_GOALS, preferences.goal);
  const interestLabel = labelFor(PERSONAL_PLAN_INTERESTS, preferences.interest);
  const pathId = pathFor(result, preferences);
  const focusSkills = weakestSkills(skills);
  // `now` and `count` follow the spread, so they win over the same members of `options`. Age,
  // exclusions and completed courses pass through to the recommender.
  const courseAssignments = recommendPersonalCourses(result, preferences, courses, { ...options, now, count: 10 });
  // Also stands in for the placement time when the result holds none.
  const createdAt = new Date(now).toISOString();
  return {
    schemaVersion: 2,
    planVersion: 'personal-learning-plan-v2.0.0',
    createdAt,
    updatedAt: createdAt,
    nextReviewAt: reviewTime(now),
    placementCompletedAt: result.completedAt || createdAt,
    level,
    levelLabel: result.levelLabel,
    cseReference: result.cseReference,
    score: result.score,
    confidence: result.confidence,
    goal: preferences.goal,
    goalLabel,
    interest: preferences.interest,
    interestLabel,
    dailyMinutes: minutes,
    daysPerWeek,
    durationWeeks: schedules[preferences.dailyTime].weeks,
    pathId,
    pathTitle: PATHS[pathId].title,
    tone: PATHS[pathId].tone,
    focusSkills,
    profileSkills: skills,
    courseIds: courseAssignments.map(({ courseId }) => courseId),
    courseAssignments,
    excludedCourseIds: [...new Set(options.excludedCourseIds)],
    feedbackHistory: options.feedbackHistory?.slice(0, FEEDBACK_LIMIT) ?? [],
    routine: routineFor(preferences),
    phases: phasesFor(interestLabel, focusSkills[0]?.label || '关键细节'),
    summary:
      courseAssignments.length > 0
        ? `以 ${level} 为起点，围绕“${goalLabel}”，已按能力短板、${interestLabel}偏好和每天 ${minutes} 分钟匹配 ${courseAssignments.length} 门课程。`
        : '暂无满足当前条件的真实素材，测评和偏好已保留。可自由浏览或复习，不放宽适龄、授权和配套门槛。',
    generationNote: '课程来自当前可用内容池；新内容、完成记录和难度反馈会用于后续替换，不会永久锁死同一份列表。',
    disclaimer: '本计划用于课程匹配和训练安排；CSE、CEFR 与 IELTS 仅作学习阶段或训练方向参考。',
  };
};
