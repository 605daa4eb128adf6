// The wiring of all folders. Widgets are mounted, and listeners added, in this order.

import { accountsWiring } from './accounts';
import { assessmentWiring } from './assessment';
import { catalogueWiring } from './catalogue';
import { learningHomeWiring } from './learning_home';
import { onboardingWiring } from './onboarding';
import { plansWiring } from './plans';
import { playerWiring } from './player';
import { shellWiring } from './shell';
import { sourcePlayerWiring } from './source_player';
import { speakingWiring } from './speaking';
import { studyWiring } from './study';
import { vocabularyWiring } from './vocabulary';
import type { Wiring } from './wiring';
import { wordsWiring } from './words';

/**
 * Gathers the folders' wirings in one ordered list and derives from it the names of the views that
 * can be drawn. `as const` keeps the exact type of each entry, without which the names could not
 * be read from the list.
 */
const folders = [
  shellWiring,
  onboardingWiring,
  sourcePlayerWiring,
  accountsWiring,
  plansWiring,
  vocabularyWiring,
  wordsWiring,
  playerWiring,
  studyWiring,
  speakingWiring,
  learningHomeWiring,
  assessmentWiring,
  catalogueWiring,
] as const;

/**
 * The condition is applied to each folder separately, so the names add up; a folder without
 * `views` adds nothing.
 */
type ViewsOf<Folder> = Folder extends { views: infer Views } ? keyof Views : never;

/** The views that some folder draws. */
export type WiredView = ViewsOf<(typeof folders)[number]>;

/**
 * The wider type lets callers read optional parts on any entry.
 */
export const wirings: readonly Wiring[] = folders;
