// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { startAppState, state } from '../../core/state';
import { accountStateKey } from '../../core/session/learner_scope';
import { keepOtherTabsVisits, prepareDocumentStart } from './document_visits';

/**
 * Takes the same keys as the dataset of a document link. Besides its result, each call may add to
 * state.documentHistory, which the tests read through `visits`.
 */
const open = (course: string, documentPanel: string, documentAutoplay?: string) =>
  prepareDocumentStart({ course, documentPanel, documentAutoplay });

/**
 * Leaves out the time, so the expectations do not depend on the clock.
 */
const visits = () => state.documentHistory.map(({ courseId, panel }) => `${courseId} ${panel}`);

beforeEach(() => startAppState());

test('each document is remembered once, newest first; the player and unknown panels are no documents', () => {
  // The second 'transcript' replaces the first and moves ahead of 'exercises'. 'constructor' is a
  // name that every plain object inherits, so it shows that only the panels' own keys count.
  for (const panel of ['transcript', 'exercises', 'transcript', 'sentences', 'constructor']) open('bees', panel);
  expect(visits()).toEqual(['bees transcript', 'bees exercises']);
});

test('only the last twenty are kept', () => {
  // Opens 21 documents, 0 to 20, so that exactly one, the oldest, has to go.
  for (let index = 0; index <= 20; index += 1) open(`course-${index}`, 'documents');
  expect(visits()).toHaveLength(20);
  expect(visits()).not.toContain('course-0 documents');
});

test('a document opens in silence, and only the play button plays', () => {
  // The autoplay flag is set in both calls; on a reading panel it has no effect.
  expect(open('bees', 'exercises', 'true')).toEqual({ panel: 'exercises', plays: false });
  expect(open('bees', 'sentences', 'true')).toEqual({ panel: 'sentences', plays: true });
});

test('what another tab has opened is kept among the own, each once', () => {
  const visit = (panel: string, day: number) => ({ courseId: 'bees', panel, updatedAt: `2020-01-0${day}` });
  // The event is ignored unless somebody is signed in and its key is the current account's, so
  // this comes before accountStateKey is asked.
  Object.assign(state, { authed: true, account: { userId: 'a' } });
  state.documentHistory = [visit('documents', 2), visit('transcript', 1)];
  const newValue = JSON.stringify({ documentHistory: [visit('transcript', 4), visit('exercises', 3)] });
  // The transcript is in both lists: day 4 from the other tab beats day 1 here. Then follow
  // exercises of day 3 and documents of day 2.
  keepOtherTabsVisits(new StorageEvent('storage', { key: accountStateKey(), newValue }));
  expect(visits()).toEqual(['bees transcript', 'bees exercises', 'bees documents']);
});
