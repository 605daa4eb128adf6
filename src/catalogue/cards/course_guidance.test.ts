/*
 * Checks that the place where a course is found and the guidance on its card are worked out
 * separately. The first table compares difficulty, discovery level and badge for the same course;
 * the second follows the badge and labels to the rule that gave them.
 */
import { expect, test } from 'vitest';
import type { Course } from '../course';
import { courseDifficulty, discoveryLevel } from '../difficulty';
import { kidsCourse, learnCourse } from '../test_courses';
import { courseGuidance } from './course_guidance';

const reviewed = { learningStage: 'S4', learningStageReviewStatus: 'approved' };

// After the members come the difficulty, the discovery level and the badge. Level 4 on BBC
// Newsround drops to difficulty 2 but keeps the badge B2-C1; 2.5 has no band, so its badge is
// empty.
test.for<[Partial<Course>, number, string, string]>([
  [{ level: 3 }, 3, 'L3', 'B1-B2'],
  [{ level: 4, channel: 'BBC Newsround' }, 2, 'L3', 'B2-C1'],
  [{ level: 2, title: 'From The Economist' }, 4, 'L4', 'B1'],
  [{ level: 5, categoryPath: ['播客', '轻松日常英语'], keywords: 'frontline' }, 1, 'L2', 'C1-C2'],
  [{ level: 3, channel: 'Sky Kids FYI' }, 1.5, 'L2', 'B1-B2'],
  [{ level: 2.5 }, 2.5, 'L3', ''],
  [{ level: 6 }, 5, '', ''],
  [{}, 3, '', ''],
])('a programme changes where %j is found, but not its badge', ([members, ...expected]) => {
  const course = learnCourse('a', members);
  expect([courseDifficulty(course), discoveryLevel(course), courseGuidance(course).level]).toEqual(expected);
});

// The badge comes first, then the labels. Level 2.5 falls in the row up to 3, and a known channel
// outweighs level 5. "四级以上" is dropped as a requirement, and "高中阶段", both given and derived,
// appears once.
test.for<[string, Course, string[]]>([
  ['its level', learnCourse('a', { level: 2.5 }), ['', '高中英语较好', '雅思 5.0–6.0 训练']],
  [
    'its channel',
    learnCourse('a', { level: 5, channel: ' Real  Easy English' }),
    ['C1-C2', '初中英语较好', '高中基础巩固'],
  ],
  [
    'its own labels, but for requirements',
    learnCourse('a', { level: 2, audienceLabels: ['四级以上', '高中阶段'] }),
    ['B1', '高中阶段', '雅思 4.5–5.5 训练'],
  ],
  ['a reviewed stage', kidsCourse('a', 'S4', reviewed), ['L2', '基础英语']],
  ['no unreviewed stage', kidsCourse('a', 'S4', { learningStage: 'S4' }), ['', '难度待标注']],
  ['slow English', kidsCourse('a', 'slow', reviewed), ['慢速', '清晰原声 · 自主试听选课']],
])('guidance follows %s', ([, course, shown]) => {
  const { level, labels } = courseGuidance(course);
  expect([level, ...labels]).toEqual(shown);
});
