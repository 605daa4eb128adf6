// What the main page needs for speaking practice.

import type { Wiring } from './wiring';

export const speakingWiring = {} satisfies Wiring;
