// The meaning of a word in the sentence where it was tapped: the phrase that it belongs to, and the meaning that the
// episode's authors have written. Nothing is guessed.

import { getVideoWordPack, type VideoWord, type VideoWordPack } from '../../src/words/video_packs';
import type { WordPhrase } from '../../src/words/word_card';
import { courseId as courseIdOf } from '../catalogue/courses';
import { heldEpisodes } from '../catalogue/episodes';
import { basesOf, lookUpWord, ownProvider } from './meanings';
import type { Sighting } from './new_cards';

interface SentenceMeaning {
  phrase?: WordPhrase;
  contextMeaning?: string;
}

const particles = ['up', 'down', 'out', 'off', 'away', 'back', 'over', 'after', 'aside'];

const tokensOf = (text: string): RegExpExecArray[] => [
  ...text
    .toLowerCase()
    .replaceAll('’', "'")
    .matchAll(/[a-z]+(?:['-][a-z]+)*/g),
];

const wordsOf = (text: string): string[] => tokensOf(text).map(([word]) => word);

/** Enough for any real sentence. Each word costs the server a millisecond, in which it does nothing else. */
const mostCheckedWords = 100;

/** Tells whether a word is a form of another. Each word is looked up once, however often a long text repeats it. */
const createFormCheck = () => {
  const basesByWord = new Map<string, (string | undefined)[]>();
  return (word: string | undefined, wanted: string): boolean => {
    if (!word || word === wanted) return word === wanted;
    if (!basesByWord.has(word)) {
      if (basesByWord.size >= mostCheckedWords) return false;
      basesByWord.set(word, basesOf(word));
    }
    return basesByWord.get(word)!.includes(wanted);
  };
};

/** Whether the sentence has all words of `term`, including the tapped one. */
const covers = (term: string, words: string[], tapped: number): boolean => {
  const parts = wordsOf(term);
  const isFormOf = createFormCheck();
  return parts.some((_part, offset) => parts.every((part, index) => isFormOf(words[tapped - offset + index], part)));
};

/** The form in which the sentence has the term, if it is another one: "took over" for "take over". */
export const otherSpelling = (term: string, sentence = ''): string | undefined => {
  const tokens = tokensOf(sentence);
  const parts = wordsOf(term);
  const isFormOf = createFormCheck();
  const start = tokens.findIndex((_token, first) =>
    parts.every((part, index) => isFormOf(tokens[first + index]?.[0], part)),
  );
  const [first, last] = [tokens[start], tokens[start + parts.length - 1]];
  if (!first || !last) return undefined;
  const written = sentence.slice(first.index, last.index + last[0].length);
  return written.toLowerCase() === term.toLowerCase() ? undefined : written;
};

/** A verb with its particle, such as "woke up", if either of the two was tapped. */
const phrasalVerb = (words: string[], tapped: number): WordPhrase | undefined => {
  const start = particles.includes(words[tapped]!) ? tapped - 1 : tapped;
  const [verb, particle = ''] = [words[start], words[start + 1]];
  // In "walking up and down" there is no "walk up".
  const isPair = words[start + 2] === 'and' && particles.includes(words[start + 3]!);
  if (!verb || !particles.includes(particle) || isPair) return undefined;
  const { base, card } = lookUpWord(verb);
  if (base === 'be' || !/(^|\/)v\./.test(card.partOfSpeech ?? '')) return undefined;
  const short = `${base} ${particle}`;
  const phrases = [`${short} ${words[start + 2]}`, short].map((term) => ({ term, ...lookUpWord(term).card }));
  // The open dictionary also has "lay over", but "a mist lay over the water" is no example of it.
  const known = phrases.find(({ dictionaryProvider }) => dictionaryProvider === ownProvider);
  return known && { term: known.term, basicMeaning: known.basicMeaning };
};

/**
 * The words of the sentence, and the index of the tapped one. The index is negative for a word that is not in the
 * sentence.
 */
const tappedIn = ({ term, sentence = '', wordPosition = -1 }: Sighting): { words: string[]; tapped: number } => {
  const words = wordsOf(sentence);
  const [word = ''] = wordsOf(term);
  return { words, tapped: words[wordPosition] === word ? wordPosition : words.indexOf(word) };
};

/**
 * The key word of an episode that was tapped in its own sentence. It may be another form there, or part of a phrase.
 */
export const tappedPackWord = (sighting: Sighting): { pack: VideoWordPack; word: VideoWord } | undefined => {
  const { words, tapped } = tappedIn(sighting);
  const pack = getVideoWordPack(sighting.courseId);
  if (!pack || tapped < 0) return undefined;
  // A sentence may consist of several cues, and the learner has tapped one of them.
  const isTapped = ({ sentence, term }: VideoWord) =>
    sentence.includes(sighting.sentence!) && covers(term, words, tapped);
  const word = pack.words.find(isTapped);
  return word && { pack, word };
};

export const meaningInSentence = (sighting: Sighting): SentenceMeaning => {
  const { words, tapped } = tappedIn(sighting);
  if (tapped < 0) return {};
  const packWord = tappedPackWord(sighting)?.word;
  const episode = heldEpisodes().find((candidate) => courseIdOf(candidate) === sighting.courseId);
  const keyWord = episode?.words.find(
    ({ exampleEn, term }) => exampleEn === sighting.sentence && covers(term, words, tapped),
  );
  const contextMeaning = packWord?.contextMeaning ?? keyWord?.meaning;
  if (!contextMeaning) return { phrase: phrasalVerb(words, tapped) };
  const { term } = packWord ?? keyWord!;
  return { contextMeaning, phrase: term.includes(' ') ? { term, basicMeaning: contextMeaning } : undefined };
};
