// The record of one set of questions, which is stored on the device, and the rule by which a missed question is
// repeated.

import * as v from 'valibot';
import { listOf, text, whole } from '../../accounts/journal/value_shapes';
import { isDistinct, QUESTION_MODES, time } from '../../accounts/journal/word_values';
import { isRemembered } from '../rules/answer_evidence';
import type { PracticeQuestion } from '../rules/questions';

export const LONGEST_ANSWER = 160;
const MOST_QUESTIONS = 40;

/** The number of other words that are asked before a missed one is repeated. */
const REPEAT_GAP = 2;

export const asksForChoice = ({ mode }: PracticeQuestion): boolean => ['meaning', 'audio', 'context'].includes(mode);

const canBeAnswered = (question: PracticeQuestion): boolean => {
  const { mode, options = [], answer = '', tiles = [], sentence = '' } = question;
  if (asksForChoice(question)) return options.length >= 3 && options.includes(answer);
  if (mode === 'tiles') return tiles.length > 0;
  return mode !== 'usage' || (sentence.includes('___') && answer !== '' && answer.length <= LONGEST_ANSWER);
};

const questionShape = v.object({
  id: v.string(),
  mode: v.picklist(QUESTION_MODES),
  options: v.optional(listOf(text(4000), 4)),
  answer: v.optional(v.string()),
  tiles: v.optional(listOf(text(1, 1), 40)),
  sentence: v.optional(text(1000)),
  translation: v.optional(text(1000)),
  source: v.optional(text(300)),
  retryOf: v.optional(whole(0)),
  player: v.optional(v.picklist([0, 1])),
});

const resultShape = v.object({
  /** The index of the question, and of this result. */
  index: whole(0),
  correct: v.boolean(),
  assisted: v.boolean(),
  selfChecked: v.optional(v.boolean()),
  /** The text that the learner has typed, chosen or built. */
  answer: v.optional(text(LONGEST_ANSWER)),
});

const draftShape = v.strictObject({
  answer: text(LONGEST_ANSWER),
  /** The indexes of the picked letter tiles, in order. */
  picked: v.pipe(listOf(whole(0, 39), 40), v.check(isDistinct<number>)),
  /** -1 for none. */
  selectedChoice: whole(-1, 3),
  /** Whether the word was played to its end. */
  heard: v.boolean(),
  recallRevealed: v.boolean(),
});

const cardIds = v.pipe(listOf(text(300), 10, 1), v.check(isDistinct<string>));

const tallyShape = v.object({
  ids: cardIds,
  missed: v.array(v.string()),
  /** Answers without help. Those that the learner has judged do not count. */
  independent: whole(0),
  asked: whole(0),
  /** When the next set began. */
  at: v.optional(time),
});

const sessionShape = v.object({
  version: v.picklist([2, 3]),
  id: text(100),
  purpose: v.picklist(['learn', 'review', 'practice', 'retry', 'challenge', 'duel']),
  /** The word book that the plan had when the set began. */
  book: v.optional(text(200)),
  /** Card ids, in the order of their first question. */
  ids: cardIds,
  questions: listOf(questionShape, MOST_QUESTIONS, 1),
  results: v.array(resultShape),
  stage: v.picklist(['study', 'practice', 'report']),
  /** The index of the current question, and that of the word that is being studied. */
  pos: whole(0),
  studyPos: whole(0),
  /** Whether the answer was shown before the learner gave one. */
  hint: v.boolean(),
  /** When each word was last shown before the set began; 0 for never. */
  shownAt: v.optional(v.record(v.string(), time)),
  /** In a duel: whether the player whose turn it is has taken the device. */
  turnReady: v.optional(v.boolean()),
  draft: v.optional(draftShape),
  /** The review from which today's practice went on to this set. They have one report. */
  first: v.optional(tallyShape),
});

export type WordWorkshopSession = v.InferOutput<typeof sessionShape>;
export type WorkshopResult = v.InferOutput<typeof resultShape>;
export type SetTally = v.InferOutput<typeof tallyShape>;
export type WorkshopDraft = v.InferOutput<typeof draftShape>;
export type Purpose = WordWorkshopSession['purpose'];

type Verdict = Omit<WorkshopResult, 'index'>;

export const emptyDraft = (): WorkshopDraft => ({
  answer: '',
  picked: [],
  selectedChoice: -1,
  heard: false,
  recallRevealed: false,
});

const standsAtItsStage = ({ stage, pos, studyPos, ids, questions, results }: WordWorkshopSession): boolean => {
  if (studyPos >= ids.length) return false;
  if (stage === 'practice') return pos < questions.length && [pos, pos + 1].includes(results.length);
  return results.length === pos && pos === (stage === 'study' ? 0 : questions.length);
};

const questionsFit = ({ version, purpose, ids, questions }: WordWorkshopSession): boolean =>
  (version === 3 || questions.length <= 30) &&
  questions.every((question, place) => {
    const { id, retryOf, player } = question;
    const repeatsItsWord = retryOf === undefined || (retryOf < place && questions[retryOf]?.id === id);
    return (
      ids.includes(id) && canBeAnswered(question) && repeatsItsWord && (purpose !== 'duel' || player !== undefined)
    );
  });

/** Challenges and duels are scored, so they repeat no question. They do not change any schedule. */
export const isContest = ({ purpose }: WordWorkshopSession): boolean => purpose === 'challenge' || purpose === 'duel';

export const validSession = (stored: unknown): stored is WordWorkshopSession =>
  v.is(sessionShape, stored) &&
  standsAtItsStage(stored) &&
  questionsFit(stored) &&
  stored.results.every(({ index, assisted, selfChecked }, place) => index === place && (assisted || !selfChecked)) &&
  (!isContest(stored) || stored.book !== undefined);

/** A set is over when it was left after its last answer. Only a contest has to store its result before its report. */
export const whenLeft = (session: WordWorkshopSession): WordWorkshopSession => {
  const { questions, results } = session;
  if (isContest(session) || results.length < questions.length) return session;
  return { ...session, stage: 'report', pos: questions.length };
};

export const isIndependent = ({ correct, assisted }: Verdict): boolean => correct && !assisted;

/** For the report. Includes the set from which this one went on. */
export const tallyOf = ({ ids, questions, results, first }: WordWorkshopSession): SetTally => {
  const missed = results.filter((result) => !isRemembered(result)).map(({ index }) => questions[index]!.id);
  const objective = results.filter(({ selfChecked }) => !selfChecked);
  return {
    ids: [...new Set([...(first?.ids ?? []), ...ids])],
    missed: [...new Set([...(first?.missed ?? []), ...missed])],
    independent: (first?.independent ?? 0) + objective.filter(isIndependent).length,
    asked: (first?.asked ?? 0) + objective.length,
  };
};

/** The word that is being studied or asked. */
export const currentWordId = ({ stage, ids, studyPos, questions, pos }: WordWorkshopSession): string | undefined =>
  stage === 'study' ? ids[studyPos] : questions[pos]?.id;

/**
 * Leaves out the questions from `place` on that ask for one of these words. Returns the given session itself if there are
 * none, and undefined if no question is left.
 */
export const withoutWords = (
  session: WordWorkshopSession,
  words: string[],
  place: number,
): WordWorkshopSession | undefined => {
  const questions = session.questions.filter(({ id }, index) => index < place || !words.includes(id));
  if (questions.length === session.questions.length) return session;
  if (questions.length === session.pos) return undefined;
  const isKept = (id: string) => questions.some((question) => question.id === id);
  const ids = session.ids.filter(isKept);
  const studied = session.ids.slice(0, session.studyPos).filter(isKept).length;
  return { ...session, ids, questions, studyPos: Math.min(studied, ids.length - 1) };
};

/** The index for a repeat of the question; -1 if too few other words follow. */
const placeForRepeat = (questions: PracticeQuestion[], index: number): number => {
  const words = new Set([questions[index]!.id]);
  const last = questions.findIndex(({ id }, place) => place > index && words.add(id).size > REPEAT_GAP);
  return last < 0 ? last : last + 1;
};

/** Repeats a missed or helped question later in the set. Returns the given session itself if it doesn't. */
export const appendCorrection = (session: WordWorkshopSession, index: number): WordWorkshopSession => {
  const { version, questions, results } = session;
  const question = questions[index];
  const result = results[index];
  if (version !== 3 || isContest(session) || questions.length >= MOST_QUESTIONS) return session;
  if (!question || !result || isIndependent(result) || question.mode === 'recall') return session;
  if (question.retryOf !== undefined || questions.some(({ retryOf }) => retryOf === index)) return session;

  const place = placeForRepeat(questions, index);
  if (place < 0) return session;
  const later = questions.slice(place).map((moved) => {
    const { retryOf = -1 } = moved;
    return retryOf >= place ? { ...moved, retryOf: retryOf + 1 } : moved;
  });
  // In another order, so that the place of the right answer can't be remembered in place of the word.
  const [first = '', ...others] = question.options ?? [];
  const repeat = { ...question, ...(question.options && { options: [...others, first] }), retryOf: index };
  return { ...session, questions: [...questions.slice(0, place), repeat, ...later] };
};
