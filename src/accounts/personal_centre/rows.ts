// The rows and figures that the personal centre and its detailed page have in common.

import { html, type Markup } from '../../core/markup';
import { chevron } from '../../core/shell/icons';

/** `purpose` holds the attributes that say what a press does. */
export const rowButton = (purpose: Markup, label: string, icon?: Markup): Markup =>
  html`<button type="button" ${purpose}>${icon}<span>${label}</span>${chevron()}</button>`;

export const routeRow = (route: string, label: string, icon?: Markup): Markup =>
  rowButton(html`data-route="${route}"`, label, icon);

export const figure = (value: number | string, label: string): Markup =>
  html`<div><strong>${value}</strong><span>${label}</span></div>`;

export const playlistEntry = (episodes: number): Markup => html`
  <button type="button" class="v3-personal-playlist" data-route="my-playlist">
    <strong>我的播放列表</strong><small>${episodes} 集</small>${chevron()}
  </button>`;
