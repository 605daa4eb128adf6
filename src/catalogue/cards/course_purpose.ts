// What a course is good for, and how long it takes to practise it in full.

import type { Course } from '../course';

/** The first row that matches decides. */
const purposes = [
  { subject: /科学|自然|science|nature/i, line: '适合练习科学话题、概念解释与因果关系。' },
  { subject: /文化|人物|culture/i, line: '适合练习人物经历、叙事线索与文化表达。' },
  { subject: /新闻|news/i, line: '适合练习新闻主旨、事实信息与观点辨别。' },
  { subject: /播客|listening|podcast/i, line: '适合练习自然对话、话题理解与重点表达。' },
];

export const coursePurpose = ({ learnerCategory, category, topic }: Course): string =>
  purposes.find(({ subject }) => subject.test(learnerCategory || category || topic || ''))?.line ??
  '先试听并核对难度，再决定是否适合当前目标。';

/** In minutes: the episode itself, and the least and the most that a full practice takes. Null for an unknown length. */
export const coursePracticeEstimate = ({ durationMinutes: minutes = 0 }: Course) =>
  minutes > 0
    ? { media: Math.round(minutes * 10) / 10, low: Math.ceil(2 * minutes), high: Math.ceil(3 * minutes) }
    : null;
