// What `npm run guides` runs: makes the welcome film, the install pictures and the manuals from the app as it is now.

import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { guideFiles, guideFolder } from '../../server/onboarding/guides';
import { androidGuideDirectory, androidGuidePDF, firstLoginTourIntroAssets } from '../../src/onboarding/tour/addresses';
import { launchBrowser } from '../browsers';
import { assetFolder } from '../built_in';
import { withPreview } from '../preview';
import { runAsCommand } from '../project';
import { makeInstallPictures } from './install_pictures';
import { printAndroidGuide, printAppleGuide, printManual } from './manuals';
import { photographScreens } from './screens';
import { makeWelcomeFilm } from './welcome_film';

/**
 * Makes everything in the order in which one result feeds the next: the screens come first, since
 * the film, the last sketch and both manuals show them, and the Android guide follows the install
 * pictures it embeds. The film and the sketches use the same page in turn, so they cannot run side
 * by side. This helper turns an asset address into the path of its file below `served/`.
 */
const served = (address: string): string => join(assetFolder, address.replace('assets/', 'served/'));

await runAsCommand(import.meta.url, () =>
  withPreview(async (preview) => {
    const screens = await photographScreens(preview);
    const browser = await launchBrowser("today's Chromium");
    const workFolder = mkdtempSync(join(tmpdir(), 'guides-'));
    try {
      const page = await browser.newPage();
      const { video, poster } = firstLoginTourIntroAssets;
      await makeWelcomeFilm(page, screens, workFolder, { video: served(video), poster: served(poster) });
      const pictures = await makeInstallPictures(page, screens, served(androidGuideDirectory));
      writeFileSync(served(androidGuidePDF), await printAndroidGuide(browser, pictures));
      mkdirSync(guideFolder, { recursive: true });
      writeFileSync(join(guideFolder, guideFiles.manual), await printManual(browser, screens));
      writeFileSync(join(guideFolder, guideFiles.apple), await printAppleGuide(browser, screens));
    } finally {
      // This also runs when a step throws, so neither the browser nor the film's temporary frames
      // are left behind.
      await browser.close();
      rmSync(workFolder, { recursive: true, force: true });
    }
  }),
);
