// The cards of the sentences under the player, with the tools for practising one, and their twins beside the
// fullscreen picture.

import { journalStatus } from '../../accounts/journal/journal';
import { selectOptions, showAttribute, showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { timeLabel2 } from '../../core/values/labels';
import { classes, html, type Markup } from '../../core/markup';
import { state } from '../../core/state';
import { cueFailure } from './cue_loading';
import { neighbourOf, type LearnCue } from './cues';
import type { LearnPorts } from './ports';
import { cueTextHidden, isPractising } from './practice_selection';

/**
 * Each rate becomes both the value and the label of an option, as 1.25 gives "1.25" and "1.25×". A
 * current speed that is not in this list needs the extra option in `rateSelect`.
 */
export const practiceRates = [0.5, 0.75, 1, 1.25, 1.5];

/**
 * Names what a press will do, not how things are now. The first drawing in `cardTools` and the
 * later updates in `showCardText` share it, so the wording can't drift apart.
 */
const hideLabel = (hidden: boolean): string => (hidden ? '显示本段文字' : '隐藏本段文字');
const loopLabel = (loops: boolean): string => (loops ? '■ 停止循环' : '↻ 循环');

/**
 * Stands where the cards would be. `cueFailure` stays empty while an automatic retry is still due,
 * so the loading text remains through the retries, and the reload button appears only when no more
 * will follow.
 */
export const subtitleLoadState = (): Markup => {
  const failure = cueFailure();
  const content = failure
    ? html`
        <strong>字幕暂时未能载入</strong>
        <p>${failure}</p>
        <button type="button" data-action="retrySubtitles">重新加载字幕</button>`
    : html`
        <span class="subtitle-loading-dot" aria-hidden="true"></span>
        <strong>正在载入双语字幕…</strong>
        <p>英文与中文字幕加载完成后会自动显示，并跟随视频滚动。</p>`;
  return html`<div class="${classes('subtitle-load-state', failure && 'is-error')}" role="status">${content}</div>`;
};

/**
 * The cards are blank until the lower panel fills them. Leaving a card out does not change the numbers of the others.
 */
export const renderCueCards = (cues: readonly LearnCue[], isShown: (cue: LearnCue) => boolean = () => true): Markup => {
  // Only an empty list counts as not loaded. If `isShown` rejects every sentence, the help is
  // still drawn, with no cards below it.
  if (cues.length === 0) return subtitleLoadState();
  return html`
    <div class="practice-caption-help">
      <button type="button" data-practice-follow>回到播放位置</button>
      <p>双击英文单词：查看释义 · 听发音 · 收藏复习</p>
      <span data-journal-status>${journalStatus()}</span>
    </div>
    ${cues.map(
      (cue, index) =>
        !cue.isEcho &&
        isShown(cue) &&
        html`<article class="sentence-card practice-cue preview" data-cue="${index}"></article>`,
    )}`;
};

/**
 * At a speed of 1.1, say, no listed option matches, and the browser would show the first one,
 * 0.5×, as if it were chosen. The hidden option prevents that: it is displayed as the current
 * choice but can't be picked from the list.
 */
export const rateSelect = (name = '本段原声速度', disabled = false): Markup => {
  // The toolbar has speeds that a card does not offer. The card then shows none as chosen.
  const unlisted =
    !practiceRates.includes(state.speed) && html`<option value="" selected hidden>${state.speed}×</option>`;
  const choices = practiceRates.map((rate) => [String(rate), `${rate}×`] as const);
  return html`
    <select data-practice-rate aria-label="${name}" ${disabled && 'disabled'}>${unlisted}${selectOptions(choices, String(state.speed))}</select>`;
};

/**
 * A neighbour is undefined at either end of the list, and its paragraph is then left out. Whether
 * the last button is there is decided when the card gets its tools, because `markCard` doesn't
 * draw them a second time.
 */
const moreTools = (index: number, neighbours: readonly (LearnCue | undefined)[]): Markup => html`
  <details class="practice-more">
    <summary>前后文与更多</summary>
    ${neighbours.map((neighbour) => neighbour && html`<p lang="en">${neighbour.en}</p>`)}
    <button type="button" data-cue-speak="${index}">机器朗读（非原声）</button>
    <button type="button" data-practice-continue="${index}">从这里继续看</button>
    ${
      isPractising() &&
      html`<button type="button" data-lesson-mark="${index}" data-lesson-status="understood">已经听懂</button>`
    }
  </details>`;

/** A card gets its tools when it is first selected. */
export const cardTools = (cues: readonly LearnCue[], index: number, isHard: boolean): Markup => {
  // Both values hold for the moment of drawing. Afterwards `showCardText` and `showLoop` keep the
  // buttons up to date.
  const hidden = cueTextHidden(index);
  const loops = state.practiceLoopIndex === index;
  // These are indexes, not sentences. One that leads to no sentence disables its button below.
  const [previous, next] = [neighbourOf(cues, index, -1), neighbourOf(cues, index, 1)];
  return html`
    <div class="practice-cue-local">
      <label>原声速度 ${rateSelect()}</label>
      <button type="button" data-practice-hide="${index}" aria-pressed="${String(hidden)}">${hideLabel(hidden)}</button>
    </div>
    <div class="sentence-actions">
      <button type="button" data-cue-play="${index}">▶ 本段原声</button>
      <button type="button" data-practice-loop="${index}" aria-pressed="${String(loops)}">${loopLabel(loops)}</button>
      <button type="button" class="sentence-shadow-btn" data-cue-shadow="${index}"
        aria-label="跟读第 ${cues[index]!.number} 段">🎙 跟读</button>
    </div>
    <p class="practice-excerpt-status" data-excerpt-status="${index}" role="status" hidden></p>
    <div class="practice-cue-secondary">
      <button type="button" data-practice-select="${previous}" ${!cues[previous] && 'disabled'}>上一段</button>
      <button type="button" data-lesson-mark="${index}" data-lesson-status="hard"
        aria-pressed="${String(isHard)}">${isHard ? '已加入复习' : '没听清'}</button>
      <button type="button" data-practice-select="${next}" ${!cues[next] && 'disabled'}>下一段</button>
    </div>
    ${moreTools(index, [cues[previous], cues[next]])}`;
};

/**
 * The last element must stay completely empty, without even a space: `markCard` takes any child in
 * it as a sign that the tools are there, and would never add them. The attributes carry the index,
 * which counts from 0, while the reader sees `number`.
 */
export const cardContent = ({ number, start, en, zh }: LearnCue, index: number, { words }: LearnPorts): Markup => {
  // Hidden text is still written into the card, so that showing it later only flips attributes.
  // Either the text or the covering note is visible, never both.
  const hidden = cueTextHidden(index);
  return html`
    <button type="button" class="practice-cue-select" data-practice-select="${index}" aria-expanded="false"
      aria-controls="practice-actions-${index}">第 ${number} 段 · ${timeLabel2(start)} <span>选择练习</span></button>
    <p lang="en" data-cue-text ${hidden && 'hidden'}>${words.clickableText(en, index, 'sentence')}</p>
    <p data-cue-text ${hidden && 'hidden'}>${zh}</p>
    <p class="lt-covered" ${!hidden && 'hidden'}>文字已隐藏 · 可点击“显示本段文字”核对</p>
    <div class="practice-cue-controls" id="practice-actions-${index}" hidden></div>`;
};

/**
 * Needs a card that already has its tools, because the hide button comes from `cardTools` and not
 * from `cardContent`.
 */
export const showCardText = (card: HTMLElement, hidden: boolean): void => {
  for (const text of findAll(card, '[data-cue-text]')) text.hidden = hidden;
  partOf(card, '.lt-covered').hidden = !hidden;
  const button = partOf(card, '[data-practice-hide]');
  showAttribute(button, 'aria-pressed', hidden);
  showText(button, hideLabel(hidden));
};

/** Notes which sentence is looped, -1 for none, and shows it on every loop button. */
export const showLoop = (index: number): void => {
  // Cards without tools have no loop button to update. They read this value when `cardTools` draws
  // them, so it has to be stored as well as shown.
  state.practiceLoopIndex = index;
  for (const button of findAll(document, '[data-practice-loop]')) {
    // Indexes start at 0, so -1 matches no button and all of them return to "↻ 循环". Going from 2
    // to 4 resets button 2 and marks button 4 in the same pass.
    const loops = Number(button.dataset.practiceLoop) === index;
    showAttribute(button, 'aria-pressed', loops);
    showText(button, loopLabel(loops));
  }
};

/**
 * The index is taken before echoes are dropped: if sentence 1 is an echo, the cards carry 0 and 2.
 * They start blank, and `fullscreenCardContent` fills them as they come near.
 */
export const renderFullscreenCueCards = (cues: readonly LearnCue[]): Markup[] =>
  cues.flatMap(({ isEcho }, index) =>
    isEcho ? [] : html`<article class="fullscreen-cue-card" data-cue="${index}"></article>`,
  );

/**
 * A sentence without Chinese has an empty `zh`, and gets no empty paragraph.
 */
export const fullscreenCardContent = ({ start, en, zh }: LearnCue): Markup =>
  html`<b lang="en">${en}</b>${zh && html`<p>${zh}</p>`}<small>${timeLabel2(start)}</small>`;
