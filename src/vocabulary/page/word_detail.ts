// One saved word, opened from the list: all that is known of it, a recorder, the note, and a practice of its own.

import { jumpTo } from '../../core/elements';
import { joinMeta } from '../../core/values/labels';
import { html, type Markup } from '../../core/markup';
import { cardCourseTitle } from '../../words/card_texts';
import { action, back, backLabel, link, nextReview, primary, recorderPlace } from '../pieces';
import type { WordRow } from '../rules/word_rows';
import { wordsOf, type Page, type PageCommands } from './page_state';
import { hasVideo, notes, saveNote, showWorkshopMessage, wordContent } from './word_content';

/**
 * Because it draws the word through wordContent, building this screen also reports the word as
 * shown. The back button's label follows the section from which the word was opened.
 */
export const detail = (page: Page, row: WordRow): Markup => {
  const { card, value, note } = row;
  const data = { id: card.id };
  const mark = { look: 'v3-chip', data, pressed: note.unfamiliar };
  return html`
    <section class="vw-detail">
      ${action('back', backLabel(page.ui.section === 'lookup' ? '返回查词' : '返回词本'), back)}
      <article>
        ${wordContent(page, row)}
        <div class="vw-detail-facts">
          ${action('hard', note.unfamiliar ? '取消不熟悉标记' : '标记不熟悉', mark)}
          ${!!value.dueAt && html`<p>下次复习 ${nextReview(row)}</p>`}
        </div>
        <p class="vw-origin">
          ${joinMeta([cardCourseTitle(card) || '手动收藏', card.channel])}
          ${hasVideo(card) && action('source', '回到原句', { ...link, data })}
        </p>
        <h3>听发音，跟读一遍</h3>
        ${recorderPlace(card.id)}${notes(row)}
        <div class="ws-foot">${action('practice', '练这个词', { ...primary, data })}</div>
      </article>
    </section>`;
};

export const detailCommands: PageCommands = {
  // The scroll position is read while the list is still on the screen; the back command needs it
  // later.
  detail: ({ ui }, { id = '' }) => Object.assign(ui, { detail: id, listTop: window.scrollY }),
  // The order is fixed: the detail is cleared, the list is drawn, and then the page jumps. Before
  // the redraw the list is not there to be scrolled to its old place.
  back: ({ ui, render }) => {
    Object.assign(ui, { detail: '' });
    render();
    jumpTo(ui.listTop);
  },
  hard: (page, { id }) => {
    const row = wordsOf(page).rowOf(id);
    // Only the mark is switched. Texts typed into the note form stay unsaved and are kept.
    if (row) saveNote(page, row, { unfamiliar: !row.note.unfamiliar });
  },
  // If the workshop has not become active after this call, its message is shown on the page
  // instead.
  practice: (page, { id = '' }) => {
    page.workshop.practiceWord(id);
    showWorkshopMessage(page);
  },
};
