// The small built-in dictionary, which tolerates simple inflections.

import { hasKey } from '../core/values/outside';
import { dictionaryEntries, type DictionaryEntry } from './content/dictionary_entries';
import { normalizeWord, type WordCard } from './word_card';

type DictionaryLookupResult = Required<Omit<DictionaryEntry, 'meaning'>> & { basicMeaning: string };

/**
 * Forms that cutting an ending can't lead back to their base. Each value has to be a key of the
 * dictionary.
 */
const irregularBases = new Map([
  ['best', 'good'],
  ['better', 'good'],
  ['heard', 'hear'],
]);

const noEntry = {
  pos: '',
  meaning: '',
  englishDefinition: '',
  phonetic: '',
  usageNote: '',
  synonyms: [],
  forms: [],
  collocations: [],
};

/** Finds only this very key, in lower case, and no inflections. */
export const dictionaryEntry = (key = ''): DictionaryEntry | undefined =>
  hasKey(dictionaryEntries(), key) ? dictionaryEntries()[key] : undefined;

/** All fields are empty for a word that the dictionary lacks. */
export const dictionaryLookup = (word: string | undefined): DictionaryLookupResult => {
  const key = normalizeWord(word).toLowerCase().replace(/'s$/, '');
  // Each ending is cut from the whole key, not one after another; a key without that ending stays
  // as it is.
  const stems = [/ing$/, /ed$/, /s$/].map((ending) => key.replace(ending, ''));
  // The order decides: the exact word, then its irregular base, then the stems. A missing base is
  // looked up as an empty key, which no entry has.
  const found = [key, irregularBases.get(key), ...stems].map(dictionaryEntry).find(Boolean);
  // With nothing found, the spread adds nothing and the empty defaults remain.
  const { meaning, ...entry } = { ...noEntry, ...found };
  return { ...entry, basicMeaning: meaning };
};

/**
 * The card keeps the word as met: `better` stays the term, with the meaning of `good`.
 */
export const buildDictionaryCard = (word: string, cue: { en?: string; text?: string; zh?: string } = {}): WordCard => {
  const term = normalizeWord(word);
  const { pos, ...entry } = dictionaryLookup(term);
  return {
    ...entry,
    term,
    partOfSpeech: pos,
    meaning: entry.basicMeaning,
    sentence: cue.en || cue.text || '',
    translation: cue.zh ?? '',
    source: '当前句',
  };
};
