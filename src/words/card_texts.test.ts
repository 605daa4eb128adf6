/*
 * Runs small hand-made cards and written words through the functions behind a word card and
 * compares the exact text that comes out. The built-in dictionary and core words are the real
 * ones, so editing the entry for "goal" or "cat" can fail these tests.
 */
import { expect, test } from 'vitest';
import {
  cardBasicMeaning,
  cardCollocations,
  cardContextMeaning,
  cardEnglishDefinition,
  cardOtherUsage,
  cardPartOfSpeech,
  cardSentenceMeaning,
} from './card_texts';
import { phoneticLabel } from './core_words';
import { buildDictionaryCard, dictionaryLookup } from './dictionary';
import { normalizeWord } from './word_card';

test.for([
  ['“Hello!”', 'Hello'],
  ['teacher’s', 'teacher'],
  ["IT'S", 'IT'],
  ["dogs'", 'dogs'],
  ["don't", "don't"],
  ['42', ''],
] as const)('%s is the word "%s"', ([written, word]) => {
  expect(normalizeWord(written)).toBe(word);
});

// Only the first sense, before "；", is compared. "constructor" is a name that plain objects
// inherit, so the lookup must accept only the dictionary's own keys.
test.for([
  ['(Better', '好的'],
  ["heard's", '听见'],
  ['learning', '学习'],
  ['scores,', '得分'],
  ['fans', '球迷们'],
  ['learnings', ''],
  ['constructor', ''],
] as const)('the built-in dictionary takes %s for "%s"', ([word, sense]) => {
  expect(dictionaryLookup(word).basicMeaning.split('；')[0]).toBe(sense);
});

test('a card from the dictionary has the word, its meaning and its sentence', () => {
  expect(buildDictionaryCard('Goals!', { text: 'Two goals!', zh: '两个球！' })).toMatchObject({
    term: 'Goals',
    meaning: '进球；目标',
    sentence: 'Two goals!',
    translation: '两个球！',
  });
});

test('a placeholder is never shown', () => {
  // The placeholder in basicMeaning is not blank, so it wins over meaning, is then cleaned away,
  // and the dictionary's text is shown instead of the old one. partOfSpeech is chosen before
  // cleaning, so its placeholder leaves an empty line.
  const card = {
    term: 'goal',
    basicMeaning: '基础释义待补充',
    meaning: '旧释义',
    partOfSpeech: '词性待补充',
    contextMeaning: 'See the Current Sentence',
    englishDefinition: 'no local dictionary definition yet',
  };
  const lines = [cardBasicMeaning, cardPartOfSpeech, cardContextMeaning, cardEnglishDefinition, cardSentenceMeaning];
  expect(lines.map((line) => line(card))).toEqual(['进球；目标', '', '', '', '']);
});

test.for([
  ['一整条面包', ''],
  ['本句中，loaf 可以理解为“一条（面包）”。', ''],
  ['（刚出炉的）一条', '（刚出炉的）一条'],
])('of the sentence, "%s" is shown as "%s"', ([contextMeaning, shown]) => {
  expect(cardContextMeaning({ term: 'loaf', basicMeaning: '一整条面包', contextMeaning })).toBe(shown);
});

test('the lines on usage leave out what is blank or generic, and stop at eight', () => {
  const card = {
    term: 'Goal',
    collocations: ['use goal', ' GOAL in context'],
    forms: [' ', ...'a b c d e f g h i j'.split(' ')],
    usageNote: '可数',
  };
  // Both collocations are generic, so their line is missing. The blank form is dropped before the
  // cut to eight, which is why "h" still appears while "i" and "j" do not.
  expect(cardOtherUsage(card)).toEqual(['词形变化：a · b · c · d · e · f · g · h', '用法提示：可数']);
  expect(cardCollocations({ term: 'goal' })).toContain('score a goal');
});

test("phonetics are the card's, else the core word's", () => {
  const labels = [
    phoneticLabel('cat', { phonetic: ' /a/ ' }),
    phoneticLabel(' Cat ', { phonetic: ' ' }),
    phoneticLabel('tide'),
  ];
  expect(labels).toEqual(['/a/', '/kæt/', '音标暂缺']);
});
