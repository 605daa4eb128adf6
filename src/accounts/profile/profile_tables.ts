// The codes that a learner profile stores, with their labels in the order in which the form offers them.

import type { LearnerProfile } from './learner_profile';

export type ProfileTable = readonly (readonly [id: string, label: string])[];

/**
 * Profiles store the codes, not the labels. Removing or renaming a code makes profiles that hold
 * it incomplete and shows them as 待填写, while a label can change freely.
 */
export const SCHOOL_STAGES: ProfileTable = [
  ['preschool', '学龄前'],
  ['primary-1', '小学一年级'],
  ['primary-2', '小学二年级'],
  ['primary-3', '小学三年级'],
  ['primary-4', '小学四年级'],
  ['primary-5', '小学五年级'],
  ['primary-6', '小学六年级'],
  ['junior-1', '初中一年级'],
  ['junior-2', '初中二年级'],
  ['junior-3', '初中三年级'],
  ['senior-1', '高中一年级'],
  ['senior-2', '高中二年级'],
  ['senior-3', '高中三年级'],
  ['university', '大学 / 研究生'],
  ['graduated', '已毕业 / 工作'],
  ['other', '其他 / 不适用'],
];

/** The part before " · " is the short label. */
export const ENGLISH_LEVELS: ProfileTable = [
  ['beginner', '初级 · 刚开始或基础较少'],
  ['intermediate', '中级 · 能理解一些日常英语'],
  ['summit', '高级 · 能理解较复杂的内容'],
  ['unsure', '不确定 · 帮我找起点'],
];

/**
 * The code "explore" is also the form's default and the one that profile_sync compares with to
 * choose the experience, so it must change in all three places together.
 */
export const LEARNING_GOALS: ProfileTable = [
  ['explore', '兴趣探索'],
  ['school', '校内学习'],
  ['daily', '日常交流'],
  ['ielts', '雅思 / 留学'],
  ['work', '工作应用'],
];

export const NAME_LENGTH = 40;
export const YOUNGEST_AGE = 3;
export const OLDEST_AGE = 120;

const isProfileCode = (table: ProfileTable, code: unknown): boolean => table.some(([id]) => id === code);

/**
 * A missing code and an unknown one give the same placeholder.
 */
const profileLabel = (table: ProfileTable, code: string | undefined): string =>
  table.find(([id]) => id === code)?.[1] ?? '待填写';

export const profileSummary = (profile?: Partial<LearnerProfile> | null): string => {
  if (!profile) return '请先完善资料';
  // Takes 高级 from 高级 · 能理解较复杂的内容. The placeholder has no separator and so comes through whole.
  const [level] = profileLabel(ENGLISH_LEVELS, profile.englishLevel).split(' · ');
  const stage = profileLabel(SCHOOL_STAGES, profile.schoolStage);
  return `${profile.name || '学习者'} · ${profile.age ?? '—'} 岁 · ${stage} · 自报${level}`;
};

/**
 * A missing age counts as 0, which lies below the youngest age and is refused. Both limits are
 * allowed, and fractions such as 9.5 are not.
 */
const isLearnerAge = (age = 0) => Number.isInteger(age) && age >= YOUNGEST_AGE && age <= OLDEST_AGE;

/** Only the goal may be left open. */
export const profileComplete = (profile?: Partial<LearnerProfile> | null): boolean =>
  Boolean(profile?.confirmedAt && profile.name) &&
  isLearnerAge(profile?.age) &&
  isProfileCode(SCHOOL_STAGES, profile?.schoolStage) &&
  isProfileCode(ENGLISH_LEVELS, profile?.englishLevel);
