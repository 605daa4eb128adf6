// The clicks of the placement page, each named by the `data-action` of its button.

import { answerClicks, type Commands } from '../../core/clicks';
import type { Lifetime } from '../../core/lifetime';

export const answerActions = (root: HTMLElement, lifetime: Lifetime, actions: Commands): void => {
  const commands = Object.entries(actions).map(([name, act]) => [`[data-action="${name}"]:enabled`, act] as const);
  answerClicks(root, lifetime, Object.fromEntries(commands));
};
