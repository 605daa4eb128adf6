// The word card: one record for a word that was looked up, saved, or taken from the built-in content.

/** The course of the core words, which is no film. */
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
  /** The term as it stands in the sentence, where that is another form of it. */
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
  /** Which of two words of one spelling sounds so, such as "风" for "wind". */
  sense?: string;
  ipa: string;
  phones: readonly string[];
  syllables: readonly PronunciationSyllable[];
  /** The clip id of the word in this accent. */
  audio: string;
}

/** A missing text reads as empty, and so does a missing list. */
export interface WordCard extends WordCardSource {
  /** Only saved cards and core words have one. */
  id?: string;
  term?: string;
  /** Of a look-up: the term under which the word would be saved, as "go" for "went". */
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
  /** With one gap "___". */
  practiceSentence?: string;
  practiceTranslation?: string;
  /** Read when the two fields above are empty. */
  practiceExample?: { sentence?: string; translation?: string };
  exampleSentence?: string;
  exampleTranslation?: string;
}

/** The word that a player has opened. It is sent as it is, to look the word up and to save it. */
export interface WordLookupSelection {
  term: string;
  sentence: string;
  translation: string;
  courseId: string;
  courseTitle: string;
  channel: string;
  cueIndex: number;
  /** Counts the words of the cue from 0. A word that was picked from a list has none. */
  wordPosition?: number;
  start: number;
  end: number;
}

/** The word without the punctuation around it and without a possessive ending. It keeps its letter case. */
export const normalizeWord = (word: string | null | undefined): string =>
  (word ?? '').replace(/^[^a-z]+|[^a-z]+$/gi, '').replace(/['’]s$/i, '');
