// The player with its sentences on the whole screen: through the platform where it may, otherwise by filling the page.

import { showAttribute, showText } from '../../../core/controls';
import { closestTo, jumpTo } from '../../../core/elements';
import { html, type Markup } from '../../../core/markup';
import { coverPage, uncoverPage } from '../../../core/routing/covers';
import { tellShell } from '../../../core/shell/webkit_shell';
import { state } from '../../../core/state';
import {
  enterPlatformFullscreen,
  FULLSCREEN_CHANGES,
  fullscreenElement,
  leavePlatformFullscreen,
} from '../../controls/platform_fullscreen';
import { refreshSentenceActive } from '../cue_following';
import { findCueIndexAtTime } from '../cues';
import { shownTime } from '../media/progress_recorder';
import type { LearnPage } from '../shown_page';
import { clearMiniPlayer } from './mini_player';
import { hidePlayerChrome, onlyBringsTools, showPlayerChrome } from './player_chrome';

/** The layout of a fullscreen settles in several steps, and no event says when it has. */
const CENTERING_DELAYS = [100, 260, 520];
/** Pixels around a button in which a lifted finger still presses it. */
const TOUCH_MARGIN = 8;

let scrollBeforeFilling = 0;

const railLabel = (): string => (state.fullscreenCueRailOpen ? '隐藏跟随字幕' : '显示跟随字幕');

export const fullscreenCueRail = (): Markup => html`
  <aside class="fullscreen-cue-rail" aria-label="全屏字幕列表"><div class="fullscreen-cue-list"></div></aside>
  <button type="button" class="player-follow-toggle" data-action="toggleFullscreenCueRail"
    aria-expanded="${String(state.fullscreenCueRailOpen)}">${railLabel()}</button>`;

export const showCueRail = ({ player }: LearnPage, open: boolean): void => {
  state.fullscreenCueRailOpen = open;
  player.classList.toggle('fullscreen-cues-closed', !open);
  const toggle = player.querySelector('.player-follow-toggle');
  if (!toggle) return;
  showText(toggle, railLabel());
  showAttribute(toggle, 'aria-expanded', open);
};

const fillsPage = ({ player }: LearnPage): boolean => player.classList.contains('is-mobile-fullscreen');

const isFullscreen = (page: LearnPage): boolean => fullscreenElement() === page.player || fillsPage(page);

const lockPage = (locked: boolean): void => {
  for (const box of [document.documentElement, document.body]) box.classList.toggle('mobile-player-fullscreen', locked);
};

export const centerCueIfFullscreen = (page: LearnPage): void => {
  if (!isFullscreen(page)) return;
  const { media, lifetime } = page;
  const center = () => {
    state.activeCue = findCueIndexAtTime(shownTime(media));
    refreshSentenceActive('auto');
  };
  lifetime.nextFrame(center);
  for (const delay of CENTERING_DELAYS) lifetime.after(delay, center);
};

const syncPlayerFullscreenState = (page: LearnPage): void => {
  const active = isFullscreen(page);
  tellShell('quillonAppearance', active ? 'player-fullscreen-start' : 'player-fullscreen-stop');
  lockPage(fillsPage(page) && !fullscreenElement());
  page.player.classList.toggle('is-fullscreen', active);
  if (active) clearMiniPlayer(page);
  else hidePlayerChrome(page);
  centerCueIfFullscreen(page);
};

const enterMobilePlayerFullscreen = (page: LearnPage): void => {
  scrollBeforeFilling = window.scrollY;
  page.player.classList.add('is-mobile-fullscreen');
  coverPage(page.player, { isOpen: () => fillsPage(page), close: () => exitMobilePlayerFullscreen(page) });
};

const exitMobilePlayerFullscreen = (page: LearnPage, { restoreScroll = true } = {}): void => {
  if (!fillsPage(page)) return;
  page.player.classList.remove('is-mobile-fullscreen');
  syncPlayerFullscreenState(page);
  if (restoreScroll) page.lifetime.nextFrame(() => jumpTo(scrollBeforeFilling));
  uncoverPage();
};

export const exitPlayerFullscreen = async (page: LearnPage): Promise<void> => {
  // A platform that has answered late leaves both kinds on.
  exitMobilePlayerFullscreen(page);
  if (!fullscreenElement()) return;
  await leavePlatformFullscreen();
  syncPlayerFullscreenState(page);
};

export const togglePlayerFullscreen = async (page: LearnPage): Promise<void> => {
  if (fillsPage(page) || fullscreenElement()) return exitPlayerFullscreen(page);
  const isGranted = await enterPlatformFullscreen(page.player);
  if (page.lifetime.ended) return;
  if (!isGranted) enterMobilePlayerFullscreen(page);
  showCueRail(page, true);
  syncPlayerFullscreenState(page);
  showPlayerChrome(page);
};

const eventHitsControl = ({ clientX: x, clientY: y }: PointerEvent, control: Element | null): boolean => {
  const box = control?.getBoundingClientRect();
  // A button that is not shown has no size, and would otherwise be met in the screen's corner.
  if (!box?.width) return false;
  return Math.max(box.left - x, x - box.right, box.top - y, y - box.bottom) <= TOUCH_MARGIN;
};

/** The media's own controls swallow the click of a finger that lands just beside a button. */
const handleStudyPointerUp = (page: LearnPage, event: PointerEvent): void => {
  if (event.pointerType !== 'touch' || closestTo(event, 'button')) return;
  if (eventHitsControl(event, page.player.querySelector('.player-exit-fullscreen'))) exitMobilePlayerFullscreen(page);
  else if (onlyBringsTools()) return;
  else if (eventHitsControl(event, page.player.querySelector('.player-fullscreen'))) void togglePlayerFullscreen(page);
};

export const mountFullscreen = (page: LearnPage): void => {
  const { player, lifetime } = page;
  const leaveInPlace = () => exitMobilePlayerFullscreen(page, { restoreScroll: false });
  const leaveOnEscape = ({ key }: KeyboardEvent) => {
    if (key === 'Escape' && !state.supportOpen) exitMobilePlayerFullscreen(page);
  };
  lifetime.listen(document, FULLSCREEN_CHANGES, () => syncPlayerFullscreenState(page));
  lifetime.listen(window, 'pagehide', leaveInPlace);
  // Before the support dialog has closed on the same key.
  lifetime.listen(window, 'keydown', leaveOnEscape, { capture: true });
  lifetime.listen(player, 'pointerup', (event: PointerEvent) => handleStudyPointerUp(page, event));
  lifetime.add(() => {
    // The platform ends the fullscreen of an element that is removed, when nobody listens any more.
    if (fullscreenElement() === player) tellShell('quillonAppearance', 'player-fullscreen-stop');
    leaveInPlace();
  });
};
