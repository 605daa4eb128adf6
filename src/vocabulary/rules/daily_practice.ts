// The rules of a day of practice: word books, due words, the streak, and the levels of a challenge.

import { VOCABULARY_COURSE, type JournalFields } from '../../accounts/journal/journal_rules';
import type { WordChallengeResult } from '../../accounts/journal/word_values';
import { daysInARow, startOfDay } from '../../core/values/device_days';
import { hasKey } from '../../core/values/outside';
import { STARTER_PACKS } from '../../words/starter_packs';
import { dayKey } from './practice_records';
import { reviewTime, sightingsOf, spelling, type WordRow } from './word_rows';

/** The number of words in a set and in a challenge level. */
export const SET_SIZE = 5;

/** The share of right answers that opens the next level. */
const PASS_MARK = 0.8;

export interface ChallengeLevel {
  rows: WordRow[];
  best?: WordChallengeResult;
  stars: number;
  unlocked: boolean;
}

export type DueWord = Pick<WordRow, 'card' | 'key'>;

type Score = Pick<WordChallengeResult, 'correct' | 'total'>;

export const packBook = (packKey: string): string => `pack:${packKey}`;

export const courseBook = (courseId: string): string => `course:${courseId}`;

/** Undefined for any book but a theme book. */
const packTerms = (book: string): string[] | undefined => {
  const key = /^pack:(.*)/s.exec(book)?.[1];
  if (key === undefined) return undefined;
  return hasKey(STARTER_PACKS, key) ? STARTER_PACKS[key].words.map(({ term }) => term) : [];
};

export const inBook = (rows: WordRow[], book: string): WordRow[] => {
  const terms = packTerms(book);
  if (terms) return rows.filter(({ card }) => terms.includes(spelling(card.term)));
  if (!book.startsWith('course:')) return rows;
  return rows.filter(({ card }) => sightingsOf(card).some(({ courseId }) => courseId && courseBook(courseId) === book));
};

const answerRecords = ({ value, practice }: WordRow) => [value.memory, practice].filter((record) => !!record);

/** How many words were answered for the first time today. */
export const learnedToday = (rows: WordRow[], now: number): number => {
  const midnight = startOfDay(now);
  return rows.filter((row) => {
    const firstTimes = answerRecords(row).flatMap(({ firstAt }) => (firstAt > 0 && firstAt <= now ? [firstAt] : []));
    return firstTimes.length > 0 && Math.min(...firstTimes) >= midnight;
  }).length;
};

/** 0 for a word that was never practised. */
const lastPractised = (row: WordRow): number => Math.max(0, ...answerRecords(row).map(({ lastAt }) => lastAt));

export const wordPracticedToday = (row: WordRow, now: number): boolean =>
  answerRecords(row).some(({ lastAt }) => lastAt >= startOfDay(now) && lastAt <= now);

export const longestUnpractised = (rows: WordRow[]): WordRow[] =>
  [...rows].sort((one, other) => lastPractised(one) - lastPractised(other));

export const isMissed = ({ value }: WordRow): boolean => value.interval === 0;

/**
 * The due words of all books, in the order in which they are listed. Missed words come first, before they are forgotten.
 * What has waited longest leads both groups. Otherwise new misses could hold back an old one for weeks.
 */
export const dueWords = (rows: WordRow[]): WordRow[] =>
  rows
    .filter(({ due }) => due)
    .sort(
      (one, other) =>
        Number(isMissed(other)) - Number(isMissed(one)) ||
        reviewTime(one) - reviewTime(other) ||
        one.card.id.localeCompare(other.card.id),
    );

/** Compares the beginning of the keys. Parsing thousands of them would take longer than drawing the page. */
const challengeResults = (fields: JournalFields): WordChallengeResult[] => {
  const beginning = `["${VOCABULARY_COURSE}","word-challenge",`;
  return Object.keys(fields)
    .filter((key) => key.startsWith(beginning))
    .map((key) => fields[key]!.value as WordChallengeResult);
};

/**
 * The days in a row. A run that ended yesterday counts until today's first answer. After a flight, each day stays what it
 * was where the learner practised.
 */
export const studyStreak = (fields: JournalFields, now: number): number =>
  daysInARow((midnight) => dayKey(midnight) in fields, now);

const shareOf = (score: Score | undefined): number => (score?.total ? score.correct / score.total : 0);

export const passesLevel = (score: Score | undefined): boolean => shareOf(score) >= PASS_MARK;

export const challengeStars = (score: Score | undefined): number =>
  [0.6, PASS_MARK, 1].filter((mark) => shareOf(score) >= mark).length;

const inBookOrder = (rows: WordRow[], book: string): WordRow[] => {
  const terms = packTerms(book);
  const place = ({ card }: WordRow) => terms?.indexOf(spelling(card.term)) ?? 0;
  const byAge = ({ card: one }: WordRow, { card: other }: WordRow) =>
    (one.createdAt ?? '').localeCompare(other.createdAt ?? '') || one.id.localeCompare(other.id);
  return [...rows].sort(terms ? (one, other) => place(one) - place(other) : byAge);
};

/** A level keeps the words of its first attempt, so that new words do not change levels that were won. */
const cutIntoLevels = (rows: WordRow[], attempts: WordChallengeResult[]): WordRow[][] => {
  const unplaced = new Map(rows.map((row) => [row.card.id, row]));
  const levels: WordRow[][] = [];
  for (const { ids } of attempts) {
    if (!ids.every((id) => unplaced.has(id))) continue;
    levels.push(ids.map((id) => unplaced.get(id)!));
    for (const id of ids) unplaced.delete(id);
  }
  const rest = [...unplaced.values()];
  while (rest.length > 0) levels.push(rest.splice(0, SET_SIZE));
  return levels;
};

export const bookChallenges = (rows: WordRow[], fields: JournalFields, book: string): ChallengeLevel[] => {
  const attempts = challengeResults(fields)
    .filter((result) => result.book === book)
    .sort((one, other) => one.at - other.at);
  let open = true;
  return cutIntoLevels(inBookOrder(rows, book), attempts).map((level) => {
    const [best] = attempts
      .filter(({ ids }) => ids.length === level.length && level.every(({ card }) => ids.includes(card.id)))
      .sort((one, other) => shareOf(other) - shareOf(one) || other.at - one.at);
    const unlocked = open;
    open &&= passesLevel(best);
    return { rows: level, best, stars: challengeStars(best), unlocked };
  });
};
