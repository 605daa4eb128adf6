// Without an account nothing plays, so there is no queue either. The episode that a visitor adds waits for the sign-in.

import { prepareOwnSignIn } from '../../accounts/course_entry';
import { go } from '../../core/routing/router';
import { isOnTheWayIn, type View } from '../../core/routing/routes';
import { state } from '../../core/state';
import { tabStorage, tryStore } from '../../core/storage/storage';
import { enqueueCourse } from './refresh';

const CHOICE_KEY = 'bcnQueueAfterAccount';

const forget = () => tryStore(tabStorage(), CHOICE_KEY, null);

export const enqueueAfterSignIn = (courseId: string): void => {
  prepareOwnSignIn();
  tryStore(tabStorage(), CHOICE_KEY, courseId);
  go('login');
};

/** Call it when the account's own queue has come. */
export const enqueueVisitorsChoice = (): void => {
  const courseId = tabStorage().getItem(CHOICE_KEY);
  if (!courseId || !state.authed) return;
  forget();
  enqueueCourse(courseId);
};

/** A visitor who leaves the sign-in has given it up. After a failed start nobody knows who is signed in. */
export const forgetVisitorsChoice = ({ view }: { view: View }): void => {
  if (!state.authed && !state.startupError && !isOnTheWayIn(view)) forget();
};
