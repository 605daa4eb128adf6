// The help on one sentence: its words, the guide's notes on it, and where a reader may pause.

import { coreWordByTerm } from '../../words/core_words';
import { holdsWords, normalizedWords, wordKey } from './english_words';
import type { StudyRow } from './passages';
import type { StudyGuide } from './study_guide';

const MOST_WORDS = 12;
const MOST_NOTES = 3;

/** The guide's terms, and then the words of the core bank that the guide does not explain. */
export const vocabularyForCue = ({ en }: StudyRow, guide: StudyGuide) => {
  const taught = guide.vocabulary.filter(({ term }) => holdsWords(wordKey(en), wordKey(term)));
  const core = [...new Set(normalizedWords(en))]
    .filter((word) => !taught.some(({ term }) => term.toLowerCase() === word))
    .flatMap((word) => coreWordByTerm(word) ?? []);
  return [
    ...taught.map((entry) => ({ ...entry, source: '本期词句讲义' })),
    ...core.map(({ term, basicMeaning }) => ({ term, meaning: basicMeaning, source: '基础词库 · 需结合语境' })),
  ].slice(0, MOST_WORDS);
};

export const sentenceGuide = ({ en }: StudyRow, guide: StudyGuide) =>
  guide.sentenceNotes.filter(({ anchor }) => holdsWords(wordKey(en), wordKey(anchor))).slice(0, MOST_NOTES);

/** Cuts at punctuation inside the sentence, but not at a full stop, which also ends abbreviations. */
export const readingGroups = (text: string): string[] =>
  text
    .trim()
    .slice(0, 3000)
    .replace(/([,;:!?。？！；，])\s+/g, '$1\n')
    .split(/\s+[—–]\s+|\n/)
    .map((group) => group.trim())
    .filter(Boolean);
