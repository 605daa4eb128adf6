// An episode's goals, questions, words and notes, in the two forms that the app's two players read.

import type { Episode } from './episode';

const comprehension = ({ questions }: Episode) =>
  questions.map(({ wrongChoices, ...question }) => {
    if (wrongChoices.length === 0) return question;
    // Alphabetical order gives no hint to the right choice, and is the same at every request.
    const choices = [question.answerEn, ...wrongChoices].sort();
    const correctIndex = choices.indexOf(question.answerEn);
    return { ...question, type: 'choice', choices, correctIndex };
  });

export const studyMaterial = (episode: Episode) => ({
  summaryZh: episode.summary,
  studyGuide: {
    summaryZh: episode.summary,
    learningGoals: episode.goals,
    comprehension: comprehension(episode),
    vocabulary: episode.words.map(({ term, meaning, phonetic, exampleEn }) => {
      return { term, meaning, phonetic, example: exampleEn };
    }),
    sentenceNotes: episode.notes,
  },
});

export const legacyStudyGuide = ({ summary, goals, words, questions }: Episode) => ({
  summaryZh: summary,
  learningGoals: goals,
  vocabulary: words.map(({ term, partOfSpeech, meaning, exampleEn, exampleZh }) => {
    return { term, partOfSpeech, meaningZh: meaning, exampleEn, exampleZh };
  }),
  comprehension: questions.map(({ questionEn, questionZh, answerEn, answerZh }) => {
    return { questionEn, questionZh, answerEn, answerZh };
  }),
});
