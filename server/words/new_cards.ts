// Makes the card of a word that is not saved yet, for each way of coming upon one.

import { coreWords } from '../../src/words/content/core_words';
import { coreWordByTerm } from '../../src/words/core_words';
import { videoWordPacks } from '../../src/words/video_packs';
import type { WordCard, WordCardSource } from '../../src/words/word_card';
import { gradeOf } from './levels';
import { lookUpWord } from './meanings';
import { phoneticOf, pronunciationOf } from './pronunciation';
import { meaningInSentence, otherSpelling, tappedPackWord } from './sentence_meanings';

/** A word that was tapped in a sentence or typed. An expression from a lesson brings its own meanings. */
export interface Sighting extends Omit<WordCardSource, 'videoPackId' | 'videoWordId'> {
  term: string;
  wordPosition?: number;
  basicMeaning?: string;
  contextMeaning?: string;
}

const authorsProvider = 'episode-authors';

const withSentence = (card: WordCard, sighting: Sighting): WordCard => {
  const { phrase, contextMeaning } = meaningInSentence(sighting);
  return { ...card, phrase, ...(contextMeaning && { contextMeaning, contextProvider: authorsProvider }) };
};

/** Has the term as it was sent, but not the place where it was met. */
export const lookedUpCard = (sighting: Sighting): WordCard => {
  const { card, term } = lookUpWord(sighting.term);
  const savedAs = tappedPackWord(sighting)?.word.term ?? term;
  return { ...withSentence(card, sighting), term: sighting.term, savedAs };
};

export const cardOfCoreWord = (coreWordId: string): WordCard | undefined => {
  const word = coreWords().find(({ id }) => id === coreWordId);
  if (!word) return undefined;
  const pronunciation = pronunciationOf(word.term);
  return { ...word, phonetic: phoneticOf(pronunciation) ?? word.phonetic, pronunciation };
};

export const cardOfPackWord = (videoPackId: string, videoWordId: string): WordCard | undefined => {
  const pack = videoWordPacks().find(({ id }) => id === videoPackId);
  const word = pack?.words.find(({ id }) => id === videoWordId);
  if (!pack || !word) return undefined;
  const { id: _id, cueCount: _cueCount, ...taught } = word;
  const { phonetic, pronunciation } = lookUpWord(word.term).card;
  return {
    ...taught,
    basicMeaning: word.contextMeaning,
    contextProvider: authorsProvider,
    writtenAs: otherSpelling(word.term, word.sentence),
    phonetic,
    pronunciation,
    courseId: pack.courseId,
    courseTitle: pack.title,
    channel: pack.channel,
    videoPackId,
    videoWordId,
  };
};

const coreSense = (term: string): WordCard | undefined => {
  const word = coreWordByTerm(term);
  if (!word) return undefined;
  const { senseId, exampleSentence, exampleTranslation, practiceSentence, practiceTranslation } = word;
  return { senseId, exampleSentence, exampleTranslation, practiceSentence, practiceTranslation };
};

/** A mere form is saved as its base. A key word of an episode is saved with all that its pack says about it. */
export const cardOfSighting = (sighting: Sighting): WordCard => {
  const { wordPosition: _position, basicMeaning, contextMeaning, ...source } = sighting;
  const tapped = tappedPackWord(sighting);
  const packCard = tapped && cardOfPackWord(tapped.pack.id, tapped.word.id);
  if (packCard) return packCard;
  const { term, card: shown } = lookUpWord(sighting.term);
  const card = withSentence(lookUpWord(term).card, sighting);
  const bringsMeaning = basicMeaning && basicMeaning !== shown.basicMeaning;
  return {
    ...card,
    ...(bringsMeaning && { basicMeaning, dictionaryProvider: undefined }),
    contextMeaning: card.contextMeaning ?? contextMeaning,
    ...source,
    writtenAs: otherSpelling(term, source.sentence),
    senseId: `word:${term.toLowerCase()}`,
    ...gradeOf(term),
    // If a meaning was written for the sentence, the core word may teach another sense.
    ...(!card.contextMeaning && coreSense(term)),
    // Only graded words are used in the daily set, so an estimated level has to count as reviewed.
    gradeStatus: 'reviewed',
    term,
  };
};
