// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Course } from '../catalogue/course';
import { startAppState, state } from '../core/state';
import { abandonCourseEntry, enterCourseWithAccount, prepareOwnSignIn, signInPurpose } from './course_entry';
import { readReturnContext } from './return_context';
import { answerWith, lateReply, refusal } from './test_replies';

/**
 * Both catalogue entries below name "kids" as their source, so an entry that needs a check asks at
 * this address.
 */
const SESSION = '/api/v3/source/kids/session';

// The signed-in account has an authSource, so a refusal leads to the intent "connect" and not to
// "signin". The start on "#library" lets a test tell a cancelled entry from an opened one.
beforeEach(() => {
  startAppState();
  sessionStorage.clear();
  location.hash = 'library';
  state.v3Catalog = ['kite', 'snail'].map((id) => ({ id, sourceSystem: 'kids' }) as Course);
  state.authed = true;
  state.account = { userId: 'a', phone: '', authSource: 'learn' };
});

// No reply is set up, because a visitor is turned away before the session check. "kite/read"
// splits at the slash into the course and its mode.
test('a visitor is sent to sign in, and the course is remembered with its mode', async () => {
  state.authed = false;
  await enterCourseWithAccount('watch', 'kite/read');
  expect(location.hash).toBe('#login');
  expect(readReturnContext()).toMatchObject({ course: 'kite', mode: 'read', route: 'watch', requiredSource: 'kids' });
  expect(signInPurpose()).toEqual({ accountIntent: 'signin', source: 'kids', requiredSource: 'kids' });
});

// Only the status 401 keeps the course shut. A 500 and a failed connection make isRefusedBy answer
// false, just as a good session does.
test.for([
  ['a session', [{}], '#content/kite'],
  ['a refusal', [refusal(401)], '#login'],
  ['a server error', [refusal(500)], '#content/kite'],
  ['no connection', [], '#content/kite'],
] as const)('the check finds %s', async ([, replies, hash]) => {
  answerWith({ [SESSION]: [...replies] });
  await enterCourseWithAccount('content', 'kite');
  expect(location.hash).toBe(hash);
});

// The refusal leaves a return context that asks for "kids". prepareOwnSignIn clears it, so no
// source is required any more and the intent comes from state.v3AccountIntent.
test('a refused account is offered to connect, until it asks for the sign-in screen itself', async () => {
  answerWith({ [SESSION]: refusal(401) });
  await enterCourseWithAccount('watch', 'kite');
  expect(signInPurpose()).toMatchObject({ accountIntent: 'connect', requiredSource: 'kids' });
  prepareOwnSignIn();
  expect(signInPurpose()).toMatchObject({ accountIntent: 'switch', requiredSource: undefined });
});

// Both calls run before the reply, so the second finds the promise of the first under the same
// account and source. Taking a turn makes the first call outdated, and it returns before its
// beforeNavigate.
test('two quick taps share one request, and only the later one opens', async () => {
  const requests = answerWith({ [SESSION]: [{}, {}] });
  const beforeNavigate = vi.fn<() => void>();
  await Promise.all([
    enterCourseWithAccount('watch', 'kite', { beforeNavigate }),
    enterCourseWithAccount('watch', 'snail'),
  ]);
  expect([location.hash, requests.length, beforeNavigate.mock.calls]).toEqual(['#watch/snail', 1, []]);
  // The settled check has left the map, so this entry sends a second request.
  await enterCourseWithAccount('watch', 'kite');
  expect(requests).toHaveLength(2);
});

// The two cases reach different guards: the tap ends the turn, and the back button changes the
// hash that the entry noted at its start.
test.for([
  ['another tap', abandonCourseEntry],
  ['the back button', (): void => void (location.hash = 'home')],
] as const)('%s during the check cancels the entry', async ([, interrupt]) => {
  const check = lateReply();
  answerWith({ [SESSION]: check.reply });
  const entry = enterCourseWithAccount('watch', 'kite');
  interrupt();
  // Read after the interruption, so "#library" is expected for the tap and "#home" for the back
  // button.
  const { hash } = location;
  check.send(refusal(401));
  await entry;
  expect([location.hash, readReturnContext()]).toEqual([hash, undefined]);
});

test('a check that takes long keeps nobody waiting, and a refusal still leads to the sign-in screen', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const check = lateReply();
  answerWith({ [SESSION]: check.reply });
  const entry = enterCourseWithAccount('watch', 'kite');
  // These 1000 ms equal PATIENCE, so the wait wins the race and the course opens while the reply
  // is still due.
  await vi.advanceTimersByTimeAsync(1000);
  await entry;
  expect(location.hash).toBe('#watch/kite');
  check.send(refusal(401));
  await vi.waitFor(() => expect(location.hash).toBe('#login'));
  expect(readReturnContext()).toMatchObject({ course: 'kite', requiredSource: 'kids' });
});

// When playerHolds says yes, isRefusedBy is never called, so the list of requests stays empty.
test('a course that the player holds opens without a check', async () => {
  const requests = answerWith({});
  await enterCourseWithAccount('watch', 'kite', { playerHolds: (id) => id === 'kite' });
  expect([location.hash, requests]).toEqual(['#watch/kite', []]);
});

// "old" is not in the catalogue and so has no source. With beforeNavigate the call returns without
// navigating, and the hash stays at "#library".
test('an unknown course opens at once, unless something was to happen first', async () => {
  await enterCourseWithAccount('learn', 'old', { beforeNavigate: () => {} });
  expect(location.hash).toBe('#library');
  await enterCourseWithAccount('learn', 'old');
  expect(location.hash).toBe('#learn/old');
});
