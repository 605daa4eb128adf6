// The dialog in which the AI explains a sentence, or comments on an answer. Any button with `data-study-ai` opens it.

import { answerClicks } from '../../core/clicks';
import { findAll, partOf } from '../../core/elements';
import { html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import { failureCode, failureMessage, isCancelled } from '../../core/session/transport';
import type { CoachApi, CoachFeedback, CoachTask } from './coach_client';
import type { StudyDesk } from './study_desk';
import { closeButton, createDialogPlace } from './study_dialog';

/**
 * In seconds. A start goes through an attribute as text, or comes back in the AI's evidence, so it
 * is not compared exactly: 12.34 still finds a row that starts at 12.345.
 */
const SAME_START = 0.01;

const customerErrors = {
  AI_TEST_SCOPE_REQUIRED: '此功能暂未开放，请先继续其他练习。',
  AI_QUOTA_EXHAUSTED: 'AI 暂时不可用，请稍后再试。原声和练习仍可使用。',
  AI_KEY_NOT_CONFIGURED: 'AI 功能还没有开通。原声和练习仍可使用。',
  AI_USAGE_SAVE_FAILED: '本次反馈未能完成，请稍后再试。',
};

/**
 * A code with its own entry above gets that wording; any other failure goes to `failureMessage`
 * with a general sentence to fall back on. `hasKey` comes first because the code may be any text,
 * not just a key of the table.
 */
const failureLine = (failure: unknown): string => {
  const code = failureCode(failure);
  return hasKey(customerErrors, code) ? customerErrors[code] : failureMessage(failure, '服务暂时不可用，请稍后再试。');
};

/**
 * The time in base 36, then two random 32-bit numbers in base 36, so two dialogs opened in the
 * same millisecond still get different ids.
 */
const createRequestId = (): string => {
  const random = Array.from(crypto.getRandomValues(new Uint32Array(2)), (number) => number.toString(36));
  return `study-${Date.now().toString(36)}-${random.join('')}`;
};

/**
 * One view serves both tasks: for a sentence it quotes the sentence, otherwise the learner's
 * answer. The privacy line mentions the answer only when one is about to be sent, so it must be
 * kept in agreement with what `submit` passes on.
 */
const coachView = (task: CoachTask): Markup => {
  const isSentence = task.task === 'sentence';
  return html`
    <dialog class="v3-cue-dialog v3-study-coach" aria-label="AI 学习反馈">
      <header><h2>AI ${isSentence ? '逐句解析' : '作答反馈'}</h2>${closeButton('data-ai-close', '关闭 AI 反馈')}</header>
      <div class="v3-dialog-scroll">
        <blockquote lang="en">${isSentence ? task.sentence : task.answer}</blockquote>
        <p data-ai-privacy>AI 仅分析课程原文${!isSentence && '与本次回答'}，不会上传录音。</p>
        <button type="button" class="v3-primary" data-ai-submit>${isSentence ? '开始解析' : '获取建议'}</button>
        <div data-ai-result role="status" aria-live="polite"></div>
      </div>
    </dialog>`;
};

const quotation = ({ quote, start }: CoachFeedback['evidence'][number]): Markup =>
  html`<blockquote lang="en">${quote}</blockquote><button type="button" data-ai-evidence="${start}">回听原声</button>`;

/**
 * The suggested wording and the fold with the evidence are left out when the reply has none. The
 * start of each quotation goes into its button, from which the click handler in `open` finds the
 * row again.
 */
const feedbackView = ({ encouragementZh, explanationZh, revisedEn, tipsZh, evidence }: CoachFeedback): Markup => html`
  <h3>${encouragementZh}</h3>
  <p>${explanationZh}</p>
  ${revisedEn && html`<h4>英文表达建议</h4><p lang="en">${revisedEn}</p>`}
  <ul>${tipsZh.map((tip) => html`<li>${tip}</li>`)}</ul>
  ${evidence.length > 0 && html`<details class="v3-fold"><summary>查看原文依据</summary>${evidence.map(quotation)}</details>`}
  <p>AI 建议仅供参考，并非标准答案。</p>`;

/** Returns a function that closes the dialog. */
export const mountStudyCoach = (desk: StudyDesk, request: CoachApi): (() => void) => {
  const { root, lifetime } = desk;
  const place = createDialogPlace(root, lifetime);
  const { close } = place;

  // A missing start becomes an empty text, which parses to NaN; no comparison with NaN is true, so
  // no row is found. Several rows may lie within the tolerance, and the caller chooses among them.
  const rowsStartingAt = (start = '') =>
    desk.materials.rows.filter((row) => Math.abs(row.start - parseFloat(start)) < SAME_START);

  // Pauses playback, then shows the dialog with the task. Nothing is sent until the submit button
  // is pressed.
  const open = (task: CoachTask, opener: HTMLElement) => {
    desk.pause();
    const { dialog, lifetime: whileOpen } = place.open(coachView(task), opener);
    const submitButton = partOf<HTMLButtonElement>(dialog, '[data-ai-submit]');
    const result = partOf(dialog, '[data-ai-result]');
    // All tries have the same id, so that a lost answer is not charged twice.
    const requestId = createRequestId();

    // The only place that changes the result area, so that its content, `aria-busy` and the button
    // change together. Without `busy` the button is enabled again, which is what allows another
    // try after a failure.
    const show = (markup: MarkupValue, { busy = false } = {}) => {
      setMarkup(result, markup);
      result.setAttribute('aria-busy', String(busy));
      submitButton.disabled = busy;
    };

    const submit = async () => {
      show('正在核对原文与表达…', { busy: true });
      try {
        // The reply is awaited before `show` is called, so the waiting line stays until then. The
        // signal belongs to this opening of the dialog, so the request can be cancelled along with
        // it.
        show(feedbackView(await request({ ...task, requestId }, whileOpen.signal)));
        // After a reply there is nothing more to send from this dialog, so the notice and the
        // button disappear. After a failure both stay.
        for (const asking of findAll(dialog, '[data-ai-privacy], [data-ai-submit]')) asking.hidden = true;
      } catch (failure) {
        // A cancelled request is no failure to report: `show` gets false and the result area is
        // merely emptied.
        show(!isCancelled(failure) && failureLine(failure));
        submitButton.textContent = '重新尝试';
      }
    };

    answerClicks(dialog, whileOpen, {
      '[data-ai-close]': close,
      '[data-ai-submit]': submit,
      '[data-ai-evidence]': ({ dataset }) => {
        // The row gives the end of the passage, which the evidence lacks. If no row starts there,
        // the dialog closes and nothing is played.
        const [row] = rowsStartingAt(dataset.aiEvidence);
        close();
        if (row) desk.playRange(row.start, row.end);
      },
    });
    submitButton.focus();
  };

  const askAboutSentence = (button: HTMLElement) => {
    // The start alone may fit more than one row, so the text must be equal as well. If the rows
    // have changed since the button was drawn and none fits, the click does nothing.
    const row = rowsStartingAt(button.dataset.aiStart).find(({ en }) => en === button.dataset.aiSentence);
    if (row) open({ task: 'sentence', sentence: row.en, start: row.start }, button);
  };

  // Finds the text field whose question id equals that of the button, among both the open
  // questions and the other answers. The answer is read at the moment of the click, not from the
  // stored work. An empty or blank one opens no dialog; the field gets the focus instead.
  const askAboutAnswer = (button: HTMLElement) => {
    const questionId = button.dataset.studyAi ?? '';
    const field = findAll<HTMLTextAreaElement>(root, '[data-study-thinking], [data-study-answer]').find(
      ({ dataset }) => (dataset.studyThinking ?? dataset.studyAnswer) === questionId,
    );
    const answer = field?.value.trim();
    if (answer) open({ task: 'feedback', questionId, answer }, button);
    else field?.focus();
  };

  // A button for a sentence matches both selectors, so the narrower one stands first.
  answerClicks(root, lifetime, {
    '[data-study-ai][data-ai-sentence]': askAboutSentence,
    '[data-study-ai]': askAboutAnswer,
  });
  // Leaving the page, for example for another tab, closes the dialog; coming back does not reopen
  // it.
  lifetime.listen(document, 'visibilitychange', () => document.hidden && close());
  return close;
};
