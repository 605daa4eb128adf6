// What the main page needs for watching and listening.

import type { Wiring } from './wiring';

export const sourcePlayerWiring = {
  views: {
    // The source player lives in the player layer.
    watch: () => '',
  },
} satisfies Wiring;
