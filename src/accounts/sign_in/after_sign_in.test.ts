// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { readReturnContext, writeReturnContext, type AccountReturnContext } from '../return_context';
import { answerWith, refusal } from '../test_replies';
import { finishAccountSignIn } from './after_sign_in';

const load = vi.fn();
vi.spyOn(location, 'reload').mockImplementation(() => load());
// The address is written through the history, so that the tests can read where the page would have
// gone without leaving it. Both ways of loading count on the same spy.
vi.spyOn(location, 'replace').mockImplementation((address) => {
  history.replaceState(null, '', address);
  load();
});

const returnFrom = async (context: AccountReturnContext, accountPreserved = false) => {
  writeReturnContext(context);
  await finishAccountSignIn({ accountPreserved });
  return location.search + location.hash;
};

beforeEach(() => {
  load.mockClear();
  // The learner in the address is what `browserLearnerId` finds. A result without `?learner=L`
  // thus shows that the learner was dropped.
  history.replaceState(null, '', '/?learner=L#login');
});

const connection = { type: 'connection', requiredSource: 'kids', returnView: 'library' } as const;

// "Read-on" is no mode of small letters only, so just the mode is left out, whereas a course with
// other signs than word characters and hyphens leads home. The check-in drops the learner even
// when the account is kept.
test.for([
  [{ course: 'kite', mode: 'read', route: 'learn' }, false, '#watch/kite/read'],
  [{ course: 'kite', mode: 'read', route: 'content' }, true, '?learner=L#content/kite'],
  [{ course: 'kite', mode: 'Read-on' }, false, '#watch/kite'],
  [{ course: '../x?y' }, true, '#home'],
  [{ type: 'checkin' }, true, '#checkin'],
  [connection, true, '?learner=L#library'],
  [connection, false, '#home'],
] as const)('%o, with the account kept: %s, leads to %s', async ([context, preserved, address]) => {
  expect(await returnFrom(context, preserved)).toBe(address);
  expect([load.mock.calls.length, readReturnContext()]).toEqual([1, undefined]);
});

const plan = {
  type: 'plan',
  account: 'a',
  learner: 'L',
  course: 'kite',
  contentVersion: '2',
  assessmentId: 't',
} as const;
const course = { id: 'kite', contentVersion: '2', status: 'published' };
/**
 * These replies agree with `plan` on every point that `planStillStands` compares, so each row
 * below can break a single one.
 */
const planReplies = {
  '/api/auth/me': { user: { userId: 'a' } },
  '/api/v3/learner-profile': { complete: true, latestCompletedAssessment: { id: 't' } },
  '/api/v3/catalog': { courses: [course] },
};

// The account counts as not kept here, yet the first row keeps `learner=L`: it comes from the
// checked plan. The refused catalogue leads home instead of making the sign-in fail.
test.for([
  ['nothing', {}, {}, '?learner=L#my-plan'],
  ['the learner', { learner: 'M' }, {}, '#home'],
  ['the account', { account: 'b' }, {}, '#home'],
  ['the assessment', { assessmentId: 'earlier' }, {}, '#home'],
  ['the course version', { contentVersion: '1' }, {}, '#home'],
  ['the publication', {}, { '/api/v3/catalog': { courses: [{ ...course, status: 'draft' }] } }, '#home'],
  ['the connection', {}, { '/api/v3/catalog': refusal(500) }, '#home'],
] as const)('a plan task when %s has changed', async ([, change, replies, address]) => {
  answerWith({ ...planReplies, ...replies });
  expect(await returnFrom({ ...plan, ...change })).toBe(address);
});

test('a learner who goes elsewhere during the checks stays there in the fresh load', async () => {
  answerWith(planReplies);
  const finished = returnFrom(plan);
  // By now `finishAccountSignIn` has noted "#login" and is waiting for the first reply. The
  // differing hash makes it reload in place, so the plan's address is never used.
  location.hash = 'library';
  expect(await finished).toBe('?learner=L#library');
  expect([load.mock.calls.length, readReturnContext()]).toEqual([1, undefined]);
});
