// The gate in front of the content sources' courses, and the other taps that lead to the sign-in screen.

import { CONTENT_SOURCES, type ContentSource } from '../core/session/account_session';
import { v3Enabled } from '../core/shell/appearance';
import type { ClickRule } from '../core/clicks';
import { catalogCourse } from '../core/learning/courses';
import { sourceHeaders } from '../core/session/device';
import { createTurns } from '../core/late_answers';
import { wait } from '../core/lifetime';
import { accountStateKey, browserLearnerId } from '../core/session/learner_scope';
import { isOneOf, type JsonRecord } from '../core/values/outside';
import { go } from '../core/routing/router';
import { state } from '../core/state';
import { failureStatus, fetchJsonPayload, requireJson, uncachedRequest } from '../core/session/transport';
import { accountReturnContext, clearReturnContext, rememberAskedPage, writeReturnContext } from './return_context';
import type { SignInPurpose } from './sign_in/screen_state';

export const COURSE_VIEWS = ['watch', 'content', 'learn'] as const;
export type CourseView = (typeof COURSE_VIEWS)[number];

/** Of several taps in a row only the last one navigates. */
const courseEntryRequest = createTurns();

const courseSessionChecks = new Map<string, Promise<JsonRecord>>();

/** Every navigation tap calls it, so that a course whose session check still runs does not open afterwards. */
export const abandonCourseEntry = courseEntryRequest.cancel;

/** Only an account that signed in through a content source can be connected to the other one. */
const hasSourceAccount = (): boolean => state.authed && Boolean(state.account?.authSource);

const restoringIntent = () => (hasSourceAccount() ? 'connect' : 'signin');

/** Fails with the status 401 when the source is not connected. Callers share a request that is under way. */
export const checkCourseSession = (source: ContentSource): Promise<JsonRecord> => {
  const key = `${accountStateKey()}:${source}`;
  const check =
    courseSessionChecks.get(key) ??
    fetchJsonPayload(`/api/v3/source/${source}/session`, uncachedRequest(sourceHeaders()))
      .then(requireJson)
      .finally(() => courseSessionChecks.delete(key));
  courseSessionChecks.set(key, check);
  return check;
};

const requestCourseLogin = (course: string, requiredSource: ContentSource, mode: string, route: string): void => {
  const accountIntent = restoringIntent();
  writeReturnContext({ course, learner: browserLearnerId(), mode, route, requiredSource, accountIntent });
  state.v3AuthSource = requiredSource;
  go('login');
};

/** Only a refusal keeps the course shut. After any other failure it opens, and the player says what is wrong. */
const isRefusedBy = (source: ContentSource): Promise<boolean> =>
  checkCourseSession(source).then(
    () => false,
    (failure: unknown) => failureStatus(failure) === 401,
  );

/** The longest that a tap may seem to do nothing. On a slow line the course opens, and a later refusal still counts. */
const PATIENCE = 1000;

interface CourseEntryOptions {
  /** Runs just before the course opens. When given, a course that belongs to no content source is not opened at all. */
  beforeNavigate?: () => void;
  /** Whether the retained player holds this course for the current owner, and so has a session already. */
  playerHolds?: (courseId: string) => boolean;
}

/** Opens a course, by way of the sign-in screen when its source asks for that. The id may carry "/" and a mode. */
export const enterCourseWithAccount = async (
  view: CourseView,
  id: string,
  { beforeNavigate, playerHolds }: CourseEntryOptions = {},
): Promise<void> => {
  const [courseId = '', mode] = id.split('/');
  const source = catalogCourse(courseId)?.sourceSystem;
  if (!isOneOf(CONTENT_SOURCES, source)) {
    if (!beforeNavigate) go(view, id);
    return;
  }

  const isLatest = courseEntryRequest.take();
  const { hash } = location;
  const askToSignIn = () => requestCourseLogin(courseId, source, mode || 'watch', view);
  if (!state.authed) return askToSignIn();

  const refused = !playerHolds?.(courseId) && isRefusedBy(source);
  const needsLogin = refused && (await Promise.race([refused, wait(PATIENCE)]));
  if (!isLatest() || location.hash !== hash) return;
  if (needsLogin) return askToSignIn();

  beforeNavigate?.();
  go(view, id);
  const opened = location.hash;
  if (refused) void refused.then((late) => late && isLatest() && location.hash === opened && askToSignIn());
};

/**
 * For a visitor who asks for the sign-in screen: no course waits behind it, and the sign-in leads back to this page.
 */
export const prepareOwnSignIn = (): void => {
  clearReturnContext();
  rememberAskedPage();
  state.v3AccountIntent = hasSourceAccount() ? 'switch' : 'signin';
};

/** What the sign-in screen is opened for, as the tap before has noted it. */
export const signInPurpose = (): Omit<SignInPurpose, 'mode'> => {
  const context = accountReturnContext();
  const mayConnect = context !== undefined && hasSourceAccount();
  const intent = context?.accountIntent ?? (mayConnect ? 'connect' : state.v3AccountIntent) ?? 'signin';
  const hasLapsed = intent === 'connect' ? !mayConnect : !state.authed;
  const ownSource = CONTENT_SOURCES.find((source) => source === state.account?.authSource);
  return {
    accountIntent: hasLapsed ? 'signin' : intent,
    source: state.v3AuthSource ?? ownSource ?? 'learn',
    requiredSource: context?.requiredSource,
  };
};

const sourceToConnect = (control: HTMLElement) =>
  CONTENT_SOURCES.find((source) => source === control.dataset.accountConnect);

/** "恢复课程访问" in the library and in the personal centre. */
export const accountConnectRule: ClickRule = {
  name: 'account-connect',
  selector: '[data-account-connect]',
  guard: (control) => v3Enabled() && sourceToConnect(control) !== undefined,
  act: (control) => {
    const requiredSource = sourceToConnect(control)!;
    const accountIntent = restoringIntent();
    const returnView = control.dataset.accountReturn === 'library' ? 'library' : 'profile';
    abandonCourseEntry();
    writeReturnContext({ type: 'connection', requiredSource, accountIntent, returnView });
    state.v3AuthSource = requiredSource;
    state.v3AccountIntent = accountIntent;
    go('login');
  },
};
