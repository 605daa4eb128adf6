// What the server knows about a word by itself. Our own tables go first, and the open dictionary knows the rest.

import { readFileSync } from 'node:fs';
import { lazy } from '../../src/core/values/lazy';
import { authoredCoreWord, authoredEntry } from '../../src/words/authored_words';
import { STARTER_PACKS } from '../../src/words/starter_packs';
import type { WordCard } from '../../src/words/word_card';
import { findOpenEntry, openDictionaryProvider, type OpenEntry, type SenseGroup } from './open_dictionary';
import { pronunciationOf } from './pronunciation';

type Meaning = Pick<WordCard, 'basicMeaning' | 'partOfSpeech' | 'dictionaryProvider'>;

export interface KnownWord {
  /** As it is saved: without a possessive ending, and without the capital that only began a sentence. */
  term: string;
  /** The word of which this one is merely a form, or the word itself. In lower case. */
  base: string;
  /** Without a meaning for a word that no dictionary holds. */
  card: WordCard;
  entry?: OpenEntry;
}

const ownProvider = 'built-in-words';

/** The lists of words that pupils learn in their own right, such as "evening", which is no form of "even". */
const schoolLists = ['zk', 'gk', 'cet4', 'cet6'];

const everydayWords = lazy(
  (): Map<string, Meaning> =>
    new Map(
      readFileSync(new URL('everyday_words.txt', import.meta.url), 'utf8')
        .split(/\r?\n/)
        .map((line) => line.split(' | '))
        .map(([word = '', partOfSpeech, basicMeaning]) => [word, { partOfSpeech, basicMeaning }]),
    ),
);

const ownMeaning = (word: string, entry: OpenEntry | undefined): Meaning | undefined => {
  const builtIn = authoredEntry(word);
  const core = authoredCoreWord(word);
  const starter = Object.values(STARTER_PACKS)
    .flatMap(({ words }) => words)
    .find(({ term }) => term === word);
  const starterGroup =
    starter && entry?.groups.find(({ senses }) => senses.some((one) => starter.meaning.includes(one)));
  const meaning =
    everydayWords().get(word) ??
    (builtIn && { basicMeaning: builtIn.meaning, partOfSpeech: builtIn.pos }) ??
    (core && { basicMeaning: core.basicMeaning, partOfSpeech: core.partOfSpeech }) ??
    (starter && { basicMeaning: starter.meaning, partOfSpeech: starterGroup?.partOfSpeech });
  return meaning?.basicMeaning ? { ...meaning, dictionaryProvider: ownProvider } : undefined;
};

/** Beside named parts of speech, a line without one is a leftover of some special field. */
const usefulGroups = ({ groups, headword }: OpenEntry, term: string): SenseGroup[] => {
  const isAbbreviation = term === term.toUpperCase() || headword.includes("'");
  const fitting = groups.filter(({ partOfSpeech }) => partOfSpeech !== 'abbr.' || isAbbreviation);
  const named = fitting.filter(({ partOfSpeech }) => partOfSpeech);
  return named.length > 0 ? named : fitting;
};

/** The dictionary does not say which part of speech is the usual one, so each gets its first senses. */
const openMeaning = (groups: SenseGroup[]): Meaning | undefined => {
  const shown = new Set<string>();
  const glosses = groups.map(({ senses }) => {
    const fresh = senses.slice(0, groups.length > 1 ? 2 : 3).filter((sense) => !shown.has(sense));
    for (const sense of fresh) shown.add(sense);
    return fresh.join('，');
  });
  if (shown.size === 0) return undefined;
  return {
    basicMeaning: glosses.filter(Boolean).join('；'),
    partOfSpeech: groups.map(({ partOfSpeech }) => partOfSpeech).join('/'),
    dictionaryProvider: openDictionaryProvider,
  };
};

/** The entries of such forms are poor: "lights" are said to be the lungs of cattle, and "parks" a surname. */
const baseOfMereForm = (entry: OpenEntry | undefined): OpenEntry | undefined => {
  if (!entry?.base) return undefined;
  const hasOwnMeaning = entry.groups.length > 0 && entry.tags.some((tag) => schoolLists.includes(tag));
  const base = hasOwnMeaning ? undefined : findOpenEntry(entry.base);
  return base && (entry.baseNote || base.rank < entry.rank) ? base : undefined;
};

const meaningOfForm = ({ headword, formOf }: OpenEntry, base: OpenEntry): Meaning | undefined => {
  const groups = usefulGroups(base, headword.toLowerCase());
  const fitting = groups.filter(({ partOfSpeech }) => partOfSpeech === formOf);
  return ownMeaning(base.headword.toLowerCase(), base) ?? openMeaning(fitting.length > 0 ? fitting : groups);
};

/** "learned" is a word in its own right, but far more often a form of "learn", so it gets both meanings. */
const meaningOfWord = (entry: OpenEntry, term: string): Meaning | undefined => {
  const meaning = openMeaning(usefulGroups(entry, term));
  const base = entry.base && entry.formOf ? findOpenEntry(entry.base) : undefined;
  const [sense] = (base && base.rank < entry.rank && meaningOfForm(entry, base)?.basicMeaning?.split(/[，；]/)) || [];
  if (!meaning?.basicMeaning || !sense || meaning.basicMeaning.includes(sense)) return meaning;
  return { ...meaning, basicMeaning: `${meaning.basicMeaning}；${sense}（原形 ${entry.base}）` };
};

const describe = (term: string): KnownWord => {
  const word = term.toLowerCase();
  const entry = findOpenEntry(word);
  const own = ownMeaning(word, entry);
  const base = own ? undefined : baseOfMereForm(entry);
  const meaning = own ?? (entry && ((base && meaningOfForm(entry, base)) ?? meaningOfWord(entry, term)));
  const { phonetic, englishDefinition, collocations, synonyms, usageNote, forms } = authoredEntry(word) ?? {};
  const pronunciation = pronunciationOf(word);
  const american = pronunciation.map(({ ipa }) => ipa).join(' ');
  const isName = !meaning || /[A-Z]/.test(entry?.headword ?? '') || (!base && meaning.basicMeaning?.includes('人名'));
  return {
    term: isName || word.startsWith("i'") ? term : word,
    base: base?.headword.toLowerCase() ?? word,
    entry,
    card: {
      ...meaning,
      englishDefinition,
      collocations,
      synonyms,
      usageNote: usageNote ?? (base && `原形是 ${base.headword}。`),
      forms: forms ?? (base ? undefined : entry?.forms),
      // The open dictionary's phonetics are of an older school, with "i" for the vowel of "ship".
      phonetic:
        phonetic ?? authoredCoreWord(word)?.phonetic ?? (american || (entry?.phonetic && `/${entry.phonetic}/`)),
      pronunciation,
    },
  };
};

export const lookUpWord = (written: string): KnownWord => {
  const term = written.replaceAll('’', "'").replace(/\s+/g, ' ').trim();
  const bare = term.replace(/'s$|(?<=s)'$/i, '');
  // The dictionary has entries such as "baker's", for the shop; only our own table is asked for a contraction.
  return describe(ownMeaning(term.toLowerCase(), undefined) ? term : bare || term);
};

const levelOfEntry = ({ tags, rank }: OpenEntry): number => {
  const level = [
    tags.includes('zk') && rank <= 1000,
    tags.includes('zk') || rank <= 1000,
    tags.includes('gk') || rank <= 3000,
    tags.includes('cet4') || tags.includes('cet6') || rank <= 6000,
  ].indexOf(true);
  return level < 0 ? 4 : level;
};

/** By the contraction that spells it otherwise. */
const firstWords = new Map([
  ["can't", 'can'],
  ["won't", 'will'],
  ["shan't", 'shall'],
]);

const levelOfWord = (word: string): number => {
  const entry = findOpenEntry(firstWords.get(word) ?? word.replace(/n't$|'.*/, ''));
  const base = entry?.base ? findOpenEntry(entry.base) : undefined;
  return Math.min(4, ...[entry, base].map((found) => (found ? levelOfEntry(found) : 4)));
};

const hardestOf = (words: string[]): number => Math.max(...words.map(levelOfWord));

/**
 * 0 to 4. A form is no harder than its base, a contraction than its first word, a compound such as "twenty-eight" than
 * its parts, and a phrase is its hardest word.
 */
export const estimateLevel = (written: string): number => {
  const term = written.toLowerCase();
  return Math.min(hardestOf(term.split(' ')), hardestOf(term.split(/[ -]/)));
};
