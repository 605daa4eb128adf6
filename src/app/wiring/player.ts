// What the main page needs for the learn page.

import { listen } from '../../core/lifetime';
import { learnClickRules, learnCommands } from '../../player/learn/commands';
import { prewarmLinkedCourse } from '../../player/learn/media/media_prewarm';
import { mountLearnPage } from '../../player/learn/mount_page';
import { renderLearn } from '../../player/learn/page_view';
import { learnPorts } from '../learn_ports';
import type { Wiring } from './wiring';

/**
 * Draws and mounts the learn page with the same `learnPorts`, and adds its click rules and
 * commands to the main page.
 */
export const playerWiring = {
  views: { learn: () => renderLearn(learnPorts) },
  widgets: { learn: ({ routeSurface }) => mountLearnPage(routeSurface, learnPorts) },
  clickRules: learnClickRules,
  commands: [learnCommands],
  // The press comes before the click, which gives the prewarming a head start. A passive listener
  // can't hold up scrolling.
  listen: ({ app }) => void listen(app, 'pointerdown', prewarmLinkedCourse, { passive: true }),
} satisfies Wiring;
