// Begins a set: chooses the questions for each purpose, and the due or new words of today's set.

import type { QuestionMode } from '../../accounts/journal/word_values';
import { TOP_BAND } from '../../core/learning/assessment_result';
import { createLooseId } from '../../core/values/ids';
import { firstOfEach, shuffled } from '../../core/values/lists';
import type { Collection } from '../collection';
import { dueWords, isMissed, learnedToday, longestUnpractised, SET_SIZE } from '../rules/daily_practice';
import { dayKey } from '../rules/practice_records';
import { interleave, makeAdaptiveQuestions, makeQuestions, type PracticeQuestion } from '../rules/questions';
import { levelsFrom, reviewedWordLevel, senseOf } from '../rules/word_level';
import type { WordRow } from '../rules/word_rows';
import { emptyDraft, tallyOf, type Purpose, type SetTally, type WordWorkshopSession } from './session';
import { saveWords } from './word_saving';
import { closePanelWith, collectionOf, persist, stop, unfinishedSet, type Workshop } from './workshop_state';

const PRACTICE_SIZE = 10;
const PLAYERS = [0, 1] as const;

/** These sets begin by showing a card for each word. */
const STUDIED_FIRST: Purpose[] = ['learn', 'retry', 'challenge'];

interface SetOrder {
  purpose: Purpose;
  /** May have more words than a set takes. */
  rows: WordRow[];
  /** Only for free practice. */
  mode?: QuestionMode;
  /** The finished set that this one continues. */
  first?: SetTally;
}

/** Takes the first words that can be asked in this mode, and shuffles them. */
const questionsInMode = (mode: QuestionMode, rows: WordRow[], all: WordRow[]): PracticeQuestion[] => {
  const questions: PracticeQuestion[] = [];
  for (const row of rows) {
    questions.push(...makeQuestions([row], [mode], all));
    if (questions.length === PRACTICE_SIZE) break;
  }
  return shuffled(questions);
};

/** The missed words share each review with the others. Otherwise a few hard ones could keep all others away. */
const missedAndOthers = (due: WordRow[]): WordRow[] =>
  interleave([due.filter(isMissed), due.filter((row) => !isMissed(row))]);

const questionsFor = ({ purpose, rows, mode = 'spelling' }: SetOrder, words: Collection): PracticeQuestion[] => {
  if (purpose === 'practice') return questionsInMode(mode, longestUnpractised(rows), words.rows);
  const taken = (purpose === 'review' ? missedAndOthers(rows) : rows).slice(0, SET_SIZE);
  const ask = (...modes: QuestionMode[]) => makeQuestions(taken, modes, words.rows);
  if (purpose === 'challenge') return ask('meaning', 'tiles', 'spelling');
  if (purpose === 'duel') return interleave(PLAYERS.map((player) => ask(mode).map((asked) => ({ ...asked, player }))));
  const learner = { profile: words.profile?.profile, wordLevel: words.recommendation().level };
  return makeAdaptiveQuestions(taken, words.rows, { purpose, ...learner });
};

/** Shows a message if they are not. */
export const wordsAreReady = (workshop: Workshop): boolean => {
  const { ready } = workshop.host.getData();
  if (!ready) workshop.message = '请先同步词本，原有进度会保留。';
  return ready;
};

/** An unfinished set is continued before any new one begins. Says whether there was one. */
export const resumeUnfinished = (workshop: Workshop): boolean => {
  if (!unfinishedSet(workshop)) return false;
  workshop.paused = false;
  workshop.panel = undefined;
  return true;
};

/** The rows of the cards that are still saved. */
export const rowsWithIds = (words: Collection, cardIds: string[]): WordRow[] =>
  cardIds.flatMap((id) => words.rowOf(id) ?? []);

/** When the word was last shown. That includes every answer, even one on another device. */
const lastShown = ({ exposure }: Workshop, { card, value, practice }: WordRow): number =>
  Math.max(value.memory?.lastAt ?? 0, practice?.lastAt ?? 0, exposure.at(card.id));

/** If no set can be made, a message says why, and an open report stays. */
export const start = (workshop: Workshop, order: SetOrder, words = collectionOf(workshop)): void => {
  if (!wordsAreReady(workshop)) return;
  if (!order.first && unfinishedSet(workshop)) {
    workshop.paused = false;
    workshop.message = '先继续上次未完成的一组，避免丢失进度。';
    return;
  }
  const questions = questionsFor(order, words);
  if (questions.length === 0) {
    workshop.message =
      '这组词暂不适合此练习：辨义需至少 3 个不重复的词义，原句理解还需要例句。可以补充词卡，或选择听音拼写。';
    return;
  }

  stop(workshop);
  const { purpose, first } = order;
  const report = workshop.session;
  const ids = [...new Set(questions.map(({ id }) => id))];
  workshop.session = {
    version: 3,
    id: createLooseId(),
    purpose,
    book: words.plan().book,
    ids,
    questions,
    results: [],
    stage: STUDIED_FIRST.includes(purpose) ? 'study' : 'practice',
    pos: 0,
    studyPos: 0,
    hint: false,
    shownAt: Object.fromEntries(rowsWithIds(words, ids).map((row) => [row.card.id, lastShown(workshop, row)])),
    ...(first && { first }),
  };
  workshop.draft = emptyDraft();
  workshop.noteOpen = false;
  // The learner may have left while the new words were being saved.
  workshop.paused &&= first !== undefined;
  closePanelWith(workshop, '');
  if (!persist(workshop)) workshop.session = report;
};

/**
 * Saved words without any practice. Words of the chosen book come first. Otherwise they come in the order of their
 * levels, in which a word without one counts as hard.
 */
const freshWords = ({ rows, bookRows, recommendation }: Collection): WordRow[] => {
  const { level } = recommendation();
  const ofBook = new Set(bookRows());
  const levels = levelsFrom(level);
  const places = rows
    .filter(({ fresh, meaning }) => fresh && meaning)
    .map((row) => ({
      row,
      elsewhere: Number(!ofBook.has(row)),
      place: levels.indexOf(reviewedWordLevel(row.card) ?? TOP_BAND),
    }))
    .sort((one, other) => one.elsewhere - other.elsewhere || one.place - other.place);
  return firstOfEach(
    places.map(({ row }) => row),
    senseOf,
  );
};

export interface TodaysSet {
  purpose: 'review' | 'learn';
  /** The number of words. */
  count: number;
}

export const setLabel = ({ purpose, count }: TodaysSet): string =>
  purpose === 'review' ? `复习 ${count} 个词` : `学 ${count} 个新词`;

/** Due words come first. Only after a review, a few of them wait for the new ones. */
const nextSet = (due: number, newCount: number, afterReview: boolean): TodaysSet => {
  const isReview = due > (afterReview ? SET_SIZE : 0) || newCount === 0;
  return { purpose: isReview ? 'review' : 'learn', count: Math.min(isReview ? due : newCount, SET_SIZE) };
};

/**
 * What is left for today. `suggestions` are words that have not been saved yet. They fill today's amount when the
 * learner's own words do not. `sets` are the one or two that come before the next report, if any.
 */
export const todaySelection = (words: Collection, afterReview = false) => {
  const { rows, recommendation, plan, fields, now } = words;
  const due = dueWords(rows);
  const remaining = Math.max(0, plan().dailyNew - learnedToday(rows, now));
  const fresh = freshWords(words).slice(0, remaining);
  const suggestions = recommendation().words.slice(0, remaining - fresh.length);
  const newCount = fresh.length + suggestions.length;

  // Otherwise the days in a row would end on a day that leaves nothing to do.
  const isIdleDay = due.length + newCount === 0 && !afterReview && !(dayKey(now) in fields);
  const toReview = isIdleDay ? longestUnpractised(rows.filter(({ fresh }) => !fresh)).slice(0, SET_SIZE) : due;

  const next = nextSet(toReview.length, newCount, afterReview);
  const goesOn = next.purpose === 'review' && !afterReview;
  const sets = [next, ...(goesOn ? [nextSet(toReview.length - next.count, newCount, true)] : [])];
  return {
    due,
    /** The due words, or a few others on a day without any practice. */
    toReview,
    fresh,
    suggestions,
    newCount,
    /** Without the catalogue, the words of the films are not known yet. */
    isUsedUp: newCount < remaining && words.catalog.length > 0,
    sets: sets.filter(({ count }) => count > 0),
  };
};

export type TodaySelection = ReturnType<typeof todaySelection>;

/** `first` is the review from which today's practice goes on. */
const beginToday = async (workshop: Workshop, first?: SetTally): Promise<void> => {
  const words = collectionOf(workshop);
  const { toReview, fresh, suggestions, sets } = todaySelection(words, first !== undefined);
  const purpose = sets[0]?.purpose;
  if (!purpose) {
    if (!first) workshop.message = '今日任务已完成。到期再复习，也可以在词表中自主练习。';
    return;
  }
  if (purpose === 'review') return start(workshop, { purpose, rows: toReview, first }, words);
  const unsaved = suggestions.slice(0, Math.max(0, SET_SIZE - fresh.length));
  if (unsaved.length === 0) return start(workshop, { purpose, rows: fresh, first }, words);

  const requests = unsaved.map(({ coreWordId, videoPackId, videoWordId }) =>
    videoPackId ? { videoPackId, videoWordId } : { coreWordId },
  );
  await saveWords(workshop, requests, {
    saved: (cardIds) => {
      const rows = rowsWithIds(collectionOf(workshop), [...fresh.map(({ card }) => card.id), ...cardIds]);
      if (rows.length > 0) start(workshop, { purpose, rows, first });
      else workshop.message = '新词已保存，请同步后再开始。';
    },
    failed: (count, reason) => {
      // Without a connection, the words that are saved already can be learned all the same.
      if (fresh.length > 0) start(workshop, { purpose, rows: fresh, first });
      else if (count === 0) workshop.message = `新词还没有加入。${reason || '请连上网络后重试。'}`;
      else workshop.message = `已保存 ${count} 个新词，已有进度保留。${reason || '请重试。'}`;
    },
  });
};

export const startToday = async (workshop: Workshop): Promise<void> => {
  if (workshop.busy || !workshop.host.getData().ready || resumeUnfinished(workshop)) return;
  await beginToday(workshop);
};

/** Whether all questions of today's review are answered, so that it goes on to a second set. */
export const isReviewed = ({ purpose, first, questions, results }: WordWorkshopSession): boolean =>
  purpose === 'review' && !first && results.length === questions.length;

/** The review stays as it is if nothing is left for today, or if the new words could not be saved. */
export const continueToday = (workshop: Workshop, review: WordWorkshopSession): Promise<void> =>
  beginToday(workshop, { ...tallyOf(review), at: Date.now() });
