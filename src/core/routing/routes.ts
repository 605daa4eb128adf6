// The hash route, and the table of the views that it may name: who may open each, and what else is true of it.

import { hasKey } from '../values/outside';

export interface RouteInfo {
  view: string;
  /** A course id, or the name of a tab or list. */
  id: string;
  studyMode: string;
}

/** A learner is an account that has said who is learning. Others are asked for that on the way. */
type Access = 'everyone' | 'account' | 'learner' | 'nobody';

/** What may go on playing over a view: a film and a bedtime story, the story alone, or neither. */
type Sound = 'film' | 'story' | 'silence';

/**
 * Answers that may come after their view was drawn, which is then drawn again: the catalogue with its transcripts and
 * paths, what the account has (profile, plan, messages), and what there is to review (words, sentences, scores).
 */
export type Answer = 'courses' | 'account' | 'reviews';

type ViewTraits = [current: Access, legacy: Access, playsOver: Sound, answers: Answer[]];

const views = {
  // Who may open it in the current interface and in the legacy one, what plays on over it, and which answers it shows.
  welcome: ['everyone', 'nobody', 'silence', []],
  introduction: ['everyone', 'nobody', 'silence', []],
  login: ['everyone', 'everyone', 'silence', []],
  register: ['everyone', 'nobody', 'silence', []],
  forgot: ['everyone', 'everyone', 'silence', []],
  terms: ['everyone', 'everyone', 'silence', []],
  privacy: ['everyone', 'everyone', 'silence', []],
  about: ['everyone', 'everyone', 'silence', []],

  home: ['everyone', 'account', 'film', ['courses', 'account', 'reviews']],
  checkin: ['everyone', 'everyone', 'story', []],
  bedtime: ['account', 'nobody', 'story', []],

  library: ['everyone', 'account', 'film', ['courses']],
  timeline: ['everyone', 'nobody', 'film', ['courses']],
  content: ['everyone', 'nobody', 'film', ['courses']],
  watch: ['everyone', 'nobody', 'silence', []],
  learn: ['learner', 'account', 'silence', []],
  continuous: ['learner', 'account', 'silence', ['courses']],
  transcripts: ['account', 'account', 'story', ['courses']],
  transcript: ['account', 'account', 'story', ['courses']],
  magazines: ['everyone', 'everyone', 'story', []],
  magazine: ['everyone', 'everyone', 'silence', []],

  learning: ['everyone', 'account', 'story', ['courses', 'account', 'reviews']],
  review: ['learner', 'account', 'silence', ['account', 'reviews']],
  words: ['account', 'nobody', 'story', ['reviews']],
  levels: ['everyone', 'account', 'film', ['courses']],
  'level-route': ['everyone', 'nobody', 'story', ['courses', 'account']],
  paths: ['everyone', 'account', 'film', ['courses', 'account']],
  path: ['everyone', 'account', 'film', ['courses', 'account']],
  'my-plan': ['learner', 'account', 'film', ['courses', 'account']],
  'assessment-entry': ['everyone', 'nobody', 'silence', []],
  'course-records': ['account', 'nobody', 'story', []],
  ai: ['account', 'account', 'silence', ['account']],

  profile: ['account', 'account', 'story', ['courses', 'account', 'reviews']],
  'profile-archive': ['account', 'nobody', 'silence', ['courses', 'account', 'reviews']],
  'learner-info': ['account', 'nobody', 'silence', []],
  'my-playlist': ['account', 'nobody', 'story', []],
  inbox: ['account', 'account', 'film', ['account']],
  manual: ['account', 'account', 'silence', []],

  // Views of the children's edition; this edition's route rules lead elsewhere.
  games: ['nobody', 'nobody', 'silence', []],
  challenge: ['nobody', 'nobody', 'silence', []],
  'learner-space': ['nobody', 'nobody', 'silence', []],
} satisfies Record<string, ViewTraits>;

export type View = keyof typeof views;

export interface Visitor {
  v3Enabled: boolean;
  authed: boolean;
}

const traitsOf = (view: View) => {
  const [current, legacy, playsOver, answers]: ViewTraits = views[view];
  return { current, legacy, playsOver, answers };
};

const accessTo = (view: View, { v3Enabled }: Visitor): Access => traitsOf(view)[v3Enabled ? 'current' : 'legacy'];

export const readHash = (hash: string): RouteInfo => {
  const [view = '', id = '', studyMode = ''] = hash.replace(/^#/, '').split('/');
  return { view, id, studyMode: studyMode || 'watch' };
};

/** The id may carry a study mode after a slash. */
export const routeHash = (view: string, id = ''): string => (id ? `${view}/${id}` : view);

/** The view of that name or, when this interface has none, the visitor's starting point. */
export const allowedView = (name: string, visitor: Visitor): View => {
  if (hasKey(views, name) && accessTo(name, visitor) !== 'nobody') return name;
  return visitor.authed ? 'home' : 'login';
};

export const needsSignIn = (view: View, visitor: Visitor): boolean =>
  !visitor.authed && accessTo(view, visitor) !== 'everyone';

/** Whether the learner has to say first who is learning. */
export const needsLearner = (view: View): boolean => traitsOf(view).current === 'learner';

/** `name` need not be that of a view. */
export const soundOver = (name: string): Sound => (hasKey(views, name) ? traitsOf(name).playsOver : 'silence');

/** An answer that only one view shows is named after it. */
export const shows = (view: View, answer: Answer | View): boolean =>
  answer === view || traitsOf(view).answers.some((shown) => shown === answer);

export const isLibraryView = (view: string): boolean => ['library', 'timeline', 'games'].includes(view);

export const greetsVisitor = (view: string): boolean => view === 'welcome' || view === 'introduction';

export const isSignInView = (view: string): view is 'login' | 'register' | 'forgot' =>
  ['login', 'register', 'forgot'].includes(view);

export const isLegalView = (view: string): boolean => view === 'terms' || view === 'privacy';
