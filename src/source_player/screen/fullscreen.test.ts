/*
 * Checks that the picture's height follows the screen's width and the caption's height until a
 * share of the screen's height limits it.
 */
import { expect, test } from 'vitest';
import { fullVideoHeight } from './fullscreen';

const size = (width: number, height: number) => ({ width, height });

// Third case: 400 × 9/16 = 225, plus a caption cut from 200 to 128, gives 353.
test.for([
  ['a tall picture leaves room for the text', size(1000, 800), size(640, 480), 0, 440],
  ['a picture of unknown size counts as wide', size(400, 900), size(0, 0), 0, 225],
  ['a caption below adds its room, up to a limit', size(400, 900), size(640, 360), 200, 353],
  ['both together leave room for the text', size(1000, 800), size(640, 360), 200, 520],
] as const)('%s', ([, screen, picture, captionHeight, height]) => {
  expect(fullVideoHeight(screen, picture, captionHeight)).toBe(height);
});
