// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { createAnswerOrder, createTurns, type Turns } from './late_answers';
import { startAppState, state } from './state';

// The owner mark is made of the account and the learner in the address, so both are reset before
// each case.
beforeEach(() => {
  history.replaceState(null, '', '/');
  startAppState();
  state.account = { userId: 'A', phone: '' };
});

test.each<[string, (turns: Turns) => unknown, boolean]>([
  ['the same account is read again', () => (state.account = { userId: 'A', phone: '1' }), true],
  ['other work joins the turn', (turns) => turns.join(), true],
  ['a newer turn begins', (turns) => turns.take(), false],
  ['the turns are cancelled', (turns) => turns.cancel(), false],
  ['the account signs out', () => (state.account = null), false],
  ['the learner changes', () => history.replaceState(null, '', '/?learner=K'), false],
])('whether an answer counts after %s', (_, meanwhile, counts) => {
  const turns = createTurns();
  const stillCounts = turns.take();
  meanwhile(turns);
  expect(stillCounts()).toBe(counts);
});

test.each([
  ['lists in turn', ['list', 'later list'], [true, true], 0],
  ['a list after a later one', ['later list', 'list'], [true, false], 0],
  ['a list before a change', ['list', 'change'], [true, true], 0],
  [
    'lists after a change that was not answered yet when they were asked for',
    ['change', 'list', 'later list'],
    [true, false, false],
    0,
  ],
  ['changes in turn', ['change', 'later change'], [true, true], 1],
  ['a change after a later one', ['later change', 'change'], [true, false], 1],
  ['a change after a list that was asked for later', ['later list', 'change'], [true, true], 1],
])('whether answers replace what is held: %s', (_, arrivals, replace, readings) => {
  const readAnew = vi.fn();
  const order = createAnswerOrder(readAnew);
  // The order of these calls sets the marks: list 1, change 2, later change 3, later list 4. An
  // answered change sets `heldSince` to 5, so both lists are refused after it. When the later
  // change then arrives, 3 is below 5, so `readAnew` runs, but the answer still replaces what is
  // held, because no later change has been answered.
  const asked: Record<string, () => boolean> = { list: order.read(), change: order.change() };
  Object.assign(asked, { 'later change': order.change(), 'later list': order.read() });
  expect(arrivals.map((name) => asked[name]!())).toEqual(replace);
  expect(readAnew).toHaveBeenCalledTimes(readings);
  // A request made after all the answers gets mark 5, which is never below `heldSince`, so reading
  // anew can succeed.
  expect(order.read()()).toBe(true);
});

test('the answer to a former owner neither counts nor outdates a request of the present one', () => {
  const order = createAnswerOrder(() => {});
  const change = order.change();
  state.account = { userId: 'B', phone: '' };
  const list = order.read();
  // The owner is compared first, so the refused change leaves `heldSince` at 0. Had it counted,
  // `heldSince` would be 3 and the new owner's list, with mark 2, would be dropped.
  expect([change(), list()]).toEqual([false, true]);
});
