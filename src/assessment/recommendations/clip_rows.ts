// Practice clips of courses with an approved review, matched to the band of each skill.

import type { Course, CourseEligibility } from '../../catalogue/course';
import { candidateGate } from '../../catalogue/eligibility';
import { assessmentDomains, isBand, isIntegerWithin } from '../../core/learning/assessment_result';
import { asList, type JsonRecord } from '../../core/outside';
import { clipRange } from '../../plans/stage_tasks';
import {
  byRank,
  first,
  isLiked,
  likeNote,
  skillLabels,
  type Audience,
  type RecommendedRow,
  type SkillAim,
} from './matching';
import { keyList, reviewDate, safeId, safeTags, safeText } from './safe_texts';

const LONGEST_CLIP = 180;
const CLIPS_EXAMINED = 30;
const PRACTICE_LENGTH = 500;

const skillTasks = { listening: 'listen', reading: 'read' };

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

const normalizePracticeClip = (clip: JsonRecord, review: CourseEligibility, latestEnd: number) => {
  const { start, end, band } = clip;
  if (typeof start !== 'number' || typeof end !== 'number' || !isBand(band)) return undefined;
  const [id, practice] = [safeId(clip.id), safeText(clip.practice, PRACTICE_LENGTH)];
  const skills = assessmentDomains.filter(
    (skill) => asList(clip.skills).includes(skill) && review.readyTasks?.includes(skillTasks[skill]),
  );
  const fits = start >= 0 && end > start && end - start <= LONGEST_CLIP && end <= latestEnd;
  if (!id || !practice || !fits || skills.length === 0) return undefined;
  return {
    id,
    start,
    end,
    band,
    skills,
    practice: review.adultAccompanimentRequired ? `建议家长陪同。${practice}` : practice,
    topics: keyList([...safeTags(review.topics), ...safeTags(clip.topics)]),
    taskTags: keyList(safeTags(clip.taskTags)),
  };
};

const reviewedClipCandidates = (course: Course, { age, now }: Audience) => {
  const review = course.v3Eligibility;
  if (!review?.practiceClips || !candidateGate(course, { age, task: 'watch', now }).eligible) return [];
  if (!isSoundReview(review, now)) return [];
  const minutes = course.durationMinutes ?? 0;
  return review.practiceClips
    .slice(0, CLIPS_EXAMINED)
    .flatMap((clip) => normalizePracticeClip(clip, review, minutes > 0 ? minutes * 60 : Infinity) ?? [])
    .filter(({ id }, index, clips) => clips.findIndex((other) => other.id === id) === index);
};

/** Every pairing of a clip and a skill that lies within one band of its target, best first. */
const rankCourseClips = (course: Course, audience: Audience) => {
  const goalTopics = goalTopicTerms.get(audience.goal) ?? [];
  const liked = isLiked(course, audience);
  return reviewedClipCandidates(course, audience)
    .flatMap((clip) =>
      audience.aims.flatMap((aim) => {
        const distance = Math.abs(clip.band - aim.target);
        if (!clip.skills.includes(aim.skill) || distance > 1) return [];
        const tagMatch = clip.taskTags.some((tag) => aim.tags.includes(tag));
        const goalMatch = clip.topics.some((topic) => goalTopics.includes(topic));
        const fit = [
          distance,
          first(tagMatch),
          -aim.priority,
          first(liked),
          first(goalMatch),
          first(clip.band <= aim.target),
        ];
        return { course, clip, aim, liked, goalMatch, fit, rank: [...fit, clip.end - clip.start] };
      }),
    )
    .sort((one, other) => byRank(one, other) || one.clip.id.localeCompare(other.clip.id));
};

type ClipMatch = ReturnType<typeof rankCourseClips>[number];

const basisOf = ({ from, status }: SkillAim): string => {
  if (from === 'previous') return '上次有效记录';
  return status === 'observed' ? '本次已作答的题组' : '本次作答记录';
};

const describeClipRow = ({ course, clip, aim, liked, goalMatch }: ClipMatch): RecommendedRow => {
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

/** One match for each course. Among equally fitting ones the skill wins that has had fewer so far. */
const interleaveSkills = (lists: ClipMatch[][]): ClipMatch[] => {
  const counts = { listening: 0, reading: 0 };
  return lists
    .filter((matches) => matches.length > 0)
    .sort((one, other) => byRank(one[0]!, other[0]!))
    .map((matches) => {
      const best = matches[0]!;
      const rarer = matches.find(
        ({ aim, fit }) =>
          counts[aim.skill] < counts[best.aim.skill] && fit.every((figure, index) => figure === best.fit[index]),
      );
      const chosen = rarer ?? best;
      counts[chosen.aim.skill] += 1;
      return chosen;
    });
};

export const clipRows = (pool: readonly Course[], audience: Audience): RecommendedRow[] =>
  interleaveSkills(pool.map((course) => rankCourseClips(course, audience))).map(describeClipRow);
