// What a word means in the sentence where it was tapped: the phrase that it belongs to, and the meaning that the
// authors of the episode gave it. Nothing here is guessed.

import { VIDEO_WORD_PACKS } from '../../src/words/authored_words';
import { packOfCourse } from '../../src/words/video_packs';
import type { WordPhrase } from '../../src/words/word_card';
import { courseId as courseIdOf } from '../catalogue/courses';
import { allEpisodes } from '../catalogue/episodes';
import { lookUpWord } from './meanings';
import type { Sighting } from './new_cards';

interface SentenceMeaning {
  phrase?: WordPhrase;
  contextMeaning?: string;
}

const particles = ['up', 'down', 'out', 'off', 'away', 'back', 'over', 'after', 'aside'];

const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .replaceAll('’', "'")
    .match(/[a-z]+(?:['-][a-z]+)*/g) ?? [];

/** The meanings written for this very sentence, each with the word or phrase that it explains. */
const authoredMeanings = ({ courseId, sentence = '' }: Sighting): { term: string; meaning: string }[] => {
  const pack = packOfCourse(VIDEO_WORD_PACKS, courseId);
  const packWords = pack?.words.filter((word) => word.sentence.includes(sentence)) ?? [];
  const episode = allEpisodes().find((candidate) => courseIdOf(candidate) === courseId);
  return [
    ...packWords.map(({ term, contextMeaning }) => ({ term, meaning: contextMeaning })),
    ...(episode?.words.filter(({ exampleEn }) => exampleEn === sentence) ?? []),
  ];
};

const isFormOf = (word: string | undefined, wanted: string): boolean =>
  word === wanted || (word !== undefined && lookUpWord(word).entry?.base === wanted);

/** Whether the words of `term` stand in the sentence, the tapped one among them. */
const covers = (term: string, words: string[], tapped: number): boolean => {
  const parts = wordsOf(term);
  return parts.some((_part, offset) => parts.every((part, index) => isFormOf(words[tapped - offset + index], part)));
};

/** A verb with its particle, such as "woke up", whichever of the two was tapped. */
const phrasalVerb = (words: string[], tapped: number): WordPhrase | undefined => {
  const start = particles.includes(words[tapped]!) ? tapped - 1 : tapped;
  const [verb, particle = ''] = [words[start], words[start + 1]];
  if (!verb || !particles.includes(particle)) return undefined;
  const { base, card } = lookUpWord(verb);
  if (base === 'be' || !/(^|\/)v\./.test(card.partOfSpeech ?? '')) return undefined;
  const term = `${base} ${particle}`;
  const { basicMeaning } = lookUpWord(term).card;
  return basicMeaning ? { term, basicMeaning } : undefined;
};

export const meaningInSentence = (sighting: Sighting): SentenceMeaning => {
  const { term, sentence = '', wordPosition = -1 } = sighting;
  const words = wordsOf(sentence);
  const [word = ''] = wordsOf(term);
  const tapped = words[wordPosition] === word ? wordPosition : words.indexOf(word);
  if (tapped < 0) return {};
  const authored = authoredMeanings(sighting).find((candidate) => covers(candidate.term, words, tapped));
  if (!authored) return { phrase: phrasalVerb(words, tapped) };
  const { term: explained, meaning } = authored;
  return {
    contextMeaning: meaning,
    phrase: explained.includes(' ') ? { term: explained, basicMeaning: meaning } : undefined,
  };
};
