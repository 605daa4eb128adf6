// The view of one magazine issue, which is shown as a film if the issue and the host allow that, and otherwise as a
// page.

import { writeReturnContext } from '../accounts/return_context';
import { mountMagazineDetail } from '../catalogue/magazine/issue_page';
import { useMagazinePlayer } from '../catalogue/magazine/issues';
import { ownerMark } from '../core/late_answers';
import type { Dispose } from '../core/lifetime';
import { go } from '../core/routing/router';
import { sourceHeaders } from '../core/session/device';
import { apiJson } from '../core/session/transport';
import { state } from '../core/state';
import { pauseBedtime } from '../source_player/bedtime/host';
import { mountMagazinePlayer } from '../source_player/magazine/player';
import { closeRetainedPlayer } from '../source_player/retained_player';
import { NOT_SCORED } from '../speaking/scoring/assessment_controller';
import { playerWordApi } from '../words/word_card_service';
import { playerTools } from './player_tools';
import type { Surfaces } from './surfaces';

/**
 * Mounts the issue in `state.currentId` into the route surface, through the player if
 * `useMagazinePlayer` accepts the id and through the detail page otherwise. Both mounts get the
 * same id, sign-in flag and request function, read once here, so a later change of `state` does
 * not reach them through `issue`. The disposer of the chosen mount goes back to the caller
 * unchanged.
 */
export const mountMagazineScreen = ({ routeSurface }: Surfaces): Dispose | undefined => {
  const { currentId: id, authed } = state;
  const issue = { id, authed, request: apiJson };
  if (!useMagazinePlayer(id)) return mountMagazineDetail(routeSurface, issue);
  return mountMagazinePlayer(routeSurface, {
    ...issue,
    // The context is written before the route changes, so it is already stored when the login
    // route is handled.
    onLogin: () => {
      writeReturnContext({ type: 'magazine', id });
      go('login');
    },
    player: {
      ...ownerMark(),
      deviceHeaders: sourceHeaders,
      tools: playerTools,
      wordApi: playerWordApi(ownerMark().owner),
      assessmentAvailability: () => NOT_SCORED,
      // Both calls start at once. The promise resolves when both have finished and rejects as soon
      // as one of them fails.
      beforeStart: () => Promise.all([pauseBedtime(), closeRetainedPlayer()]),
    },
  });
};
