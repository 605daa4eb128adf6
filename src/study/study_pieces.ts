// Small pieces that the study screens share: icons, the cat at each step, and the replay button.

import { clamp } from '../core/values/numbers';
import { strokeDrawing } from '../core/shell/icons';
import { timeLabel2 } from '../core/values/labels';
import { html, type Markup } from '../core/markup';
import type { StudyMode } from '../core/learning/study_steps';
import type { ListeningMode } from './model/study_work';

/**
 * Each value is the `d` of a single path, with a new "M" wherever the pen is lifted. They are
 * meant as lines, since `studyModeIcon` draws them with a stroke. The `Record` type makes the
 * compiler ask for a drawing when a mode is added.
 */
const modeDrawings: Record<StudyMode, string> = {
  watch:
    'M3 12c2.2-3.9 5.2-6 9-6s6.8 2.1 9 6c-2.2 3.9-5.2 6-9 6s-6.8-2.1-9-6zM12 9.2a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 0 0 0-5.6z',
  understand:
    'M12 4v5M12 9 6 14M12 9l6 5M12 9v5M12 14.5a2 2 0 1 0 0 4 2 2 0 0 0 0-4zM5.5 14a2 2 0 1 0 0 4 2 2 0 0 0 0-4zM18.5 14a2 2 0 1 0 0 4 2 2 0 0 0 0-4z',
  listen:
    'M4.5 15v-2.5a7.5 7.5 0 0 1 15 0V15M4.5 14.5h2a1 1 0 0 1 1 1V19a1 1 0 0 1-1 1H6a1.5 1.5 0 0 1-1.5-1.5zM19.5 14.5h-2a1 1 0 0 0-1 1V19a1 1 0 0 0 1 1h.5a1.5 1.5 0 0 0 1.5-1.5z',
  read: 'M5.5 4.5h13a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H12L7.5 20v-3.5h-2a2 2 0 0 1-2-2v-8c0-1.1.9-2 2-2zM8.5 9.5V12M12 8v5.5M15.5 9.5V12',
  write: 'M5 19l1-4.2L16 4.8a1.7 1.7 0 0 1 2.4 0l.8.8a1.7 1.7 0 0 1 0 2.4L9.2 18zM13.8 7l3.2 3.2',
  think: 'M9.5 17v-1.2C7.7 14.7 6.5 12.8 6.5 10.5a5.5 5.5 0 0 1 11 0c0 2.3-1.2 4.2-3 5.3V17zM10 20h4',
};

/**
 * The drawing is looked up by mode without a fallback, so a mode that comes from outside must be
 * validated first, as `studyNavigation` does.
 */
export const studyModeIcon = (mode: StudyMode): Markup =>
  strokeDrawing(html`<path d="${modeDrawings[mode]}"/>`, { stroke: 1.75, className: 'bcn-mode-icon' });

/**
 * The mode is also the name of the picture, so a new mode needs a PNG of that name in the folder.
 * The empty `alt` keeps it from being read out beside the label of the step.
 */
export const mascot = (mode: StudyMode): Markup =>
  html`<img class="v3-study-cat" src="./assets/v3/learning-cats/${mode}.png" alt="" decoding="async">`;

/** Plays the passage on which an answer rests. */
export const anchorButton = (evidence?: { start: number; end: number }): Markup | undefined =>
  evidence &&
  html`<button type="button" class="v3-link" data-study-evidence="${evidence.start}"
    data-study-end="${evidence.end}">▶ 回听依据 · ${timeLabel2(evidence.start)}</button>`;

/** The index of an existing page among `total`. */
export const exercisePage = (value: unknown, total: number, fallback = 0): number =>
  clamp(typeof value === 'number' && Number.isInteger(value) ? value : fallback, 0, total - 1);

/**
 * Accepts any value, because the mode may come from storage. The comparison is exact: "SENTENCE"
 * and null both give "continuous".
 */
export const studyListeningMode = (value: unknown): ListeningMode => (value === 'sentence' ? 'sentence' : 'continuous');
