// The markup of the transcript's rows, and of the chosen row's tools.

import { timeLabel2 } from '../../core/values/labels';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import { sentenceNumbers, translationOf } from '../../player/cue_lists';
import type { SourcePlayerTools, Subtitles } from '../player_record';
import type { Language } from '../preferences';
import { playbackRateOptions } from './settings';
import { wordTokens } from './word_tokens';

const NO_ROWS = '本期暂无独立字幕，可继续观看原片。';

const emptyTexts: Record<Subtitles['load'], string> = {
  idle: NO_ROWS,
  loading: '字幕正在载入…',
  loaded: NO_ROWS,
  failed: '字幕暂时未能载入，请重试播放以重新获取。',
};

export const BLOCK_SIZE = 25;

/** Blank blocks with room for so many rows. A block is filled when the reader comes near. */
export const blankBlocks = ({ load, rows }: Subtitles, count: number): MarkupValue => {
  if (rows.length === 0) return html`<p class="v3-transcript-empty">${emptyTexts[load]}</p>`;
  if (count === 0) return html`<p data-v3-difficult-empty>本期还没有标记难句。选择一句，点击“没听清”即可加入复习。</p>`;
  return Array.from({ length: Math.ceil(count / BLOCK_SIZE) }, (_, block) => {
    return html`<div class="v3-source-cue-block" style="--rows: ${Math.min(BLOCK_SIZE, count - block * BLOCK_SIZE)}"></div>`;
  });
};

export const blankRow = (index: number): Markup =>
  html`<article class="v3-source-cue-row" data-v3-practice-row="${index}"></article>`;

const readButton = (index: number): Markup =>
  html`<button type="button" data-v3-practice-read="${index}" aria-haspopup="dialog" aria-expanded="false">跟读</button>`;

const rowActions = (index: number, text: string, tools: SourcePlayerTools): Markup => html`
  <div class="v3-cue-actions">
    <button type="button" data-v3-practice-word="${index}" aria-haspopup="dialog" aria-expanded="false"
      ${!/[a-z]/i.test(text) && 'disabled'}>点读词语</button>
    <button type="button" data-v3-practice-listen="${index}">播放本句</button>
    ${tools.speaking && readButton(index)}
  </div>`;

export const rowContent = (
  { rows, chinese }: Subtitles,
  index: number,
  language: Language,
  tools: SourcePlayerTools = {},
): Markup => {
  const cue = rows[index]!;
  const number = sentenceNumbers(rows)[index]!;
  return html`
    <header>
      <button type="button" data-source-cue="${cue.start}"
        title="从这里继续播放">第 ${number} 段 · ${timeLabel2(cue.start)}</button>
      <button type="button" data-v3-practice-select="${index}" aria-expanded="false">选择练习</button>
    </header>
    <div class="v3-cue-copy">
      ${language !== 'zh' && html`<p lang="en">${wordTokens(cue.text, index)}</p>`}
      ${language !== 'en' && html`<p class="v3-source-translation" lang="zh">${translationOf(cue, chinese)}</p>`}
    </div>
    <p data-v3-practice-concealed hidden>本段文字已隐藏，先听一遍。</p>
    ${rowActions(index, cue.text, tools)}
    <div data-v3-practice-tools hidden></div>`;
};

/** Written when a row is first chosen: a long episode has a thousand rows, and few are ever practised. */
export const practiceTools = (index: number, tools: SourcePlayerTools = {}): Markup => html`
  <label>原声倍速<select data-v3-practice-speed="${index}">${playbackRateOptions()}</select></label>
  <button type="button" data-v3-practice-hide="${index}">隐藏本段文字</button>
  <button type="button" class="${catButtonClass()}" data-v3-practice-loop="${index}" aria-pressed="false">
    ${catButtonContent('loop', '单句循环')}
  </button>
  <button type="button" class="${catButtonClass()}" data-v3-practice-move="-1">
    ${catButtonContent('previous', '上一段')}
  </button>
  ${tools.study && html`<button type="button" data-v3-practice-hard="${index}" aria-pressed="false">没听清</button>`}
  <button type="button" class="${catButtonClass()}" data-v3-practice-move="1">
    ${catButtonContent('next', '下一段')}
  </button>
  <details class="v3-fold">
    <summary>前后文与更多</summary>
    <button type="button" data-v3-practice-continue="${index}">从这里继续看</button>
    <button type="button" data-v3-practice-speak="${index}">机器点读</button>
    ${tools.study && html`<button type="button" data-v3-practice-understood="${index}">已经听懂</button>`}
  </details>`;
