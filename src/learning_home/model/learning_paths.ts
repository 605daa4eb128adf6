// Learning paths: from a definition, whoever wrote it, to the courses, the modules and the learner's way through them.

import { byPublishDate } from '../../catalogue/discovery/browse';
import { pathLevels, referredCourseId } from '../../catalogue/path_definitions';
import { joinMeta } from '../../core/values/labels';
import type { ProgressMap } from '../../core/learning/progress_merge';
import { sum } from '../../core/values/numbers';
import { asList, asNumber, asRecord, asText, asTexts, type JsonRecord } from '../../core/values/outside';
import {
  learningUpgradeCourseStatus,
  learningUpgradeProgressPercent,
  type HomeCourse,
  type LearningCourseStatus,
} from './home_courses';
import {
  learningUpgradeAudienceLabels,
  learningUpgradeDefaultModuleNames,
  learningUpgradeSpeechRateLabels,
  moduleDescriptions,
  readTone,
} from './path_tables';

/** The two marks are only set for a course that its path names outright. */
export type PathCourse = HomeCourse & { learningUpgradeFocus?: string; learningUpgradeOptional?: boolean };

/**
 * Limits only courses found by channel or category. Over three modules it makes three courses
 * each.
 */
const MOST_MATCHED_COURSES = 9;
const USUAL_WEEKS = 4;
/**
 * Puts courses of unlisted channels last, as long as a path lists no more than 99 channels.
 */
const UNLISTED_RANK = 99;

const textsOf = (value: unknown): string[] => asTexts(value).filter(Boolean);

/** A reference is a course id, or a record that adds a focus and may make the course optional. */
const referredCourses = (references: unknown[], catalog: readonly HomeCourse[]): PathCourse[] => {
  // If two catalog courses share an id, the later one wins.
  const byId = new Map(catalog.map((course) => [course.id, course]));
  // The order of the references is lost: the result goes by level, then by publication date. A
  // course that is named twice stays in twice.
  return references
    .flatMap((reference) => {
      const { focus, optional } = asRecord(reference);
      const course = byId.get(referredCourseId(reference));
      // Only a real `true` makes a course optional; the text "true" or a 1 leaves it required.
      const marks = { learningUpgradeFocus: asText(focus), learningUpgradeOptional: optional === true };
      // The marks go on a copy, because the catalog's course also serves other paths, where they
      // don't apply. A reference without a course adds nothing.
      return course ? [{ ...course, ...marks }] : [];
    })
    .sort((one, other) => one.level - other.level || byPublishDate(one, other));
};

const usualOutcome = (target: string): string =>
  `通过接近 ${target} 难度的真实材料，练习主旨理解、细节精听和内容复述。实际效果取决于学习基础、完成质量与练习频率。`;

/** The facts that follow from the levels, the time and the audience of a path. */
const describePath = (definition: JsonRecord) => {
  const defaults = asRecord(definition.defaults);
  const { entry, target, cefrLabel, ieltsBands } = pathLevels(definition);
  // A 0 counts as missing here, so the value in `defaults` wins only if it is a number other than
  // 0.
  const minutes = asNumber(defaults.recommendedMinutes) || asNumber(definition.recommendedMinutes);
  // The levels appear only if both ends are known. B1, B2 and 20 minutes give "B1 → B2 · 每次 20
  // 分钟".
  const facts = joinMeta([entry && target && `${entry} → ${target}`, minutes && `每次 ${minutes} 分钟`]);
  return {
    eyebrow: asText(definition.eyebrow) || facts || '真实课程学习路径',
    outcome: asText(definition.outcome) || usualOutcome(target || '目标'),
    recommendedMinutes: minutes,
    cefrLabel,
    ieltsLabel: ieltsBands && `雅思听说训练难度参考 ${ieltsBands}`,
    audienceLabels: textsOf(defaults.audienceTags).map((tag) => learningUpgradeAudienceLabels.get(tag) ?? tag),
    speechRateLabel: learningUpgradeSpeechRateLabels.get(asText(defaults.speechRate)) ?? '',
  };
};

/**
 * Named courses are looked up here, but channels and categories only in
 * `learningUpgradeBuildPath`, so both calls need the same catalog. `index` counts from 0, the id
 * and title made from it from 1.
 */
export const learningUpgradeNormalizePathDefinition = (
  definition: JsonRecord,
  index: number,
  catalog: readonly HomeCourse[],
) => {
  const references = asList(definition.courses);
  const moduleNames = textsOf(definition.moduleNames);
  return {
    ...describePath(definition),
    id: asText(definition.id) || `learning-path-${index + 1}`,
    title: asText(definition.title) || `学习路径 ${index + 1}`,
    description:
      asText(definition.description) || asText(definition.summary) || '按目标组织真实课程，逐步完成精听、跟读与复述。',
    tone: readTone(definition.tone, index),
    categories: textsOf(definition.categories),
    channels: textsOf(definition.channels),
    durationWeeks: asNumber(definition.durationWeeks) || asNumber(definition.estimatedWeeks) || USUAL_WEEKS,
    courseCount: asNumber(definition.courseCount) || references.length,
    moduleNames: moduleNames.length > 0 ? moduleNames : learningUpgradeDefaultModuleNames,
    explicitCourses: references.length > 0 ? referredCourses(references, catalog) : [],
  };
};

type PathOutline = ReturnType<typeof learningUpgradeNormalizePathDefinition>;

const learningUpgradeSortCourses = (courses: readonly HomeCourse[], channels: string[]): HomeCourse[] => {
  // With the channels Two and One, a course of Two ranks 0, one of One 1, and one that only fits
  // by category 99.
  const rank = ({ channel }: HomeCourse) => (channels.includes(channel) ? channels.indexOf(channel) : UNLISTED_RANK);
  return [...courses].sort((one, other) => rank(one) - rank(other) || byPublishDate(one, other));
};

const learningUpgradePathCourses = (path: PathOutline, catalog: readonly HomeCourse[]): PathCourse[] => {
  const { explicitCourses, channels, categories } = path;
  // Also empty if the path names courses but the catalog has none of them; the path then falls
  // back on its channels and categories.
  if (explicitCourses.length > 0) return explicitCourses;
  const matched = catalog.filter(
    ({ channel, learnerCategory }) => channels.includes(channel) || categories.includes(learnerCategory),
  );
  // The cut comes after the sorting, so a first channel with nine courses or more leaves no room
  // for the others.
  return learningUpgradeSortCourses(matched, channels).slice(0, MOST_MATCHED_COURSES);
};

/** Only the last chunks can be short or empty. */
const learningUpgradeChunkCourses = (courses: PathCourse[], count: number): PathCourse[][] => {
  // Rounding up keeps the number of chunks within `count`: 7 courses in 3 chunks give 3, 3 and 1.
  // Without courses the size is 0 and each chunk is empty.
  const size = Math.ceil(courses.length / count);
  return Array.from({ length: count }, (_, index) => courses.slice(index * size, (index + 1) * size));
};

/**
 * Keeps the order of the courses, so the first one returned is the earliest in the path with one
 * of these statuses.
 */
const withStatus = (courses: PathCourse[], progress: ProgressMap, ...keys: LearningCourseStatus['key'][]) =>
  courses.filter((course) => keys.includes(learningUpgradeCourseStatus(course, progress).key));

/**
 * Dropping empty chunks doesn't shift the titles and descriptions, because no filled chunk follows
 * an empty one. Optional courses count in a module's `completed`, unlike in the path's.
 */
const pathModules = ({ id, moduleNames }: PathOutline, pathCourses: PathCourse[], progress: ProgressMap) =>
  learningUpgradeChunkCourses(pathCourses, moduleDescriptions.length)
    .filter((courses) => courses.length > 0)
    .map((courses, position) => ({
      id: `${id}-module-${position + 1}`,
      index: position + 1,
      title: moduleNames[position],
      description: moduleDescriptions[position]!,
      courses,
      completed: withStatus(courses, progress, 'completed').length,
    }));

export const learningUpgradeBuildPath = (path: PathOutline, catalog: readonly HomeCourse[], progress: ProgressMap) => {
  const courses = learningUpgradePathCourses(path, catalog);
  const required = courses.filter((course) => !course.learningUpgradeOptional);
  const percents = required.map((course) => learningUpgradeProgressPercent(course, progress));
  // Both statuses are searched together, so the earlier course in the path wins, whichever of the
  // two it has.
  const [begun] = withStatus(required, progress, 'active', 'mastery');
  const [untouched] = withStatus(required, progress, 'ready');
  // The next course is one already begun, then an untouched one, then the first required one when
  // all are done, and the first optional one if none is required. It is undefined for a path
  // without courses. The percentage weighs each required course alike, whatever its length, and
  // the check for none avoids a division by zero.
  return {
    ...path,
    courses,
    completed: withStatus(required, progress, 'completed').length,
    requiredCourseCount: required.length || path.courseCount || courses.length,
    percent: required.length > 0 ? Math.round(sum(percents) / required.length) : 0,
    nextCourse: begun ?? untouched ?? required[0] ?? courses[0],
    totalMinutes: Math.round(sum(courses.map((course) => course.durationMinutes))),
    modules: pathModules(path, courses, progress),
  };
};

export type LearningPath = ReturnType<typeof learningUpgradeBuildPath>;
