// The PDF reader's markup, in its full form and in the simple one for a dialog, and the state of its controls.

import { findAll, partOf } from '../../core/elements';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import type { TextBlock } from './page_text';
import { MAX_ZOOM, MIN_ZOOM, zoomLabel, type ReaderPosition } from './position';

export const LOADING = '正在加载文档…';
export const RELOAD = '重新加载';

/**
 * Each control starts out disabled, because the markup is drawn before a document is open.
 * `showControls` enables it once there are pages. A label is passed where the text alone is a sign
 * such as "−".
 */
const control = (action: string, text: string, label?: string): Markup => html`
  <button type="button" data-pdf-action="${action}" ${label && html`aria-label="${label}"`} disabled>${text}</button>`;

/**
 * Both forms of the reader share these controls, so `showControls` can rely on finding the page
 * field and the total in either of them.
 */
const pageControls = (): Markup => html`
  ${control('previous', '‹ 上一页')}
  <span>
    第<input type="number" data-pdf-page min="1" value="1" inputmode="numeric" aria-label="跳转页码" disabled>
    /<span data-pdf-total>—</span>页
  </span>
  ${control('next', '下一页 ›')}`;

const fullControls = (title: string): Markup => html`
  <header class="document-reader-head">
    <b>${title}</b><button type="button" data-pdf-action="expand" aria-label="关闭独立阅读">关闭</button>
  </header>
  <div class="document-reader-controls" role="group" aria-label="文档翻页与缩放">
    <div class="document-reader-pages">${pageControls()}</div>
    <div class="document-reader-zoom">
      ${control('zoom-out', '−', '缩小文档')}
      <output data-pdf-zoom aria-label="缩放比例">100%</output>
      ${control('zoom-in', '＋', '放大文档')}${control('fit', '适应宽度')}
      <button type="button" data-pdf-action="text" aria-pressed="false" disabled>文字阅读</button>
      <button type="button" data-pdf-action="expand" aria-label="独立查看文档">独立查看</button>
    </div>
  </div>`;

/**
 * The back button carries `data-action` instead of `data-pdf-action`, so `showControls` never
 * disables it and the learner can leave while nothing is open. This form has no zoom controls.
 */
const simpleControls = (): Markup => html`
  <header class="document-reader-head">
    <button type="button" data-action="closeTranscriptPdf" aria-label="返回 PDF 原稿">‹ 返回</button>
  </header>
  <nav class="document-reader-pages" aria-label="PDF 翻页">${pageControls()}</nav>`;

/** A placeholder, which any view may hold. `mountDocumentReader` brings it to life after each redraw. */
export const documentReaderMarkup = (url: string, title: string, { simple = false } = {}): Markup => html`
  <section class="${classes('document-reader', simple && 'document-reader-simple')}" data-pdf-url="${url}"
    aria-label="${title}">
    ${simple ? simpleControls() : fullControls(title)}
    <div class="document-reader-news">
      <p class="document-reader-status" role="status" aria-live="polite">${LOADING}</p>
      <button type="button" class="document-reader-retry" data-pdf-action="retry" hidden>${RELOAD}</button>
    </div>
    <div class="document-reader-viewport" role="group" tabindex="0"
      aria-label="${simple ? 'PDF 文稿，可滚动、双击放大及双指缩放' : '文档阅读区域，可上下滚动；放大后可左右滑动'}">
      <div class="document-reader-sheet"></div>
      <div class="document-reader-text" role="region" tabindex="0" aria-label="本页文字" hidden></div>
    </div>
    ${!simple && html`<p class="document-reader-hint">点击文档可独立查看；用上方按钮翻页或放大，放大后可左右滑动。</p>`}
  </section>`;

/**
 * A page without blocks gives a sentence instead of an empty list, so that the text region is not
 * left blank for a scanned page.
 */
export const pageTextMarkup = (blocks: readonly TextBlock[]): MarkupValue =>
  blocks.length === 0
    ? '此页为图像或没有可提取文字。请使用原图查看；文字阅读暂不可用。'
    : blocks.map(({ text, isHeading }) => (isHeading ? html`<h2>${text}</h2>` : html`<p>${text}</p>`));

/** `pages` is 0 while no document is open. */
export const showControls = (section: HTMLElement, { page, zoom }: ReaderPosition, pages: number): void => {
  // The keys must match the `data-pdf-action` values in the markup. On page 1 of 3 only `previous`
  // is exhausted among the page buttons, on page 3 only `next`; a document of one page exhausts
  // both.
  const exhausted: Record<string, boolean> = {
    previous: page <= 1,
    next: page >= pages,
    'zoom-out': zoom <= MIN_ZOOM,
    'zoom-in': zoom >= MAX_ZOOM,
  };
  // The retry button is left out because it has to work while `pages` is 0, which disables the
  // others.
  for (const button of findAll<HTMLButtonElement>(section, '[data-pdf-action]:not([data-pdf-action="retry"])')) {
    // Actions without an entry above, such as `fit` or `text`, give undefined here. The comparison
    // with true makes that false, so they depend on `pages` alone.
    button.disabled = pages === 0 || exhausted[button.dataset.pdfAction!] === true;
  }
  // With 0 pages the dash stays in place of a total.
  partOf(section, '[data-pdf-total]').textContent = String(pages || '—');

  const field = partOf<HTMLInputElement>(section, '[data-pdf-page]');
  // `max` falls back to 1, so that it does not drop below the field's `min` of 1 while no document
  // is open.
  Object.assign(field, { disabled: pages === 0, value: String(page), max: String(pages || 1) });
  // The simple form has no zoom output, so this lookup may find nothing, unlike the `partOf`
  // lookups above for parts that both forms have.
  const shownZoom = section.querySelector('[data-pdf-zoom]');
  if (shownZoom) shownZoom.textContent = zoomLabel(zoom);
};
