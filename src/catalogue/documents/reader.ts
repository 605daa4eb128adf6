// The PDF reader, which shows one page at a time. The page has one live reader, and it outlasts redraws.

import { answerClicks } from '../../core/clicks';
import { partOf } from '../../core/elements';
import { createLifetime, createSlot, type Dispose } from '../../core/lifetime';
import { setMarkup } from '../../core/markup';
import type { DeviceHeaders } from '../../core/session/device';
import { listenToZoomGestures } from './gestures';
import { documentLoadError, openDocument } from './loading';
import { clampPage, clampZoom, recallPosition, rememberPosition, zoomLabel } from './position';
import { createPresentation } from './presentation';
import { LOADING, pageTextMarkup, RELOAD, showControls } from './reader_view';
import { readPageText } from './page_text';
import type { DocumentPage, OpenDocument } from './renderer';
import { createSheet, type ZoomAnchor } from './sheet';

/**
 * Added to the zoom factor, so one step leads from 100% to 125%.
 */
const ZOOM_STEP = 0.25;
/**
 * Milliseconds for which the width has to rest before the page is drawn again.
 */
const RESIZE_QUIET = 100;
/** Pixels. A narrower viewport is hidden or collapsed. */
const LEAST_WIDTH = 30;

const TEXT_FAILED = '本页文字暂未提取成功，可以重试或切换原图查看。';

interface ReaderOptions {
  requestHeaders: () => DeviceHeaders;
  /** Different learners leave the same document at different places, which this keeps apart. */
  accountKey: string;
}

/**
 * Decides both where the position is kept and whether a live reader fits a placeholder. As a JSON
 * list, account and address can't run into one another.
 */
const readerKey = (section: HTMLElement, { accountKey }: ReaderOptions): string =>
  JSON.stringify([accountKey, section.dataset.pdfUrl]);

const createReader = (section: HTMLElement, options: ReaderOptions) => {
  const lifetime = createLifetime();
  const key = readerKey(section, options);
  // The simple reader lives in a dialog. It reads no page text, zooms on a double tap, and doesn't
  // expand on a click.
  const simple = section.classList.contains('document-reader-simple');
  const viewport = partOf(section, '.document-reader-viewport');
  const textRegion = partOf(section, '.document-reader-text');
  const sheet = createSheet(viewport, lifetime);
  const presentation = createPresentation(section, lifetime);
  // A copy, so changes reach the remembered position only through rememberPosition.
  const position = recallPosition(key);
  // Holds the end of the latest drawing. Holding another one ends the drawing before it.
  const currentDrawing = createSlot();
  const pendingResize = createSlot();
  let pdf: OpenDocument | undefined;
  let shownPage: DocumentPage | undefined;
  // The viewport width for which the latest drawing was begun, with which resize compares.
  let drawnWidth = 0;

  // Without a label for it, the retry button is hidden.
  const report = (status: string, retryLabel = '') => {
    partOf(section, '.document-reader-status').textContent = status;
    Object.assign(partOf(section, '.document-reader-retry'), {
      hidden: !retryLabel,
      textContent: retryLabel || RELOAD,
    });
  };

  /** The renderer keeps the pictures and commands of each page until they are cleared. */
  const turnTo = (page: DocumentPage) => {
    if (shownPage !== page) shownPage?.cleanup();
    shownPage = page;
  };

  // Shows the page and zoom in position. Each call replaces the drawing in progress, so the code
  // checks after its waits whether it has been overtaken. With no document or in a hidden viewport
  // it does nothing, and a later change of width draws the page.
  const draw = async (anchor?: ZoomAnchor) => {
    if (!pdf || lifetime.ended || viewport.clientWidth < LEAST_WIDTH) return;
    const drawing = createLifetime();
    currentDrawing.hold(drawing.end);
    // Set before the first wait, so that a resize during the drawing is compared with the width
    // now in use.
    drawnWidth = viewport.clientWidth;
    const { page: number, zoom } = position;
    const pages = pdf.numPages;
    showControls(section, position, pages);
    section.dataset.ready = 'false';
    report((textRegion.textContent = `正在显示第 ${number} 页…`));
    try {
      const page = await pdf.getPage(number);
      // An overtaken drawing has to stop before turnTo, which would otherwise clean up the page
      // that the newer one is showing.
      if (drawing.ended) return;
      turnTo(page);
      await sheet.show(page, zoom, `${section.getAttribute('aria-label')}，第 ${number} 页，共 ${pages} 页`, drawing);
      if (anchor && !drawing.ended) sheet.scrollToAnchor(anchor);
      // An empty list is a page without text, or the simple reader. Undefined means that reading
      // the text failed: the picture stays, and only a retry is offered.
      const text = simple ? [] : await readPageText(page).catch(() => undefined);
      if (drawing.ended) return;
      setMarkup(textRegion, text ? pageTextMarkup(text) : TEXT_FAILED);
      Object.assign(section.dataset, { renderedPage: String(number), ready: 'true' });
      report(`第 ${number} / ${pages} 页 · ${zoomLabel(zoom)}`, text === undefined ? '重试本页文字' : '');
      rememberPosition(key, position);
    } catch {
      // Ending a drawing may make it fail. That is no error for the learner, because a newer one
      // has taken over or the reader is gone.
      if (!drawing.ended) report('这一页暂时未能显示，请重新加载。', RELOAD);
    }
  };

  const changePage = (wanted: number) => {
    if (!pdf) return;
    // Page 99 of 12 becomes 12. Typed text that is no number leaves the page as it is, and the
    // drawing below refreshes the controls.
    if (Number.isFinite(wanted)) position.page = clampPage(wanted, pdf.numPages);
    sheet.scrollToCorner();
    void draw();
  };

  const zoomTo = (zoom: number, anchor?: ZoomAnchor) => {
    if (!pdf) return;
    // Changed at once and not after the drawing, so quick presses add up: two from 1 lead to 1.5.
    // At the limits of 0.8 and 3 the zoom stays put.
    position.zoom = clampZoom(zoom);
    void draw(anchor);
  };

  const load = async () => {
    report(LOADING);
    try {
      const opened = await openDocument(section.dataset.pdfUrl ?? '', options.requestHeaders(), lifetime.signal);
      // openDocument leaves it to the caller to destroy the document, so that is tied to the
      // reader's lifetime before anything is drawn.
      lifetime.add(() => void opened.destroy().catch(() => undefined));
      pdf = opened;
      // Goes through changePage because a remembered page may lie beyond the end of the document,
      // and only now is the number of pages known.
      changePage(position.page);
    } catch (failure) {
      // Ending the reader also aborts the load, and then there is nothing left to report to.
      if (lifetime.ended) return;
      report(documentLoadError(failure), RELOAD);
      showControls(section, position, 0);
      // The button that leaves the stand-alone view has just been disabled.
      if (presentation.isExpanded()) presentation.setExpanded(false);
    }
  };

  const resize = () => {
    if (Math.abs(viewport.clientWidth - drawnWidth) < 1) return;
    // Each change of width starts the wait anew. The width is compared again at the end, since it
    // may have returned to the drawn one in the meantime.
    pendingResize.hold(lifetime.after(RESIZE_QUIET, () => viewport.clientWidth !== drawnWidth && void draw()));
  };

  // Retry loads the document again only if it was never opened. Otherwise drawing the current page
  // again is enough.
  answerClicks(section, lifetime, {
    '[data-pdf-action="expand"]': () => presentation.setExpanded(!presentation.isExpanded()),
    '[data-pdf-action="retry"]': () => (pdf ? draw() : load()),
    '[data-pdf-action="previous"]': () => changePage(position.page - 1),
    '[data-pdf-action="next"]': () => changePage(position.page + 1),
    '[data-pdf-action="zoom-out"]': () => zoomTo(position.zoom - ZOOM_STEP),
    '[data-pdf-action="zoom-in"]': () => zoomTo(position.zoom + ZOOM_STEP),
    '[data-pdf-action="fit"]': () => {
      sheet.scrollToCorner();
      zoomTo(1);
    },
    '[data-pdf-action="text"]': (button) => {
      presentation.toggleTextMode(button);
      sheet.scrollToCorner();
    },
    // A click on the page expands the reader, but never shrinks it again.
    canvas: () => !simple && !presentation.isExpanded() && presentation.setExpanded(true),
  });

  const field = partOf<HTMLInputElement>(section, '[data-pdf-page]');
  // Only the named key loses its usual effect, such as the viewport scrolling on PageDown. All
  // others work as before.
  const onKey = (target: HTMLElement, name: string, act: () => void) =>
    lifetime.listen(target, 'keydown', (event: KeyboardEvent) => {
      if (event.key !== name) return;
      event.preventDefault();
      act();
    });
  // After Enter, the browser reports the same change again when the field is left.
  const goToTyped = () => field.value !== String(position.page) && changePage(Number(field.value));
  lifetime.listen(field, 'change', goToTyped);
  onKey(field, 'Enter', goToTyped);
  onKey(viewport, 'PageDown', () => changePage(position.page + 1));
  onKey(viewport, 'PageUp', () => changePage(position.page - 1));
  // The zoom is passed as a function, so that a gesture reads the current value and not the one
  // from the time of mounting.
  const zoomable = { zoom: () => position.zoom, anchorAt: sheet.anchorAt, zoomTo };
  listenToZoomGestures(viewport, zoomable, { doubleTap: simple }, lifetime);

  const sizes = new ResizeObserver(resize);
  sizes.observe(viewport);
  // The position is saved here as well, because draw saves it only once a page is fully shown. A
  // page turned just before leaving would be lost.
  lifetime.add(() => {
    sizes.disconnect();
    currentDrawing.clear();
    rememberPosition(key, position);
  });
  // Comes before loading, since a closed dialog gives the viewport no width and draw would do
  // nothing.
  if (simple) presentation.openDialog();
  void load();

  return {
    key,
    element: section,
    destroy: lifetime.end,
    // Puts the live section, with its canvas and listeners, in place of the new markup. Moving an
    // element loses its scroll position, so that is restored, and the new place may have another
    // width.
    moveTo: (placeholder: HTMLElement): void => {
      placeholder.replaceWith(section);
      if (simple) presentation.openDialog();
      sheet.restoreScroll();
      resize();
    },
  };
};

/**
 * Shared by all calls of mountDocumentReader, so there is at most one reader at a time.
 */
let activeReader: ReturnType<typeof createReader> | undefined;

const destroyReader = (): void => {
  activeReader?.destroy();
  activeReader = undefined;
};

/** The reader ends only if the next screen has no place for it. That is known once the redraw is over. */
const releaseReader: Dispose = () => queueMicrotask(() => !activeReader?.element.isConnected && destroyReader());

/**
 * The live reader moves to a placeholder for the same document and learner. Any other placeholder gets a new reader.
 */
export const mountDocumentReader = (root: ParentNode, options: ReaderOptions): Dispose | undefined => {
  const placeholder = root.querySelector<HTMLElement>('.document-reader');
  // The key of the placeholder is read from its own address, so the same document under another
  // account doesn't match.
  if (placeholder && activeReader?.key === readerKey(placeholder, options)) {
    activeReader.moveTo(placeholder);
  } else {
    // Runs even without a placeholder, so a screen that has none ends the old reader at once.
    destroyReader();
    if (placeholder) activeReader = createReader(placeholder, options);
  }
  // Undefined if no reader is live, so that the caller has nothing to release.
  return activeReader && releaseReader;
};
