// Page and zoom of a document: their limits, the size at which a page is drawn, and where each document was left.

import { clamp } from '../../core/values/numbers';

export const MIN_ZOOM = 0.8;
export const MAX_ZOOM = 3;

const REMEMBERED_DOCUMENTS = 32;

/** Larger canvases fail silently on phones. */
const MAX_PIXELS = 12_000_000;
const MAX_SIDE = 4096;
const MAX_DENSITY = 3;

export interface ReaderPosition {
  /** From 1. */
  page: number;
  /** A factor on the scale that fits the page to the width. */
  zoom: number;
}

const savedPositions = new Map<string, ReaderPosition>();

export const clampZoom = (zoom: number): number => clamp(Math.round(zoom * 100) / 100, MIN_ZOOM, MAX_ZOOM);

export const clampPage = (page: number, pages: number): number => clamp(Math.round(page), 1, pages);

export const zoomLabel = (zoom: number): string => `${Math.round(zoom * 100)}%`;

/** Canvas pixels for each CSS pixel of a page that is shown at this size. */
export const pixelDensity = (width: number, height: number, deviceRatio: number): number =>
  Math.min(
    deviceRatio || 1,
    MAX_DENSITY,
    Math.sqrt(MAX_PIXELS / (width * height)),
    MAX_SIDE / width,
    MAX_SIDE / height,
  );

export const recallPosition = (key: string): ReaderPosition => ({ page: 1, zoom: 1, ...savedPositions.get(key) });

export const rememberPosition = (key: string, position: ReaderPosition): void => {
  savedPositions.set(key, { ...position });
  const [oldest = ''] = savedPositions.keys();
  if (savedPositions.size > REMEMBERED_DOCUMENTS) savedPositions.delete(oldest);
};
