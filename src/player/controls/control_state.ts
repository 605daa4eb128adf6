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
  // Its value is a percentage, which tells a listener nothing.
  showAttribute(bar, 'aria-valuetext', timeOfDuration(seekBarTime(bar, duration), duration));
};

/** A bar under the learner's finger is left alone. */
export const showOnSeekBar = (bar: HTMLInputElement, time: number, duration: number): void => {
  if (bar.dataset.dragging) return;
  // Rounded as the bar's step does it: an hour of film moves it every few seconds, and each move is drawn anew.
  showValue(bar, String(hasDuration({ duration }) ? Math.round((time / duration) * 1000) / 10 : 0));
  paintSeekBar(bar, duration);
};
