// The reading matter of the steps "understand" and "think", made from what the course service sends.

import { asList, asRecord, asText, isRecord, isText } from '../../core/values/outside';
import { cueFingerprint } from '../../player/cue_keys';
import { cleanCue } from '../../player/cue_lists';
import { exactEvidence, type Passage, type StudyRow } from './passages';
import { normalizeStudyGuide, type Choices, type GuideQuestion, type StudyGuide } from './study_guide';

export interface StudyQuestion {
  /** The key of the learner's answer. */
  id: string;
  prompt: string;
  promptZh?: string;
  answer: string;
  evidence?: Passage;
  /** Only present with evidence in the subtitles, since no answer may be called wrong without it. */
  choice?: Choices;
}

export interface StudyEditorial {
  title: string;
  summary: string;
  outline: readonly string[];
  questions: StudyQuestion[];
  topic?: string;
  viewpoint?: string;
  /** The passage on which the viewpoint rests. */
  evidence?: Passage;
  /** Older answers of the step "think" are stored under the index of one of these. */
  thinking?: readonly { question: string }[];
}

/** The texts of a generated guide that had nothing to say. */
const PLACEHOLDER =
  /point\s*\d|key point from part\s*\d|第\s*\d\s*(?:个要点|部分的一个要点)|review this expression|请回到文稿中复习|请根据对应文稿作答/i;

const guideQuestionId = ({ questionZh, questionEn, answerZh, answerEn, choice }: GuideQuestion): string => {
  const said = (questionZh || questionEn) + (answerZh || answerEn) + (choice ? JSON.stringify(choice.choices) : '');
  return `source-q${cueFingerprint([{ en: said }])}`;
};

const studyQuestion = (question: GuideQuestion, rows: readonly StudyRow[]): StudyQuestion => {
  const { questionZh, questionEn, answerZh, answerEn, anchor, choice } = question;
  const evidence = exactEvidence(rows, anchor || answerEn);
  return {
    id: guideQuestionId(question),
    prompt: questionEn || questionZh,
    promptZh: questionEn && questionZh,
    answer: answerZh || answerEn,
    evidence,
    choice: evidence && choice,
  };
};

/** Undefined for a guide without questions, whatever else it has. */
export const sourceGuideEditorial = (
  title: string,
  rows: readonly StudyRow[],
  { summaryZh, learningGoals, comprehension }: StudyGuide,
): StudyEditorial | undefined => {
  const questions = comprehension.filter((question) => !PLACEHOLDER.test(JSON.stringify(question)));
  if (questions.length === 0) return undefined;
  return {
    title,
    summary: summaryZh.startsWith('本课选自') ? '' : summaryZh,
    outline: learningGoals.filter((goal) => !PLACEHOLDER.test(goal)),
    questions: questions.map((question) => studyQuestion(question, rows)),
  };
};

export const preparedEditorial = (
  title: string,
  rows: readonly StudyRow[],
  value: unknown,
): StudyEditorial | undefined => {
  const prepared = asRecord(value);
  const questions = asList(prepared.questions).filter(isRecord);
  const comprehension = questions.map(({ prompt, answer, anchor, evidence }) => ({
    questionZh: prompt,
    answerZh: answer,
    anchor: asRecord(evidence).en || anchor,
  }));
  const guide = normalizeStudyGuide({ summaryZh: prepared.summary, learningGoals: prepared.outline, comprehension });
  const editorial = sourceGuideEditorial(title, rows, guide);
  const cleaned = (text: unknown) => cleanCue(asText(text));

  const withOwnId = (question: StudyQuestion): StudyQuestion => {
    const { id } =
      questions.find(
        ({ prompt, answer }) => cleaned(prompt) === question.prompt && cleaned(answer) === question.answer,
      ) ?? {};
    return isText(id) ? { ...question, id: id.slice(0, 200) } : question;
  };

  return (
    editorial && {
      ...editorial,
      topic: cleaned(prepared.topic).slice(0, 1000),
      viewpoint: cleaned(prepared.viewpoint).slice(0, 2000),
      questions: editorial.questions.map(withOwnId),
    }
  );
};
