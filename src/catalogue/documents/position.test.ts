/*
 * Checks the limits on the density of a drawn page, and which document is forgotten first.
 */
import { expect, test } from 'vitest';
import { pixelDensity, recallPosition, rememberPosition } from './position';

// The limits reached are, in turn, the highest density, the longest side (4096 / 1570.8) and the
// number of pixels (the root of 12 / 16).
test.for([
  [370, 523.6, 3.5, 3],
  [1110, 1570.8, 3, 2.61],
  [4000, 4000, 1, 0.87],
] as const)('a page of %d × %d on a screen of ratio %d is drawn at %d', ([width, height, ratio, density]) => {
  expect(pixelDensity(width, height, ratio)).toBeCloseTo(density);
});

test('the 33rd document pushes out the first, even if that was read again since', () => {
  // Setting a key again leaves it at its old place in a Map.
  for (const number of [...Array(32).keys(), 0, 32]) rememberPosition(`document ${number}`, { page: 7, zoom: 2 });
  expect([0, 1, 32].map((number) => recallPosition(`document ${number}`).page)).toEqual([1, 7, 7]);
});
