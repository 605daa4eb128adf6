// The tags in the details of a legacy course card: a main one, mostly the level, and up to two on the subject.

import { cleanLabel } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { asList, type JsonRecord } from '../../core/values/outside';
import { levelNames, uniqueLabels } from '../cards/course_guidance';
import { isContinuousReadingPilot } from '../continuous/pilots';
import type { Course } from '../course';
import { courseCategory } from '../legacy_library';
import { pathLevels, referredCourseId } from '../path_definitions';
import { topicLabel } from '../topics';

const MOST_TAGS = 3;

const mediaLabels = new Map([
  ['audio', '播客听力'],
  ['video', '视频精听'],
]);

const levelTag = ({ level }: Course): string => {
  if (level === undefined) return '精听';
  if (levelNames[level]) return levelNames[level];
  if (level <= 1) return '基础精听';
  return level <= 3 ? '进阶精听' : '高阶挑战';
};

/** The main tag comes first. What the learning path says of the course goes before what the course says of itself. */
export const selectListeningLibraryTags = (course: Course, paths: readonly JsonRecord[]): string[] => {
  const path = paths.find(({ courses }) => asList(courses).some((item) => referredCourseId(item) === course.id));
  const { cefrLabel, ieltsBands } = pathLevels(path);
  const { mainTag, primaryTag, learningGoal, levelLabel, auxiliaryTags = [], secondaryTags = [] } = course;
  return uniqueLabels([
    [cefrLabel, mainTag, primaryTag, learningGoal, levelLabel].find((label) => cleanLabel(label)) ?? levelTag(course),
    isContinuousReadingPilot(course) ? '连续跟读试用' : '',
    ieltsBands && `雅思训练参考 ${ieltsBands}`,
    ...auxiliaryTags,
    ...secondaryTags,
    topicLabel(course.topic),
    course.topic,
    courseCategory(course),
    mediaLabels.get(course.mediaType ?? ''),
    course.channel,
  ]).slice(0, MOST_TAGS);
};

export const renderListeningLibraryTags = ([main, ...auxiliary]: string[]): Markup => html`
  <div class="lm-tags" aria-label="课程标签">
    <span class="lm-tag lm-tag--main">${main}</span>
    ${auxiliary.map((label) => html`<span class="lm-tag lm-tag--auxiliary">${label}</span>`)}
  </div>`;
