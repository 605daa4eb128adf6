// The graded core word bank. Its words carry a card's fields, so that practice can treat them as cards.

import { deepFreeze } from '../../core/values/frozen';
import { lazy } from '../../core/values/lazy';
import { CORE_COURSE, type WordCard } from '../word_card';
import { coreWordRows } from './core_word_rows';
import { readRows } from './rows';

const CORE_WORD_VERSION = '20261010-graded-core-v1';

/** The distances, within the level, from a row to the rows that give its four choices. */
const OPTION_OFFSETS = [0, 1, 4, 7];

const levelReasons = [
  '身边事物、常见动作和感受的基础义项',
  '日常生活与短句交流的常用义项',
  '描述、解释和表达想法的常用义项',
  '阅读说明与讨论问题的常用义项',
  '分析、论证和较抽象表达的义项',
];

const coreWord = (rows: string[][], index: number, wordLevel: number) => {
  const [term = '', senseId = '', meaning = '', partOfSpeech = '', phonetic = '', ...sentences] = rows[index]!;
  const [sentence = '', translation = '', practiceSentence = '', practiceTranslation = ''] = sentences;
  const id = `core-l${wordLevel}-${senseId}`;
  return {
    id,
    coreWordId: id,
    term,
    senseId,
    wordLevel,
    gradeStatus: 'reviewed',
    levelReason: levelReasons[wordLevel]!,
    basicMeaning: meaning,
    meaning,
    contextMeaning: meaning,
    partOfSpeech,
    phonetic,
    exampleSentence: sentence,
    exampleTranslation: translation,
    practiceSentence,
    practiceTranslation,
    meaningOptions: OPTION_OFFSETS.map((offset) => rows[(index + offset) % rows.length]![2]!) as readonly string[],
    courseId: CORE_COURSE,
    courseTitle: '分级基础词本',
    sentence,
    translation,
    dictionaryProvider: 'graded-core-v1',
    contextProvider: CORE_WORD_VERSION,
  } satisfies WordCard;
};

export type CoreWord = Readonly<ReturnType<typeof coreWord>>;

export const coreWords = lazy((): readonly CoreWord[] =>
  deepFreeze(
    coreWordRows.map(readRows).flatMap((rows, level) => rows.map((_row, index) => coreWord(rows, index, level))),
  ),
);
