// What the learner does in the due review: beginning a round, grading, opening a sentence.

import { journalFields, journalSet } from '../../accounts/journal/journal';
import { dueJournalSentences, nextSentenceReview } from '../../accounts/journal/journal_reviews';
import type { DifficultSentence } from '../../accounts/journal/journal_rules';
import type { ClickRule } from '../../core/clicks';
import { findAll, focusQuietly, scrollToHeight } from '../../core/elements';
import { asRecord } from '../../core/values/outside';
import { showToast } from '../../core/shell/toast';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { closeLessonDialog } from '../../study/lesson/dialog';
import { stopLessonRange } from '../../study/lesson/excerpt';
import { CLOCK_IS_BEHIND, nextWordReview } from '../../vocabulary/rules/word_memory';
import { openWordSource } from '../../vocabulary/word_page';
import { wordRows } from '../../vocabulary/rules/word_rows';
import { learningCenterUI, returnToLearning } from './centre_state';
import { refreshReviewData } from './review_refresh';

const TASK = '.lt-task';
const SENTENCE_RECORDED = '本次复习已记录，已安排下一次复习';

const showRound = (practice: boolean, focusOn: string): HTMLElement | null => {
  learningCenterUI.practice = practice;
  render();
  const target = document.querySelector<HTMLElement>(`[data-journal-review] ${focusOn}`);
  focusQuietly(target);
  return target;
};

const resultOf = (text: string | undefined) => (text === 'good' ? 'good' : 'again');

/** Says whether the new schedule is stored. */
const recordReview = (key: string, value: unknown): boolean => {
  if (!journalSet(key, value)) return false;
  state.reviewSessionCompleted += 1;
  return true;
};

/** Undefined for an item that has left the round meanwhile. */
const nextReview = (key: string, result: 'again' | 'good') => {
  const fields = journalFields();
  const sentence = dueJournalSentences(fields).find((due) => due.key === key);
  // The journal admits no other value under a sentence's key.
  if (sentence) return nextSentenceReview(fields[key]!.value as DifficultSentence, result);
  const isInRound = wordRows(state.wordCards, fields).some((row) => (row.due || row.fresh) && row.key === key);
  return isInRound ? nextWordReview(asRecord(fields[key]?.value), result) : undefined;
};

/** For the cards of a round. They are graded once their answer is open. */
const gradeCard = (button: HTMLElement): void => {
  const { reviewKey: key = '', reviewResult } = button.dataset;
  if (!button.closest('details')?.open) return;
  const tasks = findAll(document, TASK);
  const place = tasks.findIndex((task) => task.contains(button));
  const height = tasks[place]?.getBoundingClientRect().top ?? 0;
  let schedule: ReturnType<typeof nextReview>;
  try {
    schedule = nextReview(key, resultOf(reviewResult));
  } catch {
    return showToast(CLOCK_IS_BEHIND);
  }
  if (!schedule || !recordReview(key, schedule)) return;
  render();
  // The next card takes the place of this one, on the screen and for the keyboard.
  const next = findAll(document, TASK)[place];
  if (next) scrollToHeight(next, height);
  focusQuietly(next ?? document.querySelector<HTMLElement>('[data-learning-review-list]'));
  showToast('memory' in schedule ? '词卡复习已记录，已安排下次复习' : SENTENCE_RECORDED);
};

const openSentence = ({ dataset }: HTMLElement): void => {
  state.pendingJournalReview =
    dueJournalSentences(journalFields()).find(({ key }) => key === dataset.journalOpen) ?? null;
  state.lessonHideText = true;
};

const replaySentence = ({ dataset }: HTMLElement): void => {
  const due = dueJournalSentences(journalFields()).find(({ key }) => key === dataset.journalReplay);
  if (due) openWordSource({ courseId: due.courseId, start: due.start, sentence: due.text }, '难句复习');
};

const gradeSentence = ({ dataset }: HTMLElement): void => {
  stopLessonRange();
  const key = state.pendingJournalReview?.key ?? '';
  // The journal admits no other value under a sentence's key.
  const sentence = journalFields()[key]?.value as DifficultSentence | undefined;
  if (!sentence || !recordReview(key, nextSentenceReview(sentence, resultOf(dataset.journalResult)))) return;
  state.pendingJournalReview = null;
  closeLessonDialog();
  returnToLearning();
  showToast(SENTENCE_RECORDED);
};

export const reviewClickRules: ClickRule[] = [
  {
    name: 'review-start',
    selector: '[data-review-start]',
    act: () => showRound(true, TASK)?.scrollIntoView({ block: 'center' }),
  },
  {
    name: 'learning-review-list',
    selector: '[data-learning-review-list]',
    act: () => showRound(false, '[data-review-start]'),
  },
  { name: 'review-result', selector: '[data-review-result]', act: gradeCard },
  { name: 'journal-replay', selector: '[data-journal-replay]', act: replaySentence },
  // Passes the click on, because the same button names the route of the learn page.
  { name: 'journal-open', selector: '[data-journal-open]', passes: true, act: openSentence },
  { name: 'journal-sync', selector: '[data-journal-sync]', act: () => refreshReviewData(true) },
  {
    name: 'journal-result',
    selector: '[data-journal-result]',
    guard: () => state.pendingJournalReview !== null,
    act: gradeSentence,
  },
];
