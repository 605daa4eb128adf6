// The legacy interface's support button. It joins the header of the page, which stays in place from then on.
// The current interface draws its own in the frame, and the learn page in its heading.

import { v3Enabled } from '../core/shell/appearance';
import { renderV4Icon } from '../core/shell/icons';
import { createSlot, type Dispose } from '../core/lifetime';
import { elementFrom, html, type Markup } from '../core/markup';

const HEADER = '.learning-upgrade-header, .web-nav, .auth-brand';

const pinnedHeader = createSlot();

const supportButton = (): Markup => html`
  <button type="button" class="support-header-button" data-action="openSupport" data-support-origin="header"
    aria-label="联系客服">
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
  const header = !v3Enabled() && routeSurface.querySelector<HTMLElement>(HEADER);
  if (!header) return;
  header.append(elementFrom(supportButton()));
  pinnedHeader.hold(pinHeader(app, header));
};
