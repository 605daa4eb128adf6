// What the route surface shows during the start, and after a failed start.

import { applyV3Theme, v3Enabled } from '../core/shell/appearance';
import { partOf } from '../core/elements';
import { launchView } from '../core/shell/launch';
import { html, setMarkup } from '../core/markup';
import { state } from '../core/state';
import type { Surfaces } from './surfaces';

/**
 * Fills the route surface while the app starts and again when the start has failed. With v3
 * enabled both cases draw the same launch view, and a failure is then reported to
 * `window.BcnLaunch`; the older interface gets plain markup for each case instead.
 */
const STARTUP_ERROR_TITLE = '暂时无法连接账号';

const renderV3Loading = (routeSurface: HTMLElement): void => {
  applyV3Theme();
  document.body.dataset.view = 'loading';
  setMarkup(routeSurface, launchView());
  // The markup has to be in the surface by now, since the `.v3-launch` element is looked up there.
  window.BcnLaunch?.mount(partOf(routeSurface, '.v3-launch'));
};

export const showLoading = ({ routeSurface }: Surfaces): void => {
  if (v3Enabled()) renderV3Loading(routeSurface);
  else setMarkup(routeSurface, html`<div class="boot">正在载入青梧学堂...</div>`);
};

const legacyStartupError = (message: string) => html`
  <main class="startup-connection">
    <article class="v3-card empty-card is-error" role="alert">
      <h1>${STARTUP_ERROR_TITLE}</h1>
      <p>${message}</p>
      <p>本机学习记录仍会保留；这不是退出登录。</p>
      <button type="button" class="green-btn" data-action="retryStartup">重新连接</button>
    </article>
  </main>`;

export const showStartupError = ({ routeSurface }: Surfaces): void => {
  if (v3Enabled()) {
    renderV3Loading(routeSurface);
    // The text speaks of an account, which a visitor does not have.
    window.BcnLaunch?.fail(state.authed ? STARTUP_ERROR_TITLE : undefined);
  } else {
    // The text of `state.startupError` appears in this branch only; the v3 branch passes on the
    // title at most.
    setMarkup(routeSurface, legacyStartupError(state.startupError));
  }
};
