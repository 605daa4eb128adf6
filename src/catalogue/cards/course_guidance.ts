// The level badge and the audience labels that help a learner to choose a course.

import { cleanLabel } from '../../core/values/labels';
import { firstOfEach } from '../../core/values/lists';
import { html, type Markup } from '../../core/markup';
import type { Course } from '../course';
import { discoveryLevelEvidence, discoveryLevelGuides } from '../difficulty';

/** CEFR bands for each difficulty of the source. */
export const levelNames: Record<number, string> = { 1: 'A2-B1', 2: 'B1', 3: 'B1-B2', 4: 'B2-C1', 5: 'C1-C2' };

const audiences = [
  { upToLevel: 1, labels: ['初中英语较好', '高中基础巩固'], channels: ['real easy english', 'easy english'] },
  {
    upToLevel: 2,
    labels: ['高中阶段', '雅思 4.5–5.5 训练'],
    channels: ['bbc newsround', 'abc btn', 'cbc kids news', 'pbs newshour classroom', 'sky kids fyi', 'first news tv'],
  },
  { upToLevel: 3, labels: ['高中英语较好', '雅思 5.0–6.0 训练'], channels: [] },
  { upToLevel: 4, labels: ['大学英语学习者', '雅思 5.5–6.5 训练'], channels: [] },
  {
    upToLevel: Infinity,
    labels: ['英语专业/高阶学习者', '雅思 6.5–7.5 训练'],
    channels: ['the economist', 'frontline pbs', '60 minutes', 'al jazeera', 'al jazeera start here'],
  },
];

/** The channel says more about the audience than the level does. */
const derivedAudienceLabels = ({ channel, level = 0 }: Course): string[] => {
  const name = cleanLabel(channel).toLowerCase();
  const audience =
    audiences.find(({ channels }) => channels.includes(name)) ?? audiences.find(({ upToLevel }) => level <= upToLevel);
  return audience?.labels ?? [];
};

/** Removes repeated labels, whatever their case, and keeps the first spelling. */
export const uniqueLabels = (values: (string | undefined)[]): string[] =>
  firstOfEach(values.map(cleanLabel).filter(Boolean), (label) => label.toLowerCase());

/** Labels that read like an entry requirement are left out. */
const selectCourseAudienceLabels = (course: Course): string[] =>
  uniqueLabels([...(course.audienceLabels ?? []), ...derivedAudienceLabels(course)])
    .filter((label) => !/起步|以上|至少/.test(label))
    .slice(0, 2);

export const renderCourseAudienceLabels = (course: Course): Markup => html`
  <div class="v4-audience" aria-label="适用人群">
    ${selectCourseAudienceLabels(course).map((label) => html`<span>${label}</span>`)}
  </div>`;

interface CourseGuidance {
  /** The badge; empty for none. */
  level: string;
  labels: string[];
  /** Names the rule that gave the badge. */
  kind: string;
}

export const courseGuidance = (course: Course): CourseGuidance => {
  const { kind, level, sourceDifficulty } = discoveryLevelEvidence(course);
  if (kind === 'independent-slow-section') return { level: '慢速', labels: ['清晰原声 · 自主试听选课'], kind };
  if (sourceDifficulty) {
    const band = levelNames[sourceDifficulty] ?? '';
    return { level: band, labels: selectCourseAudienceLabels(course), kind: 'source-reference' };
  }
  return { level, labels: [level ? discoveryLevelGuides[level].title : '难度待标注'], kind };
};

export const renderCourseGuidance = (course: Course): Markup => {
  const { level, labels } = courseGuidance(course);
  return html`<div class="v3-course-guidance" aria-label="选课参考">
    ${level && html`<span class="v3-course-level">${level}</span>`}
    ${labels.map((label) => html`<span>${label}</span>`)}
  </div>`;
};
