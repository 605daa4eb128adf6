// The step "think": five open questions, one at a time, and the self-check of an answer.

import { answerClicks } from '../../core/clicks';
import { showText } from '../../core/controls';
import { findByAttribute, partOf } from '../../core/elements';
import { boxText, html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import { hasKey } from '../../core/values/outside';
import type { StudyEditorial } from '../model/editorial';
import { thinkingReview } from '../model/feedback_models';
import {
  SELF_CHECK_DISCLAIMER,
  THINKING_EN,
  THINKING_PROMPTS,
  thinkingFeedback,
  thinkingProgress,
} from '../model/thinking';
import { anchorButton, exercisePage } from '../study_pieces';
import { openAnswerButtons, pager, redrawPanel, type StudyDesk } from './study_desk';

/** The question for the learner's own view, which is shown first. */
const FIRST_PAGE = 2;

/**
 * Both numbers are worked out anew at each call, from the answers in the keeper and from the list
 * of prompts. The view prints the line once, and the input listener below rewrites it while the
 * learner types.
 */
const progressLine = ({ keeper }: StudyDesk): string =>
  `已记录 ${thinkingProgress(keeper.work.thinking)} / ${THINKING_PROMPTS.length} 个问题`;

/**
 * White space alone does not count as an answer: '  ' still gives 待思考. The default covers a
 * question that has no entry in the work yet.
 */
const doneMark = (answer = ''): string => (answer.trim() ? '已记录' : '待思考');

/**
 * The headings fall back with `||`, so an empty topic gives way to the title just as a missing one
 * does. The quotation is left out without evidence, but `anchorButton` is called either way.
 */
const recap = ({ topic, title, viewpoint, summary, evidence }: StudyEditorial): Markup => html`
  <details class="v3-fold">
    <summary>回顾本期内容与依据</summary>
    <h3>${topic || title || '本期内容'}</h3>
    <p>${viewpoint || summary}</p>
    ${evidence && html`<blockquote lang="en">${evidence.en}</blockquote>`}${anchorButton(evidence)}
  </details>`;

const promptCard = (desk: StudyDesk, page: number): Markup => {
  // The `!` holds because `thinkView` takes the page from `exercisePage`, with the length of this
  // same list. The id links the English texts, the stored answer and the data attributes by which
  // the handlers find their parts again.
  const { id, ...chinese } = THINKING_PROMPTS[page]!;
  const { title, question, guide, starter } = THINKING_EN[id];
  const answer = desk.keeper.work.thinking[id];
  const selfCheck = html`<button type="button" class="v3-primary" data-thinking-check="${id}">核对与改进</button>`;
  return html`
    <details class="v3-thinking-card" open>
      <summary>
        <b>${page + 1}</b><span>${title} <small>${chinese.title}</small></span>
        <mark data-thinking-done="${id}">${doneMark(answer)}</mark>
      </summary>
      <h3 lang="en">${question}</h3>
      <details class="v3-fold"><summary>中文提示</summary><p>${chinese.question}</p></details>
      <p lang="en">${guide}</p>
      <label class="v3-field">
        <span>Your answer · 你的回答</span>
        <textarea data-study-thinking="${id}" maxlength="2000" rows="4" lang="en" spellcheck="true"
          aria-label="${question}" placeholder="${starter}">${boxText(answer)}</textarea>
      </label>
      ${openAnswerButtons(desk, id, selfCheck)}
      <div data-thinking-feedback="${id}" aria-live="polite"></div>
      <details class="v3-fold">
        <summary>英文句首与中文提示</summary>
        <p lang="en">${starter}</p><p>${chinese.guide}</p>
      </details>
    </details>`;
};

/** Answers to questions that are no longer asked. */
const earlierNotes = ({ keeper, materials }: StudyDesk): MarkupValue => {
  // An answer counts as earlier if its id has no English question now. Blank ones are dropped, so
  // a note that the learner empties here is gone at the next redraw.
  const notes = Object.entries(keeper.work.thinking).filter(([id, text]) => !hasKey(THINKING_EN, id) && text.trim());
  // An id may be a position in the editorial's own questions: '1' finds the second one. For other
  // text `Number` gives NaN, which finds nothing, and the general label is used.
  const labelOf = (id: string) =>
    id === 'free' ? '我的思考' : (materials.editorial?.thinking?.[Number(id)]?.question ?? '此前记录');
  // These boxes carry the same attribute as the one in the card, so the same input listener saves
  // them.
  const box = ([id, text]: [string, string]) => html`
    <label class="v3-field">
      <span>${labelOf(id)}</span>
      <textarea data-study-thinking="${id}" maxlength="2000" rows="3">${boxText(text)}</textarea>
    </label>`;
  return (
    notes.length > 0 &&
    html`<details class="v3-fold"><summary>之前的思考记录 · ${notes.length}</summary>${notes.map(box)}</details>`
  );
};

const thinkView = (desk: StudyDesk): Markup => {
  const { editorial } = desk.materials;
  // `FIRST_PAGE` counts from zero: index 2 is the card with the number 3, since `promptCard`
  // prints `page + 1`.
  const page = exercisePage(desk.keeper.work.thinkingIndex, THINKING_PROMPTS.length, FIRST_PAGE);
  return html`
    <header>
      <div>
        <small>开放表达 · 不判唯一答案</small>
        <h2>一个观点，一个理由。</h2>
        <p>试着用英文回答，中文可作草稿。这里练习理由与证据，不给观点判分。</p>
      </div>
    </header>
    ${pager('think', '表达问题', page, THINKING_PROMPTS.length)}
    ${promptCard(desk, page)}
    <footer>
      <p>回到原片找依据，让表达更有说服力。</p>
      <button type="button" class="v3-link" data-source-mode="understand">核对事实与原片 →</button>
      <p data-thinking-progress role="status">${progressLine(desk)}</p>
    </footer>
    ${editorial && recap(editorial)}
    ${earlierNotes(desk)}`;
};

const selfCheckView = ({ words, tips, evidence }: ReturnType<typeof thinkingFeedback>): Markup => html`
  <h4>表达自检 · ${words} 个英文词</h4>
  <ul>${tips.map((tip) => html`<li>${tip}</li>`)}</ul>
  ${evidence.map(
    (row) => html`
      <blockquote lang="en">${row.en}</blockquote>
      <small>已找到字幕中的对应原句；这不代表整段回答已判定正确。</small>
      ${anchorButton(row)}`,
  )}
  <small>${SELF_CHECK_DISCLAIMER}</small>`;

/** Returns a function that draws the panel. */
export const mountThinkPanel = (desk: StudyDesk): (() => void) => {
  const { keeper, lifetime } = desk;
  const host = partOf(desk.root, '[data-study-think]');
  // The whole view is built again from the keeper, so anything that is to survive a redraw has to
  // be in the work first. A self-check on display does not survive it.
  const renderThinking = () => redrawPanel(host, thinkView(desk));

  // The self-check appears under the box even for a blank answer. The larger review needs some
  // text; without it the focus goes back to the box.
  const check = (button: HTMLElement) => {
    const id = button.dataset.thinkingCheck ?? '';
    const answer = keeper.work.thinking[id] ?? '';
    // Typing has saved already, but a change that could not be written then gets another attempt
    // here.
    keeper.save();
    setMarkup(
      partOf(host, '[data-thinking-feedback]'),
      selfCheckView(thinkingFeedback(id, answer, desk.materials.rows)),
    );
    if (answer.trim()) desk.showFeedback(thinkingReview(id, answer, desk.materials), button);
    else findByAttribute(host, 'data-study-thinking', id)?.focus();
  };

  answerClicks(host, lifetime, {
    '[data-thinking-check]': check,
    '[data-study-page]': ({ dataset }) => {
      desk.pause();
      // The index has to be in the work before the redraw, because `thinkView` reads it from
      // there.
      keeper.change({ thinkingIndex: Number(dataset.pageIndex) });
      renderThinking();
    },
  });
  // Input events bubble, so one listener on the host also serves the boxes that later redraws put
  // in.
  lifetime.listen(host, 'input', ({ target }) => {
    const { dataset, value } = target as HTMLTextAreaElement;
    const id = dataset.studyThinking ?? '';
    // `change` merges only the top level of the work. Without the spread, typing one answer would
    // drop all the others.
    keeper.change({ thinking: { ...keeper.work.thinking, [id]: value } });
    // Earlier notes have no feedback or mark of their own. Going on would clear the feedback of
    // the question that is open and set its mark by the wrong text.
    if (!hasKey(THINKING_EN, id)) return;
    // The self-check described the text before this edit. These parts are changed one by one,
    // because a redraw would replace the box in which the learner is typing.
    setMarkup(partOf(host, '[data-thinking-feedback]'), '');
    showText(partOf(host, '[data-thinking-done]'), doneMark(value));
    showText(partOf(host, '[data-thinking-progress]'), progressLine(desk));
  });
  return renderThinking;
};
