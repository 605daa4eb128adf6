// The frame of the legacy interface's learning pages, and the small pieces that all of them are built from.

import { twoDigits } from '../../core/values/labels';
import { html, type Markup, type MarkupValue } from '../../core/markup';
import { APP_NAME, legalFooter, legacyLogo } from '../../core/shell/brand';
import { renderV4Icon, type IconName } from '../../core/shell/icons';
import { renderMobileNavigation, renderNotificationShortcut, topLinks } from '../../core/shell/legacy_frame';
import { renderThemeSwitch } from '../../core/shell/theme_views';

export const learningUpgradeIcon = (name: IconName): Markup =>
  renderV4Icon(name, { className: 'learning-upgrade-icon', stroke: 1.8 });

export const withArrow = (label: string): Markup => html`${label}${learningUpgradeIcon('arrow')}`;

// On the home page the header is moved out of the root, where the binder does not hear it. So its controls are routes.
const learningUpgradeHeader = (): Markup => html`
  <header class="learning-upgrade-header">
    <button type="button" class="brand" data-route="home">${legacyLogo(APP_NAME)}</button>
    <nav class="legacy-upgrade-nav-links" aria-label="学习系统导航">${topLinks()}</nav>
    ${renderNotificationShortcut()}${renderThemeSwitch('header')}
  </header>`;

export const learningUpgradePageShell = (page: string, content: MarkupValue): Markup => html`
  <div class="learning-upgrade-root learning-upgrade-root--${page}" data-learning-upgrade-root
    data-learning-upgrade-view="${page}">
    ${learningUpgradeHeader()}
    <main>${content}</main>
    ${renderMobileNavigation()}
  </div>
  ${legalFooter()}`;

/** The attribute by which the binder recognises a control. */
export const action = (name: string): Markup => html`data-learning-upgrade-action="${name}"`;

export const opensPath = (id: string): Markup => html`${action('path')} data-learning-upgrade-path-id="${id}"`;

export const opensCourse = (id: string, resumes?: boolean): Markup =>
  html`${action('course')} data-learning-upgrade-course-id="${id}"
    ${resumes !== undefined && html`data-learning-upgrade-resume="${String(resumes)}"`}`;

export const button = (rank: 'primary' | 'secondary' | 'link', does: Markup, label: MarkupValue): Markup =>
  html`<button type="button" class="v3-${rank}" ${does}>${label}</button>`;

/** Makes its whole card one control. */
export const buttonOverCard = (does: Markup, label: string): Markup =>
  html`<button type="button" class="learning-upgrade-cover-all" ${does} aria-label="${label}"></button>`;

export const backButton = (to: 'home' | 'paths'): Markup => html`
  <button type="button" class="learning-upgrade-back" ${action(to)}>
    <span aria-hidden="true">‹</span> ${to === 'home' ? '返回首页' : '返回学习路径'}
  </button>`;

export const toneClasses = (tone: string): string => `learning-upgrade-tone learning-upgrade-tone--${tone}`;

export const heading = (eyebrow: string, title: string, text = '', control?: Markup): Markup => html`
  <header class="learning-upgrade-heading">
    <div><small>${eyebrow}</small><h2>${title}</h2>${text && html`<p>${text}</p>`}</div>
    ${control}
  </header>`;

interface Notice {
  icon?: IconName;
  eyebrow?: string;
  title: string;
  text: string;
  controls: MarkupValue;
}

export const notice = ({ icon, eyebrow, title, text, controls }: Notice): Markup => html`
  <aside class="learning-upgrade-notice">
    ${icon && learningUpgradeIcon(icon)}
    <div>${eyebrow && html`<small>${eyebrow}</small>`}<b>${title}</b><p>${text}</p>${controls}</div>
  </aside>`;

export const note = (text: string): Markup => html`<p class="learning-upgrade-note">${text}</p>`;

export const tags = (labels: readonly string[], name?: string): Markup => html`
  <ul class="learning-upgrade-tags" ${name && html`aria-label="${name}"`}>
    ${labels.filter(Boolean).map((label) => html`<li>${label}</li>`)}
  </ul>`;

/** An item of a list with the class `learning-upgrade-rules`. Only the current step has a `mark`. */
export const numberedItem = (number: number, title: string, text: string, mark = ''): Markup => html`
  <li ${mark && html`aria-current="step"`}>
    <span>${twoDigits(number)}</span>
    <div><b>${title}</b><p>${text}</p>${mark && html`<small>${mark}</small>`}</div>
  </li>`;

export const percentBar = (percent: number): Markup => html`<progress max="100" value="${percent}"></progress>`;
