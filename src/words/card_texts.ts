// What a word card shows in each line. Where the card has no text or a placeholder, the built-in dictionary helps out.

import { knownCourseTitle } from '../catalogue/cards/course_title';
import { dictionaryLookup } from './dictionary';
import { normalizeWord, type WordCard, type WordCardSource } from './word_card';

const LONGEST_LIST = 8;

const placeholders =
  /本句中，.+ 可以理解为|的核心意思是“|当前句关键词|建议结合上下文|基础释义待补充|不是孤立背诵|结合中文句意|结合前后信息|暂未收录固定释义|词性待补充|词典待完善|No local dictionary|current sentence/i;

const isStaleWordCardText = (text = ''): boolean => !text.trim() || placeholders.test(text);

const cleanWordCardText = (text = ''): string => (isStaleWordCardText(text) ? '' : text.trim());

/** The title of the episode in which the word was met. Empty for a word that was added by hand. */
export const cardCourseTitle = ({ courseId, courseTitle }: WordCardSource): string =>
  knownCourseTitle({ id: courseId, title: courseTitle });

export const cardBasicMeaning = ({ term, basicMeaning, meaning }: WordCard): string =>
  cleanWordCardText(basicMeaning || meaning) || dictionaryLookup(term).basicMeaning;

export const cardPartOfSpeech = ({ term, partOfSpeech }: WordCard): string =>
  cleanWordCardText(partOfSpeech || dictionaryLookup(term).pos);

/**
 * The meaning that the authors wrote for the card's sentence. Empty if it is the basic meaning, which is shown already.
 */
export const cardContextMeaning = (card: WordCard): string => {
  const meaning = cleanWordCardText(card.contextMeaning);
  return meaning === cardBasicMeaning(card) ? '' : meaning;
};

export const cardEnglishDefinition = ({ englishDefinition = '' }: WordCard): string =>
  /No local dictionary definition/i.test(englishDefinition) ? '' : englishDefinition.trim();

export const cardSentenceMeaning = ({ sentence = '', translation = '' }: WordCard): string => {
  if (translation.trim()) return `整句意思：${translation.trim()}`;
  return sentence.trim() ? '整句意思：可先结合视频字幕理解这句话，再回到单词在句中的具体作用。' : '';
};

const shownItems = (items: readonly string[] = []): string[] =>
  items
    .map((item) => item.trim())
    .filter(Boolean)
    .slice(0, LONGEST_LIST);

export const cardList = (card: WordCard, field: 'forms' | 'synonyms'): string[] => shownItems(card[field]);

/** Empty for a card with only generic collocations: those of the dictionary do not replace them. */
export const cardCollocations = ({ term, collocations }: WordCard): string[] => {
  const key = normalizeWord(term).toLowerCase();
  const generic = [`${key} in context`, `use ${key}`, `${key} meaning`];
  const phrases = collocations?.length ? collocations : dictionaryLookup(term).collocations;
  return shownItems(phrases.filter((phrase) => !generic.includes(phrase.trim().toLowerCase())));
};

export const cardOtherUsage = (card: WordCard): string[] =>
  [
    ['常见搭配：', cardCollocations(card).join(' · ')],
    ['词形变化：', cardList(card, 'forms').join(' · ')],
    ['同近义：', cardList(card, 'synonyms').join(' · ')],
    ['用法提示：', card.usageNote],
  ]
    .filter(([, content]) => content)
    .map((line) => line.join(''));
