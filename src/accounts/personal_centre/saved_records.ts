// What an account has saved: the server's records course by course, and the drafts that only this device holds.

import { asList, asRecord, asText, asTexts, isRecord, type JsonRecord } from '../../core/values/outside';
import { brokenReply } from '../../core/session/transport';
import { recordKey } from '../../core/storage/storage_keys';
import { journalCacheKey, journalEditsKey } from '../journal/journal_cache';
import { readJournalKey } from '../journal/journal_rules';

export interface SavedRecord {
  label: string;
  /** ISO text. */
  at?: string;
  /** The record belongs to the space of another learner than the current one. */
  archived: boolean;
  lines: string[];
}

export interface CourseRecords {
  /** Empty for the records that belong to no course. */
  courseId: string;
  title: string;
  available: boolean;
  records: SavedRecord[];
}

export interface AccountHistory {
  courses: CourseRecords[];
  /** The owners whose records on this device belong to the account. */
  localOwners: string[];
  warnings: string[];
}

type Draft = Pick<SavedRecord, 'label' | 'lines'>;

const LONGEST_WORKSHOP = 40;
const UNREADABLE: Draft = { label: '本机记录', lines: ['有一份本机记录暂时无法读取，原数据已保留。'] };

const readRecord = ({ label, at, archived, lines }: JsonRecord): SavedRecord => ({
  label: asText(label),
  at: asText(at),
  archived: archived === true,
  lines: asTexts(lines),
});

const readCourse = ({ courseId, title, available, records }: JsonRecord): CourseRecords => ({
  courseId: asText(courseId),
  title: asText(title),
  available: available === true,
  records: asList(records).filter(isRecord).map(readRecord),
});

/** Throws for a reply without a list, which must not pass for an account without records. */
export const readAccountHistory = ({ courses, localOwners, warnings }: JsonRecord): AccountHistory => {
  if (!Array.isArray(courses)) throw brokenReply();
  return {
    courses: courses.filter(isRecord).map(readCourse),
    localOwners: asTexts(localOwners),
    warnings: asTexts(warnings),
  };
};

const isWorkshopList = (value: unknown): value is unknown[] => Array.isArray(value) && value.length <= LONGEST_WORKSHOP;

const answerOf = (value: unknown): string => asText(asRecord(value).answer);

const workshopDrafts = ({ questions, results, stage, draft }: JsonRecord): Draft[] => {
  if (!isWorkshopList(questions) || !isWorkshopList(results)) return [];
  const typed = answerOf(draft);
  const lines = [
    `已完成 ${results.length} / ${questions.length} 题`,
    ...results.map(answerOf),
    typed && `尚未提交：${typed}`,
  ];
  return [{ label: stage === 'report' ? '本机单词练习' : '本机未完成的单词练习', lines: lines.filter(Boolean) }];
};

const unsentNotes = (edits: JsonRecord): Draft[] =>
  Object.values(edits)
    .map(asRecord)
    .flatMap(({ key, value }) => {
      const kind = readJournalKey(asText(key))?.kind;
      if (kind === 'note') return [{ label: '本机待同步笔记', lines: [asText(value)] }];
      const { meaning, note } = asRecord(value);
      return kind === 'word-note' ? [{ label: '本机待同步单词笔记', lines: [asText(meaning), asText(note)] }] : [];
    });

const draftsOf = (storage: Storage, owner: string): Draft[] => {
  const stored = (key: string) => asRecord(JSON.parse(storage.getItem(key) || '{}'));
  const drafts: Draft[] = [];
  try {
    drafts.push(...workshopDrafts(stored(recordKey('bcnWordWorkshopV2', owner))));
    const { pending } = stored(journalCacheKey(owner));
    drafts.push(...unsentNotes({ ...asRecord(pending), ...stored(journalEditsKey(owner)) }));
  } catch {
    drafts.push(UNREADABLE);
  }
  return drafts;
};

/** Never changes the storage: a damaged text is named, and left for its own feature to recover. */
export const deviceDrafts = (storage: Storage, owners: string[], currentOwner: string): SavedRecord[] =>
  owners.flatMap((owner) => draftsOf(storage, owner).map((draft) => ({ ...draft, archived: owner !== currentOwner })));
