// The small sheet in which the learner chooses how subtitles look. It can be pushed aside, and closes by itself.

import type { ClickRule } from '../../../core/clicks';
import { findAll, focusQuietly, partOf } from '../../../core/elements';
import { createLifetime, createSlot } from '../../../core/lifetime';
import { elementFrom, html, type Markup } from '../../../core/markup';
import { hasKey } from '../../../core/values/outside';
import { coverPage, uncoverPage } from '../../../core/routing/covers';
import { state } from '../../../core/state';
import { trySaveLocal } from '../../../core/storage/persistence';
import { letPushAside } from '../../controls/pushing_aside';
import { onPage, shownPage, type LearnPage } from '../shown_page';
import { captionOptions, type CaptionField, type CaptionOption } from './caption_preferences';
import { prepareNativeFullscreenTrack } from './native_track';
import { showPlayerChrome } from './player_chrome';
import { refreshVideoSubtitle } from './subtitle_overlay';

/**
 * Milliseconds. Each pointer movement over the sheet and each accepted choice starts them anew.
 */
const AUTO_CLOSE = 12_000;
/** Pixels of the sheet that stay on the screen: the handle and a little more. */
const VISIBLE_HEIGHT = 100;

interface SettingRow {
  /** The name of the click rule. The buttons have it in their attribute, after "data-". */
  name: ClickRule['name'];
  field: CaptionField;
  label: string;
  group: string;
}

/**
 * The same rows build the sheet and the click rules below, so a button and the rule that answers
 * it share one attribute name.
 */
const rows: SettingRow[] = [
  { name: 'subtitle-mode', field: 'subtitleMode', label: '显示', group: 'segmented' },
  { name: 'subtitle-font', field: 'subtitleFont', label: '字体', group: 'font-options' },
  { name: 'subtitle-size', field: 'subtitleSize', label: '大小', group: 'size-options' },
  { name: 'subtitle-color', field: 'subtitleColor', label: '字体颜色', group: 'color-options' },
  { name: 'subtitle-box-color', field: 'subtitleBoxColor', label: '背景框颜色', group: 'color-options' },
];

const autoClose = createSlot();
const shownSheet = createSlot();

const settingRow = ({ name, field, label, group }: SettingRow): Markup => {
  const isColour = group === 'color-options';
  // The inner label belongs to the option and hides the row's. Only the colour groups get a swatch
  // and a title.
  const option = ([key, { label, value }]: [string, CaptionOption]) => html`
    <button type="button" data-${name}="${key}" class="${key === state[field] && 'active'}"
      ${isColour && html`title="${label}"`}>${isColour && html`<i style="background:${value}"></i>`}${label}</button>`;
  return html`
    <div class="subtitle-setting-row">
      <span>${label}</span>
      <div class="${group}" role="group" aria-label="${label}">${Object.entries(captionOptions[field]).map(option)}</div>
    </div>`;
};

const renderSubtitleSettings = (): Markup => html`
  <section class="subtitle-settings v3-caption-dialog" aria-label="字幕设置">
    <header class="subtitle-settings-head drag-handle">
      <strong>⋮⋮ 画面字幕（可拖动）</strong>
      <button type="button" data-action="toggleSubtitleSettings">收起</button>
    </header>
    <p class="subtitle-scope-note">仅控制视频画面内字幕，不影响跟随列表。原片自带的字幕无法隐藏。</p>
    ${rows.map(settingRow)}
  </section>`;

/**
 * The timer belongs to the page's lifetime, so it does not fire for a page that has been replaced.
 */
const scheduleSubtitleSettingsAutoClose = ({ lifetime }: LearnPage): void =>
  autoClose.hold(lifetime.after(AUTO_CLOSE, closeSubtitleSettings));

/**
 * Draws the sheet and ties what it needs to one lifetime, which ends with the page or earlier,
 * when shownSheet is cleared. The state is left alone, so a redrawn page can show the sheet again.
 */
const showSheet = (page: LearnPage) => {
  const lifetime = createLifetime();
  const sheet = page.player.appendChild(elementFrom(renderSubtitleSettings()));
  letPushAside(sheet, partOf(sheet, '.drag-handle'), lifetime, { visibleHeight: VISIBLE_HEIGHT });
  lifetime.listen(sheet, 'pointermove', () => scheduleSubtitleSettingsAutoClose(page));
  scheduleSubtitleSettingsAutoClose(page);
  // Closing goes through the state instead of just removing the element, so that the flag and the
  // class on the player follow.
  coverPage(sheet, { isOpen: () => sheet.isConnected, close: closeSubtitleSettings });
  // Without clearing the timer here, it could later close a sheet that was opened in the meantime.
  lifetime.add(() => {
    autoClose.clear();
    sheet.remove();
    uncoverPage();
  });
  return page.lifetime.add(lifetime.end);
};

/** Shows or removes the sheet, according to the state. */
export const refreshSubtitleSettingsPanel = (page: LearnPage): void => {
  page.player.classList.toggle('settings-open', state.subtitleSettingsOpen);
  // Cleared even when the sheet is to stay open: a repeated call then replaces the sheet instead
  // of adding a second one.
  shownSheet.clear();
  if (state.subtitleSettingsOpen) shownSheet.hold(showSheet(page));
};

export const toggleSubtitleSettings = (page: LearnPage): void => {
  // Asked before the redraw, because removing the sheet also removes the focused element. On
  // opening there is no sheet yet, so this is null.
  const heldFocus = page.player.querySelector('.subtitle-settings :focus');
  state.subtitleSettingsOpen = !state.subtitleSettingsOpen;
  refreshSubtitleSettingsPanel(page);
  if (heldFocus) focusQuietly(partOf(page.player, '[data-action="toggleSubtitleSettings"]'));
  showPlayerChrome(page);
};

/**
 * Serves the timer and the page cover, which pass no page. The check of the state matters, since
 * the toggle would otherwise open a closed sheet.
 */
export const closeSubtitleSettings = (): void => {
  const page = shownPage();
  if (page && state.subtitleSettingsOpen) toggleSubtitleSettings(page);
};

export const subtitleOptionRules = rows.map(({ name, field }): ClickRule => ({
  name,
  selector: `[data-${name}]`,
  act: onPage((page, control) => {
    const key = control.getAttribute(`data-${name}`) ?? '';
    // An attribute without a known key changes nothing, so the state takes just the keys that
    // captionOptions has.
    if (!hasKey(captionOptions[field], key)) return;
    Object.assign(state, { [field]: key });
    trySaveLocal();
    // The buttons are updated in place. A redraw would put the sheet back where it began and lose
    // the focus.
    for (const option of findAll(page.player, `[data-${name}]`)) option.classList.toggle('active', option === control);
    refreshVideoSubtitle(page);
    prepareNativeFullscreenTrack(page.media);
    scheduleSubtitleSettingsAutoClose(page);
  }),
}));
