// The two ways to answer a click: a rule or command for markup that a redraw replaces, which the folder's wiring in
// `app/wiring/` hands in, and `answerClicks` inside a widget.

import type { ClickRuleName } from '../input/click_order';
import { closestTo } from './elements';
import type { Lifetime } from './lifetime';

/** `control` is the nearest match above the click. Cancel the default before the first wait, or it is too late. */
export type Command = (control: HTMLElement, event: MouseEvent) => unknown;

/** Commands by the value of `data-action`. */
export type Commands = Record<string, Command>;

export interface ClickRule {
  /** Its place in `input/click_order.ts`. */
  name: ClickRuleName;
  /** "*" meets every click. */
  selector: string;
  /** When the guard says no, the click goes on to the next rule. */
  guard?: (control: HTMLElement, event: MouseEvent) => boolean;
  /** The click goes on to the next rule although this one has acted. */
  passes?: true;
  act: Command;
}

/** The second tap of a double tap, which hits whatever the first one has put under the finger. */
export const isRepeatedTap = (event: Event): boolean => (event as UIEvent).detail > 1;

/** For a control that may appear just where the learner has tapped: a double tap must not press it, too. */
export const onFirstTap =
  (act: Command): Command =>
  (control, event) =>
    isRepeatedTap(event) ? undefined : act(control, event);

/** Commands by the selector of their control. The first that matches takes the click. */
export const answerClicks = (root: HTMLElement, lifetime: Lifetime, commands: Commands): void => {
  lifetime.listen(root, 'click', (event: MouseEvent) => {
    for (const [selector, command] of Object.entries(commands)) {
      const control = closestTo(event, selector);
      if (control) return void command(control, event);
    }
  });
};
