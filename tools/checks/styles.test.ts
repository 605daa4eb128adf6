/*
 * Tries the three finders on tiny sheets passed as strings, with no browser or page. The first two
 * tables are a pair: one holds text that must give a finding, the other holds text that must give
 * none, often the same declaration in another order or context. The last two tests compare whole
 * lists, so the order of findings counts there too.
 */
import { expect, test } from 'vitest';
import { missingForFirefox, unfiledIn, unsupportedIn } from './styles';

// A fallback counts only if it stands earlier and is itself supported: `100dvh` before `100vh` is
// still reported, and so are two `aspect-ratio` in a row. In the row with `a, b`, the flex display
// is remembered for each selector, so the later rule for `b` alone is judged as a flex box.
test.for([
  ['a { aspect-ratio: 1 }', 'aspect-ratio in "a"'],
  ['a { aspect-ratio: 1; aspect-ratio: 2 }', 'aspect-ratio'],
  ['a { margin-inline: 0 }', 'margin-inline'],
  ['a { appearance: none }', 'appearance'],
  ['a { overflow: clip }', 'overflow: clip'],
  ['a { height: calc(100dvh - 4px) }', 'the unit dvh'],
  ['a { height: 100dvh; height: 100vh }', 'the unit dvh'],
  ['a { height: 100vh; height: calc(100dvh - var(--nav)) }', 'the unit dvh'],
  ['a { --tint: red; --tint: color-mix(in srgb, red, blue) }', 'color-mix()'],
  ['a { display: inline-flex; gap: 4px }', 'gap in a flex box'],
  ['a, b { display: flex } @media (min-width: 1px) { b { column-gap: 4px } }', 'gap in a flex box in "b"'],
  ['a { display: flex; align-items: end }', 'align-items in a flex box'],
  ['a { scrollbar-width: none }', 'scrollbar-width'],
  ['a:focus-visible { color: red }', ':focus-visible'],
  ['a:not(:has(b)) { color: red }', ':has(b)'],
  ['a:not(.b, .c) { color: red }', ':not(.b,.c)'],
  ['a:not(.b.c) { color: red }', ':not(.b.c)'],
  ['li::marker { color: red }', '::marker'],
  ['@container (min-width: 1px) { a { color: red } }', '@container'],
  ['@media (prefers-contrast: more) { a { color: red } }', '(prefers-contrast)'],
] as const)('finds what is lacking in %s', ([styleText, piece]) => {
  // One finding that contains the piece is enough, so a row may leave out the ending ` in "a"`.
  expect(unsupportedIn(styleText)).toContainEqual(expect.stringContaining(piece));
});

// The counterparts: `100vh` comes first here, and the `display: grid` in the media rule replaces
// the remembered flex before its `gap` is judged.
test.for([
  'a { height: 100vh; height: 100dvh }',
  'a { -webkit-appearance: none; appearance: none }',
  'a { display: grid; gap: 4px; align-items: end }',
  'a { scrollbar-width: none } a::-webkit-scrollbar { display: none }',
  'a { display: flex } @media (min-width: 1px) { a { display: grid; gap: 4px } }',
  'a { position: sticky; width: clamp(1px, 2vw, 3rem); top: env(safe-area-inset-top, 0px) }',
  'a:not(.b):focus-within::before, input::-moz-range-thumb { color: rgba(0, 0, 0, .5) }',
  '@media (prefers-reduced-motion: reduce) and (max-width: 1px) { a { color: red } }',
  '@supports (aspect-ratio: 1) { a { aspect-ratio: 1 } }',
])('accepts %s', (styleText) => {
  expect(unsupportedIn(styleText)).toEqual([]);
});

// Only the part after the last combinator counts. In `.a > [data-b]:not(.c)` that part has no
// class of its own, since `.c` belongs to the `:not()`, whereas `a::after` is filed under `a`, and
// a written `*` passes as a type selector.
test.for([
  ['[data-a], b { color: red }', ['[data-a]']],
  ['.a > [data-b]:not(.c), .a :first-child, a::after { color: red }', ['.a>[data-b]:not(.c)', '.a :first-child']],
  ['@media print { .a ::before { color: red } }', ['.a ::before']],
  [':root[data-a], .a > *, *[hidden], .a b[data-c]:hover, #d::after { color: red }', []],
  ['@keyframes a { from { color: red } 50% { color: blue } }', []],
] as const)('finds the selectors that are tested against every element in %s', ([styleText, selectors]) => {
  expect(unfiledIn(styleText)).toEqual(selectors);
});

test('asks for the rule by which Firefox draws a bar', () => {
  // The thumb of `b` has its Firefox twin in the second rule, so only the progress bar of `a` is
  // left over.
  const styleText = 'a::-webkit-progress-value, b::-webkit-slider-thumb { top: 0 } b::-moz-range-thumb { top: 0 }';
  expect(missingForFirefox(styleText)).toEqual(['a::-moz-progress-bar']);
});
