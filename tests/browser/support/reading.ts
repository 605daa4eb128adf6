// What the journeys through transcripts, PDFs and downloads share.

import { visit, type Device } from './harness';
import { lighthouse } from './player';

export const DOCUMENT_ADDRESS = '**/api/v3/source/learn/document?*';

export const visitPdfPage = async (device: Device): Promise<void> => {
  await visit(device, `transcript/${lighthouse.id}`);
  await device.click('[data-mode="pdf"]');
};

/** How many pixels of the shown page are dark, within a band given in fractions of its height. */
export const inkOnPage = (device: Device, from = 0, to = 1): Promise<number> =>
  device.$eval(
    '.document-reader canvas',
    (canvas: HTMLCanvasElement, band) => {
      const { width, height } = canvas;
      const { data } = canvas
        .getContext('2d')!
        .getImageData(0, band.from * height, width, (band.to - band.from) * height);
      return data.filter((level, place) => place % 4 === 0 && level < 220).length;
    },
    { from, to },
  );

interface SavedFile {
  name: string;
  text: string;
}

/** Takes the place of the browser's own saving, which the oldest one does not report. Call it before the visit. */
export const catchSavedFiles = async (device: Device): Promise<() => Promise<SavedFile[]>> => {
  await device.addInitScript(() => {
    const saved: Promise<SavedFile>[] = [];
    Object.assign(window, { saved });
    HTMLAnchorElement.prototype.click = function () {
      const { download: name, href } = this;
      const read = async () => new Uint8Array(await (await fetch(href)).arrayBuffer());
      saved.push(
        read().then((bytes) => ({ name, text: Array.from(bytes, (byte) => String.fromCharCode(byte)).join('') })),
      );
    };
  });
  return () => device.evaluate<SavedFile[]>('Promise.all(saved)');
};
