// The small pieces of markup that the word page and its workshop share.

import { momentLabel } from '../core/values/device_days';
import { classes, html, type Markup, type MarkupValue } from '../core/markup';
import type { WordRow } from './rules/word_rows';

interface Traits {
  look?: string;
  /** Further data attributes, named without "data-". */
  data?: Record<string, string | number>;
  /** For a button whose content does not say what it does. */
  label?: string;
  /** The ids of the elements that a screen reader reads after the button's name. */
  describedBy?: string;
  pressed?: boolean;
  disabled?: boolean;
}

const buttonsMarked =
  (marker: string) =>
  (
    command: string,
    content: MarkupValue,
    { look, data = {}, label, describedBy, pressed, disabled }: Traits = {},
  ): Markup => {
    const attributes = [
      ...Object.entries(data).map(([name, value]) => html` data-${name}="${value}"`),
      look && html` class="${look}"`,
      label && html` aria-label="${label}"`,
      describedBy && html` aria-describedby="${describedBy}"`,
      pressed !== undefined && html` aria-pressed="${String(pressed)}"`,
      disabled && ' disabled',
    ];
    return html`<button type="button" ${marker}="${command}"${attributes}>${content}</button>`;
  };

/** A button for the page's own commands. */
export const action = buttonsMarked('data-vw');

/** A button for the workshop's commands. */
export const workshopAction = buttonsMarked('data-ws');

export const primary: Traits = { look: 'v3-primary' };
export const secondary: Traits = { look: 'v3-secondary' };
export const link: Traits = { look: 'v3-link' };
export const back: Traits = { look: 'vw-back' };

/** For the button below a word. It gets the focus, and a screen reader reads the word and its meaning with it. */
export const belowWord: Traits = { ...primary, describedBy: 'vw-term vw-meaning' };

export const playLabel = (label = ''): Markup => html`<span aria-hidden="true">▶</span>${label && ` ${label}`}`;

export const backLabel = (label: string): Markup => html`<span aria-hidden="true">‹</span> ${label}`;

export const statusLine = (message: string, look = ''): MarkupValue =>
  message && html`<p class="${classes(look, 'v3-notice')}" role="status">${message}</p>`;

/** Shown in place of the saved words until they have been read. */
export const unreadWords = (loading: boolean): Markup => html`
  <h2>${loading ? '正在读取你的词本…' : '词本暂时未同步'}</h2>
  <p>已有记录会保留，连接恢复后继续。</p>${action('sync', '重新同步', secondary)}`;

export const figures = (counts: [label: string, count: string | number][], look = ''): Markup =>
  html`<dl ${look && html`class="${look}"`}>${counts.map(([label, count]) => html`<div><dt>${label}</dt><dd>${count}</dd></div>`)}</dl>`;

export const fold = (summary: string, content: MarkupValue): Markup =>
  html`<details class="v3-fold"><summary>${summary}</summary>${content}</details>`;

export const stars = (count: number): Markup =>
  html`<span role="img" aria-label="${count} 星">${'★'.repeat(count)}<i>${'☆'.repeat(3 - count)}</i></span>`;

/** The class for a long word, which is shown smaller than others. */
export const lookOfTerm = (term = ''): MarkupValue => /\S{14}/.test(term) && html`class="is-long"`;

/** The phone must not correct or complete the word that is being tested. */
export const spellingField = (id: string, name: string, typed: string): Markup => html`
  <label for="${id}">英文拼写</label>
  <input id="${id}" name="${name}" lang="en" maxlength="160" autocomplete="off" autocapitalize="none"
    autocorrect="off" spellcheck="false" placeholder="输入英文" value="${typed}">`;

/** The place for a recorder, which stays as long as the word is shown. */
export const recorderPlace = (cardId: string): Markup => html`<div data-vw-recorder="${cardId}"></div>`;

const cats = {
  reading: 'assets/v3/learning-cats/read.png',
  listening: 'assets/v3/learning-cats/listen.png',
  proud: 'assets/cat-ui/cat-proud.png',
  hero: 'assets/cat-ui/cat-hero.png',
};

export const cat = (pose: keyof typeof cats): Markup => html`<img data-cat="${pose}" src="${cats[pose]}" alt="">`;

/** For a word that is due, a text in place of a date in the past. */
export const nextReview = ({ due, value }: Pick<WordRow, 'due' | 'value'>): string =>
  due ? '现在就可以' : momentLabel(value.dueAt ?? 0);
