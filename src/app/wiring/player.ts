// What the main page needs for the learn page.

import type { Wiring } from './wiring';

export const playerWiring = {} satisfies Wiring;
