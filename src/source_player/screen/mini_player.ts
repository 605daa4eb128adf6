// The small player: a small picture with three buttons, over another page or under a study mode.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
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

/** The same condition as in the style sheet. On such a screen the picture stays in a column of its own. */
const PICTURE_BESIDE_TEXT = '(min-width: 900px), (orientation: landscape) and (min-width: 560px)';

const readingModes: StudyMode[] = ['understand', 'think'];

interface Parts {
  positions: Positions;
  engine: MediaEngine;
  sentences: SentencePlayback;
  setMode: (mode: StudyMode) => void;
}

export const miniBar = (course: Course): Markup => html`
  <div class="v3-mini-bar">
    <button type="button" data-mini-restore>
      <small>返回播放</small><strong>${fullCourseTitle(course)}</strong>
    </button>
    <button type="button" data-mini-toggle aria-label="暂停">${playerIcon('pause')}</button>
    <button type="button" class="${catButtonClass()}" data-mini-close aria-label="关闭悬浮播放">
      ${catButtonContent('close', '', '×')}
    </button>
  </div>`;

export const mountMiniPlayer = (player: Player, { positions, engine, sentences, setMode }: Parts) => {
  const { root, video, options, state, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const playButton = partOf(study, '[data-mini-toggle]');
  const beside = matchMedia(PICTURE_BESIDE_TEXT);
  let hasWatched = state.mode === 'watch';
  let closed = false;

  /** Not called on play and pause: a small player that is paused stays in its place. */
  const sync = () => {
    const isOutOfSight = readingModes.includes(state.mode) && !beside.matches;
    const shown = hasWatched && !closed && (state.floating || (!video.paused && isOutOfSight));
    root.dataset.miniPlayer = String(shown);
    root.dataset.miniClosed = String(closed);
    study.classList.toggle('is-mini-player', shown);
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
  lifetime.listen(beside, 'change', sync);
  sync();

  return {
    sync,
    mayShow: () => hasWatched && !closed,
    draw: () => showPlayState(playButton, engine.isRunning()),
  };
};
