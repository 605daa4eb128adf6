// The player with its sentences on the whole screen: through the platform where that works, and otherwise by filling
// the page.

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

/** A fullscreen settles in several steps, and no event tells when it has. */
const CENTERING_DELAYS = [100, 260, 520];
/** Pixels around a button within which a lifted finger still presses it. */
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
  // If the platform answered late, both kinds of fullscreen are on.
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
  // A hidden button has no size, and would seem to lie in the corner of the screen.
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
  // Captured, so that it comes before the support dialog closes on the same key.
  lifetime.listen(window, 'keydown', leaveOnEscape, { capture: true });
  lifetime.listen(player, 'pointerup', (event: PointerEvent) => handleStudyPointerUp(page, event));
  lifetime.add(() => {
    // When the element is removed, the platform ends its fullscreen, but no listener is left to tell the shell.
    if (fullscreenElement() === player) tellShell('quillonAppearance', 'player-fullscreen-stop');
    leaveInPlace();
  });
};
