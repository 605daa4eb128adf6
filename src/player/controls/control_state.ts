// The play button, the time and the seek bar, which every player shows in the same way.

import { showAttribute, showStyle, showValue } from '../../core/controls';
import { playerIcon } from '../../core/shell/control_icons';
import { timeLabel2 } from '../../core/values/labels';
import { setMarkup } from '../../core/markup';
import { hasDuration } from '../media_waits';

export const showPlayState = (button: Element, running: boolean): void => {
  const label = running ? '暂停' : '播放';
  if (button.getAttribute('aria-label') === label) return;
  button.setAttribute('aria-label', label);
  setMarkup(button, playerIcon(running ? 'pause' : 'play'));
};

export const timeOfDuration = (time: number, duration: number): string =>
  `${timeLabel2(time)} / ${timeLabel2(duration)}`;

export const seekBarTime = (bar: HTMLInputElement, duration: number): number => (Number(bar.value) / 100) * duration;

export const paintSeekBar = (bar: HTMLInputElement, duration: number): void => {
  showStyle(bar, '--v3-media-seek-progress', `${bar.value}%`);
  // The bar's value is a percentage, which would mean nothing when read aloud.
  showAttribute(bar, 'aria-valuetext', timeOfDuration(seekBarTime(bar, duration), duration));
};

/** Leaves the bar alone while the learner's finger is on it. */
export const showOnSeekBar = (bar: HTMLInputElement, time: number, duration: number): void => {
  if (bar.dataset.dragging) return;
  // Rounded like the bar's own step. Otherwise a long film would redraw the bar several times a second for nothing.
  showValue(bar, String(hasDuration({ duration }) ? Math.round((time / duration) * 1000) / 10 : 0));
  paintSeekBar(bar, duration);
};
