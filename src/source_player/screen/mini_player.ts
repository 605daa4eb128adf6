// The small player: the picture with a bar of three buttons, over another page or beside a study mode's work.

import { answerClicks } from '../../core/clicks';
import { partOf } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import { html, type Markup } from '../../core/markup';
import { catButtonClass, catButtonContent, playerIcon } from '../../core/shell/control_icons';
import { showPlayState } from '../../player/controls/control_state';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import type { Positions } from '../session/positions';

/** Pixels. */
const NAVIGATION_HEIGHT = 70;
const GAP = 12;
const LOWEST_PLACE = 18;

const readingModes: StudyMode[] = ['understand', 'think'];

interface Parts {
  positions: Positions;
  engine: MediaEngine;
  sentences: SentencePlayback;
  setMode: (mode: StudyMode) => void;
}

export const miniBar = (): Markup => html`
  <div class="v3-mini-bar">
    <button type="button" data-mini-restore aria-label="返回完整播放">${playerIcon('fullscreen')}<span>返回播放</span></button>
    <button type="button" data-mini-toggle aria-label="暂停">${playerIcon('pause')}</button>
    <button type="button" class="${catButtonClass()}" data-mini-close aria-label="关闭悬浮播放">
      ${catButtonContent('close', '', '×')}
    </button>
  </div>`;

export const mountMiniPlayer = (player: Player, { positions, engine, sentences, setMode }: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const playButton = partOf(study, '[data-mini-toggle]');
  let hasWatched = state.mode === 'watch';
  let closed = false;

  const place = () => {
    if (root.dataset.miniPlayer !== 'true') return;
    const beneath = state.floating ? NAVIGATION_HEIGHT : partOf(study, '.v3-player-dock').offsetHeight;
    root.style.setProperty('--v3-mini-bottom', `${Math.max(LOWEST_PLACE, beneath + GAP)}px`);
  };

  /** Not called on play and pause: a small player that is paused stays where it is. */
  const sync = () => {
    const shown = hasWatched && !closed && (state.floating || (!video.paused && readingModes.includes(state.mode)));
    root.dataset.miniPlayer = String(shown);
    root.dataset.miniClosed = String(closed);
    study.classList.toggle('is-mini-player', shown);
    place();
    signals.layoutChanged.announce();
  };

  const close = () => {
    engine.halt();
    positions.save();
    closed = true;
    sync();
    if (state.floating) options.onMiniClose?.();
  };

  const restore = () => {
    closed = false;
    if (state.floating) options.onMiniRestore?.();
    else setMode('watch');
    if (!engine.isRunning()) sentences.toggleMedia();
    sync();
  };

  answerClicks(partOf(study, '.v3-mini-bar'), lifetime, {
    '[data-mini-close]': close,
    '[data-mini-restore]': restore,
    '[data-mini-toggle]': sentences.toggleMedia,
  });
  signals.modeChanged.listen(() => {
    hasWatched ||= state.mode === 'watch';
    closed &&= state.mode !== 'watch';
    sync();
  });
  sync();

  return {
    sync,
    place,
    mayShow: () => hasWatched && !closed,
    draw: () => showPlayState(playButton, engine.isRunning()),
  };
};
