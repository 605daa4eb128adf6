// Chooses what the word page shows: the workshop's screen, an older group, an open word or one of the sections.

import { html, type Markup, type MarkupValue } from '../../core/markup';
import type { Collection } from '../collection';
import { action, statusLine } from '../pieces';
import { lookupView } from './lookup';
import type { Page } from './page_state';
import { syncBox } from './sync_box';
import { resumeCard, training } from './training_group';
import { detail } from './word_detail';
import { wordList } from './word_list';

const sectionNavigation = ({ ui: { section } }: Page): Markup => html`
  <nav class="vw-section-navigation" aria-label="学习内容">
    ${action('word-home', '系统推荐', { look: 'v3-tab', pressed: section === 'home' })}
    ${action('word-list', '我的收藏', { look: 'v3-tab', pressed: section === 'list' })}
  </nav>`;

const dashboard = (page: Page, words: Collection): MarkupValue => {
  const { ui, workshop } = page;
  if (ui.section === 'home') return workshop.overview(words);
  return ui.section === 'lookup' ? lookupView(page, words) : wordList(page, words);
};

/** What lies over the sections, if anything does. */
const foreground = (page: Page, words: Collection): MarkupValue => {
  const { ui, workshop } = page;
  const screen = workshop.screen(words);
  if (screen) return screen;
  if (ui.session && !ui.paused) return training(page, ui.session, words);
  const opened = ui.detail && words.rowOf(ui.detail);
  // The card may have been deleted on another device.
  if (!opened) ui.detail = '';
  return opened && detail(page, opened);
};

export const pageView = (page: Page, words: Collection): Markup => {
  const { ui } = page;
  const overlay = foreground(page, words);
  return html`
    <div class="vw-page">
      ${!overlay && ui.section !== 'lookup' && sectionNavigation(page)}
      ${statusLine(ui.message, 'vw-message')}
      ${overlay || [ui.session && resumeCard(), dashboard(page, words)]}
      <div data-vw-sync-zone>${syncBox(words)}</div>
    </div>`;
};
