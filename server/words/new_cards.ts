// The card of a word before it is saved, from each of the ways in which a learner comes upon one.

import { authoredCoreWord, VIDEO_WORD_PACKS } from '../../src/words/authored_words';
import { CORE_WORDS } from '../../src/words/content/core_words';
import { packOfCourse, type VideoWord } from '../../src/words/video_packs';
import type { WordCard, WordCardSource } from '../../src/words/word_card';
import { estimateLevel, lookUpWord } from './meanings';
import { pronunciationOf } from './pronunciation';
import { meaningInSentence } from './sentence_meanings';

/** A word that was tapped in a sentence, or typed. An expression from a lesson brings its own meanings. */
export interface Sighting extends Omit<WordCardSource, 'videoPackId' | 'videoWordId'> {
  term: string;
  wordPosition?: number;
  basicMeaning?: string;
  contextMeaning?: string;
}

const authorsProvider = 'episode-authors';

/** Carries the term as it was sent, and nothing of where it was met. */
export const lookedUpCard = (sighting: Sighting): WordCard => {
  const { phrase, contextMeaning } = meaningInSentence(sighting);
  const context = contextMeaning && { contextMeaning, contextProvider: authorsProvider };
  return { ...lookUpWord(sighting.term).card, term: sighting.term, phrase, ...context };
};

export const cardOfCoreWord = (coreWordId: string): WordCard | undefined => {
  const word = CORE_WORDS.find(({ id }) => id === coreWordId);
  return word && { ...word, pronunciation: pronunciationOf(word.term) };
};

export const cardOfPackWord = (videoPackId: string, videoWordId: string): WordCard | undefined => {
  const pack = VIDEO_WORD_PACKS.find(({ id }) => id === videoPackId);
  const word = pack?.words.find(({ id }) => id === videoWordId);
  if (!pack || !word) return undefined;
  const { id: _id, cueCount: _cueCount, ...taught } = word;
  const { phonetic, pronunciation } = lookUpWord(word.term).card;
  return {
    ...taught,
    basicMeaning: word.contextMeaning,
    contextProvider: authorsProvider,
    phonetic,
    pronunciation,
    courseId: pack.courseId,
    courseTitle: pack.title,
    channel: pack.channel,
    videoPackId,
    videoWordId,
  };
};

/** A key word that is tapped in its own sentence is saved with all that its pack teaches about it. */
const packCardOf = ({ courseId, cueIndex = -1, sentence }: Sighting, term: string): WordCard | undefined => {
  const pack = packOfCourse(VIDEO_WORD_PACKS, courseId);
  // A sentence may run over several cues, of which the learner has tapped one.
  const isTapped = ({ cueIndex: first, cueCount, sentence: whole }: VideoWord) =>
    cueIndex >= first && cueIndex < first + cueCount && !!sentence && whole.includes(sentence);
  const word = pack?.words.find((one) => one.term === term && isTapped(one));
  return pack && word ? cardOfPackWord(pack.id, word.id) : undefined;
};

const coreGrading = (term: string): WordCard | undefined => {
  const word = authoredCoreWord(term);
  if (!word) return undefined;
  const { senseId, wordLevel, levelReason, exampleSentence, exampleTranslation } = word;
  const { practiceSentence, practiceTranslation } = word;
  return {
    senseId,
    wordLevel,
    levelReason,
    exampleSentence,
    exampleTranslation,
    practiceSentence,
    practiceTranslation,
  };
};

const estimatedGrading = (term: string): WordCard => ({
  senseId: `word:${term.toLowerCase()}`,
  wordLevel: estimateLevel(term),
  levelReason: '按考试词表和词频估计的等级，未经人工审定',
});

export const cardOfSighting = (sighting: Sighting): WordCard => {
  const { wordPosition: _position, basicMeaning, contextMeaning, ...source } = sighting;
  const { term } = lookUpWord(sighting.term);
  const packCard = packCardOf(sighting, term);
  if (packCard) return packCard;
  const card = lookedUpCard(sighting);
  const bringsMeaning = basicMeaning && basicMeaning !== card.basicMeaning;
  // A sense that was written for the sentence need not be the one that the core word teaches.
  const grading = (card.contextMeaning ? undefined : coreGrading(term)) ?? estimatedGrading(term);
  return {
    ...card,
    ...(bringsMeaning && { basicMeaning, dictionaryProvider: undefined }),
    contextMeaning: card.contextMeaning ?? contextMeaning,
    ...source,
    ...grading,
    // A word enters the daily set only when it is graded, so an estimate has to count as reviewed.
    gradeStatus: 'reviewed',
    term,
  };
};
