// The study guide that the course service sends with an episode, reduced to what can be shown.

import { asList, asRecord, asText, isRecord, type JsonRecord } from '../../core/values/outside';

export interface Choices {
  choices: string[];
  /**
   * Counted from zero. readChoices lets it through only if it points to a choice that has text.
   */
  correctIndex: number;
  explanation: string;
}

/**
 * After normalizeStudyGuide, a question has a prompt in at least one language and an answer in at
 * least one, so readers fall back from one to the other.
 */
export interface GuideQuestion {
  questionZh: string;
  questionEn: string;
  answerZh: string;
  answerEn: string;
  /** The passage of the episode that proves the answer. */
  anchor: string;
  choice?: Choices;
}

/**
 * Removes tags but keeps the text between them, so "<b>跳舞</b>" becomes "跳舞". Tabs and line breaks
 * survive, other control characters do not. The limit applies to what is left after trimming.
 */
const cleanText = (value: unknown, limit: number): string =>
  asText(value)
    // oxlint-disable-next-line no-control-regex
    .replace(/<[^>]*>|[\0-\x08\v\f\x0e-\x1f]/g, '')
    .trim()
    .slice(0, limit);

/**
 * The list is cut before empty texts are dropped. If two of the first ten are empty, eight remain
 * and the eleventh does not move up.
 */
const cleanTexts = (value: unknown, most: number, limit: number): string[] =>
  asList(value)
    .slice(0, most)
    .map((entry) => cleanText(entry, limit))
    .filter(Boolean);

const firstRecords = (value: unknown, most: number): JsonRecord[] => asList(value).slice(0, most).filter(isRecord);

/**
 * All or nothing: one bad member makes the question an open one, without choices to mark.
 */
const readChoices = ({ type, choices: told, correctIndex, explanation }: JsonRecord): Choices | undefined => {
  // Empty choices are not filtered out here, as that would shift the others away from
  // correctIndex.
  const choices = asList(told).map((choice) => cleanText(choice, 500));
  // The added empty text makes one test find both duplicates and gaps. Two different choices give
  // a set of 3, which is more than 2, but "a", "a" and "a", "" both give only 2.
  const areSound = choices.length >= 2 && choices.length <= 6 && new Set(['', ...choices]).size > choices.length;
  // Looking up the choice also refuses an index that is negative, fractional or too large.
  return type === 'choice' && areSound && typeof correctIndex === 'number' && choices[correctIndex]
    ? { choices, correctIndex, explanation: cleanText(explanation, 1500) }
    : undefined;
};

const readQuestion = (question: JsonRecord): GuideQuestion => {
  const anchor = cleanText(question.anchor, 1000);
  // Without an anchor no passage could prove the answer, so the choices are not even read.
  const choice = anchor ? readChoices(question) : undefined;
  const answerZh = cleanText(question.answerZh, 2000);
  const answerEn = cleanText(question.answerEn, 2000);
  // With no written answer, the right choice becomes the English one. Otherwise
  // normalizeStudyGuide would drop the question for having no answer.
  return {
    questionZh: cleanText(question.questionZh, 1000),
    questionEn: cleanText(question.questionEn, 1000),
    answerZh,
    answerEn: choice && !answerZh && !answerEn ? choice.choices[choice.correctIndex]! : answerEn,
    anchor,
    choice,
  };
};

/** For a missing or malformed guide, all parts are empty. */
export const normalizeStudyGuide = (value: unknown) => {
  const guide = asRecord(value);
  // Each list is cut to its limit first and filtered afterwards, so an unusable entry still takes
  // up a place.
  return {
    summaryZh: cleanText(guide.summaryZh, 4000),
    learningGoals: cleanTexts(guide.learningGoals, 10, 300),
    comprehension: firstRecords(guide.comprehension, 12)
      .map(readQuestion)
      .filter((question) => (question.questionZh || question.questionEn) && (question.answerZh || question.answerEn)),
    vocabulary: firstRecords(guide.vocabulary, 50)
      .map(({ term, meaning }) => ({ term: cleanText(term, 100), meaning: cleanText(meaning, 500) }))
      .filter(({ term, meaning }) => term && meaning),
    sentenceNotes: firstRecords(guide.sentenceNotes, 50)
      .map(({ anchor, explanation, groups }) => ({
        anchor: cleanText(anchor, 1000),
        explanation: cleanText(explanation, 1800),
        groups: cleanTexts(groups, 12, 400),
      }))
      .filter(({ anchor, explanation }) => anchor && explanation),
  };
};

/**
 * Derived from the function, so a part added there is in the type at once.
 */
export type StudyGuide = ReturnType<typeof normalizeStudyGuide>;
