// What the learner has done in an episode, and a small step that could follow.

import type { Course } from '../../catalogue/course';
import { stepsFor } from '../../core/learning/study_steps';
import type { StudyWork } from './study_work';

/**
 * The ids of the entries that count. The test may return anything, and only its truth matters.
 */
const idsWhere = <Entry>(entries: Readonly<Record<string, Entry>>, counts: (entry: Entry) => unknown): string[] =>
  Object.entries(entries).flatMap(([id, entry]) => (counts(entry) ? id : []));

/**
 * Works everything out from the stored work, without keeping any state. A sentence written both as
 * a dictation and with blanks counts once if both are stored under the same id.
 */
export const studyRoute = (course: Course, work: StudyWork) => {
  const events = work.practiceEvents ?? [];
  // Counts sentences and not events, so replaying one sentence five times gives 1.
  const sentencesWith = (wanted: string) =>
    new Set(events.filter(({ kind }) => kind === wanted).map(({ cueKey }) => cueKey)).size;
  const replayed = sentencesWith('replay');
  const recorded = sentencesWith('record');
  /** The kinds of practice in which a sentence was written down, whole or in part. */
  const dictations = new Set([
    ...idsWhere(work.dictation, ({ submitted, text }) => submitted && text?.trim()),
    ...idsWhere(
      work.cloze,
      ({ submitted, values = [] }) => submitted && values.length > 0 && values.every((value) => value.trim()),
    ),
  ]).size;
  // Every stored id counts, including those that are not among the current prompts, but not an
  // answer of white space.
  const reflection = idsWhere(work.thinking, (answer) => answer.trim()).length;

  // The order matters, since the first stage not yet done becomes the next one. Stages that the
  // course has no step for are taken out before that.
  const stages = [
    { mode: 'watch', title: '听懂一小段', hint: '先看视频，再挑一句回听。', done: replayed > 0 },
    {
      mode: 'listen',
      title: '听清这一句',
      hint: '隐藏文字听一遍，再打开核对。',
      done: replayed > 0 && sentencesWith('review') > 0,
    },
    { mode: 'read', title: '开口练一句', hint: '录音、对照原声，再主动提交评分。', done: recorded > 0 },
    { mode: 'write', title: '写下关键词', hint: '完成一段原声听写，查看遗漏。', done: dictations > 0 },
    { mode: 'think', title: '说出一个想法', hint: '用英文写一句，再补充理由。', done: reflection > 0 },
  ].filter(({ mode }) => stepsFor(course).some(({ id }) => id === mode));

  // There is no next stage once all are done. Scores count single events, unlike replays, and a
  // score of 0 counts too.
  return {
    stages,
    next: stages.find(({ done }) => !done),
    replayed,
    recorded,
    dictations,
    scores: events.filter(({ kind, score }) => kind?.endsWith('score') && score !== undefined).length,
  };
};
