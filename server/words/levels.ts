// The difficulty of a word, from 0 to 4. If an author has graded one of its senses, that grade counts wherever the word
// is met.

import { readFileSync } from 'node:fs';
import { lazy } from '../../src/core/values/lazy';
import { coreWordByTerm } from '../../src/words/core_words';
import { videoWordPacks } from '../../src/words/video_packs';
import type { WordCard } from '../../src/words/word_card';
import { lookUpWord } from './meanings';
import { findOpenEntry, type OpenEntry } from './open_dictionary';

type Grade = Pick<WordCard, 'wordLevel' | 'levelReason'>;

/** Words of the first school years, half of which are rare in newspapers. */
const firstSchoolWords = lazy(
  () => new Set(readFileSync(new URL('first_school_words.txt', import.meta.url), 'utf8').split(/\s+/)),
);

const levelOfEntry = (word: string, { tags, rank }: OpenEntry): number => {
  const level = [
    firstSchoolWords().has(word),
    tags.includes('zk') || rank <= 1000,
    tags.includes('gk') || rank <= 3000,
    tags.includes('cet4') || tags.includes('cet6') || rank <= 6000,
  ].indexOf(true);
  return level < 0 ? 4 : level;
};

/** The first words of contractions that spell them differently. */
const firstWords = new Map([
  ["can't", 'can'],
  ["won't", 'will'],
  ["shan't", 'shall'],
  ["o'clock", 'clock'],
]);

const levelOfWord = (written: string): number => {
  const word = firstWords.get(written) ?? written.replace(/n't$|'.*/, '');
  return Math.min(
    ...[word, lookUpWord(word).base].map((one) => {
      const entry = findOpenEntry(one);
      return entry ? levelOfEntry(one, entry) : 4;
    }),
  );
};

const hardestOf = (words: string[]): number => Math.max(...Array.from(new Set(words), levelOfWord));

/**
 * A form is as hard as its base, a contraction as its first word, and a compound such as "twenty-eight" as its parts. A
 * phrase is as hard as its hardest word.
 */
const estimatedLevel = (term: string): number => Math.min(hardestOf(term.split(' ')), hardestOf(term.split(/[ -]/)));

/** If several senses are graded, the easiest counts. */
const authoredGrade = (term: string): Grade | undefined => {
  const packWords = videoWordPacks()
    .flatMap(({ words }) => words)
    .filter((word) => word.term === term);
  return coreWordByTerm(term) ?? packWords.sort((one, other) => one.wordLevel - other.wordLevel)[0];
};

export const gradeOf = (written: string): Grade => {
  const term = written.toLowerCase();
  const { wordLevel = estimatedLevel(term), levelReason = '按考试词表和词频估计的等级，未经人工审定' } =
    authoredGrade(term) ?? {};
  return { wordLevel, levelReason };
};
