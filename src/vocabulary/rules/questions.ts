// Makes questions from words: the kinds that a word allows, which of them a learner gets, and their order.

import type { QuestionMode } from '../../accounts/journal/word_values';
import type { LearnerProfile } from '../../accounts/profile/learner_profile';
import { shuffled } from '../../core/values/lists';
import type { WordCard } from '../../words/word_card';
import { coreWords } from '../../words/content/core_words';
import { SET_SIZE } from './daily_practice';
import { hasClimbed, isBegun, isDue, isUnheard, wasMissed } from './skill_schedule';
import { memorySkill, memorySkills } from './word_memory';
import { spelling, type WordRow } from './word_rows';

export interface PracticeQuestion {
  /** The id of the card. */
  id: string;
  mode: QuestionMode;
  options?: string[];
  /** The right option, or the word for the gap. By default the card's term. */
  answer?: string;
  /** The sentence has one gap. */
  sentence?: string;
  translation?: string;
  tiles?: string[];
  /** The index of the question that this one repeats. */
  retryOf?: number;
  /** Whose turn it is in a duel. */
  player?: 0 | 1;
}

type Random = () => number;
type Literacy = Partial<Pick<LearnerProfile, 'age' | 'schoolStage' | 'grade'>>;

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

/** Never returns the given order. Letter tiles would otherwise spell their word. */
export const shuffledIds = <Item>(list: readonly Item[], random: Random = Math.random): Item[] => {
  const drawn = shuffled(list, random);
  const unmoved = drawn.every((item, index) => item === list[index]);
  return unmoved ? [...list.slice(1), ...list.slice(0, 1)] : drawn;
};

/** The first item of each list, then the second of each, and so on. */
export const interleave = <Item>(lists: Item[][]): Item[] => {
  const rounds = Math.max(0, ...lists.map(({ length }) => length));
  return Array.from({ length: rounds }, (_, round) => lists.flatMap((list) => list.slice(round, round + 1))).flat();
};

/** "有（there is）" would give the answer away, and "感觉（feel 的过去式）" would stand out among the choices. */
export const withoutEnglish = (meaning: string): string =>
  meaning.replace(/\s*[（(][^（）()]*[a-z][^（）()]*[）)]/gi, '').trim();

const glosses = (meaning: string): string[] =>
  withoutEnglish(meaning)
    .toLowerCase()
    .replace(/\b(?:n|v|vt|vi|adj|adv|prep|pron|conj|interj)\./g, '')
    .split(/[;；,，、\r\n]/)
    .map((gloss) => gloss.replace(/[\s.。!！]/g, ''))
    .filter(Boolean);

const overlap = (one: string, other: string): boolean => one.includes(other) || other.includes(one);

/** The authored options only fit if the taught meaning is one of them. */
const curatedOptions = ({ card, meaning }: WordRow): string[] | undefined => {
  const options = (card.videoPackId || card.coreWordId) && card.meaningOptions;
  if (!options || options.length < FEWEST_OPTIONS || options.length > MOST_OPTIONS) return undefined;
  const sound = new Set(options).size === options.length && options.every((text) => text.trim() && text.length <= 4000);
  return sound && options.includes(meaning) ? [...options] : undefined;
};

/**
 * Meanings of other saved words that cannot also be right. If there are too few, core words are used: a learner who has
 * only saved "pen", "pencil" and "book" could not begin otherwise.
 */
const drawnOptions = (row: WordRow, all: WordRow[], random: Random): string[] => {
  const options = [row.meaning];
  const terms = [spelling(row.card.term)];
  const taken = glosses(row.meaning);
  const saved = all.map(({ card, meaning }) => ({ term: card.term, meaning }));
  const core = coreWords().map(({ term, basicMeaning }) => ({ term, meaning: basicMeaning }));
  for (const { term, meaning } of [...shuffledIds(saved, random), ...shuffledIds(core, random)]) {
    const offered = glosses(meaning);
    const clashes = offered.some((gloss) => taken.some((other) => overlap(gloss, other)));
    if (clashes || offered.length === 0 || terms.includes(spelling(term))) continue;
    options.push(meaning);
    terms.push(spelling(term));
    taken.push(...offered);
    if (options.length === MOST_OPTIONS) break;
  }
  return options;
};

/** Empty if there are too few different meanings. */
export const meaningOptions = (row: WordRow, all: WordRow[], random: Random = Math.random): string[] => {
  const options = row.meaning ? (curatedOptions(row) ?? drawnOptions(row, all, random)) : [];
  return options.length < FEWEST_OPTIONS ? [] : shuffledIds(options.map(withoutEnglish), random);
};

/** Escapes a term for use in a pattern. */
export const literally = (term: string): string => term.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** A sentence with one gap. It must not contain the word, or be the sentence that the learner knows already. */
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

/** The parts of a question besides its word. Undefined if the word cannot be asked in this mode. */
const materialFor = (row: WordRow, mode: QuestionMode, all: WordRow[], random: Random) => {
  if (mode === 'listening') return {};
  const meaning = withoutEnglish(row.meaning);
  if (!meaning || (mode === 'context' && !row.card.sentence)) return undefined;
  if (mode === 'spelling' || mode === 'recall') return {};
  if (mode === 'usage') return usageExample(row.card);
  if (mode === 'tiles') {
    const tiles = shuffledIds(tileLetters(row.card.term), random);
    return tiles.length > 0 ? { tiles } : undefined;
  }
  const options = meaningOptions(row, all, random);
  return options.length > 0 ? { options, answer: meaning } : undefined;
};

/**
 * All words in the first mode, then all in the next. In each mode they are shuffled anew. `all` is the learner's whole
 * collection.
 */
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

const lowLiteracy = ({ schoolStage, grade = '', age = Infinity }: Literacy): boolean =>
  /^(preschool|primary-?[12])$/.test(schoolStage || grade) || age < 8;

/**
 * The skills from the hardest on, so that no question gives away the answer to a later one. Each name is also the mode
 * that asks for the skill.
 */
const HARDEST_FIRST = ['usage', 'spelling', 'listening', 'meaning'] as const;

/** Using a word in a sentence also shows that its meaning is known. */
const learningQuestions = (available: PracticeQuestion[]): PracticeQuestion[] =>
  available.some(({ mode }) => mode === 'usage') ? available.filter(({ mode }) => mode !== 'meaning') : available;

/** A set for learning or review, in which the words take turns. Young learners and beginners need not type. */
export const makeAdaptiveQuestions = (rows: WordRow[], all: WordRow[], options: AdaptiveOptions = {}) => {
  const { purpose, profile, wordLevel = Infinity, random, now = Date.now() } = options;
  const young = lowLiteracy(profile ?? {}) || wordLevel <= 1;
  const usual: QuestionMode[] = young ? ['meaning', 'audio'] : ['meaning', 'audio', 'spelling', 'usage'];
  const ask = (row: WordRow, modes: QuestionMode[]) => makeQuestions([row], modes, all, random);

  const usualQuestions = (row: WordRow) => learningQuestions(ask(row, usual));

  const toLearn = (row: WordRow): PracticeQuestion[] => {
    const [first, ...others] = usualQuestions(row);
    return first ? [first, ...ask(row, ['recall']), ...others] : [];
  };

  /**
   * One question, whose answer counts for all skills that are due. It asks for the skill that was missed last. Otherwise
   * the due skills take turns, without those that the learner is spared.
   */
  const toReview = (row: WordRow): PracticeQuestion[] => {
    const skills = memorySkills(row.value);
    const usualModes = new Map(usualQuestions(row).map(({ mode }) => [memorySkill(mode), mode]));
    if (skills.listening && isUnheard(skills.listening, now)) usualModes.delete('listening');
    const isNew = !Object.values(skills).some(hasClimbed);
    const { lastMode = 'self' } = row.value.memory ?? {};
    const turn = HARDEST_FIRST.findIndex((name) => name === memorySkill(lastMode)) + 1;
    const inTurn = [...HARDEST_FIRST.slice(turn), ...HARDEST_FIRST.slice(0, turn)];

    const missed = inTurn
      .filter((name) => skills[name] && wasMissed(skills[name]) && (isBegun(skills[name]) || usualModes.has(name)))
      .sort((one, other) => skills[other]!.lastAt - skills[one]!.lastAt);
    const due = inTurn.filter((name) => {
      const skill = skills[name];
      if (!isBegun(skill)) return isNew && usualModes.has(name);
      return isDue(skill, now) && (!young || usualModes.has(name));
    });
    const modes = [...missed, ...due].map((name) => (young && usualModes.get(name)) || name);
    // After self-checks alone, no skill is due. A word without a meaning can only be heard.
    return ask(row, [...modes, ...usualModes.values(), 'listening']).slice(0, 1);
  };
  return interleave(rows.slice(0, SET_SIZE).map(purpose === 'review' ? toReview : toLearn));
};
