// The page guards: from the address and the root element they decide which one page program runs.

import { mountCloudWorkspace } from '../accounts/cloud/cloud_workspace_page';
import { mountDeletionWorkspace } from '../accounts/deletion/account_deletion_page';
import { startMainPage } from '../app/main_page';
import { startPlacementPage } from '../assessment/placement/placement_page';
import { installAppearance } from '../core/shell/appearance';
import { installPointerFocusMark } from '../core/shell/pointer_mode';
import { noteTextSize } from '../core/shell/text_size';
import { setUpMainPage } from './main_page_setup';
import { installLaterStyle, installPageStyle } from './page_style';
import { buildTag } from './version';

declare global {
  interface Window {
    /** The build tag; set as soon as a page program runs. */
    __qlwPackagedFrontend?: string;
  }
}

interface PageGuard {
  readonly paths: readonly string[];
  readonly rootId: string;
  readonly start: (root: HTMLElement) => void;
}

const setUpAccountPage = (): void => {
  installPageStyle('account');
  document.body.classList.add('v3-cloud-workspace-page');
  installAppearance();
  installPointerFocusMark();
};

const pageGuards: readonly PageGuard[] = [
  {
    paths: ['/', '/study/', '/__web101/'].flatMap((folder) => [folder, `${folder}index.html`]),
    rootId: 'app',
    start: (root) => {
      setUpMainPage(root);
      startMainPage(installLaterStyle);
    },
  },
  {
    paths: ['/assessment.html', '/study/assessment.html'],
    rootId: 'listening-placement-app',
    start: (root) => {
      installPageStyle('placement');
      startPlacementPage(root);
    },
  },
  {
    paths: ['/v3-cloud-workspace.html', '/study/v3-cloud-workspace.html'],
    rootId: 'cloud-workspace',
    start: (root) => {
      setUpAccountPage();
      mountCloudWorkspace(root);
    },
  },
  {
    paths: ['/v3-account-deletion.html', '/study/v3-account-deletion.html'],
    rootId: 'app',
    start: (root) => {
      const logo = root.querySelector('header > img');
      if (logo) Object.assign(logo, { width: 48, height: 48 });
      setUpAccountPage();
      mountDeletionWorkspace(root);
    },
  },
];

/** A page without a guard keeps its static content. If the script is loaded twice, nothing starts twice. */
export const startPage = (): void => {
  if (window.__qlwPackagedFrontend) return;
  const guard = pageGuards.find(({ paths }) => paths.includes(location.pathname));
  const root = guard && document.getElementById(guard.rootId);
  if (!root) return;
  window.__qlwPackagedFrontend = buildTag;
  guard.start(root);
  // Right before the browser works out the styles anyway.
  requestAnimationFrame(noteTextSize);
};
