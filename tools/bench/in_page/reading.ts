// Runs in the main page: opens PDFs and transcripts as a learner does, and a PDF with the bare renderer.

import { loadRenderer } from '../../../src/catalogue/documents/renderer';
import { partOf } from '../../../src/core/elements';

/** Settles in the task in which the page comes to hold such an element. */
const appears = (selector: string) =>
  new Promise<void>((resolve) => {
    const watcher = new MutationObserver(() => {
      if (!document.querySelector(selector)) return;
      watcher.disconnect();
      resolve();
    });
    watcher.observe(document.body, { subtree: true, childList: true, attributes: true });
  });

const nextPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

const press = async (control: string, awaited: string) => {
  const done = appears(awaited);
  partOf(document, control).click();
  await done;
};

const timeOf = async (work: () => Promise<void>): Promise<number> => {
  const start = performance.now();
  await work();
  await nextPaint();
  return performance.now() - start;
};

export const openInReader = () => timeOf(() => press('.transcript-hero', '[data-ready="true"]'));

export const openBare = (address: string) =>
  timeOf(async () => {
    const [renderer, data] = await Promise.all([loadRenderer(), fetch(address).then((reply) => reply.arrayBuffer())]);
    const page = await (await renderer.getDocument({ data }).promise).getPage(1);
    const viewport = page.getViewport({ scale: (innerWidth - 20) / page.getViewport({ scale: 1 }).width });
    const canvas = Object.assign(document.createElement('canvas'), { width: viewport.width, height: viewport.height });
    await page.render({ canvas, viewport }).promise;
    document.body.prepend(canvas);
  });

/** Opens the PDF, turns so many pages, and closes it. */
export const pageThrough = async (turns: number, direction: 'next' | 'previous'): Promise<void> => {
  await openInReader();
  for (let turn = 0; turn < turns; turn += 1) await press(`[data-pdf-action="${direction}"]`, '[data-ready="true"]');
  partOf(document, '[data-action="closeTranscriptPdf"]').click();
  await nextPaint();
};

/** The longest time for which the page could not have answered, from a tap on a card until its text has settled. */
export const longestTaskOfOpening = async (sentences: number): Promise<number> => {
  const { port1, port2 } = new MessageChannel();
  let last = performance.now();
  let longest = 0;
  port1.onmessage = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
    port2.postMessage(null);
  };
  port2.postMessage(null);
  await press('.transcript-card', `.transcript-segment:nth-child(${sentences})`);
  await nextPaint();
  await nextPaint();
  port1.close();
  return longest;
};
