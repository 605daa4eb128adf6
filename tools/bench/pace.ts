// How much slower this machine is than the one for which the budgets were set, because it is older or busy with other
// work. The budgets in milliseconds are stretched by that.

import type { Browser } from 'playwright-core';
import type { Row } from './measurement';

/** An estimate of the milliseconds that the fixed work takes on that machine, by what the product itself takes on both. */
const usualTime = 450;

/** Runs in an empty page, so that nothing of the product can change its time: some script, and the layout of its text. */
const timeFixedWork = (): number => {
  const start = performance.now();
  for (let round = 0; round < 30; round += 1) {
    const words = Array.from({ length: 5000 }, (_word, place) => `word ${(place * 7919) % 5003}`).sort();
    document.body.textContent = '';
    for (const word of words.slice(0, 1000)) {
      const line = document.createElement('p');
      line.textContent = `${word} stands in a line of its own.`;
      document.body.append(line);
    }
    document.body.getBoundingClientRect();
  }
  return performance.now() - start;
};

/** At least 1: a faster machine gets no smaller budgets. */
export const measureSlowness = async (browser: Browser): Promise<number> => {
  const page = await browser.newPage();
  const time = await page.evaluate(timeFixedWork);
  await page.close();
  return Math.max(1, time / usualTime);
};

/** Only budgets are stretched. A yardstick that was measured in the same run is as slow as we are. */
export const withStretchedBudget = (row: Row, slowness: number): Row =>
  row.unit === 'ms' && row.against?.name === 'budget'
    ? { ...row, against: { ...row.against, value: row.against.value * slowness } }
    : row;
