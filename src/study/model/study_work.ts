// One learner's work on one episode: its record, how it is read from the device, and its changes. Each change returns a
// new record, so that a caller can return to the old one when saving fails.

import type { OwnerMark } from '../../core/late_answers';
import { LONGEST_NOTE } from '../../core/learning/lesson_work';
import {
  countedEvents,
  readEvents,
  shortCueKey,
  withCountedEvents,
  type PracticeEvent,
} from '../../core/learning/practice_events';
import { asList, asRecord, asText, hasKey, isFilled, parseJson } from '../../core/values/outside';
import { flag, number, oneOf, recordOf, text, type Reader } from '../../core/values/readers';
import { recordKey, type StorageKey } from '../../core/storage/storage_keys';
import { difficultCueKey, englishOf, type CueLike } from '../../player/cue_keys';
import { cleanCue } from '../../player/cue_lists';
import type { PracticeDetail, PracticeKind } from '../../source_player/player_record';
import type { StudyRow } from './passages';

const MOST_EVENTS = 300;
const MOST_NOTES = 300;

/** The ids may come from the server, so read through `entryOf`, and write by copying. */
type ById<Entry> = Readonly<Record<string, Entry>>;

interface DifficultCueRecord extends StudyRow {
  key: string;
  /** False when the mark has been removed. The record stays. */
  difficult: boolean;
  markedAt: string;
  updatedAt: string;
}

interface CueNote extends StudyRow {
  text: string;
  updatedAt: string;
}

export type ListeningMode = 'sentence' | 'continuous';

export interface StudyWork {
  answers: ById<string>;
  choiceAnswers?: ById<{ selected?: number; submitted?: boolean; correct?: boolean }>;
  dictation: ById<{ text?: string; submitted?: boolean }>;
  cloze: ById<{ values?: string[]; submitted?: boolean }>;
  thinking: ById<string>;
  visited: ById<boolean>;
  difficultCues: ById<Partial<DifficultCueRecord>>;
  cueNotes?: ById<Partial<CueNote>>;
  practiceEvents?: Partial<PracticeEvent>[];
  listeningMode?: ListeningMode;
  dictationMode?: 'keywords' | 'sentence';
  dictationIndex?: number;
  readingIndex?: number;
  thinkingIndex?: number;
  /** The fingerprint of the rows on which the work was done. */
  transcriptVersion?: string;
  updatedAt?: string;
}

export const entryOf = <Entry>(entries: ById<Entry> | undefined, id: string): Entry | undefined =>
  entries && hasKey(entries, id) ? entries[id] : undefined;

export const studyStorageKey = ({ owner, learner }: OwnerMark, courseId: string): StorageKey =>
  recordKey('bcnCourseStudyV1', [owner || 'guest', learner || 'self', courseId]);

export const emptyStudyWork = (): StudyWork => ({
  answers: {},
  dictation: {},
  cloze: {},
  thinking: {},
  visited: {},
  difficultCues: {},
});

const keepEntries = <Entry>(entries: ById<Entry> = {}, keeps: (id: string, entry: Entry) => boolean): ById<Entry> =>
  Object.fromEntries(Object.entries(entries).filter(([id, entry]) => keeps(id, entry)));

const byId =
  <Entry>(read: Reader<Entry>): Reader<ById<Entry>> =>
  (value) => {
    const entries = Object.entries(asRecord(value)).map(([id, entry]) => [id, read(entry)] as const);
    return keepEntries(Object.fromEntries(entries), (_id, entry) => entry !== undefined) as ById<Entry>;
  };

const timed = { start: number, end: number, en: text };

const readWork = recordOf<StudyWork>({
  answers: byId(text),
  choiceAnswers: byId(recordOf({ selected: number, submitted: flag, correct: flag })),
  dictation: byId(recordOf({ text, submitted: flag })),
  cloze: byId(recordOf({ values: (values) => asList(values).map(asText), submitted: flag })),
  thinking: byId(text),
  visited: byId(flag),
  difficultCues: byId(
    recordOf<DifficultCueRecord>({ ...timed, zh: text, key: text, difficult: flag, markedAt: text, updatedAt: text }),
  ),
  cueNotes: byId(recordOf<CueNote>({ ...timed, zh: text, text, updatedAt: text })),
  practiceEvents: readEvents,
  listeningMode: oneOf(['sentence', 'continuous'] as const),
  dictationMode: oneOf(['keywords', 'sentence'] as const),
  dictationIndex: number,
  readingIndex: number,
  thinkingIndex: number,
  transcriptVersion: text,
  updatedAt: text,
});

/** Work that cannot be read counts as not begun. */
export const readStudyWork = (storage: Storage, key: string): StudyWork => ({
  ...emptyStudyWork(),
  ...readWork(withCountedEvents(parseJson(storage.getItem(key)))),
});

/** The stored text, if `readStudyWork` drops any part of it. */
export const damagedStudyText = (storage: Storage, key: string): string | undefined => {
  const stored = storage.getItem(key);
  const value = parseJson(stored);
  // Not the text itself, which may have escapes (`narrow_json.ts`).
  const isWhole = value !== undefined && JSON.stringify(readWork(value)) === JSON.stringify(value);
  return stored && !isWhole ? stored : undefined;
};

const bounded = (value: string, limit = 1200): string => value.trim().slice(0, limit);

const timesOf = ({ start, end }: CueLike) => ({ start: Number(start), end: Number(end) });

export const studyDifficultRecord = (work: StudyWork, cue: CueLike): Partial<DifficultCueRecord> | undefined => {
  const key = difficultCueKey(cue);
  const record = entryOf(work.difficultCues, key);
  return key && record?.key === key && record.difficult !== undefined && difficultCueKey(record) === key
    ? record
    : undefined;
};

/** For a cue without a key, this and the next two functions return the given work itself. */
export const setStudyDifficult = (work: StudyWork, cue: CueLike, difficult: boolean, updatedAt: string): StudyWork => {
  const key = difficultCueKey(cue);
  if (!key) return work;
  const { start, end } = timesOf(cue);
  const record: DifficultCueRecord = {
    key,
    start: Math.round(start * 1000) / 1000,
    end: Math.round(end * 1000) / 1000,
    en: cleanCue(englishOf(cue)),
    zh: cleanCue(asText(cue.zh)),
    difficult,
    markedAt: studyDifficultRecord(work, cue)?.markedAt || updatedAt,
    updatedAt,
  };
  return { ...work, difficultCues: { ...work.difficultCues, [key]: record } };
};

export const addPracticeEvent = (
  work: StudyWork,
  kind: PracticeKind,
  cue: CueLike,
  { score = NaN, term }: PracticeDetail,
  at: string,
): StudyWork => {
  const cueKey = difficultCueKey(cue);
  if (!cueKey) return work;
  const event: PracticeEvent = { kind, cueKey, at };
  if (kind.endsWith('score') && score >= 0 && score <= 100) event.score = score;
  if (term) event.term = bounded(term, 100);
  return { ...work, practiceEvents: countedEvents([...(work.practiceEvents ?? []), event]).slice(-MOST_EVENTS) };
};

/** An empty text removes the note. Undefined if the episode has no room for another note. */
export const setCueNote = (work: StudyWork, cue: CueLike, value: string, updatedAt: string): StudyWork | undefined => {
  const key = difficultCueKey(cue);
  if (!key) return work;
  const quoted = { en: bounded(englishOf(cue)), zh: bounded(asText(cue.zh)), ...timesOf(cue) };
  const note: CueNote = { text: bounded(value, LONGEST_NOTE), ...quoted, updatedAt };
  const cueNotes = keepEntries({ ...work.cueNotes, [key]: note }, (id) => id !== key || note.text !== '');
  return Object.keys(cueNotes).length > MOST_NOTES ? undefined : { ...work, cueNotes };
};

const retainStudyDifficult = (work: StudyWork, rows: readonly StudyRow[]): StudyWork['difficultCues'] =>
  Object.fromEntries(
    rows.flatMap((row) => {
      const record = studyDifficultRecord(work, row);
      return record ? [[record.key, { ...record, zh: row.zh }]] : [];
    }),
  );

/** An answer that was emptied since stays empty. Undefined if `earlier` has none at all. */
export const withEarlierAnswers = (work: StudyWork, earlier: StudyWork): StudyWork | undefined => {
  const fields = ['answers', 'choiceAnswers', 'dictation', 'cloze', 'thinking'] as const;
  if (!fields.some((field) => isFilled(earlier[field]))) return undefined;
  return fields.reduce((all, field) => ({ ...all, [field]: { ...earlier[field], ...work[field] } }), work);
};

/**
 * The part of the work that outlives a change of the subtitles: marks, notes and events of sentences that are still
 * there.
 */
export const workForNewRows = (work: StudyWork, rows: readonly StudyRow[], mode: string): StudyWork => {
  const keys = new Set(rows.map(difficultCueKey));
  const shortKeys = new Set(Array.from(keys, shortCueKey));
  return {
    ...emptyStudyWork(),
    visited: { [mode]: true },
    difficultCues: retainStudyDifficult(work, rows),
    cueNotes: keepEntries(work.cueNotes, (key) => keys.has(key)),
    practiceEvents: work.practiceEvents?.filter(({ cueKey = '' }) => shortKeys.has(cueKey)),
  };
};
