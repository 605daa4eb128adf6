// The tab "我的": the accounts' pages, with the pieces that the folders above them contribute.

import { checkCourseSession } from '../accounts/course_entry';
import { fillAccountDrafts } from '../accounts/form_drafts';
import { mountV3Learners } from '../accounts/learners/learners_space';
import { mountPersonal } from '../accounts/personal_centre/centre';
import { personalView } from '../accounts/personal_centre/centre_view';
import { renderProfileDetails } from '../accounts/personal_centre/profile_page';
import { partOf } from '../core/elements';
import type { Dispose } from '../core/lifetime';
import type { Markup } from '../core/markup';
import { sourceAccountId } from '../core/session/account_session';
import { openAccountDeletion, timedApiJson } from '../core/session/transport';
import { v3Enabled } from '../core/shell/appearance';
import { render } from '../core/signals';
import { state } from '../core/state';
import { learningProgressSummary } from '../learning_home/learning_summary';
import { dueCounts } from '../learning_home/model/home_options';
import { recentPlaybackCard } from '../learning_home/playback_history';
import { appIdentityFooter } from '../onboarding/legal_pages';
import { pauseBedtime } from '../source_player/bedtime/host';
import { renderProfilePlaylist } from '../source_player/queue/legacy_panels';
import { flushPlaylistSync, resetPlaylistServerSync, schedulePlaylistSync } from '../source_player/queue/server_sync';
import type { Surfaces } from './surfaces';

/**
 * Draws the profile tab and mounts its working parts: the personal centre if the v3 appearance is
 * on, and the profile details otherwise. The redraw first asks `postponeForProfileSheet` whether
 * it has to wait, then writes the markup of `renderProfile`, and then calls the mount.
 * `redrawWaits` links the two ends: it is set when a redraw is held back, and read when the sheet
 * closes.
 */
let redrawWaits = false;

/**
 * Drawing and mounting both ask this, and their answers have to agree, because `mountProfilePage`
 * looks for the centre's element in the markup that was drawn.
 */
const showsCentre = (): boolean => v3Enabled() && state.view === 'profile';

const progressSummary = () => {
  const { dueWords, dueSentences } = dueCounts();
  return learningProgressSummary(state.progress, state.pronunciationRecords, dueWords, dueSentences);
};

export const renderProfile = (): Markup => {
  const summary = progressSummary();
  if (!showsCentre()) return renderProfileDetails(summary, renderProfilePlaylist());
  return personalView(state, { summary, recentPlayback: recentPlaybackCard(), identityFooter: appIdentityFooter() });
};

/** A redraw would close an open sheet and lose what was typed in it, so it waits until the sheet is closed. */
export const postponeForProfileSheet = ({ app }: Surfaces): boolean => {
  // The state names the wanted view, and the body still names the one on screen. Only if both are
  // the profile does the redraw wait, so a move to another view is never held back by an open
  // sheet.
  const centreStays = state.view === 'profile' && document.body.dataset.view === 'profile';
  // Assigned at each call, so a redraw that may go ahead also clears an earlier wait.
  redrawWaits = centreStays && app.querySelector('.v3-profile-sheet[open]') !== null;
  return redrawWaits;
};

export const mountProfilePage = ({ routeSurface }: Surfaces): Dispose | undefined => {
  // Without the centre there are only the forms' drafts to fill in, and no sheet can hold back a
  // redraw here.
  if (!showsCentre()) return fillAccountDrafts();
  return mountPersonal(partOf(routeSurface, '[data-personal]'), {
    account: sourceAccountId(state.account),
    data: state.v3Profile,
    api: timedApiJson,
    sourceSession: checkCourseSession,
    openAccountDeletion,
    handOff: {
      // `pauseBedtime` gets the message to show with the pause, which is why it is wrapped, unlike
      // the three playlist functions below.
      silence: () => pauseBedtime('同步学习记录时已暂停睡前听。'),
      upload: flushPlaylistSync,
      stopSending: resetPlaylistServerSync,
      resume: schedulePlaylistSync,
    },
    onSaved: render,
    // Draws only if a redraw was held back while the sheet was open. The flag is not reset here:
    // the new redraw asks `postponeForProfileSheet` again, which finds no open sheet and clears
    // it.
    onSheetClosed: () => {
      if (redrawWaits) render();
    },
  });
};

export const mountLearnerSpace = ({ routeSurface }: Surfaces): Dispose =>
  mountV3Learners(partOf(routeSurface, '[data-v3-learners]'), {
    account: sourceAccountId(state.account),
    courses: state.v3Catalog ?? [],
    api: timedApiJson,
  });
