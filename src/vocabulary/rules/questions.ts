// Turning words into questions: which kinds a word allows, which of them a learner gets, and in what order.

import type { QuestionMode } from '../../accounts/journal/word_values';
import type { LearnerProfile } from '../../accounts/profile/learner_profile';
import { shuffled } from '../../core/values/lists';
import type { WordCard } from '../../words/word_card';
import { wordTables } from '../../words/word_tables';
import { SET_SIZE } from './daily_practice';
import { hasClimbed, isBegun, isDue } from './skill_schedule';
import { memorySkill, memorySkills } from './word_memory';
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

/** "有（there is）" would print the word that is asked for, and "感觉（feel 的过去式）" stands out among other choices. */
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

/** Authored options fit only while the meaning that is taught is among them. */
const curatedOptions = ({ card, meaning }: WordRow): string[] | undefined => {
  const options = (card.videoPackId || card.coreWordId) && card.meaningOptions;
  if (!options || options.length < FEWEST_OPTIONS || options.length > MOST_OPTIONS) return undefined;
  const sound = new Set(options).size === options.length && options.every((text) => text.trim() && text.length <= 4000);
  return sound && options.includes(meaning) ? [...options] : undefined;
};

/**
 * Meanings of other saved words, none of which could also be taken for right. Core words help out, or whoever has saved
 * only "pen", "pencil" and "book" could not begin.
 */
const drawnOptions = (row: WordRow, all: WordRow[], random: Random): string[] => {
  const options = [row.meaning];
  const terms = [spelling(row.card.term)];
  const taken = glosses(row.meaning);
  const saved = all.map(({ card, meaning }) => ({ term: card.term, meaning }));
  const core = wordTables().coreWords.map(({ term, basicMeaning }) => ({ term, meaning: basicMeaning }));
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

/** Empty when there are too few meanings that differ. */
export const meaningOptions = (row: WordRow, all: WordRow[], random: Random = Math.random): string[] => {
  const options = row.meaning ? (curatedOptions(row) ?? drawnOptions(row, all, random)) : [];
  return options.length < FEWEST_OPTIONS ? [] : shuffledIds(options.map(withoutEnglish), random);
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

/** From the hardest on, so that no question gives away what a later one asks. Each is also the mode that asks it. */
const HARDEST_FIRST = ['usage', 'spelling', 'listening', 'meaning'] as const;

/** Using a word in a sentence shows that its meaning is known. */
const learningQuestions = (available: PracticeQuestion[]): PracticeQuestion[] =>
  available.some(({ mode }) => mode === 'usage') ? available.filter(({ mode }) => mode !== 'meaning') : available;

/** A set for learning or for review, in which the words take turns. Young learners and beginners are spared typing. */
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

  /** Asks for all that is due. Otherwise the word would stay due, come at once again, and keep new words waiting. */
  const toReview = (row: WordRow): PracticeQuestion[] => {
    const skills = memorySkills(row.value);
    const usualModes = usualQuestions(row).map(({ mode }) => mode);
    const isNew = !Object.values(skills).some(hasClimbed);
    const due = HARDEST_FIRST.flatMap((name): QuestionMode[] => {
      const skill = skills[name];
      const usualMode = usualModes.find((mode) => memorySkill(mode) === name);
      if (!isBegun(skill)) return usualMode && (isNew || skill) ? [usualMode] : [];
      if (!isDue(skill, now)) return [];
      return [young && usualMode ? usualMode : name];
    });
    // Of a word that was only self-checked no skill is due, and one without a meaning can only be heard.
    const attempts: QuestionMode[][] = [due, usualModes, ['spelling'], ['listening']];
    return attempts.map((modes) => ask(row, modes)).find(({ length }) => length > 0) ?? [];
  };
  return interleave(rows.slice(0, SET_SIZE).map(purpose === 'review' ? toReview : toLearn));
};
