// The hash route, the views that it may name, and who may see them.

import { hasKey } from '../values/outside';

export interface RouteInfo {
  view: string;
  /** A course id, or the name of a tab or list. */
  id: string;
  studyMode: string;
}

type Access = 'everyone' | 'account' | 'nobody';

/** Who may open each view in the current interface and in the legacy one. */
const viewAccess = {
  welcome: ['everyone', 'nobody'],
  introduction: ['everyone', 'nobody'],
  login: ['everyone', 'everyone'],
  register: ['everyone', 'nobody'],
  forgot: ['everyone', 'everyone'],
  terms: ['everyone', 'everyone'],
  privacy: ['everyone', 'everyone'],
  about: ['everyone', 'everyone'],

  home: ['everyone', 'account'],
  checkin: ['everyone', 'everyone'],
  bedtime: ['account', 'nobody'],

  library: ['everyone', 'account'],
  timeline: ['everyone', 'nobody'],
  content: ['everyone', 'nobody'],
  watch: ['everyone', 'nobody'],
  learn: ['account', 'account'],
  continuous: ['account', 'account'],
  transcripts: ['account', 'account'],
  transcript: ['account', 'account'],
  magazines: ['everyone', 'everyone'],
  magazine: ['everyone', 'everyone'],

  learning: ['everyone', 'account'],
  review: ['account', 'account'],
  words: ['account', 'nobody'],
  levels: ['everyone', 'account'],
  'level-route': ['everyone', 'nobody'],
  paths: ['everyone', 'account'],
  path: ['everyone', 'account'],
  'my-plan': ['account', 'account'],
  'assessment-entry': ['everyone', 'nobody'],
  'course-records': ['account', 'nobody'],
  ai: ['account', 'account'],

  profile: ['account', 'account'],
  'profile-archive': ['account', 'nobody'],
  'learner-info': ['account', 'nobody'],
  'my-playlist': ['account', 'nobody'],
  inbox: ['account', 'account'],
  manual: ['account', 'account'],

  // The children's edition has these; this edition's route rules lead elsewhere.
  games: ['nobody', 'nobody'],
  challenge: ['nobody', 'nobody'],
  'learner-space': ['nobody', 'nobody'],
} satisfies Record<string, [current: Access, legacy: Access]>;

export type View = keyof typeof viewAccess;

export interface Visitor {
  v3Enabled: boolean;
  authed: boolean;
}

const accessTo = (view: View, { v3Enabled }: Visitor): Access => viewAccess[view][v3Enabled ? 0 : 1];

export const readHash = (hash: string): RouteInfo => {
  const [view = '', id = '', studyMode = ''] = hash.replace(/^#/, '').split('/');
  return { view, id, studyMode: studyMode || 'watch' };
};

/** The id may carry a study mode after a slash. */
export const routeHash = (view: string, id = ''): string => (id ? `${view}/${id}` : view);

/** The view of that name or, when this interface has none, the visitor's starting point. */
export const allowedView = (name: string, visitor: Visitor): View => {
  if (hasKey(viewAccess, name) && accessTo(name, visitor) !== 'nobody') return name;
  return visitor.authed ? 'home' : 'login';
};

export const needsSignIn = (view: View, visitor: Visitor): boolean =>
  !visitor.authed && accessTo(view, visitor) !== 'everyone';

export const isLibraryView = (view: string): boolean => ['library', 'timeline', 'games'].includes(view);

export const greetsVisitor = (view: string): boolean => view === 'welcome' || view === 'introduction';

export const isSignInView = (view: string): view is 'login' | 'register' | 'forgot' =>
  ['login', 'register', 'forgot'].includes(view);

export const isLegalView = (view: string): boolean => view === 'terms' || view === 'privacy';
