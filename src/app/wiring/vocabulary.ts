// What the main page needs for word practice.

import type { Wiring } from './wiring';

export const vocabularyWiring = {} satisfies Wiring;
