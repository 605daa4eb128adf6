// Prints markup to a document. Its pages are A4 unless the style has another size for them.

import type { Browser } from 'playwright-core';
import { markupText, type Markup } from '../src/core/markup';

/** The time of printing would make every run change the file. Its stand-in is equally long, so offsets still hold. */
const withoutPrintTime = (pdf: Buffer) =>
  Buffer.from(pdf.toString('latin1').replace(/\(D:\d{14}/g, '(D:20260101000000'), 'latin1');

export const printPdf = async (browser: Browser, markup: Markup, style: string): Promise<Buffer> => {
  const page = await browser.newPage();
  await page.setContent(markupText(markup));
  await page.addStyleTag({ content: style });
  const margin = { top: '18mm', right: '20mm', bottom: '18mm', left: '20mm' };
  return withoutPrintTime(await page.pdf({ format: 'A4', preferCSSPageSize: true, margin }));
};
