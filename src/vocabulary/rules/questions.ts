// Turning words into questions: which kinds a word allows, which of them a learner gets, and in what order.

import type { QuestionMode, WordSkillRecord } from '../../accounts/journal/word_values';
import type { LearnerProfile } from '../../accounts/profile/learner_profile';
import { shuffled } from '../../core/values/lists';
import type { WordCard } from '../../words/word_card';
import { SET_SIZE } from './daily_practice';
import { memorySkill, memorySkills, skillConsolidated } from './word_memory';
import { spelling, type WordRow } from './word_rows';

export interface PracticeQuestion {
  /** The card's. */
  id: string;
  mode: QuestionMode;
  options?: string[];
  /** The right option, or the word that fills the gap. Without it the card's term is the answer. */
  answer?: string;
  /** With one gap. */
  sentence?: string;
  translation?: string;
  tiles?: string[];
  /** The place of the question that this one repeats. */
  retryOf?: number;
  /** Whose turn it is in a duel. */
  player?: 0 | 1;
}

type Random = () => number;
type Literacy = Partial<Pick<LearnerProfile, 'age' | 'schoolStage'>>;

interface AdaptiveOptions {
  purpose?: string;
  profile?: Literacy | null;
  wordLevel?: number;
  random?: Random;
  now?: number;
}

const FEWEST_OPTIONS = 3;
const MOST_OPTIONS = 4;
const LONGEST_SENTENCE = 1000;
const GAP = '___';

/** Never the given order, so that letter tiles can't spell their word. */
export const shuffledIds = <Item>(list: readonly Item[], random: Random = Math.random): Item[] => {
  const drawn = shuffled(list, random);
  const unmoved = drawn.every((item, index) => item === list[index]);
  return unmoved ? [...list.slice(1), ...list.slice(0, 1)] : drawn;
};

/** The first of each list, then the second of each, and so on. */
export const interleave = <Item>(lists: Item[][]): Item[] => {
  const rounds = Math.max(0, ...lists.map(({ length }) => length));
  return Array.from({ length: rounds }, (_, round) => lists.flatMap((list) => list.slice(round, round + 1))).flat();
};

const glosses = (meaning: string): string[] =>
  meaning
    .toLowerCase()
    .replace(/\b(?:n|v|vt|vi|adj|adv|prep|pron|conj|interj)\./g, '')
    .split(/[;；,，、\r\n]/)
    .map((gloss) => gloss.replace(/[\s.。!！]/g, ''))
    .filter(Boolean);

const overlap = (one: string, other: string): boolean => one.includes(other) || other.includes(one);

/** Authored options fit only while the meaning that is taught is among them. */
const curatedOptions = ({ card, meaning }: WordRow): string[] | undefined => {
  const options = (card.videoPackId || card.coreWordId) && card.meaningOptions;
  if (!options || options.length < FEWEST_OPTIONS || options.length > MOST_OPTIONS) return undefined;
  const sound = new Set(options).size === options.length && options.every((text) => text.trim() && text.length <= 4000);
  return sound && options.includes(meaning) ? [...options] : undefined;
};

/** Meanings of other saved words, none of which could also be taken for right. */
const drawnOptions = (row: WordRow, all: WordRow[], random: Random): string[] => {
  const options = [row.meaning];
  const terms = [spelling(row.card.term)];
  const taken = glosses(row.meaning);
  for (const { card, meaning } of shuffledIds(all, random)) {
    const offered = glosses(meaning);
    const clashes = offered.some((gloss) => taken.some((other) => overlap(gloss, other)));
    if (clashes || offered.length === 0 || terms.includes(spelling(card.term))) continue;
    options.push(meaning);
    terms.push(spelling(card.term));
    taken.push(...offered);
    if (options.length === MOST_OPTIONS) break;
  }
  return options;
};

/** Empty when the collection holds too few meanings that differ. */
export const meaningOptions = (row: WordRow, all: WordRow[], random: Random = Math.random): string[] => {
  const options = row.meaning ? (curatedOptions(row) ?? drawnOptions(row, all, random)) : [];
  return options.length < FEWEST_OPTIONS ? [] : shuffledIds(options, random);
};

/** For a term inside a pattern. */
export const literally = (term: string): string => term.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** A sentence with one gap that neither gives the word away nor is the sentence that the learner already knows. */
export const usageExample = (card: WordCard) => {
  const { term, sentence: known = '', practiceExample: example } = card;
  const given = (card.practiceSentence || example?.sentence || '').trim();
  if (!term || spelling(given) === spelling(known)) return undefined;
  const wholeTerm = new RegExp(`\\b${literally(term)}\\b`, 'i');
  const sentence = given.includes(GAP) ? given : given.replace(wholeTerm, GAP);
  if (sentence.length > LONGEST_SENTENCE || sentence.match(/_{3,}/g)?.length !== 1) return undefined;
  if (wholeTerm.test(sentence) || spelling(sentence) === spelling(known.replace(wholeTerm, GAP))) return undefined;
  const translation = (card.practiceTranslation || example?.translation || '').slice(0, LONGEST_SENTENCE);
  return { sentence, translation, answer: term };
};

const tileLetters = (term: string): string[] => (/^[a-z][a-z '-]{0,39}$/i.test(term) ? spelling(term).split('') : []);

/** What a question of the mode holds besides its word; undefined when the word can't be asked that way. */
const materialFor = (row: WordRow, mode: QuestionMode, all: WordRow[], random: Random) => {
  if (mode === 'listening') return {};
  if (!row.meaning || (mode === 'context' && !row.card.sentence)) return undefined;
  if (mode === 'spelling' || mode === 'recall') return {};
  if (mode === 'usage') return usageExample(row.card);
  if (mode === 'tiles') {
    const tiles = shuffledIds(tileLetters(row.card.term), random);
    return tiles.length > 0 ? { tiles } : undefined;
  }
  const options = meaningOptions(row, all, random);
  return options.length > 0 ? { options, answer: row.meaning } : undefined;
};

/** Mode after mode, each over the words in an order of its own. `all` is the learner's whole collection. */
export const makeQuestions = (
  rows: WordRow[],
  modes: QuestionMode[],
  all: WordRow[],
  random: Random = Math.random,
): PracticeQuestion[] =>
  modes.flatMap((mode) =>
    shuffledIds(rows, random).flatMap((row) => {
      const material = materialFor(row, mode, all, random);
      return material ? [{ id: row.card.id, mode, ...material }] : [];
    }),
  );

const lowLiteracy = ({ schoolStage = '', age = Infinity }: Literacy): boolean =>
  /^(preschool|primary-?[12])$/.test(schoolStage) || age < 8;

/** The lower, the more the skill needs practice. */
const rankOf = (skill: WordSkillRecord, now: number): number => {
  const due = skill.dueAt <= now ? -1000 : 0;
  if (skill.lastOutcome === 'again' || skill.assisted) return due - 100;
  return due + (skillConsolidated(skill, now) ? 100 : (10 * skill.independent) / (skill.attempts || 1));
};

/** The one question on the practised skill that needs it most. */
const reviewQuestions = (row: WordRow, available: PracticeQuestion[], now: number): PracticeQuestion[] => {
  const skills = memorySkills(row.value);
  const [weakest] = available
    .flatMap((question) => {
      const skill = skills[memorySkill(question.mode)!];
      return skill ? [{ question, rank: rankOf(skill, now), dueAt: skill.dueAt }] : [];
    })
    .sort((one, other) => one.rank - other.rank || one.dueAt - other.dueAt);
  return weakest ? [weakest.question] : available.slice(0, 1);
};

/**
 * A word stays due, and keeps all new words waiting, until a due skill of it is answered. Where the usual questions
 * reach none, as with a beginner who has once spelt the word or a collection too small for choices, these are the modes
 * that do.
 */
const modesToClear = ({ value, meaning }: WordRow, usual: PracticeQuestion[], now: number): QuestionMode[] => {
  const due = Object.values(memorySkills(value)).flatMap(({ dueAt, lastMode }) =>
    dueAt <= now && lastMode !== 'self' ? [lastMode] : [],
  );
  if (due.length === 0) return usual.length > 0 ? [] : [meaning ? 'spelling' : 'listening'];
  const isReached = due.some((last) => usual.some(({ mode }) => memorySkill(mode) === memorySkill(last)));
  return isReached ? [] : due;
};

/** Using a word in a sentence shows that its meaning is known. */
const learningQuestions = (available: PracticeQuestion[]): PracticeQuestion[] =>
  available.some(({ mode }) => mode === 'usage') ? available.filter(({ mode }) => mode !== 'meaning') : available;

/** A set for learning or for review, in which the words take turns. Young learners and beginners are spared typing. */
export const makeAdaptiveQuestions = (rows: WordRow[], all: WordRow[], options: AdaptiveOptions = {}) => {
  const { purpose, profile, wordLevel = Infinity, random, now = Date.now() } = options;
  const reviewing = purpose === 'review';
  const young = lowLiteracy(profile ?? {}) || wordLevel <= 1;

  const questionsOn = (row: WordRow): PracticeQuestion[] => {
    const byEar = reviewing && memorySkills(row.value).listening ? 'listening' : 'audio';
    const modes: QuestionMode[] = young ? ['meaning', 'audio'] : ['meaning', byEar, 'spelling', 'usage'];
    const ask = (wanted: QuestionMode[]) => makeQuestions([row], wanted, all, random);
    const usual = ask(modes);
    const chosen = reviewing
      ? reviewQuestions(row, [...usual, ...ask(modesToClear(row, usual, now))], now)
      : learningQuestions(usual);
    if (chosen.length === 0) return [];
    return [...chosen.slice(0, 1), ...ask(['recall']), ...chosen.slice(1)];
  };
  return interleave(rows.slice(0, SET_SIZE).map(questionsOn));
};
