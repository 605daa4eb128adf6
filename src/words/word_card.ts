// The word card: one record for a word that was looked up, saved, or taken from the built-in content.

/** The course id of the core words, which belong to no film. */
export const CORE_COURSE = 'vocabulary-core';

/** Where a word was met. `end` counts only when it is greater than `start`. */
export interface WordCardSource {
  courseId?: string;
  courseTitle?: string;
  channel?: string;
  cueIndex?: number;
  start?: number;
  end?: number;
  sentence?: string;
  /** The form in which the sentence has the term, if that differs. */
  writtenAs?: string;
  translation?: string;
  videoPackId?: string;
  videoWordId?: string;
}

/** The phrase that a look-up recognised around its word. */
export interface WordPhrase {
  term?: string;
  basicMeaning?: string;
}

export interface PronunciationSyllable {
  ipa: string;
  /** "ˈ", "ˌ" or empty. */
  stress: string;
}

export interface PronunciationVariant {
  /** Only "uk" and "us" are shown. */
  accent: string;
  /** Tells apart two words of the same spelling, such as "风" for "wind". */
  sense?: string;
  ipa: string;
  phones: readonly string[];
  syllables: readonly PronunciationSyllable[];
  /** The clip id of the word in this accent. */
  audio: string;
}

/** A missing text reads as empty, and a missing list, too. */
export interface WordCard extends WordCardSource {
  /** Present only on saved cards and core words. */
  id?: string;
  term?: string;
  /** In a look-up: the term under which the word would be saved, such as "go" for "went". */
  savedAs?: string;
  senseId?: string;
  coreWordId?: string;
  /** 0 to 4. */
  wordLevel?: number;
  gradeStatus?: string;
  levelReason?: string;
  /** ISO texts. */
  addedAt?: string;
  createdAt?: string;
  source?: string;
  dictionaryProvider?: string;
  contextProvider?: string;
  /** Further sentences in which the word was met. */
  sources?: readonly WordCardSource[];

  basicMeaning?: string;
  /** The older name of `basicMeaning`. */
  meaning?: string;
  /** The meaning in the card's own sentence. */
  contextMeaning?: string;
  partOfSpeech?: string;
  englishDefinition?: string;
  usageNote?: string;
  forms?: readonly string[];
  synonyms?: readonly string[];
  collocations?: readonly string[];
  phrase?: WordPhrase;

  phonetic?: string;
  pronunciation?: readonly PronunciationVariant[];

  /** Reviewed choices, one of them the card's meaning. */
  meaningOptions?: readonly string[];
  /** The sentence has one gap, "___". */
  practiceSentence?: string;
  practiceTranslation?: string;
  /** Used when the two fields above are empty. */
  practiceExample?: { sentence?: string; translation?: string };
  exampleSentence?: string;
  exampleTranslation?: string;
}

/** The word that a player has opened. The request sends it as it is, both to look it up and to save it. */
export interface WordLookupSelection {
  term: string;
  sentence: string;
  translation: string;
  courseId: string;
  courseTitle: string;
  channel: string;
  cueIndex: number;
  /** The place of the word in the cue, counted from 0. Absent for a word that was picked from a list. */
  wordPosition?: number;
  start: number;
  end: number;
}

/** The word without the punctuation around it and without a possessive ending. It keeps its letter case. */
export const normalizeWord = (word: string | null | undefined): string =>
  (word ?? '').replace(/^[^a-z]+|[^a-z]+$/gi, '').replace(/['’]s$/i, '');
