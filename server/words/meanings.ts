// What the server itself knows about a word: its base, its meaning, its forms and its sound.

import { readFileSync } from 'node:fs';
import { lazy } from '../../src/core/values/lazy';
import { coreWordByTerm } from '../../src/words/core_words';
import { dictionaryEntry } from '../../src/words/dictionary';
import { STARTER_PACKS } from '../../src/words/starter_packs';
import type { WordCard } from '../../src/words/word_card';
import { findOpenEntry, openDictionaryProvider, type InflectedForm, type OpenEntry } from './open_dictionary';
import { phoneticOf, pronunciationOf } from './pronunciation';
import { regularBases } from './regular_forms';

/** The meaning of a word as one part of speech, or as several that are joined by "/". */
interface Gloss {
  partOfSpeech: string;
  text: string;
}

interface Meaning {
  glosses: Gloss[];
  dictionaryProvider: string;
}

export interface KnownWord {
  /**
   * The term under which the word is saved: the base of a mere form, without a possessive ending or the capital of a
   * sentence.
   */
  term: string;
  /** The base of a mere form, or the word itself. In lower case. */
  base: string;
  /** The card of the word as it was written. It has no meaning if no dictionary has the word. */
  card: WordCard;
}

export const ownProvider = 'built-in-words';

/** Lists of words that pupils learn for their own sake. "greeting" is on them, and so is no mere form of "greet". */
const schoolLists = ['zk', 'gk', 'cet4', 'cet6'];

const everydayWords = lazy(() => {
  const lines = readFileSync(new URL('everyday_words.txt', import.meta.url), 'utf8').split(/\r?\n/);
  const rows = lines.map((line) => {
    const [head = '', ...columns] = line.split(' | ');
    const [headword = '', base] = head.split(' < ');
    const texts = columns.filter((_column, index) => index % 2 === 1);
    const glosses = texts.map((text, index): Gloss => ({ partOfSpeech: columns[2 * index]!, text }));
    return { headword, base, glosses };
  });
  const inLowerCase = rows.map((row) => [row.headword.toLowerCase(), row] as const);
  return new Map([...inLowerCase, ...rows.map((row) => [row.headword, row] as const)]);
});

/** "Miss" and "US" have rows of their own beside "miss" and "us". */
const rowOf = (term: string) => everydayWords().get(term) ?? everydayWords().get(term.toLowerCase());

/**
 * The phrase of which this one is a form: "pick up" for "picked up", and "hot dog" for "hot dogs". The open dictionary
 * has few such forms, and is poor where it has them.
 */
const basePhraseOf = (phrase: string, entry: OpenEntry | undefined): string | undefined => {
  const parts = phrase.split(/([ -])/);
  const bases = parts.flatMap((part, index) => {
    if (!/\w/.test(part)) return [];
    const form = findOpenEntry(part)?.form;
    const base = rowOf(part)?.base ?? (form?.partOfSpeech === 'adj.' ? undefined : form?.base);
    return base ? parts.with(index, base).join('') : [];
  });
  return bases.find(rowOf) ?? (entry ? entry.form?.base : bases.find(findOpenEntry));
};

/** In the letter case of the dictionary: "Monday" for "mondays". */
const baseOf = (term: string, entry: OpenEntry | undefined): string | undefined => {
  const row = rowOf(term);
  if (row) return row.base;
  const word = term.toLowerCase();
  if (/[ -]/.test(word)) return basePhraseOf(word, entry);
  // The dictionary does not know the forms of new words, such as "selfies". A "podcaster" is no form.
  if (!entry) return word.endsWith('er') ? undefined : regularBases(word).find(rowOf);
  if (!entry.form) return undefined;
  const { base: named, isNoted, partOfSpeech } = entry.form;
  // The dictionary has some invented bases, such as "prohibite" and "strol". They are in no text, and so have no rank.
  const spellings = partOfSpeech === 'v.' ? [named, named.replace(/e$/, ''), named.replace(/[lz]$/, '$&$&')] : [named];
  const found = spellings.flatMap((base) => findOpenEntry(base) ?? []);
  // "backbit" is no base of itself, and "telerobotic" and "telerobotics" are not the bases of each other.
  const bases = found.filter(({ headword, form }) => headword !== entry.headword && form?.base !== word);
  const base = bases.find(({ rank }) => rank < Infinity) ?? bases[0];
  const isLearned = entry.groups.length > 0 && entry.tags.some((tag) => schoolLists.includes(tag));
  // An adjective such as "isolated" is a word of its own if it is met at least half as often as its verb.
  const isAdjective = entry.definedAs === 'adj.' && entry.groups[0]?.partOfSpeech === 'adj.';
  const isForm = isNoted || (base && base.rank * (isAdjective ? 2 : 1) < entry.rank);
  return isForm && !isLearned ? base?.headword : undefined;
};

const ownGlosses = (term: string, entry: OpenEntry | undefined): Gloss[] => {
  const word = term.toLowerCase();
  const { glosses = [] } = rowOf(term) ?? {};
  const builtIn = dictionaryEntry(word);
  const core = coreWordByTerm(word);
  if (glosses.length > 0) return glosses;
  if (builtIn) return [{ partOfSpeech: builtIn.pos, text: builtIn.meaning }];
  if (core) return [{ partOfSpeech: core.partOfSpeech, text: core.basicMeaning }];
  return Object.values(STARTER_PACKS)
    .flatMap(({ words }) => words)
    .filter((packWord) => packWord.term === word)
    .map(({ meaning: text }) => ({ partOfSpeech: entry?.groups[0]?.partOfSpeech ?? '', text }));
};

/** The dictionary does not say which part of speech is the usual one, so the first senses of each are taken. */
const openGlosses = ({ groups, headword, definedAs = '' }: OpenEntry, term: string): Gloss[] => {
  const isAbbreviation = term === term.toUpperCase() || headword.includes("'");
  const fitting = groups.filter(({ partOfSpeech }) => partOfSpeech !== 'abbr.' || isAbbreviation);
  // If other lines name their part of speech, a line without one belongs to some special field.
  const named = fitting.filter(({ partOfSpeech }) => partOfSpeech);
  const useful = named.length > 0 ? named : fitting;
  const shown = new Set<string>();
  return useful.flatMap(({ partOfSpeech, senses }) => {
    // Later senses are rare. For a number, the second sense is already one like 九个 or 九分之一.
    const fresh = senses.slice(0, partOfSpeech === 'num.' ? 1 : 2).filter((sense) => !shown.has(sense));
    for (const sense of fresh) shown.add(sense);
    return fresh.length > 0 ? { partOfSpeech: partOfSpeech || definedAs, text: fresh.join('，') } : [];
  });
};

/** Only the senses that can have this form: "handed" is the verb's, and "higher" is 更高的. */
const glossesOfForm = (glosses: Gloss[], { partOfSpeech, isSuperlative }: InflectedForm): Gloss[] => {
  if (!partOfSpeech) return glosses;
  const fitting = glosses.flatMap(({ partOfSpeech: labels, text }) =>
    labels.split('/').includes(partOfSpeech) ? { partOfSpeech, text } : [],
  );
  if (partOfSpeech !== 'adj.') return fitting;
  const degree = isSuperlative ? '最' : '更';
  return fitting.slice(0, 1).map(({ text }) => ({ partOfSpeech, text: degree + text.split(/[，；]/)[0]! }));
};

/** From all sources that have the word, ours first. */
const meaningsOf = (term: string, entry = findOpenEntry(term.toLowerCase())): Meaning[] =>
  [
    { glosses: ownGlosses(term, entry), dictionaryProvider: ownProvider },
    { glosses: entry ? openGlosses(entry, term) : [], dictionaryProvider: openDictionaryProvider },
  ].filter(({ glosses }) => glosses.length > 0);

/**
 * Decides which source counts. The open dictionary is poor for mere forms (it calls "lights" the lungs of cattle). So
 * both sources are first asked for the base, and only then for the form.
 */
const meaningOf = (term: string, entry: OpenEntry | undefined, base: string | undefined): Meaning | undefined => {
  const [first] = meaningsOf(term, entry);
  if (!base || first?.dictionaryProvider === ownProvider) return first;
  const ofBase = meaningsOf(base);
  const ofForm = ofBase.map((meaning) => ({
    ...meaning,
    glosses: entry?.form ? glossesOfForm(meaning.glosses, entry.form) : [],
  }));
  return ofForm.find(({ glosses }) => glosses.length > 0) ?? ofBase[0] ?? first;
};

/** Nouns whose plural the dictionary has invented, or that no learner needs. */
const withoutPlural = new Set(
  `ac accommodation advice ai air alcohol algebra apr arithmetic attention bacon bamboo banking basil beef beige black
  blood bread brown butter cement chalk cheese cinnamon cm coal cocoa cod coding coffee cola constipation
  contraception coriander cotton courage dark deer denim dew diesel discrimination dough earth education efficiency
  electricity empathy equipment evidence excitement existence fencing fitness flesh flour fog food frost frosting ft
  fun funding garlic gdp geography geometry ginger glue gold grammar grass gravity grey guilt ham happiness haze heat
  heaven homework honey honour hr humidity humour hunger ice icu inflation ink inside intelligence iron it jam
  jealousy jellyfish joy juice junk karaoke ketchup kg kindness km knowledge labour lasagne laughter lemonade
  lightning linen literature litter luck macaroni magic mail mandarin mankind marmalade maroon mascara mating
  mayonnaise mb meat middle milk ml money mud multiplication music mustard nature noon nutrition oz padding pasta pe
  peace people pepper pink plastic police pollution pork porridge pottery pr pride privacy productivity prof progress
  ps psychology purple rage rain rd recognition recruitment red regularity retail rice roi rudeness salmon salt sand
  satisfaction scenery seafood seating sept shampoo sheep shrimp significance silence silk silver smog snow soap soda
  spacecraft steel storage subtraction sugar suncream sunscreen sunshine survival tb tea teamwork thanksgiving thunder
  tobacco today tomorrow toothpaste traffic trust turbulence turquoise unrest upbringing us vinegar vinyl warmth
  wealth weather wheat white whole wisdom wool yellow yogurt`.split(/\s+/),
);

/** The forms for the parts of speech on the card. */
const formsOf = (headword: string, glosses: Gloss[], entry: OpenEntry | undefined): string[] => {
  const word = headword.toLowerCase();
  const labels = glosses
    .filter(({ text }) => !text.includes('人名'))
    .flatMap(({ partOfSpeech }) => partOfSpeech.split('/'))
    .filter((label) => label !== 'n.' || !withoutPlural.has(word));
  const forms = new Set(labels.flatMap((label) => entry?.forms.get(label) ?? []));
  // The dictionary has "sundays" and "cds", and "mother-in-laws". The verb in "Miss" is "missed" all the same.
  const stem = labels.includes('v.') ? word : headword;
  return [...forms].map((form) =>
    (form.startsWith(word) ? stem + form.slice(word.length) : form).replace(/(-in-law)s$/, 's$1'),
  );
};

const describe = (term: string): KnownWord => {
  const word = term.toLowerCase();
  const entry = findOpenEntry(word);
  const base = baseOf(term, entry);
  const { glosses = [], dictionaryProvider } = meaningOf(term, entry, base) ?? {};
  const { englishDefinition, collocations, synonyms, usageNote, forms } = dictionaryEntry(word) ?? {};
  // Each meaning only once: "return" is 返回 both as a verb and as a noun.
  const basicMeaning = [...new Set(glosses.flatMap(({ text }) => text.split('；')))].join('；');
  const headword = rowOf(term)?.headword ?? entry?.headword ?? term;
  const asWord = pronunciationOf(word);
  // "DIY" is read by its letters, and so is "US", but not "us".
  const isSpelled = /^[A-Z]{2,3}$/.test(headword) && (asWord.length === 0 || rowOf(term) !== rowOf(word));
  const pronunciation = isSpelled ? pronunciationOf(word.split('').join(' ')) : asWord;
  // "Mark" may be a name, and "IDK" has no meaning in lower case, so they keep their capitals.
  const isName = headword === word && basicMeaning.includes('人名');
  const isAbbreviation = basicMeaning && headword !== term && !meaningOf(headword, entry, base);
  const spelled = isName || isAbbreviation ? term : headword;
  return {
    term: base ? describe(base).term : spelled,
    base: base?.toLowerCase() ?? word,
    card: {
      basicMeaning: basicMeaning || undefined,
      partOfSpeech: [...new Set(glosses.flatMap(({ partOfSpeech }) => partOfSpeech.split('/')))].join('/'),
      dictionaryProvider,
      englishDefinition,
      collocations,
      synonyms,
      usageNote: usageNote ?? (base && `原形是 ${base}。`),
      forms: forms ?? (base ? undefined : formsOf(headword, glosses, entry)),
      phonetic: phoneticOf(pronunciation) ?? (entry?.phonetic && `/${entry.phonetic}/`),
      pronunciation,
    },
  };
};

/** The term that is looked up for a written one. */
const termOf = (written: string): string => {
  const term = written.replaceAll('’', "'").replace(/\s+/g, ' ').trim();
  // Without a possessive ending or the first apostrophe of "'em", and without the dot of an abbreviation such as "Dr.",
  // but not of "e.g.".
  const bare = term.replace(/^'|'s$|(?<=s)'$|(?<=^[a-z]+)\.$/gi, '');
  // The dictionary has "baker's" for the shop. So only our own table is used for contractions.
  return rowOf(term) ? term : bare || term;
};

export const lookUpWord = (written: string): KnownWord => describe(termOf(written));

/** The base of a word by our own rules, and the one that the open dictionary names. Meaning and sound take far longer. */
export const basesOf = (written: string): (string | undefined)[] => {
  const term = termOf(written);
  const entry = findOpenEntry(term.toLowerCase());
  return [(baseOf(term, entry) ?? term).toLowerCase(), entry?.form?.base];
};
