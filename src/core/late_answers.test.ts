// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { createTurns, type Turns } from './late_answers';
import { startAppState, state } from './state';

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
