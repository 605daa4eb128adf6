// Ways to thin out and to reorder a list, each of which leaves the given one as it is, and the orders to sort by.

import { lazy } from './lazy';

/** The first item of each key, in their order. */
export const firstOfEach = <Item>(items: readonly Item[], keyOf: (item: Item) => unknown): Item[] => {
  const seen = new Set<unknown>();
  return items.filter((item) => {
    const key = keyOf(item);
    return !seen.has(key) && seen.add(key);
  });
};

export const shuffled = <Item>(list: readonly Item[], random: () => number = Math.random): Item[] => {
  const copy = [...list];
  for (let index = copy.length - 1; index > 0; index -= 1) {
    const other = Math.floor(random() * (index + 1));
    [copy[index], copy[other]] = [copy[other]!, copy[index]!];
  }
  return copy;
};

/** By the first figure in which they differ. */
export const compareRanks = (one: readonly number[], other: readonly number[]): number => {
  const place = one.findIndex((figure, index) => figure !== other[index]);
  return place < 0 ? 0 : one[place]! - other[place]!;
};

/** By character codes, which is enough for ids and ISO dates. */
export const compareCodes = (one = '', other = ''): number => Number(one > other) - Number(one < other);

// A collator is slow to make, and most visits never need one.
const chineseCollator = lazy(() => new Intl.Collator('zh-CN'));

export const compareChinese = (one = '', other = ''): number => chineseCollator().compare(one, other);
