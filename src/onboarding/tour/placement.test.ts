/*
 * Checks the geometry of the tour with plain numbers and no page: `placeAround` for the side and
 * position of the card, and `wantedTop` for the height to which a target is scrolled.
 */
import { expect, test } from 'vitest';
import { placeAround, wantedTop } from './placement';

const phone = { width: 390, height: 844 };
const card = { width: 362, height: 250 };
const box = (top: number, height: number) => ({ left: 20, right: 120, top, bottom: top + height });

// The first box ends at 144. With a halo of 5 and a gap of 46 the card starts at 195. Of the whole
// page only the part down to 529 is lit, so the card starts at 529 + 5 + 46 = 580.
test.for([
  { what: 'a control near the top', target: box(100, 44), viewport: phone, side: 'below', y: 195 },
  { what: 'a control near the bottom', target: box(700, 44), viewport: phone, side: 'above', y: 399 },
  { what: 'a whole page', target: box(60, 2000), viewport: phone, side: 'below', y: 580 },
  {
    what: 'a control on a low screen',
    target: box(100, 44),
    viewport: { width: 300, height: 360 },
    side: 'below',
    y: 96,
  },
  {
    what: 'a control at the edge of a phone held sideways',
    target: { left: 300, right: 348, top: 100, bottom: 144 },
    viewport: { width: 844, height: 300 },
    side: 'right',
    x: 399,
    y: 14,
  },
  {
    what: 'a field as wide as a phone held sideways',
    target: { left: 20, right: 824, top: 120, bottom: 170 },
    viewport: { width: 844, height: 300 },
    side: 'right',
    x: 468,
    y: 20,
  },
])('the card stands $side $what', ({ target, viewport, side, x = 14, y }) => {
  expect(placeAround(target, card, viewport)).toMatchObject({ side, card: { x, y } });
});

// Clamping to the viewport leaves these boxes no height.
test('a target outside the viewport is not lit', () => {
  expect(placeAround(box(900, 44), card, phone)).toBeUndefined();
  expect(placeAround(box(-100, 44), card, phone)).toBeUndefined();
});

// The card leaves 529 pixels of height. A target of 300 does not fit at the centre, so its top
// goes to 529 - 300 - 1 = 228.
test.for([
  { what: 'in view stays', target: box(200, 44), top: undefined },
  { what: 'in view but covered goes to the centre', target: box(600, 44), isCovered: true, top: 400 },
  { what: 'below the fold goes to the centre', target: box(1500, 44), top: 400 },
  { what: 'too high for a card beside the centre goes up', target: box(270, 300), top: 228 },
  { what: 'higher than the screen shows its beginning', target: box(-400, 2000), top: 90 },
])('a target that is $what', ({ target, isCovered, top }) => {
  expect(wantedTop(target, card, phone, isCovered)).toBe(top);
});
