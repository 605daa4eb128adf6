// Describes a record that two devices have changed differently: what it belongs to, and both versions.

import { isJournalKind, readJournalKey, type JournalKind } from '../../accounts/journal/journal_rules';
import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { momentLabel } from '../../core/values/device_days';
import { joinMeta } from '../../core/values/labels';
import { catalogCourse, courseById } from '../../core/learning/courses';
import { asNumber, asRecord, asText, hasKey, isRecord, isText, type JsonRecord } from '../../core/values/outside';
import { feelings } from '../../study/lesson/experience';
import { LEARNING_METHOD_STEPS } from '../../study/lesson/method_navigator';
import { findWordCardById } from '../../words/saved_cards';
import type { VocabularyData } from '../collection';
import { fitChoices } from '../workshop/hub';

export type JournalConflict = VocabularyData['conflicts'][number];

/** Any journal value in one line, made from its members. */
export const describe = (value: unknown): string => {
  if (isText(value)) return value;
  // The value carries no kind, so its members tell what it is, and the first match wins. A value
  // that is no record at all, such as `undefined`, falls through to the general text at the end.
  const { dailyNew, book, mode, attempts, correct, memory, dueAt, note, meaning, unfamiliar } = asRecord(value);
  const nextReview = () => `下次复习 ${momentLabel(asNumber(dueAt))}`;
  if (dailyNew) return `每日新学 ${asNumber(dailyNew)} 个词，${book ? '已选专题词本' : '全部收藏'}`;
  if (mode && attempts) return `专项练习 ${asNumber(attempts)} 次，独立答对 ${asNumber(correct)} 次`;
  // Has to come before the bare `dueAt` below, which would match these records too and drop the
  // outcome. A last outcome of "again" outweighs whether help was used.
  if (isRecord(memory)) {
    const finished = memory.assisted ? '借助提示完成' : '独立拼写完成';
    return `${memory.lastOutcome === 'again' ? '还没记住' : finished}，${nextReview()}`;
  }
  // Tests for text and not for content, so a record with an empty note is still recognised and
  // says that no hint was written.
  if (isText(note)) {
    const parts = [unfamiliar && '不熟悉', note || '未填写记忆提示', meaning && `我的释义：${asText(meaning)}`];
    // Parts that don't apply are `false` or empty, and the two filters drop them. An unmarked word
    // with the note "潮水" and no meaning gives `false`, "潮水" and "", which leaves "潮水".
    return parts.filter(isText).filter(Boolean).join('；');
  }
  return dueAt ? nextReview() : '课程学习记录';
};

interface RecordKind {
  name: string;
  /** Which record of its kind this is. */
  subject?: (id: string, value: JsonRecord) => string | undefined;
  /** By default a version is described by its members. */
  version?: (members: JsonRecord, value: unknown) => string;
}

/**
 * The choice comes out of a stored record and may be anything. Only a key of the table gives a
 * label.
 */
const labelIn = (choices: Record<string, { label: string }>, choice: unknown): string | undefined =>
  hasKey(choices, asText(choice)) ? choices[asText(choice)]?.label : undefined;

const termOf = (cardId: string) => findWordCardById(cardId)?.term;

/**
 * Any status but the two named ones, a missing one included, reads as a mark that was taken away.
 */
const sentenceVersion = ({ status, dueAt }: JsonRecord): string => {
  if (status === 'hard') return `没听清，下次复习 ${momentLabel(asNumber(dueAt))}`;
  return status === 'understood' ? '已经听懂' : '已取消标记';
};

/**
 * The `Record` type demands an entry for every journal kind, so a new kind doesn't compile until
 * it is named here. Notes and steps are stored as a bare text or flag, which is why `version` also
 * gets the value itself and not just its members.
 */
const recordKinds: Record<JournalKind, RecordKind> = {
  note: { name: '课程笔记', version: (_, note) => asText(note) || '笔记已清空' },
  step: {
    name: '学习步骤',
    subject: (id) => labelIn(LEARNING_METHOD_STEPS, id),
    version: (_, completed) => (completed ? '已完成' : '未完成'),
  },
  difficult: { name: '难句', subject: (_, { text }) => asText(text), version: sentenceVersion },
  experience: {
    name: '短体验感受',
    version: ({ feeling, minutes }) => joinMeta([labelIn(feelings, feeling), `${asNumber(minutes)} 分钟`]),
  },
  word: { name: '词卡复习', subject: termOf },
  'word-note': { name: '单词笔记', subject: termOf },
  'word-practice': { name: '单词练习', subject: termOf },
  'word-day': { name: '学词日期', subject: (day) => day, version: ({ at }) => `${momentLabel(asNumber(at))} 学过` },
  'word-challenge': {
    name: '单词挑战',
    version: ({ correct, total }) => `答对 ${asNumber(correct)} / ${asNumber(total)} 题`,
  },
  'word-plan': { name: '学词计划' },
  'word-fit': {
    name: '单词难度反馈',
    version: ({ difficulty, at }) => joinMeta([labelIn(fitChoices, difficulty), momentLabel(asNumber(at))]),
  },
};

export const conflictTexts = ({ key, local, remote }: JournalConflict) => {
  // A key that can't be read leaves the kind undefined and the ids empty. The conflict then has an
  // empty name, but both versions are still described.
  const { courseId = '', kind, id = '' } = readJournalKey(key) ?? {};
  const { name, subject, version }: RecordKind = isJournalKind(kind) ? recordKinds[kind] : { name: '' };
  const course = catalogCourse(courseId) ?? courseById(courseId);
  // `undefined` means that this side has no record, which differs from an emptied one: a missing
  // note reads "没有这条记录", an empty note "笔记已清空".
  const inWords = (value: unknown): string =>
    value === undefined ? '没有这条记录' : (version?.(asRecord(value), value) ?? describe(value));
  // The subject is read from the local version, and one `about` serves both sides.
  return {
    about: joinMeta([name, subject?.(id, asRecord(local)), course && fullCourseTitle(course)]),
    local: inWords(local),
    remote: inWords(remote),
  };
};
