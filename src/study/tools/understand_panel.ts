// The step "understand": what the episode is about, and questions on it, one at a time.

import { answerClicks } from '../../core/clicks';
import { findAll, findByAttribute, partOf } from '../../core/elements';
import { boxText, html, type Markup } from '../../core/markup';
import type { StudyQuestion } from '../model/editorial';
import { objectiveReview, understandingReview } from '../model/feedback_models';
import { entryOf } from '../model/study_work';
import { anchorButton, exercisePage } from '../study_pieces';
import {
  materialNotice,
  NO_SENTENCES,
  openAnswerButtons,
  pager,
  panelHeading,
  redrawPanel,
  type StudyDesk,
} from './study_desk';

/** The id of the learner's own summary, which is asked for if the episode has no questions. */
const MAIN_IDEA = 'main';

/**
 * An empty editorial summary also falls back to the one of the materials. The view and the
 * feedback both ask here, so the learner is compared with the summary on display.
 */
const summaryOf = ({ materials }: StudyDesk): string => materials.editorial?.summary || materials.summary;

/**
 * The id travels in the attribute, and `submit` reads it back to find the question.
 */
const submitButton = (id: string, label: string): Markup =>
  html`<button type="button" class="v3-primary" data-study-understand-submit="${id}">${label}</button>`;

const answerBox = ({ keeper }: StudyDesk, id: string, label: string, placeholder: string): Markup => html`
  <label class="v3-field"><textarea data-study-answer="${id}" maxlength="1500" rows="4" aria-label="${label}"
    placeholder="${placeholder}">${boxText(entryOf(keeper.work.answers, id))}</textarea></label>`;

const choiceGroup = ({ keeper }: StudyDesk, id: string, choices: readonly string[]): Markup => {
  // Undefined until an option has been picked, and then no radio button is checked. The first
  // option is 0, so the index has to be compared and not just tested for truth.
  const selected = entryOf(keeper.work.choiceAnswers, id)?.selected;
  const option = (choice: string, index: number) => html`
    <label>
      <input type="radio" data-study-choice="${id}" name="${id}" value="${index}" ${index === selected && 'checked'}>
      <span lang="en">${choice}</span>
    </label>`;
  return html`<fieldset><legend>选择最符合原片的一项</legend>${choices.map(option)}</fieldset>`;
};

/**
 * A question with choices gets radio buttons, any other a text box. The additional answer buttons
 * appear only for a written answer that has evidence; otherwise the submit button stands alone.
 */
const questionCard = (desk: StudyDesk, question: StudyQuestion): Markup => {
  const { id, prompt, promptZh, answer, evidence, choice } = question;
  const submit = submitButton(id, '提交并看参考反馈');
  return html`
    <h3>${prompt}</h3>
    ${promptZh && html`<p>${promptZh}</p>`}
    ${choice ? choiceGroup(desk, id, choice.choices) : answerBox(desk, id, prompt, '试着用英文概括，中文也可作草稿…')}
    ${evidence && !choice ? openAnswerButtons(desk, id, submit) : submit}
    <details class="v3-fold">
      <summary>核对参考答案</summary>
      <p>${answer}</p>
      ${anchorButton(evidence) ?? html`<small>内容依据：本期配套讲义</small>`}
    </details>`;
};

/**
 * There is no question object behind this card. `submit` finds nothing under `MAIN_IDEA`, so the
 * feedback is made with an undefined question, from the summary and the rows.
 */
const mainIdeaCard = (desk: StudyDesk): Markup => html`
  <h3 lang="en">What is this episode mainly about?</h3>
  <p>这期主要讲了什么？提交后可对照原文；本期尚未配备专属理解题，不自动判分。</p>
  ${answerBox(desk, MAIN_IDEA, '我的主旨概括', 'The episode is about…')}
  ${openAnswerButtons(desk, MAIN_IDEA, submitButton(MAIN_IDEA, '提交并对照原文'))}`;

const understandView = (desk: StudyDesk): Markup => {
  const { rows, editorial } = desk.materials;
  const summary = summaryOf(desk);
  // The notice appears only if rows, editorial and summary are all missing. Any one of them is
  // enough to draw the panel.
  if (rows.length === 0 && !editorial && !summary) {
    return materialNotice('理清本期内容', desk.materialsState, NO_SENTENCES);
  }
  // The defaults let the rest treat a missing editorial as one without outline and questions.
  // `question` is then undefined, which selects the main idea card, and the pager is told 1 page
  // instead of 0.
  const { title, outline = [], questions = [] } = editorial ?? {};
  const page = exercisePage(desk.keeper.work.readingIndex, questions.length);
  const question = questions[page];
  return html`
    ${panelHeading('understand', '理解内容', title || '梳理本期主旨')}
    ${summary && html`<aside><strong>本期主旨</strong><p>${summary}</p></aside>`}
    ${outline.length > 0 && html`<ol>${outline.map((point) => html`<li>${point}</li>`)}</ol>`}
    ${pager('understand', '理解问题', page, questions.length || 1)}
    <article>${question ? questionCard(desk, question) : mainIdeaCard(desk)}</article>`;
};

/** Returns a function that draws the panel. */
export const mountUnderstandPanel = (desk: StudyDesk): (() => void) => {
  const { keeper, lifetime } = desk;
  const host = partOf(desk.root, '[data-study-understand]');
  const renderReading = () => redrawPanel(host, understandView(desk));

  // The entry is replaced as a whole. Picking another option after submitting therefore sets
  // `submitted` back to false and removes the old `correct`.
  const keepChoice = (id: string, answer: { selected: number; submitted: boolean; correct?: boolean }) =>
    keeper.change({ choiceAnswers: { ...keeper.work.choiceAnswers, [id]: answer } });

  const submitChoice = (question: StudyQuestion, button: HTMLElement) => {
    // One question is drawn at a time and its options are in the order of `choices`, so the
    // position of the checked button is the index of the choice. With the third one checked,
    // `selected` is 2 and is compared with `correctIndex`; with none checked it is -1.
    const options = findAll<HTMLInputElement>(host, '[data-study-choice]');
    const selected = options.findIndex(({ checked }) => checked);
    // Without a review nothing is stored, and the learner is sent to the first option.
    const review = objectiveReview(question, selected);
    if (!review) return desk.askFor(options[0], '先选择一个答案，再核对。');
    keepChoice(question.id, { selected, submitted: true, correct: selected === question.choice?.correctIndex });
    desk.showFeedback(review, button);
  };

  const submit = (button: HTMLElement) => {
    const id = button.dataset.studyUnderstandSubmit ?? '';
    const { rows, editorial } = desk.materials;
    const question = editorial?.questions.find((other) => other.id === id);
    // This has to come before the check for text: a choice is kept in `choiceAnswers`, so
    // `answers` need not hold anything for it.
    if (question?.choice) return submitChoice(question, button);
    if (!entryOf(keeper.work.answers, id)?.trim()) {
      return desk.askFor(findByAttribute(host, 'data-study-answer', id), '先写下你的理解，再提交反馈。');
    }
    // Another attempt to write, in case the last change while typing stayed in memory only.
    keeper.save();
    desk.showFeedback(understandingReview(question, { summary: summaryOf(desk), rows }), button);
  };

  answerClicks(host, lifetime, {
    '[data-study-understand-submit]': submit,
    '[data-study-page]': ({ dataset }) => {
      desk.pause();
      // Stored before the redraw, since `understandView` takes the page from the work.
      keeper.change({ readingIndex: Number(dataset.pageIndex) });
      renderReading();
    },
  });
  lifetime.listen(host, 'input', ({ target }) => {
    const { dataset, value } = target as HTMLInputElement;
    // The radio button gives its value as text. `Number` turns '2' into 2, without which the
    // strict comparison in `choiceGroup` would check nothing after a redraw.
    if (dataset.studyChoice !== undefined)
      keepChoice(dataset.studyChoice, { selected: Number(value), submitted: false });
    // Every keystroke is kept, so `submit` can read the answer from the work and a redraw can fill
    // the box again.
    if (dataset.studyAnswer !== undefined)
      keeper.change({ answers: { ...keeper.work.answers, [dataset.studyAnswer]: value } });
  });
  return renderReading;
};
