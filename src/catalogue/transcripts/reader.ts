// The transcript reader: one course's transcript as bilingual text on a page of its own, or as its PDFs.

import type { Commands } from '../../core/clicks';
import { findAll, focusQuietly, jumpTo } from '../../core/elements';
import { isCatalogAwaited } from '../../core/learning/courses';
import { classes, html, type Markup } from '../../core/markup';
import { transcriptBackRoute } from '../../core/routing/return_routes';
import { v3Enabled } from '../../core/shell/appearance';
import { catControlsEnabled } from '../../core/shell/control_icons';
import { appShell } from '../../core/shell/frame';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { documentReaderMarkup } from '../documents/reader_view';
import { mediaUrl, originalDocumentUrl } from '../media_address';
import { forgetText, keptText } from './bilingual_text';
import {
  byline,
  emptyCard,
  hasText,
  isPodcast,
  NOT_LOADED,
  transcriptCourse,
  transcriptCover,
  type TranscriptItem,
} from './entries';
import { readingSettingsMarkup, readingStyle, updateReadingPreferences } from './reading_preferences';
import { transcriptMeta, type TranscriptMeta, type TranscriptPdfEntry } from './transcript_index';

/**
 * Routes not named here get the label for the transcript list in `textPage`.
 */
const backLabels: Partial<Record<string, string>> = { home: '返回今天', library: '返回资源库' };

const languages = { english: '只看英文', bilingual: '中英对照' };

/**
 * The keys travel as `data-mode` to `setTranscriptReadingMode`, and their order is the order of
 * the tabs.
 */
const readingModes = { text: '双语文本', pdf: 'PDF 原稿' };

/**
 * Both halves are needed, so an index entry without its course counts as no transcript at all, and
 * the other way round.
 */
const currentItem = (): TranscriptItem | undefined => {
  const [meta, course] = [transcriptMeta(state.currentId), transcriptCourse(state.currentId)];
  return meta && course && { meta, course };
};

/**
 * Every mode except "pdf" means text, so an unset choice opens the text. An entry without a text
 * goes to the PDF page whatever the mode says.
 */
const showsText = ({ meta }: TranscriptItem): boolean => hasText(meta) && state.transcriptReadingMode !== 'pdf';

/** Which surface the learner is reading, for `syncReadingSurface`. */
export const readingSurface = (): 'text' | 'pdf' | undefined => {
  // The first condition that fails ends the chain, so neither another view, a signed-out learner
  // nor a startup error leaves a reading surface marked.
  const item = state.view === 'transcript' && state.authed && !state.startupError && currentItem();
  if (!item) return undefined;
  // Text is asked first, so a PDF flag that is still set does not count while the text page is
  // shown. The PDF page with its dialog closed has no surface of its own.
  if (showsText(item)) return 'text';
  return state.transcriptPdfOpen ? 'pdf' : undefined;
};

const titleBlock = ({ meta, course }: TranscriptItem): Markup => html`
  <header class="transcript-title">
    <p>${byline(meta)}</p>
    <h1>${meta.title}</h1>
    <button type="button" data-action="openTranscriptSource" data-course="${course.id}">返回视频</button>
  </header>`;

/**
 * One flag sets both the class and `aria-pressed`, so that what is seen and what a screen reader
 * says cannot differ.
 */
const pressedIf = (chosen: boolean, className = ''): Markup =>
  html`class="${classes(className, chosen && 'active')}" aria-pressed="${String(chosen)}"`;

const languageButtons = (): Markup[] =>
  Object.entries(languages).map(
    ([language, label]) => html`
      <button type="button" data-action="setTranscriptLanguage" data-language="${language}"
        ${pressedIf(language === state.transcriptLanguage)}>${label}</button>`,
  );

/** An empty place for the sentences, which `mountTranscriptSegments` fills, or the reason why there are none. */
const segmentsOrStatus = ({ course }: TranscriptItem): Markup => {
  // No kept text means that it is still loading, while a kept text without sentences means that
  // there is none to show. An error message takes the place of both and is the only case with a
  // retry button.
  const text = keptText(course.id);
  if (text?.segments.length) return html`<div class="transcript-segments"></div>`;
  const status = text ? '这篇文稿暂时没有可用的双语文本，可切换 PDF 原稿。' : '正在加载双语文本…';
  return html`
    <div class="v3-empty" role="status">
      <p>${state.transcriptTextError || status}</p>
      ${
        state.transcriptTextError &&
        html`<button type="button" class="v3-secondary" data-action="retryTranscript">重新加载文本</button>`
      }
    </div>`;
};

/**
 * The default is worked out at each call, so the back button follows the present return route.
 * Other code finds its way by the class names here: `mountTranscriptSegments` looks for
 * `immersive-reader`, and `updateReadingPreferences` rewrites the style of
 * `transcript-reader-document`.
 */
const textPage = (item: TranscriptItem, backRoute = transcriptBackRoute()): Markup => html`
  <main class="immersive-reader">
    <header class="transcript-toolbar">
      <button type="button" data-route="${backRoute}" aria-label="${backLabels[backRoute] ?? '返回文稿列表'}">‹ 返回</button>
      <span>双语精读</span>
      <button type="button" data-action="setTranscriptReadingMode" data-mode="pdf">${readingModes.pdf}</button>
    </header>
    <div class="${classes('transcript-reader-layout', state.transcriptLanguage === 'english' && 'english-only')}">
      <div class="transcript-reader-document" style="${readingStyle()}">
        ${titleBlock(item)}
        <div class="transcript-controls">
          <p>配套双语文稿 · 约 ${item.meta.readingMinutes || 1} 分钟</p>
          ${languageButtons()}
        </div>
        ${readingSettingsMarkup()}${segmentsOrStatus(item)}
      </div>
    </div>
  </main>`;

const deadEnd = (message: string): Markup => html`
  <article class="v3-card v3-empty">
    <h1>${message}</h1>
    <button type="button" class="v3-secondary" data-route="transcripts">返回文稿精读</button>
  </article>`;

/**
 * An entry without a list of documents gets a single one made from its own fields. The result is
 * therefore never empty, which `pdfPage` relies on when it falls back to the first.
 */
const pdfsOf = ({ documents, documentLabel, pdfPath }: TranscriptMeta): TranscriptPdfEntry[] =>
  documents?.length ? documents : [{ kind: 'bilingual-transcript', label: documentLabel || '中英双语文稿', pdfPath }];

/**
 * These tabs are drawn on the PDF page alone, so the PDF tab is the pressed one without a look at
 * the state.
 */
const modeTabs = (): Markup => html`
  <nav class="transcript-modes" aria-label="文稿阅读方式">
    ${Object.entries(readingModes).map(
      ([mode, label]) => html`
        <button type="button" ${pressedIf(mode === 'pdf', 'v3-tab')} data-action="setTranscriptReadingMode"
          data-mode="${mode}">${label}</button>`,
    )}
  </nav>`;

/**
 * The active PDF is compared as an object, not by kind, so one tab is pressed even if two PDFs
 * share a kind or have none.
 */
const pdfTabs = (pdfs: readonly TranscriptPdfEntry[], active: TranscriptPdfEntry): Markup => html`
  <nav class="transcript-kinds" aria-label="选择配套 PDF">
    ${pdfs.map(
      (pdf) => html`
        <button type="button" ${pressedIf(pdf === active, 'v3-chip')} data-action="setTranscriptDocument"
          data-kind="${pdf.kind}">${pdf.label || pdf.title || 'PDF 文稿'}</button>`,
    )}
  </nav>`;

/**
 * The PDF's own figures go before those of the entry, and 0 counts as missing: with 0 pages on the
 * PDF and 12 on the entry, 12 is shown.
 */
const hero = ({ meta, course }: TranscriptItem, pdf: TranscriptPdfEntry): Markup => {
  const badge = isPodcast(meta) ? '播客听力文稿' : '双语精读';
  const cover = transcriptCover(course);
  return html`
    <button type="button" class="transcript-hero" data-action="openTranscriptPdf" aria-haspopup="dialog"
      aria-label="打开${pdf.label || badge} PDF">
      <span class="transcript-hero-page">${cover && html`<img src="${cover}" alt="">`}<small>${badge}</small></span>
      <span class="transcript-hero-copy">
        <small>READ · CHECK · LISTEN</small>
        <strong>先读懂整篇，<br>再回原声里验证。</strong>
        <span>当前 PDF <b>${pdf.pageCount || meta.pageCount || 1} 页</b></span>
        <span>预计阅读 <b>${pdf.readingMinutes || meta.readingMinutes || 1} 分钟</b></span>
      </span>
      <span class="transcript-hero-open">打开 PDF 原稿 <span aria-hidden="true">→</span></span>
    </button>`;
};

const pdfDialog = ({ title = '' }: TranscriptMeta, { label }: TranscriptPdfEntry, address: string): Markup => html`
  <dialog class="transcript-pdf-dialog" aria-label="${title} PDF 原稿">
    ${documentReaderMarkup(address, `${title} ${label || 'PDF 文稿'}`, { simple: true })}
  </dialog>`;

const pdfPage = (item: TranscriptItem): Markup => {
  const { meta, course } = item;
  const pdfs = pdfsOf(meta);
  // The chosen kind may come from another transcript, so a kind that this one lacks selects the
  // first PDF.
  const pdf = pdfs.find(({ kind }) => kind === state.transcriptDocumentKind) ?? pdfs[0]!;
  const address = originalDocumentUrl(course, pdf, { enabled: v3Enabled(), fallback: mediaUrl(pdf.pdfPath) });
  // Without an address the page ends here, before it offers a button and a dialog that would have
  // nothing to open.
  if (!address) return deadEnd('这份 PDF 暂时无法打开');
  return html`
    <section class="transcript-pdf">
      ${
        !catControlsEnabled() &&
        html`<button type="button" class="transcript-back" data-route="transcripts" aria-label="返回文稿列表">‹</button>`
      }
      ${titleBlock(item)}${hasText(meta) && modeTabs()}${pdfs.length > 1 && pdfTabs(pdfs, pdf)}${hero(item, pdf)}
      <button type="button" class="v3-secondary transcript-download" data-action="memberDownloads"
        data-course="${course.id}" aria-haspopup="dialog">下载学习资料</button>
    </section>
    ${state.transcriptPdfOpen && pdfDialog(meta, pdf, address)}`;
};

/**
 * Loading goes before the error, which stays in the state during a new attempt. Only when neither
 * applies is the transcript reported as not found, with a way back to the list.
 */
const whyNoTranscript = (): Markup => {
  if (state.transcriptIndexLoading || isCatalogAwaited()) return emptyCard('正在加载文稿…');
  return state.transcriptError ? emptyCard(NOT_LOADED) : deadEnd('没有找到这篇文稿');
};

/** A known transcript stays on screen while the index is read again. */
export const renderTranscriptReader = (): Markup => {
  const item = currentItem();
  // The text page brings its own toolbar and stands outside the app shell, while the PDF page and
  // the messages are framed by it.
  if (item && showsText(item)) return textPage(item);
  return appShell(item ? pdfPage(item) : whyNoTranscript());
};

/**
 * Most of these commands change the state and redraw. Typography and language alter the open page
 * instead, so that the reader keeps its rows and its place.
 */
export const transcriptReaderCommands: Commands = {
  setTranscriptTypography: updateReadingPreferences,
  setTranscriptReadingMode: ({ dataset }) => {
    state.transcriptReadingMode = dataset.mode === 'pdf' ? 'pdf' : 'text';
    // The two modes are pages of different length, so a scroll position from one means nothing in
    // the other.
    jumpTo(0);
    render();
  },
  setTranscriptDocument: ({ dataset }) => {
    state.transcriptDocumentKind = dataset.kind ?? '';
    // Everything drawn from the chosen PDF changes with it: the pressed tab, the page and minute
    // figures and the address in the dialog.
    render();
  },
  // Without a redraw, the class on the layout and the state of the buttons have to be set here, in
  // step with what `textPage` and `languageButtons` would write.
  setTranscriptLanguage: (button) => {
    state.transcriptLanguage = button.dataset.language === 'english' ? 'english' : 'bilingual';
    button
      .closest('.transcript-reader-layout')
      ?.classList.toggle('english-only', state.transcriptLanguage === 'english');
    for (const other of findAll(document, '[data-action="setTranscriptLanguage"]')) {
      // `toggle` returns whether the class is now present, and that same answer goes into
      // `aria-pressed`.
      other.setAttribute('aria-pressed', String(other.classList.toggle('active', other === button)));
    }
  },
  // The dialog is in the markup only while this flag is set, and `readingSurface` reads the same
  // flag.
  openTranscriptPdf: () => {
    state.transcriptPdfOpen = true;
    render();
  },
  closeTranscriptPdf: () => {
    state.transcriptPdfOpen = false;
    render();
    // The redraw takes the dialog away, so the focus goes back to the button that opened it.
    focusQuietly(document.querySelector<HTMLElement>('.transcript-hero'));
  },
  retryTranscript: () => {
    // `mountTranscriptSegments` asks for a text only when none is kept and no error stands, so
    // forgetting has to come before the redraw.
    forgetText(state.currentId);
    render();
  },
};
