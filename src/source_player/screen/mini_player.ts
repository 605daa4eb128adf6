// The small player: a small picture with three buttons, over another page. Where the screen has no column for the
// picture, it also goes along to the steps in which one reads, and stands there in the dock.

import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { answerClicks } from '../../core/clicks';
import { focusQuietly, partOf } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import { html, type Markup } from '../../core/markup';
import { catButtonClass, catButtonContent, playerIcon } from '../../core/shell/control_icons';
import { showPlayState } from '../../player/controls/control_state';
import type { MediaEngine } from '../media/engine';
import type { SentencePlayback } from '../media/sentence_playback';
import type { Player } from '../player_record';
import type { Positions } from '../session/positions';

/** The other steps work with the sound alone. */
const readingModes: StudyMode[] = ['understand', 'think'];
/** Milliseconds. */
const DOUBLE_TAP = 400;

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
  const { root, options, state, signals, lifetime } = player;
  const study = partOf(root, '[data-source-study]');
  const playButton = partOf(study, '[data-mini-toggle]');
  const seekBar = partOf(study, '[data-source-seek]');
  let hasWatched = state.mode === 'watch';
  /** The picture stays through a pause, so that the seek bar beside it keeps its length. */
  let goesAlong = false;

  const sync = () => {
    root.dataset.miniPlayer = String(state.floating);
    study.classList.toggle('is-mini-player', state.floating);
    signals.layoutChanged.announce();
  };

  const draw = () => {
    goesAlong = hasWatched && readingModes.includes(state.mode) && (goesAlong || engine.isRunning());
    study.classList.toggle('is-in-dock', goesAlong && !state.floating);
    showPlayState(playButton, engine.isRunning());
  };

  const close = () => {
    engine.halt();
    positions.save();
    options.onMiniClose?.();
  };

  const restore = () => {
    // The seek bar comes to where the finger is, and answers a touch by itself. A second tap would move the film.
    seekBar.style.pointerEvents = 'none';
    lifetime.after(DOUBLE_TAP, () => (seekBar.style.pointerEvents = ''));
    // First of all, because a change of the step ends a seek under way.
    setMode('watch');
    if (state.floating) options.onMiniRestore?.();
    // The pressed control has gone.
    else focusQuietly(partOf(study, '[data-source-play]'));
    if (!engine.isRunning()) sentences.toggleMedia();
  };

  answerClicks(partOf(study, '.v3-mini-bar'), lifetime, {
    '[data-mini-close]': close,
    '[data-mini-restore]': restore,
    '[data-mini-toggle]': sentences.toggleMedia,
  });
  signals.modeChanged.listen(() => {
    hasWatched ||= state.mode === 'watch';
  });
  sync();

  return {
    sync,
    /** A learner who has only practised does not expect a film over the next page. */
    mayShow: () => hasWatched,
    draw,
  };
};
