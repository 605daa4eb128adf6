// The learner's words at one moment. A redraw or a command reads them once and passes the result on.

import type { JournalEdit } from '../accounts/journal/journal_client';
import type { JournalFields } from '../accounts/journal/journal_rules';
import type { WordPlan } from '../accounts/journal/word_values';
import { lazy } from '../core/values/lazy';
import { videoWordPacks, type VideoWordPack } from '../words/video_packs';
import type { WordCard } from '../words/word_card';
import type { WordApi } from '../words/word_card_service';
import { inBook } from './rules/daily_practice';
import { PLAN_KEY, readFit, readPlan } from './rules/practice_records';
import { recommendWords, teachingRow, type WordRecommendation } from './rules/recommendations';
import type { SeenCue } from './rules/seen_cues';
import { withTeachingExample } from './rules/teaching_examples';
import type { LevelFacts } from './rules/word_level';
import { wordRows, type WordRow } from './rules/word_rows';

export interface VocabularyData {
  /** Empty when nobody is signed in. */
  owner: string;
  profile?: LevelFacts;
  /** "device" when records never leave this phone. */
  storageMode?: string;
  catalog: readonly { id: string }[];
  seenCues: SeenCue[];
  cards: readonly WordCard[];
  /** The cards have come, if only at an earlier reading. */
  cardsReady: boolean;
  /** The latest reading of the cards has failed. */
  cardsFailed: boolean;
  loading: boolean;
  fields: JournalFields;
  /** The status of the journal. */
  status: string;
  /**
   * Whether a set can begin: the cards are loaded, and no word's record is missing or waits for a choice between two
   * devices.
   */
  ready: boolean;
  conflicts: { key: string; local: unknown; remote: unknown }[];
}

/** What the word page and its workshop need of the app. */
export interface VocabularyServices {
  getData: () => VocabularyData;
  /** Writes one journal field. Says whether the edit is kept. */
  save: (key: string, value: unknown) => boolean;
  /** Writes all edits or none, in the time of a single one. */
  saveAll: (edits: JournalEdit[]) => boolean;
  /** Fails with a message for the learner. */
  api: WordApi;
  /** Begins to synchronise the journal, and reads the cards again. Ends with the cards. Never fails. */
  refresh: () => Promise<void>;
  storage: () => Storage;
}

export interface Collection extends VocabularyData {
  now: number;
  readonly rows: WordRow[];
  rowOf: (cardId: string | undefined) => WordRow | undefined;
  /** The packs whose film is in the catalogue. */
  videoPacks: () => VideoWordPack[];
  recommendation: () => WordRecommendation;
  plan: () => WordPlan;
  /** The words of the word book that the plan has chosen. */
  bookRows: () => WordRow[];
}

export const readCollection = (given: VocabularyData, now = Date.now()): Collection => {
  const data = { ...given };
  const { cards, fields, catalog, profile, seenCues } = data;
  const rowsOf = (some: readonly WordCard[]) => wordRows(some.map(withTeachingExample), fields, now).map(teachingRow);
  // Only worked out on use: a running set needs no more than its own words.
  const allRows = lazy(() => rowsOf(cards));
  const videoPacks = lazy(() => videoWordPacks().filter(({ courseId }) => catalog.some(({ id }) => id === courseId)));
  const recommendation = lazy(() =>
    recommendWords({ profile, rows: allRows(), packs: videoPacks(), seenCues, fit: readFit(fields), now }),
  );
  return {
    ...data,
    now,
    get rows() {
      return allRows();
    },
    rowOf: (cardId) => rowsOf(cards.filter(({ id }) => id === cardId))[0],
    videoPacks,
    recommendation,
    plan: () => (fields[PLAN_KEY] ? readPlan(fields) : { ...readPlan(fields), dailyNew: recommendation().dailyNew }),
    bookRows: lazy(() => inBook(allRows(), readPlan(fields).book)),
  };
};
