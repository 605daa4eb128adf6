// Where the tour's status, its media and the official downloads are found. The paths of assets are relative.

import { settings } from '../../core/settings';

export const TOUR_STATUS = '/api/v3/account/first-login-tour';

/** A notification with exactly this link is the tour's own. */
export const firstLoginTourReplayLink = '/study/?guide=replay#inbox';

export const firstLoginTourVoiceDirectory = 'assets/first-login-tour/v2';
export const firstLoginTourIntroAssets = {
  video: 'assets/first-login-tour/v1/welcome-app.mp4',
  poster: 'assets/first-login-tour/v1/welcome-app.jpg',
};
export const androidGuideDirectory = 'assets/first-login-tour/android';
export const androidGuidePDF = 'assets/first-login-tour/android/guide.pdf';

export const ANDROID_DOWNLOAD_PATH = '/download/android/';
export const APPLE_MANUAL_PATH = '/study/guides-20261125/iphone-ipad-quick-start.pdf';

export const androidDownload = settings.officialSite + ANDROID_DOWNLOAD_PATH;
export const appleInstallManual = settings.officialSite + APPLE_MANUAL_PATH;
