// The two ways in which a folder answers a click on its markup. `app/click_rules.ts` collects them.

import type { ClickRuleName } from '../input/click_order';

/** `control` is the nearest match above the click. Cancel the default before the first wait, or it is too late. */
export type Command = (control: HTMLElement, event: MouseEvent) => void | Promise<void>;

/** Commands by the value of `data-action`. */
export type Commands = Record<string, Command>;

export interface ClickRule {
  /** Its place in `input/click_order.ts`. */
  name: ClickRuleName;
  selector: string;
  /** When it says no, the click goes on to the next rule. */
  guard?: (control: HTMLElement, event: MouseEvent) => boolean;
  /** The click goes on to the next rule although this one has acted. */
  passes?: true;
  act: Command;
}
