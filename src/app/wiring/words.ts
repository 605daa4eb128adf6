// What the main page needs for looking up words and keeping them.

import type { Wiring } from './wiring';

export const wordsWiring = {} satisfies Wiring;
