// What a learner chooses for a personal plan, and the paths that a plan can follow.

import type { PersonalLearningPlan } from '../../core/learning/placement_records';

/**
 * `as const` keeps the ids as literal types, from which PlanPreferences is derived. A new goal
 * therefore becomes a valid choice at once, and `pathFor` has to give it a sensible path.
 */
export const PERSONAL_PLAN_GOALS = [
  { id: 'news', label: '听懂英语新闻', detail: '新闻主旨、事实、数字与因果' },
  { id: 'conversation', label: '提高日常交流', detail: '自然对话、常用语块与开口表达' },
  { id: 'exam', label: '高考／四六级训练', detail: '信息提取、细节判断与稳定首听' },
  { id: 'ielts', label: '雅思听力训练', detail: '场景适应、笔记与多说话人关系' },
  { id: 'overall', label: '综合提升', detail: '按能力短板均衡安排课程' },
] as const;

/**
 * The id is text and `minutes` a number, because the id is also the key into the schedules of the
 * plan builder. A new time needs a schedule there, too.
 */
export const PERSONAL_PLAN_TIMES = [
  { id: '15', minutes: 15, label: '每天 15 分钟', daysPerWeek: 5 },
  { id: '25', minutes: 25, label: '每天 25 分钟', daysPerWeek: 5 },
  { id: '40', minutes: 40, label: '每天 40 分钟以上', daysPerWeek: 5 },
] as const;

export const PERSONAL_PLAN_INTERESTS = [
  { id: 'news', label: '新闻与世界' },
  { id: 'science', label: '科学与自然' },
  { id: 'culture', label: '人物与文化' },
  { id: 'worklife', label: '职场与生活' },
  { id: 'documentary', label: '纪录片与深度内容' },
] as const;

/**
 * The keys make up PlanPathId, and a plan copies title and tone from here when it is built.
 */
export const PATHS = {
  'news-confidence': { title: '世界新闻与雅思听力桥接', tone: 'lime' },
  'bbc-listening-habit': { title: '日常听力与跟读计划', tone: 'blue' },
  'science-ideas': { title: '科学英语解释力训练', tone: 'pink' },
  'people-culture': { title: '职场沟通与观点表达', tone: 'orange' },
};

export type PlanPathId = keyof typeof PATHS;

export interface PlanPreferences {
  goal: (typeof PERSONAL_PLAN_GOALS)[number]['id'];
  dailyTime: (typeof PERSONAL_PLAN_TIMES)[number]['id'];
  interest: (typeof PERSONAL_PLAN_INTERESTS)[number]['id'];
}

/** Choices that have not been checked yet. */
export type RawPreferences = Partial<Record<keyof PlanPreferences, unknown>>;

/** Years. Younger learners are at school, and are not asked about office topics. */
const WORKING_AGE = 16;

interface Placed {
  level?: string;
  age?: number;
}

/**
 * A missing age counts as 16, so a learner of level A2 gets 'worklife' without an age or at 16,
 * but 'science' at 15.
 */
export const defaultPersonalPlanPreferences = ({ level, age = WORKING_AGE }: Placed = {}): PlanPreferences => {
  if (level?.startsWith('A')) {
    return { goal: 'conversation', dailyTime: '15', interest: age < WORKING_AGE ? 'science' : 'worklife' };
  }
  // The prefix test takes in 'B1+' as well. It is case-sensitive, so 'b1' falls through to the
  // last line.
  if (!level || level.startsWith('B1')) return { goal: 'news', dailyTime: '25', interest: 'news' };
  return { goal: 'overall', dailyTime: '25', interest: 'science' };
};

/**
 * Accepts a number in place of its text, so 40 finds the id '40'. A missing or unknown value gives
 * the fallback instead of an error.
 */
const normalizeChoice = <Id extends string>(value: unknown, choices: readonly { id: Id }[], fallback: Id): Id =>
  choices.find(({ id }) => id === (typeof value === 'number' ? String(value) : value))?.id ?? fallback;

/**
 * Each choice falls back on its own, so one bad value does not discard the others.
 */
export const normalizePersonalPlanPreferences = (raw: RawPreferences, placed: Placed): PlanPreferences => {
  const defaults = defaultPersonalPlanPreferences(placed);
  return {
    goal: normalizeChoice(raw.goal, PERSONAL_PLAN_GOALS, defaults.goal),
    dailyTime: normalizeChoice(raw.dailyTime, PERSONAL_PLAN_TIMES, defaults.dailyTime),
    interest: normalizeChoice(raw.interest, PERSONAL_PLAN_INTERESTS, defaults.interest),
  };
};

/**
 * Goal and interest have the same names in a plan, but the daily time is stored as the number
 * `dailyMinutes`, which is why it is renamed here. The plan's own level supplies the defaults.
 */
export const preferencesOfPlan = (plan: PersonalLearningPlan): PlanPreferences =>
  normalizePersonalPlanPreferences({ ...plan, dailyTime: plan.dailyMinutes }, plan);

export const labelFor = (choices: readonly { id: string; label: string }[], id: string): string =>
  choices.find((choice) => choice.id === id)?.label ?? '';

/**
 * The assertion holds because the type of `dailyTime` is made from the ids of this same list.
 * Unchecked input must go through the normalization first.
 */
export const dailyTimeOf = ({ dailyTime }: PlanPreferences) => PERSONAL_PLAN_TIMES.find(({ id }) => id === dailyTime)!;
