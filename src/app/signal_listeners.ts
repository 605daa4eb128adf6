// Which code hears each signal of `core/`, in the order of the calls. The listeners of the folders' wirings come after.

import { resetCourseMedia } from '../accounts/course_media';
import { unbindLearningJournal } from '../accounts/journal/journal';
import { resetProgressSync } from '../accounts/progress/progress_sync';
import { forgetLeftForm } from '../accounts/sign_in/left_form';
import { keepTypedSearch } from '../catalogue/discovery/input';
import { forgetMagazineRoute } from '../catalogue/route_rules';
import { forgetIdleRedraws, updateWhenReleased } from '../core/shell/idle_redraw';
import { showToast } from '../core/shell/toast';
import { signals } from '../core/signals';
import { storageFullMessage } from '../core/storage/kept_room';
import { reopenRoute } from '../input/route_change';
import { followLearningRoute } from '../learning_home/centre/centre_state';
import { followJournalChange } from '../learning_home/centre/journal_updates';
import { forgetReviewRefresh } from '../learning_home/centre/review_refresh';
import { keepStudyDays, shareStudyDays } from '../learning_home/model/study_days';
import {
  resetPlaybackHistoryPage,
  updatePlaybackStatus,
  updatePlaybackViews,
} from '../learning_home/playback_history_page';
import { resetCheckin } from '../onboarding/checkin/campaign';
import { resetSiteNotifications, startSiteNotificationSync } from '../onboarding/inbox/messages';
import { closeLearnPage, followAccountPlace as followPlaceOnLearnPage } from '../player/learn/mount_page';
import { resetPracticeOnEntry } from '../player/learn/practice_selection';
import { scheduleLocalPlaybackSkip } from '../player/learn/media/recovery';
import { closeBedtime } from '../source_player/bedtime/host';
import { restoreScopedPlaybackRecords } from '../source_player/playback_progress';
import { showReplacedPlaylist } from '../source_player/queue/refresh';
import { resetPlaylistServerSync, schedulePlaylistSync, syncPlaylistState } from '../source_player/queue/server_sync';
import { enqueueVisitorsChoice, forgetVisitorsChoice } from '../source_player/queue/visitors_choice';
import { closeRetainedPlayer, followAccountPlace as followPlaceInPlayer } from '../source_player/retained_player';
import { followCompletion } from '../source_player/screen/completion_note';
import { closePronunciationPanel } from '../speaking/learn_page/sentence_panel';
import { closeWordPopup } from '../words/learn_page/popup';
import { endLearnPractice } from './learn_ports';
import { renderPage } from './render';
import { leaveLostSession } from './session_check';
import type { Surfaces } from './surfaces';

/**
 * Connects the signals of `core/` to the code of the other folders, which `core/` therefore need
 * not import. It has to be called once per page, since each call would add all listeners again,
 * and no means of removing them is kept. Within one signal the order of the lines is the order of
 * the calls, so lines of the same signal must not be swapped without checking what the later one
 * relies on.
 */
export const listenToSignals = (surfaces: Surfaces): void => {
  // Comes before the draw, so that redraws which were waiting are dropped before `renderPage`
  // begins.
  signals.redrawWanted.listen(forgetIdleRedraws);
  signals.redrawWanted.listen(() => renderPage(surfaces));
  signals.leavingView.listen(keepTypedSearch);
  signals.leavingView.listen(forgetMagazineRoute);
  signals.routeRead.listen(forgetLeftForm);
  signals.routeRead.listen(forgetVisitorsChoice);
  signals.routeRead.listen(resetPracticeOnEntry);
  signals.routeRead.listen(followLearningRoute);
  signals.routeRepeated.listen(reopenRoute);
  // The promise is not awaited, so the listeners after it run while the player may still be
  // closing.
  signals.leavingPage.listen(() => void closeRetainedPlayer());
  signals.leavingPage.listen(endLearnPractice);
  signals.leavingPage.listen(closePronunciationPanel);
  signals.leavingPage.listen(closeLearnPage);
  // Leaving for the cloud page may fail, and this page then still needs its inbox and its story.
  signals.leavingPage.listen((to) => to === 'deletion' && resetSiteNotifications());
  // Bedtime playback goes on when the page is left for any other place.
  signals.leavingPage.listen((to) => to === 'deletion' && closeBedtime());
  // Several refusals in a row are harmless: `leaveLostSession` returns at once while an earlier
  // doubt is being settled.
  signals.signInRefused.listen(() => void leaveLostSession());
  signals.localMediaMissing.listen((reason) => void scheduleLocalPlaybackSkip(reason));
  signals.savedOnDevice.listen(schedulePlaylistSync);
  signals.savedOnDevice.listen(keepStudyDays);
  // The visitor's choice is added only after the playlist has been synchronised, and not at all if
  // that fails. The inbox on the next line does not wait for it.
  signals.accountSyncsStarted.listen(() => void syncPlaylistState().then(enqueueVisitorsChoice));
  signals.accountSyncsStarted.listen(startSiteNotificationSync);
  signals.playlistReplaced.listen(showReplacedPlaylist);
  signals.journalChanged.listen(followJournalChange);
  signals.journalChanged.listen(followCompletion);
  signals.journalChanged.listen(shareStudyDays);
  // The records are restored before the player and the learn page follow the account's place, as
  // both come later on this signal.
  signals.progressRead.listen(restoreScopedPlaybackRecords);
  // The player and the learn page each have their own `followAccountPlace`, imported here under
  // two names.
  signals.progressRead.listen(followPlaceInPlayer);
  signals.progressRead.listen(followPlaceOnLearnPage);
  // The completion note hears this signal as well as `journalChanged`, because either may bring
  // news of a finished course.
  signals.progressRead.listen(followCompletion);
  // The same restoring as after `progressRead`, since the two signals may come at different times.
  signals.sourceAccountsRead.listen(restoreScopedPlaybackRecords);
  // Called first, so that the last positions of the players are saved for their owner.
  signals.accountClearing.listen(() => void closeRetainedPlayer());
  // The next lines close what `leavingPage` closes too, and the word popup besides.
  signals.accountClearing.listen(endLearnPractice);
  signals.accountClearing.listen(closePronunciationPanel);
  signals.accountClearing.listen(closeWordPopup);
  signals.accountClearing.listen(closeLearnPage);
  // Unlike at `leavingPage`, this has no condition: bedtime playback belongs to the account and
  // ends with it.
  signals.accountClearing.listen(closeBedtime);
  // From here on, state is reset rather than screens closed. The resets come last, so the playlist
  // sync, the progress sync and the journal are still in place while the calls above run.
  signals.accountClearing.listen(resetPlaylistServerSync);
  signals.accountClearing.listen(resetProgressSync);
  signals.accountClearing.listen(unbindLearningJournal);
  signals.accountClearing.listen(resetCourseMedia);
  signals.accountClearing.listen(resetPlaybackHistoryPage);
  signals.accountClearing.listen(forgetReviewRefresh);
  signals.accountClearing.listen(resetSiteNotifications);
  signals.accountClearing.listen(resetCheckin);
  signals.progressAsked.listen(updatePlaybackStatus);
  // The views are updated through `updateWhenReleased`, whereas the status at `progressAsked` is
  // updated directly.
  signals.progressSyncChanged.listen(() => updateWhenReleased(updatePlaybackViews));
  // The message is built when the signal comes, not when the listener is added.
  signals.storageFull.listen(() => showToast(storageFullMessage()));
  signals.recordsSetAside.listen(() => showToast('本机有一份记录无法读取，原始内容已另行保留。'));
};
