// A saved card joined with what the journal knows of it: the row on which every list, set and question stands.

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
  /** The learner's memory hint. */
  note: string;
  /** The learner's own meaning, which is taught in place of any other. */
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
  /** The one to teach and to ask. Empty when there is none worth asking. */
  meaning: string;
  dictionaryMeaning: string;
}

const NO_NOTE: WordNote = { unfamiliar: false, note: '', meaning: '' };
const PLACEHOLDER = /待补充|未收录|词典待|No local|结合上下文|当前句关键词/i;

export const wordNoteKey = (card: WordCard): string => wordReviewKey(card, 'word-note');

export const spelling = (text = ''): string => cleanLabel(text.normalize('NFKC').toLowerCase().replace(/[’‘]/g, "'"));

export const correctSpelling = (answer: string, term: string): boolean =>
  spelling(term) !== '' && spelling(answer) === spelling(term);

/** Empty for a word that no dictionary knows. */
export const usefulMeaning = ({ basicMeaning, meaning = '' }: WordCard): string => {
  const given = (basicMeaning || meaning).trim();
  return PLACEHOLDER.test(given) ? '' : given;
};

/** A word that was practised but has no schedule comes back a day later. 0 for one that was never answered. */
export const reviewTime = ({ value, practice }: Pick<WordRow, 'value' | 'practice'>): number =>
  value.dueAt || (practice ? practice.lastAt + DAY : 0);

const wordRow = (card: SavedCard, fields: JournalFields, now: number): WordRow => {
  const key = wordReviewKey(card);
  // The journal lets no other values in under these keys.
  const value = (fields[key]?.value ?? {}) as WordMemory;
  const note = (fields[wordNoteKey(card)]?.value ?? NO_NOTE) as WordNote;
  const tally = fields[practiceKey(card)]?.value as WordPracticeRecord | undefined;

  const practice = tally?.attempts && tally.firstAt > 0 && tally.firstAt <= now ? tally : undefined;
  const dueAt = reviewTime({ value, practice });
  const due = isDue({ dueAt, interval: value.interval }, now);
  const { memory } = value;
  // A wrong answer leaves no interval, whoever judged it.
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

/** The card's own sighting, then the further ones. */
export const sightingsOf = (card: WordCard): WordCard[] => [card, ...(card.sources ?? [])];
