// A saved card together with its records in the journal. All lists, sets and questions are made from these rows.

import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import type { JournalFields } from '../../accounts/journal/journal_rules';
import type { WordPracticeRecord } from '../../accounts/journal/word_values';
import { DAY } from '../../core/values/beijing_days';
import { cleanLabel } from '../../core/values/labels';
import { firstOfEach } from '../../core/values/lists';
import type { WordCard } from '../../words/word_card';
import { needsReview, practiceKey } from './practice_records';
import { isDue } from './skill_schedule';
import { hasSettled, type WordMemory } from './word_memory';

export type SavedCard = WordCard & { id: string; term: string };

export interface WordNote {
  unfamiliar: boolean;
  /** The learner's own note. */
  note: string;
  /** The learner's own meaning, which replaces any other. */
  meaning: string;
}

export interface WordRow {
  card: SavedCard;
  /** The journal key of `value`. */
  key: string;
  value: WordMemory;
  note: WordNote;
  practice?: WordPracticeRecord;
  fresh: boolean;
  due: boolean;
  hard: boolean;
  consolidated: boolean;
  /** The meaning to teach and to ask. Empty if there is none worth asking. */
  meaning: string;
  dictionaryMeaning: string;
}

const NO_NOTE: WordNote = { unfamiliar: false, note: '', meaning: '' };
const PLACEHOLDER = /待补充|未收录|词典待|No local|结合上下文|当前句关键词/i;

export const wordNoteKey = (card: WordCard): string => wordReviewKey(card, 'word-note');

export const spelling = (text = ''): string => cleanLabel(text.normalize('NFKC').toLowerCase().replace(/[’‘]/g, "'"));

/** A phone's keyboard makes a full stop of two blanks. */
export const correctSpelling = (answer: string, term: string): boolean =>
  spelling(term) !== '' && [spelling(term), `${spelling(term)}.`].includes(spelling(answer));

/** Empty for a word that is in no dictionary. */
export const usefulMeaning = ({ basicMeaning, meaning = '' }: WordCard): string => {
  const given = (basicMeaning || meaning).trim();
  return PLACEHOLDER.test(given) ? '' : given;
};

/**
 * A word that was practised without getting a schedule comes back a day later. 0 for a word that was never answered.
 */
export const reviewTime = ({ value, practice }: Pick<WordRow, 'value' | 'practice'>): number =>
  value.dueAt || (practice ? practice.lastAt + DAY : 0);

const wordRow = (card: SavedCard, fields: JournalFields, now: number): WordRow => {
  const key = wordReviewKey(card);
  // The journal admits no other values under these keys.
  const value = (fields[key]?.value ?? {}) as WordMemory;
  const note = (fields[wordNoteKey(card)]?.value ?? NO_NOTE) as WordNote;
  const tally = fields[practiceKey(card)]?.value as WordPracticeRecord | undefined;

  const practice = tally?.attempts && tally.firstAt > 0 && tally.firstAt <= now ? tally : undefined;
  const dueAt = reviewTime({ value, practice });
  const due = isDue({ dueAt, interval: value.interval }, now);
  const { memory } = value;
  // A wrong answer leaves no interval, whether the learner has judged it or not.
  const slipped = !!memory && memory.lastOutcome !== 'correct' && !value.interval;
  const hard = note.unfamiliar || slipped || (!!practice && needsReview(practice));
  const dictionaryMeaning = usefulMeaning(card);
  return {
    card,
    key,
    value,
    note,
    practice,
    fresh: !memory && !dueAt,
    due,
    hard,
    consolidated: !hard && !due && hasSettled(value),
    meaning: note.meaning.trim() || dictionaryMeaning,
    dictionaryMeaning,
  };
};

const isSaved = (card: WordCard): card is SavedCard => Boolean(card.id && card.term);

export const wordRows = (cards: readonly WordCard[], fields: JournalFields, now = Date.now()): WordRow[] =>
  firstOfEach(cards.filter(isSaved), ({ id }) => id).map((card) => wordRow(card, fields, now));

/** The place where the card's word was saved, and then the others. */
export const sightingsOf = (card: WordCard): WordCard[] => [card, ...(card.sources ?? [])];
