// Looking up a word of the graded core bank.

import { lazy } from '../core/values/lazy';
import { coreWords, type CoreWord } from './content/core_words';
import type { WordCard } from './word_card';

const MISSING_PHONETIC = '音标暂缺';
const LONGEST_PHONETIC = 180;

const wordsByTerm = lazy(() => new Map(coreWords().map((word) => [word.term, word])));

/** `term` has to be trimmed and in lower case. */
export const coreWordByTerm = (term: string): CoreWord | undefined => wordsByTerm().get(term);

/** The card's own phonetics, or the bank's, or an empty text. */
const wordPronunciation = (term: string | undefined, card?: WordCard | null): string =>
  card?.phonetic?.trim().slice(0, LONGEST_PHONETIC) || coreWordByTerm(term?.trim().toLowerCase() ?? '')?.phonetic || '';

export const phoneticLabel = (term: string | undefined, card?: WordCard | null, otherwise = MISSING_PHONETIC): string =>
  wordPronunciation(term, card) || otherwise;
