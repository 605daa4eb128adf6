// The main page's one start-up pass. Its order matters: listeners of the same event run in the order of their arrival.

import { deletedAccountStorageListener } from '../accounts/deletion/deletion_cleanup';
import { installLearningJournal } from '../accounts/journal/journal';
import { installAppearance, v3Enabled } from '../core/shell/appearance';
import { installAppRuntime } from '../core/media/audio_runtime';
import { partOf } from '../core/elements';
import { installIdleRedraws } from '../core/shell/idle_redraw';
import { installLaunch } from '../core/shell/launch';
import { listen } from '../core/lifetime';
import { installMobileShell } from '../core/shell/mobile_shell';
import { narrowStoredRecords } from '../core/storage/narrow_json';
import { anotherOwnerIsStored } from '../core/storage/persistence';
import { installCloudEpochGuard } from '../core/storage/restore_guard';
import { startAppState, state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { installCovers } from '../core/routing/covers';
import { installStudyPositionRelease } from '../core/routing/study_position';
import { buildClickChain } from '../input/click_order';
import { commandRule } from '../input/dispatcher';
import { handleLearnerLinkClick } from '../input/learner_links';
import { registerPageListeners } from '../input/listeners';
import { installFirstLoginTour } from '../onboarding/tour/page_tour';
import { installRetainedVideo } from '../source_player/retained_player';
import { continuousReading } from '../speaking/learn_page/continuous_host';
import { shortenStoredEvents } from '../study/model/older_events';
import { catalogFreshness } from './fresh_catalogue';
import { listenToSignals } from './signal_listeners';
import { keepLaterStyle } from './later_style';
import { init } from './startup';
import { createSurfaces } from './surfaces';
import { wirings } from './wiring/all_folders';

const createClickChain = () =>
  buildClickChain([
    ...wirings.flatMap(({ clickRules = [] }) => clickRules),
    commandRule(wirings.flatMap(({ commands = [] }) => commands)),
  ]);

export const startMainPage = (installLaterStyle: () => void): void => {
  keepLaterStyle(installLaterStyle);
  installCovers();
  // Installed first, so that the sound has stopped when other code hears that the page was left.
  installAppRuntime();
  installMobileShell();
  installLaunch();
  installAppearance();

  // Before the guard, no code may write to the storage or send a request.
  installCloudEpochGuard(anotherOwnerIsStored);
  // These come before all other writes, which may need the room.
  narrowStoredRecords(deviceStorage());
  shortenStoredEvents(deviceStorage());
  const surfaces = createSurfaces(partOf(document, '#app'));
  startAppState({ v3Enabled: v3Enabled(), wideScreen: matchMedia('(min-width: 761px)').matches });

  installLearningJournal();
  installStudyPositionRelease();
  installRetainedVideo();
  // At a hash change the engine has to release the old page before the route changes.
  continuousReading();
  listenToSignals(surfaces);
  // Its click listener has to come before the dispatcher's.
  installFirstLoginTour(surfaces.app);
  registerPageListeners(surfaces.app, createClickChain());
  installIdleRedraws();
  // Comes after the route's own listener, because the check at a hash change needs the new view.
  catalogFreshness.bind(window, document);
  for (const wiring of wirings) wiring.listen?.(surfaces);

  state.v3Experience = deviceStorage().getItem('bcnV3Experience') === 'interest' ? 'interest' : 'summit';
  init(surfaces).catch(() => window.BcnLaunch?.fail('学习页面暂未打开', '请重新连接；本机账号和学习记录会保留'));

  listen(document, 'click', handleLearnerLinkClick, { capture: true });
  listen(window, 'storage', deletedAccountStorageListener);
};
