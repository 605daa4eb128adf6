// The one click listener of the app root, and the rule that looks up a `data-action` command.

import type { ClickRule, Command, Commands } from '../core/clicks';
import { closestTo } from '../core/elements';

/** Walks the chain until a rule takes the click. The result settles when that rule is done. */
export const handleAppClick = async (chain: readonly ClickRule[], event: MouseEvent): Promise<unknown> => {
  for (const { selector, guard, passes, act } of chain) {
    const control = closestTo(event, selector);
    if (!control || guard?.(control, event) === false) continue;
    const acting = act(control, event);
    // A rule that passes is not awaited. The browser would otherwise follow a link before the next rule could cancel
    // that.
    if (!passes) return acting;
  }
};

export const commandRule = (tables: readonly Commands[]): ClickRule => {
  const commands = new Map<string | undefined, Command>();
  for (const [name, command] of tables.flatMap((table) => Object.entries(table))) {
    if (commands.has(name)) throw new Error(`The command "${name}" was handed in twice`);
    commands.set(name, command);
  }
  return {
    name: 'commands',
    selector: '[data-action]',
    guard: (control) => commands.has(control.dataset.action),
    act: (control, event) => commands.get(control.dataset.action)?.(control, event),
  };
};
