// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { startAppState, state } from '../state';
import { applyPageState } from './page_state';

test('a redraw of the same view wakes nobody who watches the marks', () => {
  startAppState();
  const observer = new MutationObserver(() => {});
  const attributeFilter = ['data-v3-theme', 'data-view', 'data-skin'];
  // The body carries marks too, hence subtree. An attribute written with its old value still
  // yields a record, so an empty list proves that nothing was written.
  observer.observe(document.documentElement, { subtree: true, attributeFilter });
  applyPageState();
  expect(observer.takeRecords()).toHaveLength(attributeFilter.length);
  applyPageState();
  // takeRecords empties the queue, so each check sees only the latest redraw.
  expect(observer.takeRecords()).toEqual([]);
  state.view = 'library';
  applyPageState();
  expect(observer.takeRecords().map(({ attributeName }) => attributeName)).toEqual(['data-view']);
});
