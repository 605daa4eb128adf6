// Looking up a word of the graded core bank.

import { remembered } from '../core/values/lazy';
import type { CoreWord } from './content/core_words';
import type { WordCard } from './word_card';
import { wordTables } from './word_tables';

const MISSING_PHONETIC = '音标暂缺';
const LONGEST_PHONETIC = 180;

const wordsByTerm = remembered((words: readonly CoreWord[]) => new Map(words.map((word) => [word.term, word])));

/** `term` has to be trimmed and in lower case. */
export const coreWordByTerm = (term: string): CoreWord | undefined => wordsByTerm(wordTables().coreWords).get(term);

/** The card's own phonetics, or the bank's, or an empty text. */
const wordPronunciation = (term: string | undefined, card?: WordCard | null): string =>
  card?.phonetic?.trim().slice(0, LONGEST_PHONETIC) || coreWordByTerm(term?.trim().toLowerCase() ?? '')?.phonetic || '';

export const phoneticLabel = (term: string | undefined, card?: WordCard | null, otherwise = MISSING_PHONETIC): string =>
  wordPronunciation(term, card) || otherwise;
