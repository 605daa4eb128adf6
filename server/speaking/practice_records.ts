// A learner's attempts at each sentence and word: how many, the best score and the latest.

import type { PronunciationRecord, PronunciationSummary } from '../../src/core/learning/pronunciation';
import { sum } from '../../src/core/values/numbers';
import { courseId } from '../catalogue/courses';
import type { Episode } from '../catalogue/episode';
import { recordsOfKind, type Owner } from '../core/records';
import type { Store } from '../core/store';

/**
 * Stored records have no optional fields, so readers need no fallbacks for them.
 */
type PracticeRecord = Required<PronunciationRecord>;

export interface Attempt extends Pick<PracticeRecord, 'cueIndex' | 'kind' | 'sentence' | 'translation' | 'start'> {
  episode: Episode;
  score: number;
  /**
   * Milliseconds since the epoch, stored as an ISO string.
   */
  at: number;
  /** The id of the recording. If an answer was lost, the recording comes again, but is no further attempt. */
  takeId?: string;
}

const practiceRecords = recordsOfKind<PracticeRecord>('pronunciation');
/**
 * The id of the last counted take under the same key as its record. It is kept apart so that it
 * does not appear in the records sent to the app.
 */
const latestTakes = recordsOfKind<string>('pronunciation-take');

/**
 * Merges an attempt into the record of its sentence or word and returns the record as it now
 * stands.
 */
export const addAttempt = (store: Store, owner: Owner, { episode, score, at, takeId, ...practised }: Attempt) => {
  const records = practiceRecords(store, owner);
  const { cueIndex, kind, sentence } = practised;
  // A sentence is identified by its cue alone, a word also by its text, since a cue holds several.
  // Cue 3 can thus have `[course, 3, "sentence", ""]` beside `[course, 3, "word", "bees"]`.
  // Changing this form would cut learners off from their stored records.
  const key = JSON.stringify([courseId(episode), cueIndex, kind, kind === 'word' ? sentence : '']);
  const earlier = records.get(key);
  // Only the latest take is recognised. `earlier` is needed too: clearing the history leaves the
  // take ids in place, and a take sent after that has to start a new record.
  if (earlier && takeId && latestTakes(store, owner).get(key) === takeId) return earlier;
  // After scores of 80 and 60 the record says 2 attempts, best 80, latest 60. Text, translation
  // and start come from the newest attempt.
  const record: PracticeRecord = {
    courseId: courseId(episode),
    courseTitle: episode.titleZh,
    ...practised,
    attempts: (earlier?.attempts ?? 0) + 1,
    bestScore: Math.max(earlier?.bestScore ?? 0, score),
    latestScore: score,
    lastPracticedAt: new Date(at).toISOString(),
  };
  records.put(key, record);
  if (takeId) latestTakes(store, owner).put(key, takeId);
  return record;
};

/** The latest record comes first. */
export const practiceHistory = (store: Store, owner: Owner) => {
  // ISO strings in UTC sort by time when compared as text.
  const records = practiceRecords(store, owner)
    .entries()
    .map(([, record]) => record)
    .sort((one, other) => other.lastPracticedAt.localeCompare(one.lastPracticedAt));
  const sentences = records.filter(({ kind }) => kind === 'sentence');
  // Words count towards the attempts, but the average covers sentences only: best scores of 80 and
  // 91 give 86. Without a sentence the divisor is 1, so the result is 0 instead of NaN.
  const summary: PronunciationSummary = {
    practicedSentences: sentences.length,
    totalAttempts: sum(records.map(({ attempts }) => attempts)),
    averageBestScore: Math.round(sum(sentences.map(({ bestScore }) => bestScore)) / (sentences.length || 1)),
    latestPracticedAt: records[0]?.lastPracticedAt ?? '',
  };
  return { records, summary };
};

export const clearPracticeHistory = (store: Store, owner: Owner) => {
  const records = practiceRecords(store, owner);
  store.transaction(() => {
    for (const [key] of records.entries()) records.remove(key);
  });
};
