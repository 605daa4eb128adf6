// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { partOf } from '../core/elements';
import { elementFrom, html, type Markup } from '../core/markup';
import { coverRetryRule, handleCoverError } from './cover_fallback';

/**
 * Puts the markup under a root with the error handler attached, and returns a way to fail its
 * picture by hand, so no real request is needed.
 */
const showCover = (markup: Markup) => {
  const root = elementFrom(markup);
  const image = partOf<HTMLImageElement>(root, 'img');
  // The handler must listen in the capture phase: an event made by `new Event('error')` does not
  // bubble, so the root would otherwise miss it.
  root.addEventListener('error', handleCoverError, true);
  return { root, image, fail: () => image.dispatchEvent(new Event('error')) };
};

test.each<[string, Markup, boolean, string]>([
  ['inside a control', html`<button class="thumb"><img></button>`, true, '封面暂未加载 · 点击进入学习'],
  ['standing alone', html`<div class="thumb"><img></div>`, true, '重试封面'],
  ['of a document', html`<div class="home112-document-cover"><img></div>`, true, ''],
  ['that is no cover', html`<div><img></div>`, false, ''],
])('a failed picture %s', (_, markup, hidden, notice) => {
  const { root, image, fail } = showCover(markup);
  fail();
  // The second failure finds the cover hidden and returns early. Without that check the notice
  // would stand there twice.
  fail();
  expect([image.hidden, root.textContent]).toEqual([hidden, notice]);
});

test('a cover that fails again after a retry offers the retry again', async () => {
  const { root, image, fail } = showCover(html`<div class="thumb"><img></div>`);
  fail();
  // The retry shows the picture again, which the next failure depends on, since a hidden one is
  // ignored.
  await coverRetryRule.act(partOf(root, 'button'), new MouseEvent('click'));
  expect([image.hidden, root.textContent]).toEqual([false, '']);
  fail();
  expect(root.textContent).toBe('重试封面');
});
