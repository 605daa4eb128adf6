// Picks the courses of an action plan, tells why there are none, and finds out whether a stored pick still holds.

import type { Course } from '../catalogue/course';
import { byPublishDate } from '../catalogue/discovery/browse';
import { isBedtimeStory } from '../catalogue/edition_scope';
import { candidateGate } from '../catalogue/eligibility';
import { fitsGoal } from '../catalogue/learning_goals';
import {
  assessmentDomains,
  hasValidAnswers,
  isIntegerWithin,
  type AssessmentDomainResult,
  type CompletedAssessment,
} from '../core/learning/assessment_result';
import { remembered } from '../core/values/lazy';
import { compareCodes, compareRanks } from '../core/values/lists';
import { hasKey } from '../core/values/outside';
import {
  genericPlanContent,
  genericReviewId,
  isGeneric,
  isGenericReview,
  jsonHash,
  needsAdult,
  reviewedPlanContent,
  validClip,
  type GenericContent,
  type PlanProfile,
  type ReviewedContent,
} from './plan_content';
import { PLAN_CONTENT_REVIEWS, type PlanContentReview } from './reviewed_clips';
import {
  clampTarget,
  PLAN_DEMANDS,
  practiceStartingPoint,
  recommendationEvidence,
  supportOf,
  TOP_TARGET,
  type OptionalResult,
  type PlanSupport,
} from './starting_point';

/**
 * The part of a pick that is stored: ids and wording, but no content. resolvePlanRecommendation
 * has to find the clip again before it can be practised.
 */
export interface PlanAssignment {
  courseId: string;
  /**
   * Either the id of an authored review or one made by genericReviewId; isGenericReview tells them
   * apart and so decides how the assignment is resolved.
   */
  reviewId: string;
  clipId: string;
  /**
   * For an authored clip this equals the load of its demand, and the assignment lapses once the
   * two differ.
   */
  target: number;
  support: PlanSupport;
  reason: string;
}

/**
 * An assignment joined with the content it points to, as it is now.
 */
export type PlanRecommendation = PlanAssignment & (ReviewedContent | GenericContent);

/**
 * The keys also form the PlanFeedback type, so a new kind of feedback needs an entry in
 * feedbackReasons before the code compiles.
 */
export const planFeedbackNames = { hard: '太难', easy: '太简单', uninterested: '不感兴趣' };
export type PlanFeedback = keyof typeof planFeedbackNames;

/** What a clip asks of the learner. The load is the index of its demand. */
interface Effort {
  load: number;
  duration: number;
}

export interface RecommendationOptions {
  /** Replaces the target of the starting point. */
  target?: number;
  /**
   * Without a reference it rules out no clip, yet it still sets the wording of the reason.
   */
  feedback?: PlanFeedback;
  /** The effort of the clip that the feedback is about. */
  reference?: Effort;
  /**
   * Course ids. They are dropped before the list is cut to the limit, so they don't use up places.
   */
  exclude?: readonly string[];
  limit?: number;
  reviews?: readonly PlanContentReview[];
  now?: number;
}

/**
 * The topics are matched against those of authored reviews only; openings go through fitsGoal. The
 * advice is for planEvidence.
 */
const goals: Record<string, { topics: string[]; advice: string }> = {
  explore: { topics: ['nature', 'science'], advice: '记下一个让你好奇的新发现。' },
  school: { topics: ['school', 'nature'], advice: '选一句能用于课堂表达的句子。' },
  daily: { topics: ['daily', 'friendship'], advice: '选一句能用于日常交流的表达。' },
  ielts: { topics: ['science', 'culture'], advice: '记录一个观点和原文中的依据；这不是考试分数预测。' },
  work: { topics: ['science', 'culture'], advice: '选一句能用于工作交流的表达。' },
};

/**
 * An unknown goal gives undefined: no topics count as of interest, and planEvidence falls back on
 * the advice for exploring.
 */
const goalOf = (profile: PlanProfile) =>
  profile?.goal && hasKey(goals, profile.goal) ? goals[profile.goal] : undefined;

const feedbackReasons: Record<PlanFeedback, string> = {
  hard: '按“太难”的反馈，换一个更容易、更有提示的任务。',
  easy: '按“太简单”的反馈，试一个信息更多的任务；这不会改变测评成绩。',
  uninterested: '保留当前任务量，换一个话题。',
};
const ADULT_REASON = '从日常画面的短片段开始，由家长陪孩子指认、说词或跟一句，再按孩子的反应调整。';
const GENERIC_REASON = '这是通用自学任务，没有本期专属试题或标准答案。';

/**
 * A clip from 12 to 30 has a duration of 18. A demand that isn't listed gets a load of -1, which
 * matches no target from 0 up.
 */
export const effortOf = ({ demand, start, end }: PlanRecommendation['clip']): Effort => ({
  load: PLAN_DEMANDS.indexOf(demand),
  duration: end - start,
});

const answersFeedback = (effort: Effort, { feedback, reference }: RecommendationOptions): boolean => {
  if (!feedback || !reference) return true;
  if (feedback === 'uninterested') return effort.load === reference.load;
  // Duration only counts between equal loads, as a difference of 0 falls through to it. Against a
  // load of 2 and a duration of 27, a clip of load 1 and duration 30 gives -1 and is easier; one
  // of load 2 and duration 30 gives 3 and is harder. A clip equal in both answers neither
  // complaint.
  const harder = effort.load - reference.load || effort.duration - reference.duration;
  return feedback === 'hard' ? harder < 0 : harder > 0;
};

/**
 * If two reviews name the same course, the later one in the list wins.
 */
const byCourse = remembered(
  (reviews: readonly PlanContentReview[]) => new Map(reviews.map((review) => [review.courseId, review])),
);

/**
 * A review that doesn't suit the course as it is now, or the learner's age, is treated as if there
 * were none.
 */
export const reviewFor = (
  course: Course,
  { reviews = PLAN_CONTENT_REVIEWS, now }: RecommendationOptions,
  age?: number,
) => {
  const review = byCourse(reviews).get(course.id);
  return reviewedPlanContent(course, review, { age, now }) ? review : undefined;
};

/** The opening is only used for a course without a suitable review. */
const contentAt = (course: Course, target: number, profile: PlanProfile, options: RecommendationOptions) => {
  const review = reviewFor(course, options, profile?.age);
  if (!review) {
    const opening = genericPlanContent(course, profile, target, options.now);
    return opening && answersFeedback(effortOf(opening.clip), options) ? opening : undefined;
  }
  // The earliest fitting clip is taken. filter returns a new array, so sorting leaves the review's
  // own clips in their order. A suitable review without a fitting clip drops the course; the
  // opening doesn't step in.
  const [clip] = review.clips
    .filter((one) => validClip(one) && effortOf(one).load === target && answersFeedback(effortOf(one), options))
    .sort((one, other) => one.start - other.start);
  return clip && { review, clip };
};

/**
 * The distance between the course's level and the learner's band; 0 for a course without a level. Where a clip was
 * written for the band, the course is at most one step away, however hard the rest of it may be.
 */
const distanceFrom = (band: number, { v3Eligibility }: Course, hasAuthoredClip: boolean): number => {
  const own = v3Eligibility?.practiceBands ?? [];
  // The highest band stands for the course. With bands 0 and 2, a learner in band 0 is 2 steps
  // away, which the next line lowers to 1 if there is an authored clip.
  const steps = own.length > 0 ? Math.abs(Math.max(...own) - band) : 0;
  return hasAuthoredClip && own.includes(band) ? Math.min(steps, 1) : steps;
};

/** Best first. */
export const recommendPlanCourses = (
  courses: readonly Course[],
  result: OptionalResult,
  profile: PlanProfile,
  options: RecommendationOptions = {},
): PlanAssignment[] => {
  const { feedback, reference, exclude = [], limit = 3 } = options;
  const start = practiceStartingPoint(result);
  // A fraction or a missing value leaves the target of the starting point in place. A given
  // integer also works where the result yields no target.
  const target = isIntegerWithin(options.target, -Infinity) ? clampTarget(options.target) : start.target;
  if (target === null) return [];
  // The top band 4 has target 3, so the band is the finer measure and is kept unless another
  // target was asked for.
  const band = target === start.target ? start.band : target;
  const topics = goalOf(profile)?.topics ?? [];
  const isRetained = recommendationEvidence(result).retained !== null;

  const describe = (content: ReviewedContent | GenericContent) => {
    const withAdult = !isGeneric(content) && content.review.adultAccompanimentRequired;
    const own = feedback ? feedbackReasons[feedback] : withAdult && ADULT_REASON;
    // With an earlier result the starting point's sentence, which names its day, must stay in
    // front. If there is no sentence of its own, it stands alone and isn't repeated.
    const reason = own && isRetained ? `${start.reason} ${own}` : own || start.reason;
    return {
      support: withAdult ? ('guided' as const) : supportOf(target),
      reason: isGeneric(content) ? `${reason} ${GENERIC_REASON}` : reason,
    };
  };

  /** An easier clip may still be longer than the one that was too hard. */
  const isLonger = (content: ReviewedContent | GenericContent): boolean =>
    feedback === 'hard' && effortOf(content.clip).duration > (reference?.duration ?? Infinity);

  /**
   * A bedtime story never takes the place of a lesson. Clips that were written for the course come first, unless they
   * are far from the learner's level. After that the goal decides.
   */
  const rankOf = (course: Course, content: ReviewedContent | GenericContent) => {
    // An authored clip two or more steps away loses its precedence and is ranked among the
    // openings.
    const distance = distanceFrom(band, course, !isGeneric(content));
    const isAuthored = !isGeneric(content) && distance <= 1;
    const ofInterest = isGeneric(content)
      ? fitsGoal(course, profile?.goal)
      : content.review.topics.some((topic) => topics.includes(topic));
    const forParentAndChild = isAuthored && content.review.adultAccompanimentRequired;
    // For a learner who needs an adult, anything not written for parent and child moves back,
    // before length or level is looked at.
    const forWhoeverIsAlone = needsAdult(profile) && !forParentAndChild;
    // Earlier entries outweigh later ones, and false sorts before true once turned into numbers.
    // Distances 0 and 1 tie at first, so a course of interest one step away beats an exact match
    // without interest; the exact distance only settles what is left.
    return [
      isBedtimeStory(course),
      forWhoeverIsAlone,
      isLonger(content),
      !isAuthored,
      Math.max(distance, 1),
      !ofInterest,
      distance,
    ];
  };

  // Unusable courses go before the cut, so they never take a place. The id as last criterion keeps
  // the order independent of that of the catalogue.
  return courses
    .flatMap((course) => {
      const content = !exclude.includes(course.id) && contentAt(course, target, profile, options);
      return content ? { course, content, rank: rankOf(course, content).map(Number) } : [];
    })
    .sort(
      (one, other) =>
        compareRanks(one.rank, other.rank) ||
        byPublishDate(one.course, other.course) ||
        compareCodes(one.course.id, other.course.id),
    )
    .slice(0, limit)
    .map(({ course, content }) => ({
      courseId: course.id,
      reviewId: isGeneric(content) ? genericReviewId(course) : content.review.id,
      clipId: content.clip.id,
      target,
      ...describe(content),
    }));
};

/** For each condition on content, how many courses fail it. */
const countRefusals = (courses: readonly Course[], age: number | undefined, options: RecommendationOptions) => {
  const counts = {
    age_unverified: 0,
    rights_unverified: 0,
    stale_review: 0,
    task_not_ready: 0,
    language_unverified: 0,
  };
  for (const course of courses) {
    // A course with a suitable review is never counted, even if it has no clip for the target or
    // the feedback. The counts describe the content, not this one choice.
    if (reviewFor(course, options, age)) continue;
    const { eligible, reason } = candidateGate(course, { age, task: 'watch', now: options.now });
    // Each course adds to one count at most, and a refusal for a reason not listed above adds to
    // none. A course that passes the gate but has no bands counts as unverified in language.
    if (hasKey(counts, reason)) counts[reason] += 1;
    else if (eligible && !course.v3Eligibility?.practiceBands) counts.language_unverified += 1;
  }
  return counts;
};

export const planRecommendationAvailability = (
  courses: readonly Course[],
  result: OptionalResult,
  profile: PlanProfile,
  options: RecommendationOptions = {},
) => {
  const startingPoint = practiceStartingPoint(result);
  const rows = recommendPlanCourses(courses, result, profile, options);
  const report = { startingPoint, rows, counts: countRefusals(courses, profile?.age, options) };
  // Rows are looked at first because a target in the options can find courses even without a
  // starting target. Only then is a lack of evidence told apart from a lack of content.
  if (rows.length > 0) return { ...report, status: 'ready', message: `已找到 ${rows.length} 期可试学节目。` };
  if (startingPoint.target === null) return { ...report, status: startingPoint.status, message: startingPoint.reason };
  const message = '暂时没有同时符合当前年龄、练习难度和内容审核要求的节目。可以自主选课；这不代表测评结果有误。';
  return { ...report, status: 'needs-content-review', message };
};

/** Null when the assignment can no longer be practised. Another clip never takes its place. */
export const resolvePlanRecommendation = (
  course: Course | undefined,
  assignment: PlanAssignment | undefined,
  profile: PlanProfile,
  reviews = PLAN_CONTENT_REVIEWS,
): PlanRecommendation | null => {
  if (!course || !assignment) return null;
  const { reviewId, clipId, target } = assignment;
  // The opening begins at 0, so it holds for every version of the course.
  if (isGenericReview(reviewId)) {
    // The target may come from storage, so its range is checked before an opening is built from
    // it. The clip id must match too.
    const opening = isIntegerWithin(target, 0, TOP_TARGET) && genericPlanContent(course, profile, target);
    return opening && opening.clip.id === clipId ? { ...assignment, ...opening } : null;
  }
  // Only the review named by the assignment is looked up, so another review of the same course
  // can't stand in for it.
  const review = reviewFor(course, { reviews: reviews.filter(({ id }) => id === reviewId) }, profile?.age);
  const clip = review?.clips.find((one) => one.id === clipId && validClip(one));
  // A clip that kept its id but was given another demand no longer fits the task that was
  // promised, so it lapses.
  return review && clip && effortOf(clip).load === target ? { ...assignment, review, clip } : null;
};

const adviceByStanding = {
  supported: {
    listening: '先听一个短句，再看字幕；可多听几遍，听清后再继续。',
    reading: '先读短句、查看关键词释义，再用自己的话说一句大意。',
  },
  uncertain: {
    listening: '首听起点还需复核；先选短片段，听不清时使用字幕帮助。',
    reading: '文字理解起点还需复核；先读一小段，核对自己的理解。',
  },
  steady: {
    listening: '先听原声抓大意，再回听没有听清的短句。',
    reading: '先读英文、抓住主旨，需要时再核对译文。',
  },
};

/**
 * Judged for each domain by itself, so listening can be supported while reading is steady. Too few
 * valid answers outweigh any status, and a domain without a status counts as steady.
 */
const standingOf = (domain: AssessmentDomainResult | undefined): keyof typeof adviceByStanding => {
  if (!hasValidAnswers(domain)) return 'uncertain';
  const { evidenceStatus = '' } = domain;
  if (evidenceStatus === 'below-task-range') return 'supported';
  return ['conflicting-evidence', 'insufficient-band-coverage'].includes(evidenceStatus) ? 'uncertain' : 'steady';
};

/** The advice for courses without a recommendation. */
export const planEvidence = (result: OptionalResult, profile: PlanProfile) => ({
  listening: adviceByStanding[standingOf(result?.domains.listening)].listening,
  reading: adviceByStanding[standingOf(result?.domains.reading)].reading,
  goal: (goalOf(profile) ?? goals.explore!).advice,
});

export type OptionalAssessment = Pick<CompletedAssessment, 'id' | 'completedAt'> | null | undefined;

/** Names the plan of a result. Part of a storage key, so what is hashed must never change, not even its order. */
export const resultPlanId = (result: OptionalResult, completed?: OptionalAssessment): string => {
  // With a valid completion time the attempt's id alone names the plan, so two attempts with equal
  // answers get separate plans.
  if (completed && !Number.isNaN(Date.parse(completed.completedAt))) return `attempt-${completed.id}`;
  // Without a result the domains are still listed, with empty groups, so that this case has one
  // fixed id as well.
  const domains = assessmentDomains.map((name) => {
    const { correct, valid, practiceBand, evidenceStatus, groups = [] } = result?.domains[name] ?? {};
    const groupCounts = groups.map((group) => [group.band, group.correct, group.valid]);
    return [name, [correct, valid, practiceBand, evidenceStatus, groupCounts]] as const;
  });
  return `result-${jsonHash({ version: result?.evaluationVersion ?? '', domains: Object.fromEntries(domains) })}`;
};
