// A first short lesson: the course that fits the learner's goal and time.

import { isOffered, type Course } from '../../catalogue/course';
import { asNumber, asText, hasKey, isOneOf } from '../../core/values/outside';

export const EXPERIENCE_GOALS = {
  real: { label: '真实英语', keywords: /新闻|播客|news|podcast/i },
  study: { label: '留学准备', keywords: /科学|科普|文化|science|culture/i },
  daily: { label: '日常交流', keywords: /日常|生活|对话|easy|conversation/i },
};

/**
 * Serving the goal outweighs up to 19 minutes of difference, or four levels too many.
 */
const GOAL_BONUS = 20;
const EASY_LEVEL = 2;
const COST_PER_LEVEL = 4;

interface Experience {
  goal: keyof typeof EXPERIENCE_GOALS;
  minutes: 5 | 10 | 20;
}

interface ExperienceWishes {
  goal?: unknown;
  minutes?: unknown;
}

export const normalizeExperience = (wishes: ExperienceWishes = {}): Experience => {
  const goal = asText(wishes.goal);
  const minutes = asNumber(wishes.minutes);
  // Anything but 10 or 20 minutes becomes 5, and an unknown goal becomes `real`.
  return {
    goal: hasKey(EXPERIENCE_GOALS, goal) ? goal : 'real',
    minutes: isOneOf([10, 20] as const, minutes) ? minutes : 5,
  };
};

/**
 * A course that serves the goal, runs 12 minutes instead of 10 and has level 3 scores 20 - 2 - 4 =
 * 14. An unknown duration costs nothing, and neither does a missing level or one below 2.
 */
const fit = ({ title, channel, learnerCategory, durationMinutes, level }: Course, { goal, minutes }: Experience) => {
  const servesGoal = EXPERIENCE_GOALS[goal].keywords.test([title, channel, learnerCategory].join(' '));
  const minutesOff = Math.abs((durationMinutes || minutes) - minutes);
  const levelsAbove = Math.max(0, (level || EASY_LEVEL) - EASY_LEVEL);
  return (servesGoal ? GOAL_BONUS : 0) - minutesOff - COST_PER_LEVEL * levelsAbove;
};

export const selectExperienceCourse = (courses: readonly Course[] = [], wishes?: ExperienceWishes): Course | null => {
  const experience = normalizeExperience(wishes);
  // Filtering makes a new array, so the sorting leaves the caller's list alone. Equal scores go by
  // id, which keeps the choice stable.
  const ranked = courses
    .filter(isOffered)
    .sort((one, other) => fit(other, experience) - fit(one, experience) || one.id.localeCompare(other.id));
  return ranked[0] ?? null;
};
