// Opens the pages of the legacy interface and filters its library. Every time includes the browser's layout.

import { partOf } from '../../../src/core/elements';
import { wait } from '../../../src/core/lifetime';
import { replaceHash } from '../../../src/core/routing/page_address';
import { median, timeOf } from '../timing';

const ROUNDS = 11;
/**
 * Neighbouring rounds always type something different. With 11 rounds the list starts over at
 * rounds 5 and 10.
 */
const QUERIES = ['e', '新闻', 'whales', '2026', 'no such thing'];

/**
 * The event is sent by hand because its listeners then run at once, within the measured time.
 */
const open = (route: string): void => {
  replaceHash(route);
  window.dispatchEvent(new HashChangeEvent('hashchange'));
};

/**
 * Preparation and the pause after it are not timed; the pause lets work left over from the round
 * before run out.
 */
const timeRounds = async (work: (round: number) => void, prepare?: () => void): Promise<number> => {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    prepare?.();
    await wait(50);
    times.push(timeOf(() => work(round)));
  }
  return median(times);
};

/**
 * Returns to the levels before each round, so that every opening is a real change of page.
 */
const timeOpening = (route: string) =>
  timeRounds(
    () => open(route),
    () => open('levels'),
  );

const type = (round: number): void => {
  const field = partOf<HTMLInputElement>(document, '#searchInput');
  field.value = QUERIES[round % QUERIES.length]!;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};

/**
 * The library is opened last, because typing and choosing a category need it on the page.
 */
export const measure = async () => ({
  home: await timeOpening('home'),
  'a path': await timeOpening('path/global-news-ielts-bridge'),
  library: await timeOpening('library'),
  'a letter typed': await timeRounds(type),
  'a category chosen': await timeRounds(() => partOf(document, '[data-topic="新闻与世界"]').click()),
});
