// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { View } from '../../core/routing/routes';
import { state } from '../../core/state';
import { enqueueAfterSignIn, enqueueVisitorsChoice, forgetVisitorsChoice } from './visitors_choice';

// `register` and `terms` count as still on the way in, so 'bees' stays stored; `library` makes
// `forgetVisitorsChoice` drop it while `authed` is false, and the later `enqueueVisitorsChoice`
// finds nothing to add.
test.for<[View, string[]]>([
  ['register', ['bees']],
  ['terms', ['bees']],
  ['library', []],
])('a visitor who goes from the sign-in to #%s and signs in later has the queue %o', ([view, queue]) => {
  Object.assign(state, { authed: false, playlistQueue: [] });
  enqueueAfterSignIn('bees');
  forgetVisitorsChoice({ view });
  state.authed = true;
  enqueueVisitorsChoice();
  expect(state.playlistQueue).toEqual(queue);
});
