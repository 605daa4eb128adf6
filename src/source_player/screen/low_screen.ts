// Whether the spoken sentence and its buttons have room below the picture. Where they don't, as on a low phone or with
// large text, the bars around them give way.

import { partOf } from '../../core/elements';

/** Heights in pixels: of all bars together, of the sentence at the usual size of text, and of a line at that size. */
const BARS = 320;
const SENTENCE = 196;
const USUAL_LINE = 24;

export const markLowScreen = (root: HTMLElement): void => {
  // Media queries don't know how large the learner has set the text.
  const textSize = (partOf(root, '[data-player-speed-label]').offsetHeight || USUAL_LINE) / USUAL_LINE;
  const isPhone = innerWidth < Math.min(560, innerHeight);
  const belowPicture = innerHeight - (innerWidth * 9) / 16;
  root.classList.toggle('is-low', isPhone && belowPicture < BARS + SENTENCE * textSize);
};
