// Following a link to one of our pages never leaves the learner space, and never enters another one.

import { closestTo } from '../core/elements';
import { learnerUrl } from '../core/session/learner_scope';

const pagePaths = ['/', '/assessment', '/assessment.html', '/index.html'];

export const handleLearnerLinkClick = (event: Event): void => {
  const link = closestTo<HTMLAnchorElement>(event, 'a[href]');
  if (!link || link.hasAttribute('data-v3-switch-owner')) return;
  if (link.origin === location.origin && pagePaths.includes(link.pathname)) link.href = learnerUrl(link.href);
};
