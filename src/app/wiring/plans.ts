// What the main page needs for the plans.

import type { Wiring } from './wiring';

export const plansWiring = {} satisfies Wiring;
