// What the controls of widgets have in common. Some are refreshed several times a second, so only a difference is
// written.

import { closestTo, findAll, focusIsLost, focusQuietly } from './elements';
import type { Dispose, Lifetime } from './lifetime';
import { html, type Markup } from './markup';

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

type Control = HTMLButtonElement | HTMLSelectElement;

/**
 * Disables the controls until the result is called. One that had the focus then gets it back, unless another has it.
 */
export const disable = (...controls: Control[]): Dispose => {
  const focused = controls.find((control) => control === document.activeElement);
  for (const control of controls) control.disabled = true;
  return () => {
    for (const control of controls) control.disabled = false;
    if (focusIsLost()) focusQuietly(focused);
  };
};

export const disableControls = (root: ParentNode): Dispose => disable(...findAll<Control>(root, 'button, select'));

export const showValue = (control: HTMLSelectElement | HTMLInputElement, value: string): void => {
  if (control.value !== value) control.value = value;
};

export const showText = (element: Element, text: string): void => {
  if (element.textContent !== text) element.textContent = text;
};

export const showAttribute = (element: Element, name: string, value: string | boolean): void => {
  if (element.getAttribute(name) !== String(value)) element.setAttribute(name, String(value));
};

/** Setting a custom property restyles all that inherits it, even when its value stays the same. */
export const showStyle = ({ style }: HTMLElement, name: string, value: string): void => {
  if (style.getPropertyValue(name) !== value) style.setProperty(name, value);
};

/** The options of a select, from pairs of value and label. */
export const selectOptions = (choices: readonly (readonly [string, string])[], chosen?: string): Markup[] =>
  choices.map(([value, label]) => html`<option value="${value}" ${value === chosen && 'selected'}>${label}</option>`);
