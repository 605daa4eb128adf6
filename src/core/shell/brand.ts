// The app's name where the frames show it: the brand button and the footer.

import { v3Enabled } from './appearance';
import { html, type Markup } from '../markup';
import { needsSignIn } from '../routing/routes';
import { settings } from '../settings';
import { state } from '../state';

export const APP_NAME = '青梧学堂';

/**
 * The picture has an empty alt because the name follows as text and would otherwise be read out
 * twice.
 */
export const legacyLogo = (name: string): Markup => html`
  <img src="assets/v3/cream/logo.png" alt="">
  <span><b>${name}</b><small>每天听懂一点真实世界</small></span>`;

/**
 * The interface is read from the address at each call. Only the legacy button looks at the sign-in
 * state, and leads to the sign-in page without one; the new one names home in either case.
 */
export const brandBlock = (): Markup =>
  v3Enabled()
    ? html`
      <button type="button" class="brand v3-brand" data-route="home">
        <span class="bcn-brand-mark" aria-hidden="true"></span>
        <span><b>${APP_NAME}</b><small>每天一点新世界</small></span>
      </button>`
    : html`
      <button type="button" class="brand" data-route="${state.authed ? 'home' : 'login'}">${legacyLogo('柏川·英语')}</button>`;

/**
 * The number is only the text of the link: whichever number is passed, the address is the same one
 * from the settings.
 */
export const filingLink = (number: string): Markup =>
  html`<a href="${settings.filingLookupUrl}" target="_blank" rel="noopener noreferrer">${number}</a>`;

export const legalLinks = (): Markup => html`
  <button type="button" data-route="terms">用户协议</button>
  <button type="button" data-route="privacy">隐私政策</button>`;

/** The levels are left out where they would only lead back to the sign-in page. */
export const legalFooter = (): Markup => {
  // Asked anew at each drawing, so a footer drawn before sign-in has to be drawn again to gain the
  // button.
  const showsLevels = !needsSignIn('levels', { v3Enabled: v3Enabled(), authed: state.authed });
  return html`
    <footer class="legal-footer">
      <p>© ${new Date().getFullYear()} ${APP_NAME}</p>
      <div>${showsLevels && html`<button type="button" data-route="levels">等级说明</button>`}${legalLinks()}</div>
      ${settings.filingNumber && filingLink(settings.filingNumber)}
    </footer>`;
};
