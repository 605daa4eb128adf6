// The reader's viewport with the one page that lies in it: drawing it into a canvas, and where it is scrolled to.

import { partOf } from '../../core/elements';
import type { Lifetime } from '../../core/lifetime';
import { clamp } from '../../core/values/numbers';
import { pixelDensity } from './position';
import type { DocumentPage } from './renderer';

/** Pixels around a page at zoom 1, both sides together. */
const MARGIN = 20;
const MIN_WIDTH = 100;

export interface Point {
  x: number;
  y: number;
}

/** A place on the page, in fractions of its sides, and its distance from the viewport's corner. */
export interface ZoomAnchor extends Point {
  screenX: number;
  screenY: number;
}

const fraction = (part: number, whole: number): number => clamp(part / whole, 0, 1);

/** A browser may keep the pixels of a canvas for some time after the element has gone. */
const release = (canvas: HTMLCanvasElement): void => {
  canvas.remove();
  canvas.width = 0;
};

export const createSheet = (viewport: HTMLElement, lifetime: Lifetime) => {
  const sheet = partOf(viewport, '.document-reader-sheet');
  const shownCanvas = () => sheet.querySelector('canvas');
  /** The browser resets the scroll position when the viewport is empty or is moved in the document. */
  let scroll = { left: 0, top: 0 };

  const noteScroll = () => {
    if (viewport.isConnected && shownCanvas()) scroll = { left: viewport.scrollLeft, top: viewport.scrollTop };
  };
  const restoreScroll = () => viewport.scrollTo({ ...scroll, behavior: 'instant' });
  lifetime.listen(viewport, 'scroll', noteScroll, { passive: true });

  return {
    restoreScroll,
    scrollToCorner: () => {
      scroll = { left: 0, top: 0 };
      restoreScroll();
    },

    /** Shows the page until `drawing` ends. That also cancels a drawing that is still under way. */
    show: async (page: DocumentPage, zoom: number, label: string, drawing: Lifetime): Promise<void> => {
      const fit = Math.max(MIN_WIDTH, viewport.clientWidth - MARGIN) / page.getViewport({ scale: 1 }).width;
      const display = page.getViewport({ scale: fit * zoom });
      const density = pixelDensity(display.width, display.height, devicePixelRatio);
      const canvas = document.createElement('canvas');
      Object.assign(canvas, { width: Math.ceil(display.width * density), height: Math.ceil(display.height * density) });
      Object.assign(canvas.style, { width: `${display.width}px`, height: `${display.height}px` });
      canvas.setAttribute('role', 'img');
      canvas.setAttribute('aria-label', label);

      const transform = density === 1 ? undefined : [density, 0, 0, density, 0, 0];
      const task = page.render({ canvas, viewport: display, transform, background: '#ffffff' });
      drawing.add(() => {
        task.cancel();
        noteScroll();
        release(canvas);
      });
      await task.promise;
      if (drawing.ended) return;
      sheet.append(canvas);
      restoreScroll();
    },

    anchorAt: ({ x, y }: Point): ZoomAnchor | undefined => {
      const box = shownCanvas()?.getBoundingClientRect();
      if (!box) return undefined;
      const frame = viewport.getBoundingClientRect();
      const place = { x: fraction(x - box.left, box.width), y: fraction(y - box.top, box.height) };
      return { ...place, screenX: x - frame.left, screenY: y - frame.top };
    },

    scrollToAnchor: ({ x, y, screenX, screenY }: ZoomAnchor): void => {
      const box = partOf(sheet, 'canvas').getBoundingClientRect();
      const frame = viewport.getBoundingClientRect();
      const left = box.left - frame.left + x * box.width - screenX;
      const top = box.top - frame.top + y * box.height - screenY;
      viewport.scrollBy({ left, top, behavior: 'instant' });
    },
  };
};
