// The texts of the feedback dialog for one answer. They do not grade the learner's English, and say so.

import { hasKey } from '../../core/values/outside';
import { compareDictation, dictatedWords, keywordExercise } from './dictation';
import type { StudyEditorial, StudyQuestion } from './editorial';
import { wordKey } from './english_words';
import type { Passage, StudyRow } from './passages';
import { SELF_CHECK_DISCLAIMER, THINKING_EN, thinkingFeedback } from './thinking';

const KEEP_TRYING = '认真听、勇敢写，就是进步！';
/**
 * Lowest match score, out of 100, that is praised in a dictation with mistakes. 70 itself is
 * enough.
 */
const GOOD_SCORE = 70;

/**
 * What the dialog shows for one answer. Where an answer cannot be marked, keywordReview and
 * objectiveReview return undefined instead of a model with a score of 0.
 */
export interface StudyFeedbackModel {
  label: string;
  /** Absent unless the subtitles decide what is right. */
  score?: { value: number; label: string };
  title: string;
  message: string;
  /**
   * Empty if there is nothing to compare with, as for a thinking prompt without a text in the
   * editorial.
   */
  reference: string;
  referenceLabel?: string;
  /**
   * The Chinese of a dictated sentence. In a choice question it carries the question's written
   * answer, since the reference is then the right choice.
   */
  translation?: string;
  /** The first is the main one. */
  passages: readonly Passage[];
  evidenceLabel?: string;
  tips: string[];
  /**
   * The opening words offered for a thinking prompt, and empty for an unknown prompt.
   */
  example?: string;
  note: string;
}

/**
 * The members that both kinds of dictation share. They are spread into the model, so the sentence
 * is its own reference and its only passage.
 */
const dictated = (sentence: Passage) => ({ reference: sentence.en, translation: sentence.zh, passages: [sentence] });

/** For each blank of the sentence, whether the right word is in it. */
export const rightBlanks = (sentence: Passage, values: readonly string[]): boolean[] =>
  keywordExercise(sentence).answers.map((answer, blank) => {
    // A list shorter than the blanks is read as if the rest were empty.
    const value = values[blank] ?? '';
    // A blank ends before a letter with an accent, which many type all the same.
    return compareDictation(answer, value).correct || wordKey(answer) === wordKey(value);
  });

/** Undefined while a blank is empty. */
export const keywordReview = (sentence: Passage, values: readonly string[] = []): StudyFeedbackModel | undefined => {
  // The blanks are derived from the sentence anew on each call, so values must be in the order in
  // which keywordExercise gives its answers.
  const { answers } = keywordExercise(sentence);
  // A sentence without blanks has to stop here, because the score below divides by their number.
  // White space counts as empty.
  if (answers.length === 0 || answers.some((_answer, blank) => !values[blank]?.trim())) return undefined;
  const correct = rightBlanks(sentence, values).filter(Boolean).length;
  // Decides only which tip is shown. The score comes from the blanks alone.
  const areSingleWords = values.every((value) => dictatedWords(value).length === 1);
  // One right blank of three gives a score of 33. The title compares the counts and not the
  // rounded score, so it claims full marks only if every blank is right.
  return {
    label: '关键词听写',
    score: { value: Math.round((100 * correct) / answers.length), label: '填空正确率' },
    title: correct === answers.length ? '听得真仔细，全部填对了！' : KEEP_TRYING,
    message: `本次填对 ${correct} / ${answers.length} 个空。`,
    ...dictated(sentence),
    tips: [areSingleWords ? '再试试整句听写，挑战完整表达。' : '每个空只填写听到的一个单词。'],
    note: '按本句真实字幕逐空核对，不代表英语能力或发音成绩。',
  };
};

export const dictationReview = (sentence: Passage, answer: string): StudyFeedbackModel => {
  // The correct flag decides the title, message and tip, and the score only chooses between two
  // encouragements for an answer with mistakes.
  const { correct, matched, total, score } = compareDictation(sentence.en, answer);
  const encouragement = score >= GOOD_SCORE ? '听出了不少内容，继续加油！' : KEEP_TRYING;
  return {
    label: '听写核对',
    score: { value: score, label: '原文匹配分' },
    title: correct ? '你好棒，这次全部写对了！' : encouragement,
    message: correct
      ? '大小写和标点不影响结果，给认真的你一朵小花。'
      : `按顺序写对了 ${matched} / ${total} 个原文词，看看遗漏和多写的部分。`,
    ...dictated(sentence),
    tips: [correct ? '可以继续下一段，也可以再听一次巩固。' : '对照原文补全，再回听一次；重新提交可以看到本次结果。'],
    note: '本机按原文逐词核对：匹配词数 ÷ 原文与作答词数的较大值。不是发音评分或英语能力测评。',
  };
};

/** Without a question, the feedback is about the learner's own summary. */
export const understandingReview = (
  question: StudyQuestion | undefined,
  { summary, rows }: { summary: string; rows: readonly StudyRow[] },
): StudyFeedbackModel => {
  // An empty answer also falls back to the summary, hence || and not ??. A summary of white space
  // becomes empty by the trim, and then the opening rows stand in for it.
  const reference = (question?.answer || summary).trim();
  // Evidence is shown whenever the question has some. The first three rows follow only if there is
  // no reference at all.
  const evidence = question?.evidence;
  // The learner's answer is not even passed in, so there is nothing to score, and the note says
  // that it was not judged.
  return {
    label: '理解反馈',
    title: '愿意认真思考的你，真棒！',
    message: reference
      ? '对照参考内容，看看人物、事实和原因有没有遗漏。'
      : '你的概括已记录。先对照本期原文，检查人物、事件和原因。',
    reference,
    referenceLabel: question?.answer ? '本期参考答案' : '本期内容摘要',
    passages: [...(evidence ? [evidence] : []), ...(reference ? [] : rows.slice(0, 3))],
    evidenceLabel: evidence ? '原文依据' : '本期原文节选',
    tips: ['意思相近也可能正确，不要求逐字照抄。', '检查数字、人物和因果关系；有不同理解时回听原片。'],
    note: reference
      ? '这是参考对照，不是自动语义评分；系统尚未判断你的回答是否正确。'
      : '本期尚未配备专属参考答案。以下为原文节选，不是标准答案，也不据此生成分数。',
  };
};

/**
 * Tips and quoted passages come from the answer itself, through thinkingFeedback. The editorial
 * adds only a text to compare with, and no score is given.
 */
export const thinkingReview = (
  promptId: string,
  answer: string,
  { rows, editorial }: { rows: readonly StudyRow[]; editorial?: StudyEditorial },
): StudyFeedbackModel => {
  const { tips, evidence } = thinkingFeedback(promptId, answer, rows);
  // Only these two prompts can have a reference. For the others, and for an episode without an
  // editorial, it ends up as an empty text.
  const references = { 'template-summary': editorial?.summary, 'template-viewpoint': editorial?.viewpoint };
  return {
    label: '表达反馈',
    title: '你在用自己的话表达，真棒！',
    message: '每个有理由的想法都值得被认真对待。再补充一个细节，让表达更清楚。',
    reference: (hasKey(references, promptId) && references[promptId]) || '',
    referenceLabel: promptId === 'template-viewpoint' ? '一种讨论角度 · 不是唯一答案' : '本期内容参考',
    passages: evidence,
    tips,
    example: hasKey(THINKING_EN, promptId) ? THINKING_EN[promptId].starter : '',
    note: SELF_CHECK_DISCLAIMER,
  };
};

/** Undefined for a question that the subtitles do not decide, and for an unknown choice. */
export const objectiveReview = (
  { choice, evidence, answer }: StudyQuestion,
  selected: number,
): StudyFeedbackModel | undefined => {
  // An index outside the list, such as -1, finds no choice and gives undefined. The type allows a
  // choice without evidence, so both are checked here.
  if (!choice?.choices[selected] || !evidence) return undefined;
  // Compares positions and not texts. The reference below relies on correctIndex pointing into the
  // list, which readChoices has checked for the guides it reads.
  const isRight = selected === choice.correctIndex;
  return {
    label: '理解题核对',
    score: { value: isRight ? 100 : 0, label: '本题正确率' },
    title: isRight ? '找到了原片依据，真棒！' : '认真作答就是进步，再听一遍！',
    message: isRight ? '这题选对了。试着用自己的话说明原因。' : '看看参考答案与原片依据，再试一次。',
    reference: choice.choices[choice.correctIndex]!,
    referenceLabel: '本题参考答案',
    translation: answer,
    passages: [evidence],
    tips: [choice.explanation || '回听对应原句，核对人物、数字和因果关系。'],
    note: '按本期已提供的选项答案核对，不是英语能力或开放表达评分。',
  };
};
