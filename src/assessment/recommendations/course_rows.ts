// Whole courses of a few known formats: as try-outs of the learner's own choice, and matched to a measured skill.

import { YOUNGEST_AGE } from '../../accounts/profile/profile_tables';
import { beforeBar } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { candidateGate } from '../../catalogue/eligibility';
import { anyWord, fitsGoal } from '../../catalogue/learning_goals';
import { remembered } from '../../core/values/lazy';
import { isIntegerWithin } from '../../core/learning/assessment_result';
import { asList, asRecord, asText } from '../../core/values/outside';
import { reviewedPlanContent } from '../../plans/plan_content';
import type { PlanContentReview } from '../../plans/reviewed_clips';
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
import { titleKeys } from './safe_texts';

/** Years. A younger learner is offered nothing but slow stories of everyday life. */
const AGE_FOR_ALL_TOPICS = 10;
const SHORT_MINUTES = 15;

/**
 * For learners under the age limit a slow story must match one of these words, so a word added
 * here widens what young children are offered.
 */
const familyTopics = anyWord(`
  family grandma grandpa grandparents school teacher friend friends lunch breakfast dinner food cook cooks cooking bake
  bakes baking cookies cake garden park zoo pet cat dog groceries supermarket shopping birthday routine hobby hobbies
  holiday trip travel home clean cleanup cleaning season seasons nature`);
/**
 * The entries are pieces of a regular expression, not plain words, as the last one shows. The
 * backslash is doubled because the text is a template string.
 */
const sensitiveWords = anyWord(`
  war kill kills killing killed deadly murder shoot shooting weapon bomb attack bleed bleeding thief crime disaster hurt
  injured hospital fainted death scary horror drug sex sexual suicide abuse touches terror explicit psychedelic\\w*`);
const promoTitles = anyWord('trailer teaser promo behind[\\s-]+the[\\s-]+scenes bts\\sfootage');

/**
 * Category and channel must both be listed in the same entry, and the learner's target must reach
 * its fromBand. The first entry that fits supplies the reason.
 */
const programmeFormats = [
  {
    categories: ['生活口语', '日常口语', '播客精听', '短时精听'],
    channels: ['BBC Learning English', '轻松日常英语', '六分钟话题英语', '英语故事', '职场英语'],
    fromBand: 0,
    reason: '日常英语栏目，适合听懂对话和复述常用表达。',
  },
  {
    categories: ['科学科普', '自然地球'],
    channels: ['SciShow', 'TED-Ed', 'BBC Ideas', 'BBC Earth', 'Kurzgesagt', 'National Geographic', 'Crash Course'],
    fromBand: 2,
    reason: '科普或自然栏目，适合练习主旨、因果关系与原文依据。',
  },
];

/**
 * Looks at the original and the Chinese title, and either is enough. Missing titles count as
 * empty.
 */
export const isSensitive = remembered(({ title = '', titleZh = '' }: Course) =>
  [title, titleZh].some((text) => /【\s*涉\s*】/.test(text) || sensitiveWords.test(text)),
);

interface Format {
  /** Orders the try-outs; 0 to 3. */
  band?: number;
  /** Absent where the catalogue leaves a doubt; 0 to 4. */
  catalogBand?: number;
  /**
   * Empty when the title of a slow course names neither A1 nor A2.
   */
  difficulty: string;
  reason: string;
}

/**
 * The lowest of A1 and A2 in the title sets the band. "A2 My Garden" gives band 1 for both uses. A
 * title with A1 and A2 gives band 0 for try-outs but no catalogue band, because two levels leave
 * it open. B1 alone gives neither.
 */
const slowFormat = (title: string, isFamilyTopic: boolean): Format => {
  const levels = new Set(title.toUpperCase().match(/\b[ABC][12]\b/g));
  const level = ['A1', 'A2'].find((name) => levels.has(name));
  const band = level && ['A1', 'A2'].indexOf(level);
  const reason = isFamilyTopic ? '慢速生活故事，适合回听关键词和日常短句。' : '慢速英语，适合分段听并用字幕核对。';
  // Tested by type, since A1 has the band 0, which a test for truth would take for missing.
  if (typeof band !== 'number') return { difficulty: '', reason };
  return { band, catalogBand: levels.size === 1 ? band : undefined, difficulty: `慢速英语 ${level}`, reason };
};

const tryoutCourseFormat = (course: Course, young: boolean, target: number): Format | undefined => {
  const { title = '', category = '', channel = '', sourceSystem, level } = course;
  const topic = beforeBar(title);
  // A title with no letter before the bar says nothing about its topic, so the course is passed
  // over.
  if (!/\p{L}/u.test(topic)) return undefined;
  // Slow courses are decided first, because they are the only ones open to young learners.
  // Everything below this branch is closed to them.
  if (category === '慢速英语' && sourceSystem === 'kids') {
    const isFamilyTopic = familyTopics.test(topic);
    return young && !isFamilyTopic ? undefined : slowFormat(title, isFamilyTopic);
  }
  if (young || sourceSystem !== 'learn' || !isIntegerWithin(level, 1, 5)) return undefined;
  const { reason } =
    programmeFormats.find(
      ({ categories, channels, fromBand }) =>
        target >= fromBand && categories.includes(category) && channels.includes(channel),
    ) ?? {};
  if (!reason) return undefined;
  // A level counts from 1, a band from 0. Level 5 becomes band 3 for try-outs, which stop there,
  // but keeps 4 as its catalogue band.
  return { band: Math.min(3, level - 1), catalogBand: level - 1, difficulty: `资源库难度 ${level} 级`, reason };
};

/**
 * The highest band among the aims. The leading 0 also covers a learner without aims, for whom the
 * maximum of nothing would be minus infinity.
 */
const tryoutTarget = ({ aims }: Audience): number => Math.max(0, ...aims.map(({ band }) => band));

/** A course without a review may be tried. One with a review has to pass it. */
const passesReviews = (course: Course, reviews: readonly PlanContentReview[], { age, now }: Audience): boolean => {
  const review = reviews.find(({ courseId }) => courseId === course.id);
  // A review dated in the future does not count as passed. Neither does one with an unreadable
  // date, since a comparison with NaN is false.
  if (review && !(reviewedPlanContent(course, review, { age, now }) && Date.parse(review.reviewedAt) <= now))
    return false;
  return !course.v3Eligibility || candidateGate(course, { age, task: 'watch', now }).eligible;
};

/**
 * Prepares the common pool for try-outs and for recommendations by skill. A missing age counts as
 * 0 and so gets the strictest choice. Unknown lengths become infinite and unreadable dates 0,
 * which puts such courses last among equals.
 */
export const tryoutCandidates = (
  pool: readonly Course[],
  reviews: readonly PlanContentReview[],
  audience: Audience,
) => {
  const { age = 0, goal } = audience;
  const target = tryoutTarget(audience);
  return pool.flatMap((course) => {
    const format = tryoutCourseFormat(course, age < AGE_FOR_ALL_TOPICS, target);
    if (!format || !passesReviews(course, reviews, audience)) return [];
    return {
      format,
      course,
      goalMatch: fitsGoal(course, goal),
      minutes: course.durationMinutes || Infinity,
      published: Date.parse(course.publishDate ?? '') || 0,
    };
  });
};

type Candidate = ReturnType<typeof tryoutCandidates>[number];

/**
 * Goal first, then distance from the target, then whether the course is short, then the newest. A
 * course without a band gets 5, which is beyond any gap between bands of 0 to 4.
 */
export const tryoutRows = (candidates: Candidate[], audience: Audience): RecommendedRow[] => {
  const target = tryoutTarget(audience);
  return candidates
    .map(({ course, format: { reason, band }, goalMatch, minutes, published }) => ({
      course,
      reason: `供自主试学。${reason}`,
      rank: [
        first(goalMatch),
        band === undefined ? 5 : Math.abs(band - target),
        first(minutes <= SHORT_MINUTES),
        -published,
      ],
    }))
    .sort(byRank);
};

/**
 * One entry with both an English question and its answer is enough; blanks do not count.
 */
const hasGuideQuestion = ({ studyGuide }: Course): boolean =>
  asList(studyGuide?.comprehension)
    .map(asRecord)
    .some(({ questionEn, answerEn }) => asText(questionEn).trim() && asText(answerEn).trim());

/**
 * The bare text for reading relies on a study guide. That holds because rowsForSkill drops reading
 * courses that have neither English subtitles nor such a question.
 */
const practices = {
  listening: {
    subtitled: '先听一小段，复述一条信息，再用英文字幕核对。',
    bare: '先听一小段，复述一条信息，再回听核对。',
  },
  reading: {
    subtitled: '打开英文字幕，暂停读一两句，再找出一句支持你理解的原文。',
    bare: '先读本期学习指南的英文问答，找出回答问题的关键词，再观看节目。',
  },
};

const leadOf = ({ skill, from, status }: SkillAim): string => {
  if (from === 'previous') return `参考上次有效的${skillLabels[skill]}作答`;
  return `参考本次${skillLabels[skill]}${status === 'observed' ? '已有的作答，适合先试一集' : '的练习起点'}`;
};

/** Texts for a course one step below the target, on it, and one above. */
const levelNotes = ['可用稍低的难度先巩固', '难度贴近练习起点', '可尝试相邻难度'];

const rowsForSkill = (candidates: Candidate[], aim: SkillAim, audience: Audience): RecommendedRow[] => {
  const { skill, target, status, shift } = aim;
  return candidates
    .flatMap(({ course, format: { catalogBand = Infinity, difficulty }, goalMatch, minutes, published }) => {
      // Without a catalogue band the step is infinite and fails the next check, so a course of
      // doubtful level can be a try-out but never a match for a skill.
      const step = catalogBand - target;
      // For a target of 2 the bands 1 to 3 pass. If the skill was merely observed, 3 is refused as
      // well, since the evidence is too thin for a step up.
      if (Math.abs(step) > 1 || (status === 'observed' && step > 0)) return [];
      const isPromo = course.sourceSystem === 'learn' && promoTitles.test(course.title ?? '');
      const subtitled = course.subtitleLanguages?.includes('en') ?? false;
      // Only an explicit false excludes the course; an absent value says nothing against playback.
      if (isPromo || course.v3Eligibility?.playbackVerified === false) return [];
      if (skill === 'reading' && !subtitled && !hasGuideQuestion(course)) return [];
      const liked = isLiked(course, audience);
      const levelNote = shift === 0 ? levelNotes[step + 1] : '难度已参考你的反馈';
      // Order matters, as each merit only decides what the earlier ones leave equal. The last one
      // prefers the easier of two courses that lie equally far from the target.
      const merits = [liked, goalMatch, skill === 'reading' && subtitled, step <= 0];
      return {
        course,
        skill,
        reason: `${leadOf(aim)}。${difficulty}，${levelNote}。${likeNote(liked, goalMatch)}`,
        practice: practices[skill][subtitled ? 'subtitled' : 'bare'],
        rank: [Math.abs(step), ...merits.map(first), minutes, -published],
      };
    })
    .sort(byRank);
};

/** Takes the skills in turn. A second part of a programme goes to the end. */
export const courseRecommendationRows = (candidates: Candidate[], audience: Audience): RecommendedRow[] => {
  // A missing age counts as 0, so a learner of unknown age gets no rows here.
  if ((audience.age ?? 0) < YOUNGEST_AGE) return [];
  const usedIds = new Set<string>();
  const usedKeys = new Set<string>();
  const accepted: RecommendedRow[] = [];
  const putAside: RecommendedRow[] = [];

  // Takes rows until one is accepted or the queue is empty, so skipped rows do not cost a skill
  // its turn. Ids are shared by all queues, and a course taken for one skill is not repeated for
  // another.
  const acceptOne = (queue: RecommendedRow[]) => {
    for (let row = queue.pop(); row; row = queue.pop()) {
      if (usedIds.has(row.course.id)) continue;
      usedIds.add(row.course.id);
      const keys = titleKeys(row.course);
      // One common key is enough to make a course part of a programme already listed.
      if (keys.some((key) => usedKeys.has(key))) {
        putAside.push(row);
      } else {
        for (const key of keys) usedKeys.add(key);
        accepted.push(row);
        return;
      }
    }
  };

  // The copy keeps the sort from reordering the audience's own aims. Each queue is reversed
  // because pop takes from the end, where the best row then stands.
  const queues = [...audience.aims]
    .sort((one, other) => other.priority - one.priority)
    .map((aim) => rowsForSkill(candidates, aim, audience).reverse());
  // Every round removes at least one row from a queue that still has some, so the loop ends. An
  // exhausted queue just passes its turn.
  while (queues.some((queue) => queue.length > 0)) queues.forEach(acceptOne);
  return [...accepted, ...putAside];
};
