// The dialog that tells the learner how to reach support. It has a host of its own in the app root, beside the route
// surface, so a redraw of the page touches neither the dialog nor the focus in it.

import type { Commands } from '../core/clicks';
import { findByAttribute, partOf } from '../core/elements';
import { captureFocusDescriptor, findDescribed, restoreFocusDescriptor, trapModalFocus } from '../core/shell/focus';
import { after, createSlot, listen } from '../core/lifetime';
import { elementFrom, html, setMarkup, type Markup } from '../core/markup';
import { coverPage, uncoverPage } from '../core/routing/covers';
import { go } from '../core/routing/router';
import { state } from '../core/state';
import { showInboxMode } from './inbox/commands';
import { supportConfig } from './support_config';

const COPIED_SHOWN = 1600;

const copiedTimer = createSlot();
const following = createSlot();

/** The address of a QR code that has not loaded. The dialog then doesn't ask the learner to scan it. */
let missingCode: string | undefined;

const wechatCard = (wechatId: string, codeAddress: string): Markup => html`
  <div class="support-wechat">
    ${codeAddress && html`<img src="${codeAddress}" alt="客服微信二维码">`}
    <div>
      <span>客服微信</span>
      <b>${wechatId || '可使用上方二维码联系客服'}</b>
      <small>添加时请备注：澄溪英语 + 注册手机号</small>
    </div>
  </div>`;

const leadingAction = (wechatId: string): Markup =>
  wechatId
    ? html`<button type="button" data-action="copySupportWechat">${state.supportCopied ? '已复制' : '复制微信号'}</button>`
    : html`<button type="button" data-action="closeSupport" data-route="inbox">前往消息反馈</button>`;

const supportDialog = (): Markup => {
  const { wechatId, wechatQr, supportContact } = supportConfig();
  const codeAddress = wechatQr === missingCode ? '' : wechatQr;
  return html`
    <div class="support-overlay" role="dialog" aria-modal="true" aria-labelledby="support-dialog-title">
      <section class="support-dialog">
        <button type="button" class="support-close" data-action="closeSupport" aria-label="关闭">×</button>
        <h2 id="support-dialog-title">联系客服</h2>
        <p>下载或播放遇到问题时，${codeAddress ? '扫码添加客服微信' : '请告诉我们'}，我们来帮你。</p>
        ${(wechatId || codeAddress) && wechatCard(wechatId, codeAddress)}
        <p class="support-contact">${supportContact || '课程或下载遇到问题，请联系客服，并附上节目名称和截图。'}</p>
        <div class="support-actions">
          ${leadingAction(wechatId)}<button type="button" data-action="closeSupport">我知道了</button>
        </div>
      </section>
    </div>`;
};

const supportHost = (): HTMLElement =>
  document.querySelector<HTMLElement>('.v3-support-host') ??
  partOf(document, '#app').appendChild(elementFrom(html`<div class="v3-support-host"></div>`));

/** Draws the open dialog again. Its focused button keeps the focus, even if its label has changed. */
export const refreshSupportDialog = (): void => {
  if (!state.supportOpen) return;
  const host = supportHost();
  const focused = captureFocusDescriptor(host.querySelector(':focus'));
  setMarkup(host, supportDialog());
  const kept = focused && (findDescribed(host, focused) ?? findByAttribute(host, 'data-action', focused.action));
  (kept ?? partOf(host, '.support-close')).focus();

  const code = host.querySelector('img');
  if (!code) return;
  listen(code, 'error', () => {
    missingCode = code.getAttribute('src') ?? '';
    refreshSupportDialog();
  });
};

const lessonVideo = () => document.querySelector<HTMLMediaElement>('#learningVideo');

// Some web views paint a video's own controls above everything else.
const pauseVideoForOverlay = (): void => {
  const video = lessonVideo();
  video?.pause();
  if (!video?.controls) return;
  video.dataset.hadControls = 'true';
  video.controls = false;
};

const resumeVideoAfterOverlay = (): void => {
  const video = lessonVideo();
  if (video?.dataset.hadControls !== 'true') return;
  delete video.dataset.hadControls;
  video.controls = true;
};

const openSupport = (origin?: string): void => {
  state.supportReturnOrigin = origin === 'header' ? 'header' : 'fab';
  state.supportReturnFocus = captureFocusDescriptor();
  state.supportOpen = true;
  const { authed } = state;
  // The dialog closes when another page opens, so that the back button leaves it behind. A sign-out doesn't close it,
  // since help may be needed just then.
  following.hold(listen(window, 'hashchange', () => state.authed === authed && closeSupportOverlay()));
  pauseVideoForOverlay();
  refreshSupportDialog();
  coverPage(supportDialog, { isOpen: () => state.supportOpen, close: closeSupportOverlay });
};

const closeSupportOverlay = (): void => {
  restoreFocusDescriptor(state.supportReturnFocus, `[data-support-origin="${state.supportReturnOrigin}"]`);
  Object.assign(state, { supportOpen: false, supportCopied: false, supportReturnOrigin: '', supportReturnFocus: null });
  copiedTimer.clear();
  following.clear();
  resumeVideoAfterOverlay();
  supportHost().remove();
  uncoverPage();
};

const showCopied = (copied: boolean): void => {
  state.supportCopied = copied && state.supportOpen;
  refreshSupportDialog();
};

const copySupportWechat = async (): Promise<void> => {
  try {
    await navigator.clipboard.writeText(supportConfig().wechatId);
  } catch {
    // Copying has failed, but the id can be read on the card and typed.
    return showCopied(false);
  }
  showCopied(true);
  copiedTimer.hold(after(COPIED_SHOWN, () => showCopied(false)));
};

export const supportCommands: Commands = {
  openSupport: (control) => openSupport(control.dataset.supportOrigin),
  copySupportWechat,
  closeSupport: (control) => {
    closeSupportOverlay();
    if (control.dataset.route !== 'inbox') return;
    go('inbox');
    // A learner who asks for support wants the form, not the notices.
    if (state.authed) void showInboxMode('support');
  },
};

export const handleSupportKey = (event: KeyboardEvent): void => {
  if (!state.supportOpen || trapModalFocus(event, '.support-overlay') || event.key !== 'Escape') return;
  event.preventDefault();
  closeSupportOverlay();
};
