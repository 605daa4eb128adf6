// What the main page needs for speaking practice.

import { scoreArchiveCommands } from '../../speaking/results/score_archive';
import type { Wiring } from './wiring';

export const speakingWiring = { commands: [scoreArchiveCommands] } satisfies Wiring;
