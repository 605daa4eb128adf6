// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { bindLearningJournal, journalFields, journalSet, unbindLearningJournal } from '../../accounts/journal/journal';
import { wordReviewKey } from '../../accounts/journal/journal_reviews';
import { answerWith } from '../../accounts/test_replies';
import { partOf } from '../../core/elements';
import { html, setMarkup } from '../../core/markup';
import { startAppState, state } from '../../core/state';
import { answered, cardOf, DAY } from '../../vocabulary/test_words';
import { reviewClickRules } from './review_commands';

// Runs the rule for grading a word against a journal whose last answer lies a day in the future.
// The state must exist before the journal is bound, and the schedule must be stored before the
// click, as the rule reads both. The learner should get a message, and the stored schedule must
// survive.
test('a clock that was set back is told when a word is graded', ({ onTestFinished }) => {
  const card = cardOf('tide');
  const key = wordReviewKey(card);
  answerWith({});
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, wordCards: [card] });
  bindLearningJournal();
  onTestFinished(unbindLearningJournal);
  // The word is due, but was answered while the clock was a day ahead.
  const schedule = { ...answered({ at: Date.now() + DAY }), dueAt: Date.now() };
  journalSet(key, schedule);

  // The disclosure has to be open, since grading ignores a button within a closed one, and the
  // test would then see no message at all.
  const grade = html`<button data-review-key="${key}" data-review-result="good"></button>`;
  setMarkup(document.body, html`<details open>${grade}</details>`);
  const rule = reviewClickRules.find(({ name }) => name === 'review-result')!;
  void rule.act(partOf(document, 'button'), new MouseEvent('click'));
  expect(document.querySelector('.toast')?.textContent).toContain('请核对时间');
  // The message alone would not prove enough: the refusal must also come before anything is
  // written, so the schedule is compared as a whole.
  expect(journalFields()[key]?.value).toEqual(schedule);
});
