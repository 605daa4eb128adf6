// The frame of the placement page, the pieces that its views share, and the views for waiting and for a failure.

import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { clamp } from '../../core/values/numbers';
import { renderV4Icon, type IconName } from '../../core/shell/icons';

export const icon = (name: IconName): Markup => renderV4Icon(name, { className: 'lp-icon' });

/** What fills a `.lp-bar`. */
export const barFill = (perCent: number): Markup => html`<i style="width:${clamp(Math.round(perCent), 0, 100)}%"></i>`;

interface ButtonLook {
  /** Only one button of a view leads; the others are plain. */
  plain?: boolean;
  disabled?: boolean;
}

const buttonClass = ({ plain }: ButtonLook): string => classes('lp-button', plain && 'lp-button--plain');

export const actionButton = (action: string, content: MarkupValue, look: ButtonLook = {}): Markup =>
  html`<button type="button" class="${buttonClass(look)}" data-action="${action}" ${look.disabled && 'disabled'}>${content}</button>`;

export const linkButton = (address: string, content: MarkupValue, look: ButtonLook = {}): Markup =>
  html`<a class="${buttonClass(look)}" href="${address}">${content}</a>`;

/** The label of a control that leads on. */
export const onward = (label: string): MarkupValue => [label, icon('arrow')];

export const pageShell = (content: MarkupValue, view?: 'intro' | 'test' | 'result'): Markup => html`
  <div class="${classes('lp-shell', view && `lp-shell--${view}`)}">
    <header class="lp-header">
      <a class="lp-brand" href="./#home">
        <span class="bcn-brand-mark" aria-hidden="true"></span><b>柏川·英语</b><small>听力测评</small>
      </a>
      <a class="lp-back" href="./#home">${icon('back')}返回学习首页</a>
    </header>
    <main class="lp-main" tabindex="-1">${content}</main>
  </div>`;

export const loadingView = (): Markup =>
  pageShell(html`
    <section class="lp-loading">
      <span class="lp-spinner" aria-hidden="true"></span>
      <p>正在核对固定题库与音频版本…</p>
    </section>`);

const failureView = (heading: string, message: string, ways: MarkupValue): Markup =>
  pageShell(html`
    <section class="lp-error">
      ${icon('headphones')}
      <h1>${heading}</h1>
      <p>${message}</p>
      ${ways}
    </section>`);

export const errorView = (message: string): Markup =>
  failureView('测试暂时无法载入', message || '请刷新页面后重试。', actionButton('reload', onward('重新载入')));

export const signedOutView = (): Markup =>
  failureView('请先登录', '登录后就能开始听力测评。', linkButton('./#login', onward('去登录')));

/** All answers are kept, here and on the server. Only the last request has to be sent again. */
export const unfinishedView = (message: string): Markup =>
  failureView('结果还没有生成', `${message}你的答案都已保存，不用重新作答。`, [
    actionButton('complete', onward('再次生成结果')),
    actionButton('reload', '稍后再说，返回测评首页', { plain: true }),
  ]);
