// What the learner was doing when sign-in was asked for, kept in the tab until a sign-in leads back there.

import * as v from 'valibot';
import { CONTENT_SOURCES, type ContentSource } from '../core/session/account_session';
import { catalogCourse } from '../core/learning/courses';
import { allowedView, isOnTheWayIn, readHash } from '../core/routing/routes';
import { state } from '../core/state';
import { isOneOf, parseJson } from '../core/values/outside';
import { tabStorage, tryStore } from '../core/storage/storage';

const RETURN_CONTEXT_KEY = 'bcnAfterAccount';

const source = v.picklist(CONTENT_SOURCES);
const accountIntent = v.optional(v.picklist(['connect', 'signin']));

const courseReturn = v.object({
  type: v.optional(v.undefined()),
  course: v.string(),
  learner: v.optional(v.string()),
  mode: v.optional(v.string()),
  route: v.optional(v.string()),
  requiredSource: v.optional(source),
  accountIntent,
});

const planReturn = v.object({
  type: v.literal('plan'),
  account: v.pipe(v.string(), v.nonEmpty()),
  learner: v.string(),
  course: v.string(),
  contentVersion: v.pipe(v.string(), v.nonEmpty()),
  assessmentId: v.string(),
  requiredSource: v.optional(source),
});

const returnContext = v.union([
  courseReturn,
  planReturn,
  v.object({ type: v.literal('checkin') }),
  v.object({ type: v.literal('page'), hash: v.pipe(v.string(), v.regex(/^[\w/%.-]+$/)) }),
  v.object({ type: v.literal('magazine'), id: v.string() }),
  v.object({ type: v.literal('connection'), requiredSource: source, accountIntent, returnView: v.string() }),
]);

export type AccountReturnContext = v.InferOutput<typeof returnContext>;
export type PlanReturn = v.InferOutput<typeof planReturn>;

/** If there is no room for it, the sign-in still takes place and ends on the home page. */
export const writeReturnContext = (context: AccountReturnContext): void => {
  tryStore(tabStorage(), RETURN_CONTEXT_KEY, JSON.stringify(context));
};

export const clearReturnContext = (): void => {
  tryStore(tabStorage(), RETURN_CONTEXT_KEY, null);
};

export const readReturnContext = (): AccountReturnContext | undefined => {
  const read = v.safeParse(returnContext, parseJson(tabStorage().getItem(RETURN_CONTEXT_KEY)));
  return read.success ? read.output : undefined;
};

/**
 * The source that the pending return needs connected, if any. Which one a course needs is looked up in the catalogue,
 * not in the record.
 */
export const accountReturnContext = ():
  | { requiredSource: ContentSource; accountIntent?: 'connect' | 'signin' }
  | undefined => {
  const context = readReturnContext();
  if (context?.type === 'connection') return context;
  if (!context || !('course' in context)) return undefined;
  const requiredSource = catalogCourse(context.course)?.sourceSystem;
  return isOneOf(CONTENT_SOURCES, requiredSource) ? { ...context, requiredSource } : undefined;
};

/**
 * For a visitor who is about to see the sign-in screen in place of the page that was asked for. A lesson is remembered
 * as a course, because its source may have to be connected.
 */
export const rememberAskedPage = (): void => {
  const { view, id } = readHash(location.hash);
  const opened = allowedView(view, { v3Enabled: true, authed: false });
  if (state.authed || isOnTheWayIn(opened)) return;
  if (opened === 'learn' && /^[\w-]+$/.test(id)) writeReturnContext({ course: id });
  else writeReturnContext({ type: 'page', hash: location.hash.slice(1) });
};
