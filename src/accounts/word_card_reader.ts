// Word cards as the server sends them. A member of the wrong kind is dropped, and its card stays.

import { asList, asRecord, asText, isRecord } from '../core/values/outside';
import { listOf, number, recordOf, text, texts, type Reader } from '../core/values/readers';
import type { PronunciationVariant, WordCard, WordCardSource, WordPhrase } from '../words/word_card';

/**
 * Describes a word card as a table of member readers and builds the reader for a whole list from
 * it. An id may arrive as a number and becomes a string, so 42 reads as '42', while other values
 * go through the plain text reader. The table for a source serves twice, and pronunciation
 * variants have a reader of their own, which gives undefined for anything but a record.
 */
const id: Reader<string> = (value) => (typeof value === 'number' ? String(value) : text(value));

// Both lists keep all their entries, because a clip is found by its place in them.
const readVariant: Reader<PronunciationVariant> = (variant) =>
  isRecord(variant)
    ? {
        accent: asText(variant.accent),
        sense: text(variant.sense) || undefined,
        ipa: asText(variant.ipa),
        phones: asList(variant.phones).map(asText),
        syllables: asList(variant.syllables)
          .map(asRecord)
          .map(({ ipa, stress }) => ({ ipa: asText(ipa), stress: asText(stress) })),
        audio: asText(variant.audio),
      }
    : undefined;

/**
 * These members occur on the card itself and again in each entry of `sources`. One added here is
 * read in both places, so it has to suit both types.
 */
const sourceReaders = {
  courseId: id,
  courseTitle: text,
  channel: text,
  cueIndex: number,
  start: number,
  end: number,
  sentence: text,
  writtenAs: text,
  translation: text,
  videoPackId: text,
  videoWordId: text,
};

/**
 * The spread comes first, so a member listed after it would win over a shared one of the same
 * name.
 */
export const readWordCard = recordOf<WordCard>({
  ...sourceReaders,
  id,
  term: text,
  savedAs: text,
  senseId: text,
  coreWordId: text,
  wordLevel: number,
  gradeStatus: text,
  levelReason: text,
  addedAt: text,
  createdAt: text,
  source: text,
  dictionaryProvider: text,
  contextProvider: text,
  sources: listOf(recordOf<WordCardSource>(sourceReaders)),
  basicMeaning: text,
  meaning: text,
  contextMeaning: text,
  partOfSpeech: text,
  englishDefinition: text,
  usageNote: text,
  forms: texts,
  synonyms: texts,
  collocations: texts,
  phrase: recordOf<WordPhrase>({ term: text, basicMeaning: text }),
  phonetic: text,
  pronunciation: listOf(readVariant),
  meaningOptions: texts,
  practiceSentence: text,
  practiceTranslation: text,
  practiceExample: recordOf<{ sentence: string; translation: string }>({ sentence: text, translation: text }),
  exampleSentence: text,
  exampleTranslation: text,
});

/** Undefined for anything but a list. */
export const readWordCards = listOf(readWordCard);
