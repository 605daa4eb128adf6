// The block at the top of the home page: the greeting, the learner's streak, and today's magazine issue.

import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { asNumber } from '../../core/values/outside';
import type { AppState } from '../../core/state';
import type { JsonApi } from '../../core/session/transport';
import type { Course } from '../course';
import { bindGreeting, homeGreetingControl } from './greeting';
import { bindMagazineCard, homeMagazineEntry } from './magazine_card';

const REFRESH_EVERY = 60_000;

interface Achievements {
  streakDays?: number;
  learnedThisWeek?: number;
}

const count = (value: number | undefined): Markup => html`<b>${Math.max(0, asNumber(value))}</b>`;

const progressLine = ({ streakDays, learnedThisWeek }: Achievements): Markup => html`
  <span>连续学习 ${count(streakDays)} 天 ·</span> <span>本周完成 ${count(learnedThisWeek)} 课</span>`;

interface HeroParts {
  /** The body of the entry to the daily check-in. */
  checkin?: Markup;
  /** The catalogue's newest magazine course, if it holds one. */
  magazine?: Course;
}

export const homeEditorialHero = (
  { authed }: Pick<AppState, 'authed'>,
  achievements: Achievements,
  { checkin, magazine }: HeroParts,
): Markup => html`
  <header data-editorial-greeting>
    ${homeGreetingControl()}
    <h1>今天也听一点</h1>
    <p>${authed ? progressLine(achievements) : '登录后查看学习进度'}</p>
    <div data-membership-entry="home-compact">${checkin}</div>
  </header>
  ${homeMagazineEntry(magazine)}`;

/** `latestCourse` gives the newest magazine course as it is at each refresh. */
export const mountEditorialHome = (
  root: ParentNode,
  request: JsonApi,
  latestCourse: () => Course | undefined = () => undefined,
): Dispose => {
  const lifetime = createLifetime();
  const header = root.querySelector<HTMLElement>('[data-editorial-greeting]');
  const slot = root.querySelector<HTMLElement>('[data-magazine-home]');
  if (!header || !slot) return lifetime.end;

  const updates = [bindGreeting(header, request, lifetime), bindMagazineCard(slot, request, latestCourse, lifetime)];
  const refresh = () => {
    if (!document.hidden) updates.forEach((update) => void update());
  };
  lifetime.listen(document, 'visibilitychange', refresh);
  lifetime.every(REFRESH_EVERY, refresh);
  refresh();
  return lifetime.end;
};
