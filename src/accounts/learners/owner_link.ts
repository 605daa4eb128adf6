// A link that loads the app anew in another learner's space.

import { html, type Markup } from '../../core/markup';
import { learnerUrl } from '../../core/session/learner_scope';

/** The empty learner is the account's holder. The mark exempts the link from being led back into the present space. */
export const ownerLink = (route: string, learner: string, label: string): Markup =>
  html`<a class="v3-link" href="${learnerUrl(`./#${route}`, learner)}" data-v3-switch-owner>${label}</a>`;
