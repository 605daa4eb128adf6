// The dialog that answers a submitted exercise: praise first, then the score, then the text to compare with.

import { avatarChoice } from '../../accounts/profile/avatar_table';
import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { hasChinese } from '../../core/values/outside';
import { trapModalFocus } from '../../core/shell/focus';
import type { StudyFeedbackModel } from '../model/feedback_models';
import type { Passage } from '../model/passages';
import type { StudyDesk } from './study_desk';
import { closeButton, createDialogPlace } from './study_dialog';

/**
 * Shows the first passage openly and folds the others away: with three passages, one card and a
 * fold that says 2. With none, `first` is undefined and the fold is left out.
 */
const passageCards = ({ passages, reference, evidenceLabel = '原文依据' }: StudyFeedbackModel): MarkupValue => {
  // The heading has a number only when there are several passages. Places count from 0, so place 1
  // is shown as 2.
  const quotation = ({ en, zh }: Passage, place: number) => html`
    <h3>${evidenceLabel}${passages.length > 1 && ` ${place + 1}`}</h3>
    <blockquote lang="en">${en}</blockquote>
    ${zh && html`<p>${zh}</p>`}`;
  // A passage whose English equals the reference is not quoted again, but its replay button stays.
  // The button holds the index in `model.passages`, which the click handler in `show` reads back.
  const [first, ...others] = passages.map(
    (passage, place) => html`
      <article>
        ${passage.en !== reference && quotation(passage, place)}
        <button type="button" class="v3-link" data-study-feedback-evidence="${place}">回听这段原声</button>
      </article>`,
  );
  const more = html`<details class="v3-fold"><summary>展开更多原文 · ${others.length} 段</summary>${others}</details>`;
  return [first, others.length > 0 && more];
};

/**
 * The reference may be in either language, so `lang` follows its text. Marked wrongly, it would be
 * read aloud with the wrong pronunciation.
 */
const referenceSection = ({ reference, referenceLabel = '原文答案', translation }: StudyFeedbackModel): Markup => html`
  <section>
    <h3>${referenceLabel}</h3>
    <p lang="${hasChinese(reference) ? 'zh' : 'en'}">${reference}</p>
    ${translation && html`<p>${translation}</p>`}
  </section>`;

const exampleFold = (example: string): Markup => html`
  <details class="v3-fold"><summary>英文表达句式 · 请补充自己的内容</summary><p lang="en">${example}</p></details>`;

const feedbackView = (model: StudyFeedbackModel): Markup => {
  const { label, title, message, score, note, reference, tips, example } = model;
  const reader = avatarChoice('logo-reader');
  // `score` is an object, so a value of 0 still shows as 0 / 100; only a missing score gives the
  // sentence in its place. The title has `tabindex="-1"` so that `show` can focus it without
  // adding a stop for the Tab key.
  return html`
    <dialog class="v3-study-feedback" aria-labelledby="study-feedback-title" aria-describedby="study-feedback-message">
      <header><span>${label}</span>${closeButton('data-study-feedback-close', '关闭练习反馈')}</header>
      <p aria-hidden="true">✿<img src="./assets/v3/${reader.file}" class="v3-cat-ground" data-avatar-id="${reader.id}" alt="">✦</p>
      <h2 id="study-feedback-title" tabindex="-1">${title}</h2>
      <p id="study-feedback-message">${message}</p>
      <div class="v3-study-feedback-score">
        ${score ? html`<strong>${score.value}</strong> / 100<br>${score.label}` : html`<b>完成一次认真表达</b>`}
      </div>
      <small>${note}</small>
      ${reference && referenceSection(model)}
      ${passageCards(model)}
      <ul>${tips.map((tip) => html`<li>${tip}</li>`)}</ul>
      ${example && exampleFold(example)}
      <button type="button" class="v3-primary" data-study-feedback-close>收下鼓励，继续练习</button>
    </dialog>`;
};

export const createStudyFeedback = ({
  root,
  lifetime,
  playRange,
}: Pick<StudyDesk, 'root' | 'lifetime' | 'playRange'>) => {
  const { open, close: dismiss } = createDialogPlace(root, lifetime);

  const show = (model: StudyFeedbackModel, trigger: HTMLElement) => {
    // A page in the background gets no dialog, in line with the listener below that closes an open
    // one when the page is hidden.
    if (document.hidden) return;
    // `whileOpen` ends with this dialog. Listeners bound to it go away then, and do not pile up
    // over several exercises.
    const { dialog, lifetime: whileOpen } = open(feedbackView(model), trigger);
    answerClicks(dialog, whileOpen, {
      '[data-study-feedback-close]': dismiss,
      '[data-study-feedback-evidence]': ({ dataset }) => {
        // The index was rendered from this same `model`, so the passage must exist. The model must
        // not be changed while its dialog is open.
        const { start, end } = model.passages[Number(dataset.studyFeedbackEvidence)]!;
        // Closes first, so that the film does not play behind a modal dialog.
        dismiss();
        playRange(start, end);
      },
    });
    whileOpen.listen(dialog, 'keydown', (event: KeyboardEvent) => trapModalFocus(event, '.v3-study-feedback'));
    focusQuietly(partOf(dialog, 'h2'));
  };

  // Bound once to the lifetime of the tools, not to that of a single dialog, so these two serve
  // whichever dialog is open.
  lifetime.listen(window, 'qlw:media-interrupted', dismiss);
  lifetime.listen(document, 'visibilitychange', () => document.hidden && dismiss());
  return { show, dismiss };
};
