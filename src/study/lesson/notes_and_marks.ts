// The learner's notes and marks in a course, which are kept on the device and in the journal.

import { journalFields, journalSet } from '../../accounts/journal/journal';
import { journalKey, readJournalKey } from '../../accounts/journal/journal_rules';
import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import {
  lessonWorkKey,
  readLessonWork,
  reduceLessonWork,
  type LessonWork,
  type LessonWorkAction,
} from '../../core/learning/lesson_work';
import { asNumber, asRecord } from '../../core/values/outside';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { englishOf, type CueLike } from '../../player/cue_keys';
import type { LearnCue } from '../../player/learn/cues';
import { studyDifficultRecord, type StudyWork } from '../model/study_work';
import { lessonCueKey } from './anchors';

const lessonOwner = (): string => state.account?.userId || state.account?.phone || 'guest';

/** Where device and journal differ, the journal's value counts. */
export const lessonWork = (course: Pick<Course, 'id'>): LessonWork => {
  const { notes, difficult, version } = readLessonWork(deviceStorage(), lessonOwner(), course.id);
  const work = { notes: new Map(Object.entries(notes)), difficult: new Map(Object.entries(difficult)) };
  for (const [key, { value }] of Object.entries(journalFields())) {
    const field = readJournalKey(key);
    if (field?.courseId !== course.id) continue;
    if (field.kind === 'note') work.notes.set(field.id, value);
    if (field.kind !== 'difficult') continue;
    if (asRecord(value).status === 'clear') work.difficult.delete(field.id);
    else work.difficult.set(field.id, value);
  }
  return { notes: Object.fromEntries(work.notes), difficult: Object.fromEntries(work.difficult), version };
};

/** The sentences with the mark "没听清", by cue key. */
export const hardMarks = (course: Pick<Course, 'id'>): Map<string, unknown> =>
  new Map(Object.entries(lessonWork(course).difficult).filter(([, mark]) => asRecord(mark).status === 'hard'));

/** Reads the course's marks once, for a whole list of cues. */
export const hardCues = (course: Pick<Course, 'id'>): ((cue: LearnCue) => boolean) => {
  const marks = hardMarks(course);
  return (cue) => marks.size > 0 && marks.has(lessonCueKey(cue));
};

/** Makes the sentence due at once. */
const scheduleMark = (courseId: string, key: string, mark: object): boolean =>
  journalSet(journalKey(courseId, 'difficult', key), { ...mark, dueAt: Date.now(), interval: 0 });

const sentenceOf = (cue: CueLike) => ({ start: asNumber(cue.start), en: englishOf(cue) });

/**
 * Whether a sentence is marked in the source player. Only the journal has the marks of other devices, so the study
 * record counts for what it doesn't know.
 */
export const difficultCues = ({ id }: Pick<Course, 'id'>, work: StudyWork): ((cue: CueLike) => boolean) => {
  const fields = journalFields();
  return (cue) => {
    const mark = fields[journalKey(id, 'difficult', lessonCueKey(sentenceOf(cue)))];
    return mark ? asRecord(mark.value).status === 'hard' : studyDifficultRecord(work, cue)?.difficult === true;
  };
};

/** For a sentence that was marked in the source player. */
export const scheduleSentence = ({ id }: Course, cue: CueLike, isDifficult: boolean): void => {
  const sentence = sentenceOf(cue);
  const status = isDifficult ? 'hard' : 'understood';
  scheduleMark(id, lessonCueKey(sentence), { status, text: sentence.en, start: sentence.start });
};

/**
 * Says whether it is saved: a note when the device has it, a mark when the journal has it, where it is due for review
 * at once.
 */
export const saveLessonWork = (action: LessonWorkAction): boolean => {
  const course = currentCourse();
  if (!course) return false;
  const work = reduceLessonWork(lessonWork(course), action);
  if (!tryStore(deviceStorage(), lessonWorkKey(lessonOwner(), course.id), JSON.stringify(work))) {
    showToast('本机存储不可用，本次记录未保存。请先复制笔记。');
    return false;
  }
  if (action.type === 'note') {
    journalSet(journalKey(course.id, 'note', action.id), work.notes[action.id]);
    return true;
  }
  const { key, value: status, text, start } = action;
  return scheduleMark(course.id, key, { status, text, start, ...asRecord(work.difficult[key]) });
};
