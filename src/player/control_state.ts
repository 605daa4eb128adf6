// What the controls of a player have in common. They are refreshed several times a second, so only a difference
// is written.

import { playerIcon } from '../core/shell/control_icons';
import { closestTo, focusQuietly } from '../core/elements';
import { timeLabel2 } from '../core/labels';
import type { Lifetime } from '../core/lifetime';
import { html, setMarkup, type Markup } from '../core/markup';
import { hasDuration } from './media_waits';

/** What a click does, by the selector of the control. */
type ControlCommands = Record<string, (control: HTMLElement, event: MouseEvent) => void>;

export const answerClicks = (root: HTMLElement, lifetime: Lifetime, commands: ControlCommands): void => {
  lifetime.listen(root, 'click', (event: MouseEvent) => {
    for (const [selector, command] of Object.entries(commands)) {
      const control = closestTo(event, selector);
      if (control) return command(control, event);
    }
  });
};

/** A box that opens under its summary closes again after a choice in it, a click beside it, and Escape. */
export const closeWhenLeft = (box: HTMLDetailsElement, lifetime: Lifetime): void => {
  const close = () => {
    if (box.contains(document.activeElement)) focusQuietly(box.querySelector('summary'));
    box.open = false;
  };
  const judgeClick = (event: Event) => {
    if (box.open && (closestTo(event, 'details') !== box || closestTo(event, 'button'))) close();
  };
  lifetime.listen(document, 'click', judgeClick, { capture: true });
  lifetime.listen(box, 'keydown', (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !box.open) return;
    // One key closes one thing.
    event.stopPropagation();
    close();
  });
};

export const showValue = (select: HTMLSelectElement, value: string): void => {
  if (select.value !== value) select.value = value;
};

export const showText = (element: Element, text: string): void => {
  if (element.textContent !== text) element.textContent = text;
};

export const showAttribute = (element: Element, name: string, value: string | boolean): void => {
  if (element.getAttribute(name) !== String(value)) element.setAttribute(name, String(value));
};

export const showPlayState = (button: Element, running: boolean): void => {
  const label = running ? '暂停' : '播放';
  if (button.getAttribute('aria-label') === label) return;
  button.setAttribute('aria-label', label);
  setMarkup(button, playerIcon(running ? 'pause' : 'play'));
};

export const timeOfDuration = (time: number, duration: number): string =>
  `${timeLabel2(time)} / ${timeLabel2(duration)}`;

export const paintSeekBar = (bar: HTMLInputElement): void =>
  bar.style.setProperty('--v3-media-seek-progress', `${bar.value}%`);

/** A bar under the learner's finger is left alone. */
export const showOnSeekBar = (bar: HTMLInputElement, time: number, duration: number): void => {
  if (bar.dataset.dragging) return;
  bar.value = String(hasDuration({ duration }) ? (time / duration) * 100 : 0);
  paintSeekBar(bar);
};

export const seekBarTime = (bar: HTMLInputElement, duration: number): number => (Number(bar.value) / 100) * duration;

/** The options of a select, from pairs of value and label. */
export const selectOptions = (choices: readonly (readonly [string, string])[], chosen?: string): Markup[] =>
  choices.map(([value, label]) => html`<option value="${value}" ${value === chosen && 'selected'}>${label}</option>`);
