// The step "write": dictation from the sound of the episode, of two words or of the whole sentence.

import { answerClicks } from '../../core/clicks';
import { closestTo, findAll, isComposing, partOf } from '../../core/elements';
import { boxText, html, setMarkup, type Markup, type MarkupValue } from '../../core/markup';
import {
  compareDictation,
  keywordExercise,
  MOST_ITEMS,
  type DictationItem,
  type WordDifference,
} from '../model/dictation';
import { dictationReview, keywordReview, rightBlanks } from '../model/feedback_models';
import type { StudyWork } from '../model/study_work';
import { exercisePage } from '../study_pieces';
import { materialNotice, panelHeading, redrawPanel, type StudyDesk } from './study_desk';

/**
 * Both kinds of field carry these attributes, since a browser that completes or corrects words
 * would supply the very spelling that the dictation checks.
 */
const PLAIN_TYPING = html`autocomplete="off" autocapitalize="off" autocorrect="off" spellcheck="false"`;

const unitOf = ({ kind }: DictationItem): string => (kind === 'excerpt' ? '段' : '句');

/** Until the learner chooses, an item has blanks, unless a whole sentence was typed for it. */
const keywordMode = ({ dictationMode, dictation }: StudyWork, { id }: DictationItem): boolean =>
  dictationMode ? dictationMode === 'keywords' : !dictation[id]?.text;

/**
 * The view and the click handlers all take the position from here and never from the stored index
 * alone, so the item that is played, checked and stored is the one on screen.
 */
const positionOf = ({ keeper, materials }: StudyDesk): number =>
  exercisePage(keeper.work.dictationIndex, materials.sentences.length);

/**
 * Counts whole-sentence answers only; those typed into blanks are kept in `cloze`. With 2 of 5
 * sentences checked it reads "已核对 2 / 5 句", and editing one of the two brings it back to 1,
 * because an edit clears `submitted`.
 */
const progressLine = ({ keeper, materials: { sentences } }: StudyDesk, item: DictationItem): string => {
  const submitted = sentences.filter(({ id }) => keeper.work.dictation[id]?.submitted).length;
  return `已核对 ${submitted} / ${sentences.length} ${unitOf(item)}`;
};

const modeSwitch = (hasBlanks: boolean): Markup => html`
  <div role="group" aria-label="听写方式">
    <button type="button" class="v3-tab" data-study-dictation-mode="keywords"
      aria-pressed="${String(hasBlanks)}">关键词填空</button>
    <button type="button" class="v3-tab" data-study-dictation-mode="sentence"
      aria-pressed="${String(!hasBlanks)}">整句听写</button>
  </div>`;

/**
 * The note on excerpts goes before the one on the number of items. For full sentences there is a
 * note only if the episode offers fewer than `MOST_ITEMS`.
 */
const itemsNote = (item: DictationItem, count: number): MarkupValue =>
  item.kind === 'excerpt'
    ? html`<p>本期字幕未标注句末标点，按原字幕片段听写；片段不一定是完整句子，文字与播放范围均取自原片。</p>`
    : count < MOST_ITEMS && html`<p>本期有 ${count} 个可用完整句子，按实际数量练习。</p>`;

const clozeForm = ({ cloze }: StudyWork, item: DictationItem) => {
  const { values = [], submitted } = cloze[item.id] ?? {};
  const { texts, answers } = keywordExercise(item);
  // Both stay falsy until the answer is submitted, so blanks that are merely filled in show
  // neither marks nor a solution.
  const review = submitted && keywordReview(item, values);
  const right = review && rightBlanks(item, values);
  // The width of a blank grows in coarse steps. A long word has room, but its length is not given away.
  const blank = (answer: string, place: number) => html`<input data-study-keyword="${place}"
    ${answer.length > 7 && html`class="is-long"`} ${right && !right[place] && html`aria-invalid="true"`} aria-label="第 ${place + 1} 个空" maxlength="40" ${PLAIN_TYPING}
    value="${values[place]}">`;
  // Each text is followed by the blank of the same place. The length check covers a text after the
  // last blank: three texts and two answers give text, blank, text, blank, text.
  const sentence = texts.map((text, place) => [text, place < answers.length && blank(answers[place]!, place)]);
  // The tags mean the same as in `markedWord`: `ins` holds what the learner typed beyond the
  // original, `del` what the original has and the learner missed.
  const corrected = (answer: string, place: number) =>
    right && !right[place] ? html`<ins>${values[place]}</ins> <del>${answer}</del>` : answer;
  const solution = texts.map((text, place) => [text, place < answers.length && corrected(answers[place]!, place)]);
  return {
    input: html`先听原声，补上空缺单词<p lang="en">${sentence}</p>`,
    result: review && html`<section><h3>${review.message}</h3><p lang="en">${solution}</p><p>${item.zh}</p></section>`,
  };
};

/**
 * Every variant ends in a space, because `comparison` sets the words side by side with nothing
 * between them.
 */
const markedWord = ({ type, word }: WordDifference): MarkupValue =>
  ({ correct: `${word} `, missing: html`<del>缺：${word}</del> `, extra: html`<ins>多：${word}</ins> ` })[type];

const comparison = ({ en, zh }: DictationItem, answer: string): Markup => {
  // Worked out afresh at each drawing. The stored work holds just the text and whether it was
  // submitted, so a score can't disagree with its text.
  const { correct, score, differences } = compareDictation(en, answer);
  return html`
    <section>
      <h3>${correct ? '听写正确' : '对照原文，再听一遍'} · ${score} 分</h3>
      <p lang="en">${differences.map(markedWord)}</p>
      <p>原文：<span lang="en">${en}</span></p>
      <p>译文：${zh || '这段的中文译文尚未齐备。'}</p>
      <small>原文匹配分，非能力测评；大小写和标点不计为听写错误。</small>
    </section>`;
};

const sentenceForm = ({ dictation }: StudyWork, item: DictationItem) => {
  const { text = '', submitted } = dictation[item.id] ?? {};
  return {
    input: html`
      <label class="v3-field">
        <span>写出你听到的英文</span>
        <textarea data-study-dictation-input aria-label="听写英文" lang="en" maxlength="500" rows="3" ${PLAIN_TYPING}
          placeholder="先听，再写下听到的英文…">${boxText(text)}</textarea>
      </label>`,
    result: submitted && comparison(item, text),
  };
};

/**
 * Draws from the stored work alone. That loses no typing, as the input listener stores every
 * change before any redraw can come.
 */
const writeView = (desk: StudyDesk): Markup => {
  const { work } = desk.keeper;
  const { sentences } = desk.materials;
  const position = positionOf(desk);
  const item = sentences[position];
  // Leaving here keeps all controls off the panel when there is no sentence. `currentItem` relies
  // on that.
  if (!item) {
    return materialNotice(
      '听写练习',
      desk.materialsState,
      '本期暂无适合听写的带时间字幕，可重新加载字幕或先学习视频。',
    );
  }
  const unit = unitOf(item);
  const hasBlanks = keywordMode(work, item);
  // Both forms return the same pair. The result has an element of its own, so an edit can empty it
  // without touching the field that is being typed in.
  const { input, result } = (hasBlanks ? clozeForm : sentenceForm)(work, item);
  return html`
    ${modeSwitch(hasBlanks)}
    ${panelHeading('write', '原声听写', `第 ${position + 1} / ${sentences.length} ${unit}`)}
    ${itemsNote(item, sentences.length)}
    <div class="v3-dictation-controls">
      <button type="button" class="v3-secondary" data-study-dictation-play>▶ 听这一${unit}</button>
      <button type="button" data-study-dictation-prev ${position === 0 && 'disabled'}>上一${unit}</button>
      <button type="button" data-study-dictation-next ${!sentences[position + 1] && 'disabled'}>下一${unit}</button>
    </div>
    <div class="v3-study-input-label">${input}</div>
    <button type="button" class="v3-primary" data-study-dictation-submit>提交并核对</button>
    <div data-study-dictation-result>${result}</div>
    ${!hasBlanks && html`<p data-study-dictation-progress>${progressLine(desk, item)}</p>`}`;
};

/** Returns a function that draws the panel. */
export const mountWritePanel = (desk: StudyDesk): (() => void) => {
  const { keeper, lifetime } = desk;
  const host = partOf(desk.root, '[data-study-dictation]');
  const renderDictation = () => redrawPanel(host, writeView(desk));

  // Only called by controls, which are not there without an item.
  const currentItem = () => desk.materials.sentences[positionOf(desk)]!;
  // Looked up at each use and not held, since a redraw or a change of mode can put other fields in
  // the panel.
  const blanks = () => findAll<HTMLInputElement>(host, '[data-study-keyword]');
  const sentenceBox = () => host.querySelector<HTMLTextAreaElement>('[data-study-dictation-input]');

  // The box on screen decides which record is written, not the stored mode. If no mode was chosen
  // and the learner empties the box, `keywordMode` already answers "blanks" while the box is still
  // there. The other items' answers are copied along, because the whole map is replaced.
  const keepAnswer = (submitted: boolean) => {
    const { id } = currentItem();
    const { cloze, dictation } = keeper.work;
    const box = sentenceBox();
    if (box) keeper.change({ dictation: { ...dictation, [id]: { text: box.value, submitted } } });
    else keeper.change({ cloze: { ...cloze, [id]: { values: blanks().map(({ value }) => value), submitted } } });
  };

  const submit = () => {
    const item = currentItem();
    const box = sentenceBox();
    // Spaces alone count as nothing written. Returning here leaves the stored answer unsubmitted.
    if (box && !box.value.trim()) return desk.askFor(box, '先写下听到的内容，再提交核对。');
    const values = blanks().map(({ value }) => value);
    const review = box ? dictationReview(item, box.value) : keywordReview(item, values);
    // No review means that the blanks are not all filled in. The learner is led to the first empty
    // one, and nothing is marked as submitted.
    if (!review)
      return desk.askFor(
        blanks().find(({ value }) => !value.trim()),
        '先填写每个空，再核对。',
      );
    // The order matters: the view shows a result only for an answer stored as submitted, and the
    // button for the feedback has to be found in the panel as redrawn.
    keepAnswer(true);
    renderDictation();
    desk.showFeedback(review, partOf(host, '[data-study-dictation-submit]'));
  };

  // On a phone the keyboard covers the button, and has this key.
  lifetime.listen(host, 'keydown', (event: KeyboardEvent) => {
    const blank = closestTo(event, '[data-study-keyword]');
    // While an input method is composing, Enter confirms its candidate and must not move on or
    // submit.
    if (event.key !== 'Enter' || isComposing(event) || !blank) return;
    event.preventDefault();
    // The search starts from the first blank and leaves out the current one. With "bees" and two
    // empty blanks, Enter in the third leads back to the second. If the current blank is the only
    // empty one, `submit` runs and asks for it.
    const next = blanks().find((other) => other !== blank && !other.value.trim());
    if (next) next.focus();
    else submit();
  });

  // The sound belongs to the item or mode being left, so it stops first. The change is stored
  // before the redraw, which reads it.
  const turnTo = (changes: Partial<StudyWork>) => {
    desk.pause();
    keeper.change(changes);
    renderDictation();
  };

  // Previous and next need no check of the range, as the view disables each button at its end of
  // the list.
  answerClicks(host, lifetime, {
    '[data-study-dictation-mode]': ({ dataset }) =>
      turnTo({ dictationMode: dataset.studyDictationMode === 'sentence' ? 'sentence' : 'keywords' }),
    '[data-study-dictation-play]': () => desk.playRange(currentItem().start, currentItem().end),
    '[data-study-dictation-prev]': () => turnTo({ dictationIndex: positionOf(desk) - 1 }),
    '[data-study-dictation-next]': () => turnTo({ dictationIndex: positionOf(desk) + 1 }),
    '[data-study-dictation-submit]': submit,
  });
  // Any edit makes a checked answer unchecked again: its marks and result go, and the count falls.
  // The parts are changed singly instead of redrawing the panel, which would disturb the field in
  // use. `keepAnswer` comes first because `progressLine` counts from the stored work.
  lifetime.listen(host, 'input', () => {
    keepAnswer(false);
    for (const blank of blanks()) blank.removeAttribute('aria-invalid');
    setMarkup(partOf(host, '[data-study-dictation-result]'), '');
    const progress = host.querySelector('[data-study-dictation-progress]');
    if (progress) progress.textContent = progressLine(desk, currentItem());
  });
  // Mounting only sets the listeners. The panel stays as it was until the caller runs this
  // function.
  return renderDictation;
};
