// The learner's progress in a few figures and one next step, for the personal centre.

import { isLearningComplete, type ProgressMap } from '../core/learning/progress_merge';
import { validScore, type PracticeKind } from '../core/learning/pronunciation';
import { studiedEntries } from './model/study_figures';

const NO_VERDICT = '暂无足够的同难度新材料测试，暂不判断听力提升。';

const nextStep = (started: number, dueWords: number, dueSentences: number): string => {
  const due = [dueSentences > 0 && `${dueSentences} 个难句`, dueWords > 0 && `${dueWords} 个词卡`].filter(Boolean);
  if (due.length > 0) return `先复习 ${due.join('和 ')}。`;
  return started > 0 ? '继续上次内容，听后用自己的话概括主旨。' : '先完成一次短体验，找到合适的学习起点。';
};

/** `understanding` stays unmeasured: neither scores nor play counts say how well somebody understands. */
export const learningProgressSummary = (
  progress: ProgressMap = {},
  pronunciationRecords: readonly { kind: PracticeKind; latestScore?: unknown }[] = [],
  dueWords = 0,
  dueSentences = 0,
) => {
  const entries = studiedEntries(progress);
  const sentences = pronunciationRecords.filter(({ kind }) => kind === 'sentence');
  return {
    started: entries.length,
    completed: entries.filter(isLearningComplete).length,
    scoredSentences: sentences.filter(({ latestScore }) => validScore(latestScore)).length,
    understanding: NO_VERDICT,
    next: nextStep(entries.length, dueWords, dueSentences),
  };
};

export type LearningProgressSummary = ReturnType<typeof learningProgressSummary>;
