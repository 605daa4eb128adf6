// A course as the learning home's pages see it: its gaps filled, its category, and how far the learner has come.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { playedPercent } from '../../catalogue/legacy_library';
import { isLearningComplete, reachesMastery, type ProgressMap } from '../../core/learning/progress_merge';
import { clamp } from '../../core/values/numbers';
import { asNumber } from '../../core/values/outside';
import { APP_NAME } from '../../core/shell/brand';

/**
 * The fields that the pages may read without a check, because learningUpgradeNormalizeCourse fills
 * each of them.
 */
export type HomeCourse = Course &
  Required<Pick<Course, 'title' | 'channel' | 'learnerCategory' | 'durationMinutes' | 'level'>>;

export interface LearningCourseStatus {
  /** "mastery" means watched and practised, and only the learner's confirmation is missing. */
  key: 'completed' | 'mastery' | 'active' | 'ready';
  label: string;
  percent: number;
}

/** The first row that matches the channel or the source's own category decides. */
const categoryRules = [
  { name: '新闻与世界', channel: /^(BBC Newsround|CNN10|ABC News|DW News)$/, category: /新闻/ },
  { name: '科学与自然', channel: /^(SciShow|TED-Ed|National Geographic)$/, category: /科学|自然|纪录片/ },
  { name: '深度与观点', channel: /^(The Economist|FRONTLINE PBS)$/, category: /国际议题|深度纪实/ },
  { name: '播客听力', channel: /英语/, category: /播客/ },
];

/**
 * Values of unknown type become numbers first, so that stored progress of any shape can be limited
 * to the range.
 */
const learningUpgradeClamp = (value: unknown, minimum = 0, maximum = 100): number =>
  clamp(asNumber(value), minimum, maximum);

/**
 * A category set for learners wins over the rules, and an empty one counts as missing. The order
 * of the rules matters: 新闻纪录片 fits both the first and the second row and becomes 新闻与世界.
 */
const learningUpgradeCategory = ({ learnerCategory, channel = '', category = '' }: Course): string =>
  learnerCategory ||
  categoryRules.find((rule) => rule.channel.test(channel) || rule.category.test(category))?.name ||
  '人物与文化';

/**
 * The course is spread first so that the filled fields replace its own. A missing or zero level
 * becomes 3 before the limits apply, and half levels such as 2.5 are kept.
 */
export const learningUpgradeNormalizeCourse = (course: Course): HomeCourse => ({
  ...course,
  title: fullCourseTitle(course) || '本集真实英语课程',
  channel: course.channel || APP_NAME,
  learnerCategory: learningUpgradeCategory(course),
  durationMinutes: Math.max(1, course.durationMinutes ?? 0),
  level: learningUpgradeClamp(course.level || 3, 1, 5),
});

export const learningUpgradeProgressPercent = (course: Course, progress: ProgressMap): number => {
  const entry = progress[course.id] ?? {};
  // This looks at the bare flag, so it can give 100 for an entry that isLearningComplete does not
  // accept.
  if (entry.completed) return 100;
  // A stored percentage takes precedence over one worked out from the position: 12.5 becomes 13,
  // whatever the time says.
  return Math.round(learningUpgradeClamp(asNumber(entry.percent, playedPercent(course, entry))));
};

export const learningUpgradeCourseStatus = (course: Course, progress: ProgressMap): LearningCourseStatus => {
  const entry = progress[course.id] ?? {};
  // Completion is settled first; an entry that fails this test can still await confirmation or be
  // active, even at 100%.
  if (isLearningComplete(entry)) return { key: 'completed', label: '已完成', percent: 100 };
  const percent = learningUpgradeProgressPercent(course, progress);
  // The rounded percentage stands in for the entry's own watchPercent, so the decision rests on
  // the same figure as the label.
  if (entry.masteryReady || reachesMastery({ ...entry, watchPercent: percent })) {
    return { key: 'mastery', label: '待确认完成', percent };
  }
  return percent > 0
    ? { key: 'active', label: `上次看到 ${percent}%`, percent }
    : { key: 'ready', label: '待学习', percent };
};

export const learningUpgradeMinutes = (minutes = 0): string => {
  // Rounding comes before the split into hours, so 119.6 becomes 120 and reads as 2 hours 0
  // minutes, never as 1 hour 60. Anything shorter than a minute shows as 1.
  const whole = Math.max(1, Math.round(minutes));
  return whole < 60 ? `${whole} 分钟` : `${Math.floor(whole / 60)} 小时 ${whole % 60} 分`;
};

export const learningUpgradeLevelLabel = (level: number): string => {
  // The bounds are inclusive, so a half level falls into the next band: 2 is still the lowest, 2.5
  // is in the middle and 3.5 at the top.
  if (level <= 2) return '稳步进阶';
  return level <= 3 ? '中高阶' : '高阶挑战';
};
