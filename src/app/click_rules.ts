// What each folder contributes to the click chain. The order is not decided here, but in `input/click_order.ts`.

import { accountConnectRule } from '../accounts/course_entry';
import { fieldCommands } from '../accounts/form_drafts';
import { documentCommands, documentProgrammeRule } from '../accounts/personal_centre/document_library';
import { profileSectionRule } from '../accounts/personal_centre/shortcuts';
import { accountCommands } from '../accounts/profile/account_commands';
import { progressRetryRule } from '../accounts/progress/progress_sync';
import { legacySignInCommands } from '../accounts/sign_in/legacy_commands';
import { discoveryClickRules } from '../catalogue/discovery/input';
import type { ClickRule } from '../core/clicks';
import { buildClickChain } from '../input/click_order';
import { coverRetryRule } from '../input/cover_fallback';
import { commandRule } from '../input/dispatcher';
import { routeRule } from '../input/navigation';
import { shellCommands, themeChoiceRule } from '../input/shell_clicks';
import { experienceOpenRule, learningCourseRule } from '../learning_home/course_opening';
import { playbackHistoryRules } from '../learning_home/playback_history_page';
import { homeReviewRule } from '../learning_home/today/daily_card';
import { supportCommands } from '../onboarding/support_dialog';
import { refreshCatalog } from './catalogue_refresh';

/**
 * Gathers the click rules of the folders into one list and lets `buildClickChain` arrange them, so
 * a rule's place in this list is no promise about when it is tried. The playback history and
 * discovery folders contribute lists, which are spread in, while the command tables share a single
 * `commandRule`. The discovery rules are made on the spot because they take `refreshCatalog` as an
 * argument, which spares the catalogue folder an import from this one. A new rule has to be added
 * here and also be known to the ordering.
 */
export const createClickChain = (): ClickRule[] =>
  buildClickChain([
    progressRetryRule,
    ...playbackHistoryRules,
    learningCourseRule,
    experienceOpenRule,
    profileSectionRule,
    documentProgrammeRule,
    coverRetryRule,
    homeReviewRule,
    ...discoveryClickRules(refreshCatalog),
    accountConnectRule,
    routeRule,
    themeChoiceRule,
    commandRule([
      shellCommands,
      fieldCommands,
      legacySignInCommands,
      accountCommands,
      documentCommands,
      supportCommands,
    ]),
  ]);
