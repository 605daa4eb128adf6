// How the next learn page begins. Unless a start is asked for, it waits at the place that was saved for its course.

import { isCurrentOwner, ownerMark, type OwnerMark } from '../late_answers';
import { go } from '../routing/router';
import { state } from '../state';

export interface LearnStart {
  /** The course plays by itself as soon as it can. */
  plays?: boolean;
  /** The course is watched again from its start. */
  restarts?: boolean;
  /** Where the sentence or passage begins for which the page is opened. The saved place stays for later. */
  at?: number;
  /** The sentence to begin with. When absent, the one that is spoken at that time. */
  cue?: number;
  /** The pronunciation panel opens for that sentence. */
  speaks?: boolean;
  panel?: string;
}

export type AskedLearnStart = OwnerMark & LearnStart & { courseId: string };

/** For a way to the learn page other than `openLearnPage`. The request lapses when another route is opened. */
export const askLearnStart = (courseId: string, start: LearnStart): void => {
  state.learnStart = { ...ownerMark(), ...start, courseId };
};

export const openLearnPage = (courseId: string, start: LearnStart): void => {
  askLearnStart(courseId, start);
  go('learn', courseId);
};

export const takeLearnStart = (courseId: string): LearnStart | undefined => {
  const asked = state.learnStart;
  state.learnStart = undefined;
  return asked?.courseId === courseId && isCurrentOwner(asked) ? asked : undefined;
};
