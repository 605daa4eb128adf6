// The legacy interface's support button. It floats over the page, or joins the header of the main views.
// The current interface draws its own in the frame.

import { v3Enabled } from '../core/shell/appearance';
import { renderV4Icon } from '../core/shell/icons';
import { tabs } from '../core/shell/tabs';
import { createSlot, type Dispose } from '../core/lifetime';
import { elementFrom, html, type Markup } from '../core/markup';
import { isSignInView } from '../core/routing/routes';
import { state } from '../core/state';

const PAGE_WITH_SUPPORT = '.mobile-shell, .learning-upgrade-root, .auth-grid, .study-shell';
const HEADER = '.learning-upgrade-header, .web-nav, .auth-brand';

const isMainView = (view: string): boolean =>
  tabs.some(({ route }) => route === view) || view === 'review' || isSignInView(view);

const pinnedHeader = createSlot();

const supportButton = (): Markup => html`
  <button type="button" class="support-fab" data-action="openSupport" data-support-origin="fab" aria-label="联系客服">
    ${renderV4Icon('headphones')}<span>客服</span>
  </button>`;

/** Pins the header to the top of the screen. A spacer of the same height keeps its room on the page. */
const pinHeader = (app: HTMLElement, header: HTMLElement): Dispose => {
  const spacer = elementFrom(html`<div class="support-header-spacer" aria-hidden="true"></div>`);
  header.classList.add('support-page-header');
  app.prepend(header, spacer);
  const fitSpacer = () => (spacer.style.height = `${header.getBoundingClientRect().height}px`);
  const headerSize = new ResizeObserver(fitSpacer);
  headerSize.observe(header);
  fitSpacer();
  return () => {
    headerSize.disconnect();
    header.remove();
    spacer.remove();
  };
};

/** Call it whenever the route surface has new markup. Also removes the header of the screen before. */
export const mountSupportHeader = (app: HTMLElement, routeSurface: HTMLElement): void => {
  pinnedHeader.clear();
  if (v3Enabled() || !routeSurface.querySelector(PAGE_WITH_SUPPORT)) return;
  const button = routeSurface.appendChild(elementFrom(supportButton()));
  const header = isMainView(state.view) && routeSurface.querySelector<HTMLElement>(HEADER);
  if (!header) return;
  button.classList.add('support-header-button');
  button.dataset.supportOrigin = 'header';
  header.append(button);
  pinnedHeader.hold(pinHeader(app, header));
};
