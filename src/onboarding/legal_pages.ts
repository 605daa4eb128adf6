// The About page, the pages of the two legal texts, and the footer that names the operator in the personal centre.

import { leftFormView } from '../accounts/sign_in/left_form';
import { APP_NAME, brandBlock, filingLink, legalLinks } from '../core/shell/brand';
import { html, type Markup } from '../core/markup';
import { settings } from '../core/settings';
import { state } from '../core/state';
import { contactLink, LEGAL_VERSION, legalContent, type LegalKind } from './legal_texts';

/**
 * `沪ICP备20260921号-1A` fits; without the final `A` it doesn't. Both ends are anchored, so a number
 * with spaces around it fails too, and `appFilingMarkup` then gives `false` instead of a
 * paragraph.
 */
const APP_FILING_PATTERN = /^[\u4e00-\u9fff]{1,3}ICP备\d{8,10}号-\d+A$/;

/** A site's number in this place would be a false statement, so only an app's is shown. */
export const appFilingMarkup = (number = settings.appFilingNumber): Markup | false =>
  APP_FILING_PATTERN.test(number) && html`<p class="app-filing-number">APP备案号：${filingLink(number)}</p>`;

/**
 * The button goes back to the view that `leftFormView` gives. Only when that is null or undefined
 * does the sign-in state decide between `profile` and `login`.
 */
const legalPage = (body: Markup): Markup => html`
  <main class="legal-page">
    <header class="legal-page-head">
      ${brandBlock()}
      <button type="button" class="pill-btn" data-route="${leftFormView() ?? (state.authed ? 'profile' : 'login')}">返回</button>
    </header>
    ${body}
  </main>`;

/**
 * Only the version in the line under the title is filled in. The words that call the text an
 * unpublished local draft are fixed, so publishing it means editing them here.
 */
const legalDocument = (kind: LegalKind): Markup => html`
  <article class="legal-document">
    <h1>${kind === 'terms' ? '用户协议' : '隐私政策'}</h1>
    <p class="legal-version">本地修订稿 · ${LEGAL_VERSION} · 尚未发布至正式网站</p>
    ${legalContent(kind)}
  </article>`;

const appInformation = (): Markup => html`
  <article class="legal-document app-information">
    <h1>关于<wbr>${APP_NAME}</h1>
    <p>视频精听、文稿精读、词汇复习与学习记录。</p>
    <h2>开发与运营主体</h2>
    <p>${settings.operator}</p>
    <h2>联系我们</h2>
    <p>客服与个人信息保护邮箱：${contactLink()}</p>
    <h2>协议与隐私</h2>
    ${legalLinks()}${appFilingMarkup()}
  </article>`;

export const renderLegalDocument = (kind: LegalKind): Markup => legalPage(legalDocument(kind));

export const renderAbout = (): Markup => legalPage(appInformation());

/**
 * Takes the operator and the filing number from the same settings as the About page, so the two
 * can't disagree.
 */
export const appIdentityFooter = (): Markup => html`
  <footer class="v3-personal-paper app-identity-footer" aria-label="应用与运营信息">
    <p>${settings.operator}</p>
    <div class="app-identity-links">
      <button type="button" data-route="about">关于${APP_NAME}</button>${legalLinks()}
    </div>
    ${appFilingMarkup()}
  </footer>`;
