// The main page's one start-up pass. Its order matters: listeners of the same event run in the order of their arrival.

import { installCourseMediaRenewal } from '../accounts/course_media';
import { deletedAccountStorageListener } from '../accounts/deletion/deletion_cleanup';
import { installLearningJournal } from '../accounts/journal/journal';
import { installPlaybackRefresh } from '../accounts/progress/progress_sync';
import { listenToDiscovery } from '../catalogue/discovery/input';
import { installAppearance, v3Enabled } from '../core/shell/appearance';
import { installAppRuntime } from '../core/media/audio_runtime';
import { partOf } from '../core/elements';
import { installLaunch } from '../core/shell/launch';
import { listen } from '../core/lifetime';
import { installMobileShell } from '../core/shell/mobile_shell';
import { installCloudEpochGuard } from '../core/storage/restore_guard';
import { startAppState, state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { installStudyPositionRelease } from '../core/routing/study_position';
import { handleLearnerLinkClick } from '../input/learner_links';
import { registerPageListeners } from '../input/listeners';
import { installRetainedVideo } from '../source_player/retained_player';
import { keepCatalogFresh, refreshCatalog } from './catalogue_refresh';
import { createClickChain } from './click_rules';
import { listenToSignals } from './signal_listeners';
import { init } from './startup';
import { createSurfaces } from './surfaces';

export const startMainPage = (): void => {
  // Sound has to stop before any feature hears that the page was left.
  installAppRuntime();
  installMobileShell();
  installLaunch();
  installAppearance();

  // No storage write and no request may come before the guard.
  installCloudEpochGuard();
  const surfaces = createSurfaces(partOf(document, '#app'));
  startAppState({ v3Enabled: v3Enabled(), wideScreen: matchMedia('(min-width: 761px)').matches });

  installLearningJournal();
  installStudyPositionRelease();
  installRetainedVideo();
  listenToSignals(surfaces);
  registerPageListeners(surfaces.app, createClickChain());
  installPlaybackRefresh();
  installCourseMediaRenewal();
  keepCatalogFresh(surfaces.app);
  listenToDiscovery(surfaces.app, refreshCatalog);

  state.v3Experience = deviceStorage().getItem('bcnV3Experience') === 'interest' ? 'interest' : 'summit';
  init(surfaces).catch(() => window.BcnLaunch?.fail('学习页面暂未打开', '请重新连接；本机账号和学习记录会保留'));

  listen(document, 'click', handleLearnerLinkClick, { capture: true });
  listen(window, 'storage', deletedAccountStorageListener);
};
