// The player floats in a corner when its place on the page has been scrolled away. Also marks on the page that the film
// plays.

import { showAttribute } from '../../../core/controls';
import { partOf } from '../../../core/elements';
import { createSlot, nextFrame } from '../../../core/lifetime';
import { html, setMarkup, type Markup } from '../../../core/markup';
import { renderV4Icon } from '../../../core/shell/icons';
import { state } from '../../../core/state';
import { fullscreenElement } from '../../controls/platform_fullscreen';
import { isPlaying, shownPage, type LearnPage } from '../shown_page';

/** While so many pixels of the player's place are on the screen, it does not float. */
const stillInView = { narrow: 72, wide: 20 };
const ROOM_ABOVE = 64;
const WAY_BACK_TIME = 450;
const scrollingKeys = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '];

const pendingUpdate = createSlot();

export const isNarrowScreen = (): boolean => matchMedia('(max-width: 899px)').matches;

export const miniPlayerActions = (): Markup => html`
  <div class="mini-player-actions" role="group" aria-label="悬浮播放器操作">
    <button type="button" data-action="restoreMiniPlayer" aria-label="返回视频原位置" title="返回原位置">↙</button>
    <button type="button" data-action="closeMiniPlayer" aria-label="关闭悬浮播放器" title="关闭小窗">×</button>
  </div>`;

const floats = ({ player }: LearnPage): boolean => player.classList.contains('is-mini-player');

export const clearMiniPlayer = (page = shownPage()): void => {
  if (!page || !floats(page)) return;
  page.player.classList.remove('is-mini-player', 'is-auto-follow-hidden');
  page.slot.style.height = '';
  document.body.classList.remove('has-mini-player');
};

const mayFloat = ({ media, player }: LearnPage): boolean =>
  state.videoPlaying &&
  isPlaying(media) &&
  !state.miniPlayerDismissed &&
  !state.subtitleSettingsOpen &&
  !fullscreenElement() &&
  !player.classList.contains('is-fullscreen');

const updateMiniPlayer = (): void => {
  pendingUpdate.clear();
  const page = shownPage();
  if (!page) return;
  const { player, slot } = page;
  const place = slot.getBoundingClientRect();
  if (place.bottom >= stillInView[isNarrowScreen() ? 'narrow' : 'wide']) {
    state.miniPlayerDismissed = false;
    return clearMiniPlayer();
  }

  const isHeldOff = state.miniPlayerAutoFollowSuppressed;
  player.classList.toggle('is-auto-follow-hidden', isHeldOff && floats(page));
  if (isHeldOff) return;
  if (!mayFloat(page)) return clearMiniPlayer();
  if (floats(page)) return;
  // The height of the player alone, since the entry to continuous shadowing may stand in the slot, too.
  slot.style.height = `${Math.max(1, Math.round(place.height))}px`;
  player.classList.add('is-mini-player');
  document.body.classList.add('has-mini-player');
};

export const scheduleMiniPlayerUpdate = (): void => {
  if (!pendingUpdate.filled) pendingUpdate.hold(nextFrame(updateMiniPlayer));
};

export const restoreMiniPlayerToSource = ({ slot, lifetime }: LearnPage): void => {
  const top = Math.max(0, window.scrollY + slot.getBoundingClientRect().top - ROOM_ABOVE);
  state.miniPlayerDismissed = true;
  clearMiniPlayer();
  window.scrollTo({ top, behavior: 'smooth' });
  lifetime.after(WAY_BACK_TIME, () => {
    state.miniPlayerDismissed = false;
    scheduleMiniPlayerUpdate();
  });
};

export const closeMiniPlayer = (): void => {
  state.miniPlayerDismissed = true;
  clearMiniPlayer();
};

const allowMiniPlayerAfterManualScroll = (): void => {
  // A touch inside the sentence panel does not scroll the page, and the player would float over the panel.
  if (!state.miniPlayerAutoFollowSuppressed || state.pronunciationCueIndex >= 0) return;
  state.miniPlayerAutoFollowSuppressed = false;
  scheduleMiniPlayerUpdate();
};

export const mountMiniPlayer = (page: LearnPage): void => {
  const { lifetime } = page;
  lifetime.listen(window, 'scroll resize', scheduleMiniPlayerUpdate, { passive: true });
  lifetime.listen(window, 'wheel touchstart pointerdown', allowMiniPlayerAfterManualScroll, { passive: true });
  lifetime.listen(window, 'keydown', ({ key }: KeyboardEvent) => {
    if (scrollingKeys.includes(key)) allowMiniPlayerAfterManualScroll();
  });
  lifetime.add(() => clearMiniPlayer(page));
};

export const playButtonContent = (playing: boolean): Markup =>
  html`${renderV4Icon(playing ? 'pause' : 'play')}${playing ? '暂停' : '播放'}`;

/** Notes whether the episode plays, and shows that on the play button and the page. */
export const showPlaying = (playing: boolean): void => {
  state.videoPlaying = playing;
  const shell = shownPage()?.shell;
  if (!shell) return;
  const button = partOf(shell, '.play-main');
  if (button.getAttribute('aria-pressed') !== String(playing)) setMarkup(button, playButtonContent(playing));
  showAttribute(button, 'aria-pressed', playing);
  shell.classList.toggle('video-is-playing', playing);
  scheduleMiniPlayerUpdate();
};
