// The hash route, and the table of the views that it may name: who may open each, and what else is true of it.

import type { Tab } from '../shell/tabs';
import { hasKey } from '../values/outside';

export interface RouteInfo {
  view: string;
  /** A course id, or the name of a tab or list. */
  id: string;
  studyMode: string;
}

/** A learner is an account that has said who is learning. Others are asked for that on the way. */
type Access = 'everyone' | 'account' | 'learner' | 'nobody';

/** An opener is whatever page the learner comes from, and lends the view its tab. */
type Place = Tab | 'opener' | 'none';

/** What may go on playing over a view: a film and a bedtime story, the story alone, or neither. */
type Sound = 'film' | 'story' | 'silence';

/**
 * Answers that may come after their view was drawn, which is then brought up to date: the catalogue with its transcripts
 * and paths, what the account has (profile, plan, messages), what there is to review (words, sentences, scores), and what
 * was played on other devices.
 */
export type Answer = 'courses' | 'account' | 'reviews' | 'progress';

type ViewTraits = [current: Access, legacy: Access, tab: Place, playsOver: Sound, answers: Answer[]];

const views = {
  // Who may open it in the current interface and in the legacy one, its tab, what plays on over it, and what it shows.
  welcome: ['everyone', 'nobody', 'none', 'silence', []],
  introduction: ['everyone', 'nobody', 'none', 'silence', []],
  login: ['everyone', 'everyone', 'none', 'silence', []],
  register: ['everyone', 'nobody', 'none', 'silence', []],
  forgot: ['everyone', 'everyone', 'none', 'silence', []],
  terms: ['everyone', 'everyone', 'none', 'silence', []],
  privacy: ['everyone', 'everyone', 'none', 'silence', []],
  about: ['everyone', 'everyone', 'none', 'silence', []],

  home: ['everyone', 'account', 'home', 'film', ['courses', 'account', 'reviews', 'progress']],
  checkin: ['everyone', 'everyone', 'profile', 'story', []],
  bedtime: ['account', 'nobody', 'home', 'story', []],

  library: ['everyone', 'account', 'library', 'film', ['courses']],
  timeline: ['everyone', 'nobody', 'library', 'film', ['courses']],
  content: ['everyone', 'nobody', 'library', 'film', ['courses']],
  watch: ['everyone', 'nobody', 'library', 'silence', []],
  learn: ['learner', 'account', 'library', 'silence', []],
  continuous: ['learner', 'account', 'library', 'silence', ['courses']],
  transcripts: ['account', 'account', 'library', 'story', ['courses']],
  transcript: ['account', 'account', 'library', 'story', ['courses']],
  magazines: ['everyone', 'everyone', 'library', 'story', []],
  magazine: ['everyone', 'everyone', 'library', 'silence', []],

  learning: ['everyone', 'account', 'learning', 'story', ['courses', 'account', 'reviews', 'progress']],
  review: ['learner', 'account', 'learning', 'silence', ['courses', 'account', 'reviews']],
  words: ['account', 'nobody', 'learning', 'story', ['reviews']],
  levels: ['everyone', 'account', 'learning', 'film', ['courses', 'account']],
  'level-route': ['everyone', 'nobody', 'learning', 'story', ['courses', 'account']],
  paths: ['everyone', 'account', 'learning', 'film', ['courses', 'account']],
  path: ['everyone', 'account', 'learning', 'film', ['courses', 'account']],
  'my-plan': ['learner', 'account', 'learning', 'film', ['courses', 'account', 'progress']],
  'assessment-entry': ['everyone', 'nobody', 'learning', 'silence', []],
  'course-records': ['account', 'nobody', 'learning', 'story', ['courses', 'progress']],
  ai: ['account', 'account', 'opener', 'silence', ['account']],

  profile: ['account', 'account', 'profile', 'story', ['courses', 'account', 'reviews', 'progress']],
  'profile-archive': ['account', 'nobody', 'profile', 'silence', ['courses', 'account', 'reviews']],
  'learner-info': ['account', 'nobody', 'learning', 'silence', []],
  'my-playlist': ['account', 'nobody', 'profile', 'story', ['courses']],
  inbox: ['account', 'account', 'opener', 'film', ['account']],
  manual: ['account', 'account', 'opener', 'silence', []],

  // Views of the children's edition; this edition's route rules lead elsewhere.
  games: ['nobody', 'nobody', 'library', 'silence', []],
  challenge: ['nobody', 'nobody', 'learning', 'silence', []],
  'learner-space': ['nobody', 'nobody', 'profile', 'silence', []],
} satisfies Record<string, ViewTraits>;

export type View = keyof typeof views;

export interface Visitor {
  v3Enabled: boolean;
  authed: boolean;
}

const traitsOf = (view: View) => {
  const [current, legacy, tab, playsOver, answers]: ViewTraits = views[view];
  return { current, legacy, tab, playsOver, answers };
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

/** The tab that it stands under. */
export const tabOf = (view: View): Place => traitsOf(view).tab;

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

/** The greeting, the sign-in form, and the legal texts that it links to. */
export const isOnTheWayIn = (view: string): boolean => greetsVisitor(view) || isSignInView(view) || isLegalView(view);
