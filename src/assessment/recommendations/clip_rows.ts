// Practice clips of courses with an approved review, matched to the band of each skill.

import type { Course, CourseEligibility } from '../../catalogue/course';
import { candidateGate } from '../../catalogue/eligibility';
import { remembered } from '../../core/values/lazy';
import { assessmentDomains, isBand, isIntegerWithin } from '../../core/learning/assessment_result';
import { compareCodes } from '../../core/values/lists';
import { asList, type JsonRecord } from '../../core/values/outside';
import { LONGEST_CLIP } from '../../plans/plan_content';
import { clipRange } from '../../plans/stage_tasks';
import {
  byRank,
  first,
  isLiked,
  likeNote,
  skillLabels,
  type Audience,
  type Ranked,
  type RecommendedRow,
  type SkillAim,
} from './matching';
import { reviewDate, safeId, safeTags, safeText } from './safe_texts';

/**
 * Counts the entries looked at, not those accepted. Unusable clips among the first 30 use up
 * places, and later ones are never read.
 */
const CLIPS_EXAMINED = 30;
const PRACTICE_LENGTH = 500;

/**
 * The task that a review must list as ready before a clip may serve the skill.
 */
const skillTasks = { listening: 'listen', reading: 'read' };

/**
 * Topics are compared as whole strings, so a longer phrase that merely contains one of these terms
 * does not match.
 */
const goalTopicTerms = new Map([
  ['daily', ['daily', 'family', 'friendship', '日常交流']],
  ['school', ['school', 'learning', 'schoolwork', '校内学习']],
  ['explore', ['nature', 'science', 'culture', '兴趣探索']],
  ['work', ['work', 'workplace', 'business', '职场', '工作应用']],
  ['ielts', ['argument', 'research', 'academic', '留学', '学术']],
]);

/** What a review has to prove beyond the gate that every course passes. */
const isSoundReview = (review: CourseEligibility, now: number): boolean =>
  review.reviewStatus === 'approved' &&
  review.playbackVerified === true &&
  [review.reviewId, review.contentVersion, review.rightsEvidence].every(safeId) &&
  isIntegerWithin(review.minAge, 3) &&
  isIntegerWithin(review.maxAge, review.minAge, 120) &&
  reviewDate(review.reviewedAt) <= now &&
  (review.expiresAt === undefined || reviewDate(review.expiresAt) > now);

/**
 * Turns a loosely typed record into a clip with checked fields, or into undefined when one
 * essential field fails. Topics of the review and of the clip are joined, so either can match the
 * learner's goal.
 */
const normalizePracticeClip = (clip: JsonRecord, review: CourseEligibility, latestEnd: number) => {
  const { start, end, band } = clip;
  if (typeof start !== 'number' || typeof end !== 'number' || !isBand(band)) return undefined;
  const [id, practice] = [safeId(clip.id), safeText(clip.practice, PRACTICE_LENGTH)];
  // A skill needs both: the clip names it, and the review has its task ready. A clip left with no
  // skill is dropped below.
  const skills = assessmentDomains.filter(
    (skill) => asList(clip.skills).includes(skill) && review.readyTasks?.includes(skillTasks[skill]),
  );
  // Each condition must hold, so a NaN in start or end fails here instead of slipping through. A
  // clip may end exactly where its course does.
  const fits = start >= 0 && end > start && end - start <= LONGEST_CLIP && end <= latestEnd;
  if (!id || !practice || !fits || skills.length === 0) return undefined;
  return {
    id,
    start,
    end,
    band,
    skills,
    practice: review.adultAccompanimentRequired ? `建议家长陪同。${practice}` : practice,
    topics: safeTags(review.topics).concat(safeTags(clip.topics)),
    taskTags: safeTags(clip.taskTags),
  };
};

type PracticeClip = NonNullable<ReturnType<typeof normalizePracticeClip>>;

/**
 * The first usable clip keeps an id, and later ones with the same id are dropped; an unusable one
 * does not claim its id. A course of 10 minutes limits the end to 600 seconds, while an unknown or
 * zero length sets no limit.
 */
const practiceClipsOf = remembered(({ v3Eligibility: review = {}, durationMinutes = 0 }: Course) => {
  const clips: PracticeClip[] = [];
  for (const told of review.practiceClips?.slice(0, CLIPS_EXAMINED) ?? []) {
    const clip = normalizePracticeClip(told, review, durationMinutes > 0 ? durationMinutes * 60 : Infinity);
    if (clip && !clips.some(({ id }) => id === clip.id)) clips.push(clip);
  }
  return clips;
});

/**
 * The gate judges the course for this age and moment, the review check its evidence. A course
 * without a review becomes an empty record and fails, as its status is not approved.
 */
const isCleared = (course: Course, { age, now }: Audience): boolean =>
  candidateGate(course, { age, task: 'watch', now }).eligible && isSoundReview(course.v3Eligibility ?? {}, now);

/** The last figure of the rank is the clip's length. Those before it say how well the clip fits. */
interface ClipMatch extends Ranked {
  clip: PracticeClip;
  /**
   * The skill and target this clip was paired with. A clip that serves both skills can appear in
   * two matches.
   */
  aim: SkillAim;
  liked: boolean;
  goalMatch: boolean;
}

/**
 * Leaves out the length at the end, since otherwise a difference of one second would keep the
 * skills from taking turns.
 */
const fitEqually = (one: ClipMatch, other: ClipMatch): boolean =>
  one.rank.every((figure, place) => place === one.rank.length - 1 || figure === other.rank[place]);

/** Every pairing of a clip and a skill that lies within one band of its target, best first. */
const rankCourseClips = (course: Course, audience: Audience): ClipMatch[] => {
  // An unlisted goal gives no terms, so no clip counts as matching it, but none is excluded for
  // that.
  const goalTopics = goalTopicTerms.get(audience.goal) ?? [];
  const liked = isLiked(course, audience);
  const matches: ClipMatch[] = [];
  for (const clip of practiceClipsOf(course)) {
    const goalMatch = clip.topics.some((topic) => goalTopics.includes(topic));
    for (const aim of audience.aims) {
      const distance = Math.abs(clip.band - aim.target);
      if (!clip.skills.includes(aim.skill) || distance > 1) continue;
      const tagMatch = clip.taskTags.some((tag) => aim.tags.includes(tag));
      const bandFit = clip.band <= aim.target;
      const length = clip.end - clip.start;
      // Smaller figures rank better, so the priority is negated. A clip from 10 to 75 seconds at
      // its target, for an aim of priority 3, starts with 0, has -3 in third place and ends with
      // 65.
      const rank = [distance, first(tagMatch), -aim.priority, first(liked), first(goalMatch), first(bandFit), length];
      matches.push({ course, clip, aim, liked, goalMatch, rank });
    }
  }
  // The clip id settles what the rank leaves equal, which keeps the order independent of how the
  // clips were listed.
  return matches.sort((one, other) => byRank(one, other) || compareCodes(one.clip.id, other.clip.id));
};

const basisOf = ({ from, status }: SkillAim): string => {
  if (from === 'previous') return '上次有效记录';
  return status === 'observed' ? '本次已作答的题组' : '本次作答记录';
};

/**
 * The sign of the shift picks the wording: below zero the learner found things too hard, above
 * zero too easy, and at zero the sentence is left out.
 */
export const describeClipRow = ({ course, clip, aim, liked, goalMatch }: ClipMatch): RecommendedRow => {
  const { skill, shift, status } = aim;
  const reason = [
    `按${basisOf(aim)}选择${skillLabels[skill]}片段。`,
    shift === 0 ? '' : `已参考你觉得${shift < 0 ? '太难' : '太简单'}的反馈。`,
    likeNote(liked, goalMatch),
    `${clipRange(clip.start, clip.end)} ${status === 'observed' ? '适合用来试练' : '适合练习'}。`,
    clip.practice,
  ];
  return { course, clip, skill, practice: clip.practice, reason: reason.join('') };
};

/**
 * One match for each course, best first. Among equally good ones the skill with fewer matches so far comes first.
 * Courses are vetted as they are asked for, because a list needs only a few.
 */
export function* clipMatches(courses: readonly Course[], audience: Audience, isOffered: (course: Course) => boolean) {
  const counts = { listening: 0, reading: 0 };
  const lists = courses
    .map((course) => rankCourseClips(course, audience))
    .filter((matches) => matches.length > 0)
    .sort((one, other) => byRank(one[0]!, other[0]!));
  // The lists are ordered by their best match before any vetting, so a course that fails is simply
  // passed over and the next best takes its place.
  for (const matches of lists) {
    const best = matches[0]!;
    if (!isOffered(best.course) || !isCleared(best.course, audience)) continue;
    // With three equal courses that suit both skills, the first takes its best, say listening. The
    // second then finds reading at 0 against 1 and switches; the third sees 1 against 1 and keeps
    // its best. Priority is part of the rank, so aims of different priority never trade places
    // here.
    const rarer = matches.find((match) => counts[match.aim.skill] < counts[best.aim.skill] && fitEqually(match, best));
    const chosen = rarer ?? best;
    // Counted only for matches that are handed out, so rejected courses do not tilt the balance
    // between the skills.
    counts[chosen.aim.skill] += 1;
    yield chosen;
  }
}
