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
import { CLOCK_IS_BEHIND, nextWordReview, type WordMemory } from '../../vocabulary/rules/word_memory';
import { wordRows } from '../../vocabulary/rules/word_rows';
import { learningCenterUI, returnToLearning } from './centre_state';
import { refreshReviewData } from './review_refresh';

const TASK = '.lt-task';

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

const gradeWord = (button: HTMLElement): void => {
  const { wordReviewKey: key = '', wordReviewResult: result } = button.dataset;
  const fields = journalFields();
  const isDue = wordRows(state.wordCards, fields).some((row) => row.due && row.key === key);
  if (!isDue || !button.closest('details')?.open) return;
  const tasks = findAll(document, TASK);
  const place = tasks.findIndex((task) => task.contains(button));
  const height = tasks[place]?.getBoundingClientRect().top ?? 0;
  let schedule: WordMemory;
  try {
    schedule = nextWordReview(asRecord(fields[key]?.value), resultOf(result));
  } catch {
    return showToast(CLOCK_IS_BEHIND);
  }
  if (!recordReview(key, schedule)) return;
  render();
  // The next card takes this one's place, also on the screen and for the keyboard.
  const next = findAll(document, TASK)[place];
  if (next) scrollToHeight(next, height);
  focusQuietly(next ?? document.querySelector<HTMLElement>('[data-learning-review-list]'));
  showToast('词卡复习已记录，已安排下次复习');
};

const openSentence = ({ dataset }: HTMLElement): void => {
  state.pendingJournalReview =
    dueJournalSentences(journalFields()).find(({ key }) => key === dataset.journalOpen) ?? null;
  state.lessonHideText = true;
};

const gradeSentence = ({ dataset }: HTMLElement): void => {
  stopLessonRange();
  const key = state.pendingJournalReview?.key ?? '';
  // The journal lets no other value in under a sentence's key.
  const sentence = journalFields()[key]?.value as DifficultSentence | undefined;
  if (!sentence || !recordReview(key, nextSentenceReview(sentence, resultOf(dataset.journalResult)))) return;
  state.pendingJournalReview = null;
  closeLessonDialog();
  returnToLearning();
  showToast('本次复习已记录，已安排下一次复习');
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
  { name: 'word-review-result', selector: '[data-word-review-result]', act: gradeWord },
  // The same button names the route of the learn page.
  { name: 'journal-open', selector: '[data-journal-open]', passes: true, act: openSentence },
  { name: 'journal-sync', selector: '[data-journal-sync]', act: () => refreshReviewData(true) },
  {
    name: 'journal-result',
    selector: '[data-journal-result]',
    guard: () => state.pendingJournalReview !== null,
    act: gradeSentence,
  },
];
