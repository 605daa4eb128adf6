// The study material of an episode. Each kind comes from the best source that has any: texts written for the episode,
// then the course service, then the subtitles.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { asList, asRecord, asText, isRecord, type JsonRecord } from '../../core/values/outside';
import { editorialDictation, lessonEditorial } from './authored_lessons';
import {
  dictationSentences,
  preparedDictation,
  subtitleDictation,
  uniqueSentences,
  type DictationItem,
} from './dictation';
import { preparedEditorial, sourceGuideEditorial, type StudyEditorial } from './editorial';
import type { StudyRow } from './passages';
import { normalizeStudyGuide, type StudyGuide } from './study_guide';

const MOST_PREPARED = 100;

export interface StudyMaterials {
  rows: readonly StudyRow[];
  sentences: DictationItem[];
  editorial?: StudyEditorial;
  summary: string;
  guide: StudyGuide;
}

/** Empty for a text that only names the source. */
const learningSummary = (summary: string): string =>
  /^(?:本课选自|本期视频选自)/.test(summary.trim()) ? '' : summary.trim();

const dictationItems = (course: Course, rows: readonly StudyRow[], prepared: unknown): DictationItem[] => {
  const authored = uniqueSentences(editorialDictation(course, rows));
  if (authored.length > 0) return authored;
  const offered = preparedDictation(rows, asList(prepared).filter(isRecord).slice(0, MOST_PREPARED));
  const sentences = uniqueSentences([...offered, ...dictationSentences(rows)]);
  return sentences.length > 0 ? sentences : subtitleDictation(rows);
};

/** `material` is the member `study` of the episode's authorisation. */
export const resolveStudyMaterials = (
  course: Course,
  rows: readonly StudyRow[],
  material: JsonRecord,
): StudyMaterials => {
  const prepared = asRecord(material.prepared);
  const guide = normalizeStudyGuide(material.studyGuide);
  const title = fullCourseTitle(course);
  return {
    rows,
    sentences: dictationItems(course, rows, prepared.dictation),
    editorial:
      lessonEditorial(course, rows) ??
      sourceGuideEditorial(title, rows, guide) ??
      preparedEditorial(title, rows, prepared.editorial),
    summary: learningSummary(asText(material.summaryZh)),
    guide,
  };
};
