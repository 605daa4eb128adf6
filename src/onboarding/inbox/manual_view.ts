// The user manual.

import { documentReaderMarkup } from '../../catalogue/documents/reader_view';
import { html, type Markup } from '../../core/markup';
import { appShell } from '../../core/shell/frame';

/**
 * Builds the page in one pass and keeps no state. Both buttons only carry data attributes: one
 * names the route to go back to, the other the `openSupport` action, which treats the origin
 * `manual` as `fab`. The page count in the text is fixed wording, so a manual of another length
 * needs it changed by hand.
 */
export const renderUserManual = (): Markup =>
  appShell(
    html`
      <header class="inbox-head inbox-head--manual">
        <small>CUSTOMER HANDBOOK&nbsp;·&nbsp;V4</small>
        <h1>全站<wbr>操作手册</h1>
        <p>从登录、听力定级到每天学习与复习，按页面顺序快速了解网站。</p>
        <button type="button" class="v3-link" data-route="inbox">返回站内消息</button>
      </header>
      <section class="inbox-manual">
        <header>
          <strong>站内只读手册</strong>
          <p>共 5 页 · 图文对应当前新版界面</p>
          <button type="button" class="v3-link" data-action="openSupport" data-support-origin="manual">需要下载？联系客服</button>
        </header>
        ${documentReaderMarkup('./api/manual/current', '澄溪英语全站操作手册')}
        <p>手册仅供站内阅读，不支持直接下载、保存或转发；如需下载，请联系网站客服说明用途。</p>
      </section>`,
  );
