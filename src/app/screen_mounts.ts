// What comes alive on a screen once its markup is written.

import { fillAccountDrafts } from '../accounts/form_drafts';
import { v3Enabled } from '../core/shell/appearance';
import { v3Navigation } from '../core/shell/frame';
import type { Dispose } from '../core/lifetime';
import { insertMarkup } from '../core/markup';
import { go } from '../core/routing/router';
import type { View } from '../core/routing/routes';
import { state } from '../core/state';
import { mountHomePage } from './home_page';
import { mountGameHost } from './practice_game';
import { mountLearnerSpace, mountProfilePage } from './profile_page';
import type { Surfaces } from './surfaces';

type Mounts = Partial<Record<View, (surfaces: Surfaces) => Dispose | undefined>>;

/** These stay until their markup is about to be replaced. */
const widgets: Mounts = {
  login: fillAccountDrafts,
  forgot: fillAccountDrafts,
  home: mountHomePage,
  profile: mountProfilePage,
  'profile-archive': mountProfilePage,
  'learner-space': mountLearnerSpace,
};

/** These end with every redraw that is asked for, also one that stops early. */
const hosts: Mounts = {
  challenge: ({ routeSurface }) => mountGameHost(routeSurface, { onCourse: (id) => go('content', id) }),
};

const viewsWithoutNavigation: View[] = [
  'welcome',
  'introduction',
  'login',
  'register',
  'forgot',
  'privacy',
  'terms',
  'about',
  'learn',
  'challenge',
];

export const mountScreen = (surfaces: Surfaces): Dispose | undefined => widgets[state.view]?.(surfaces);

export const mountHosts = (surfaces: Surfaces): Dispose | undefined => hosts[state.view]?.(surfaces);

export const addMissingNavigation = ({ app, routeSurface }: Surfaces): void => {
  if (!v3Enabled() || viewsWithoutNavigation.includes(state.view)) return;
  if (app.querySelector('.v3-nav, .immersive-reader')) return;
  const tab = state.view === 'paths' || state.view === 'path' ? 'learning' : state.view;
  insertMarkup(routeSurface, 'beforeend', v3Navigation(tab));
};
