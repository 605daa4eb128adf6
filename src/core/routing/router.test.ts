// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { installAppearance } from '../shell/appearance';
import { ownerMark } from '../late_answers';
import { transcriptBackRoute } from './return_routes';
import { go, parseRoute, type RouteRules } from './router';
import { signals } from '../signals';
import { startAppState, state } from '../state';

const rules: RouteRules = {
  rewrite: (route) => (route.view === 'games' ? { ...route, view: 'library', id: '' } : route),
  firstCourseId: () => 'first',
};
/**
 * replaceState fires no hashchange, so parseRoute is called by hand. The state carries over from
 * one address to the next, which gives each its previous view.
 */
const visit = (...addresses: string[]) => {
  for (const address of addresses) {
    history.replaceState(null, '', address);
    parseRoute(rules);
  }
};

beforeEach(() => {
  // The address comes first, so that a query such as ?v3=0 from an earlier case is gone before the
  // set-up runs.
  history.replaceState(null, '', '/');
  installAppearance();
  startAppState();
  state.authed = true;
});

// An empty id falls back on firstCourseId. Every object inherits "constructor", yet it must not
// pass for a view. The cut-off escape %E4%B8 would make decodeURIComponent throw, so the hash has
// to be read undecoded.
test.each([
  ['/#watch/c1/read/more', true, { view: 'watch', currentId: 'c1', v3StudyMode: 'read' }],
  ['/#watch/', true, { view: 'watch', currentId: 'first', v3StudyMode: 'watch' }],
  ['/#bedtime/c1', true, { view: 'bedtime', v3BedtimeId: 'c1' }],
  ['/#course-records/playback/learning', true, { currentId: 'playback', playbackHistoryBack: 'learning' }],
  ['/#learning/review', true, { view: 'learning', currentId: '' }],
  ['/#constructor', true, { view: 'home' }],
  ['/#%E4%B8', false, { view: 'login' }],
  ['/#profile', false, { view: 'login' }],
  ['/#watch/c1', false, { view: 'watch' }],
  ['/?v3=0#welcome', true, { view: 'home' }],
  ['/?v3=0#library', false, { view: 'login' }],
])('%s, signed in: %s', (address, authed, parsed) => {
  state.authed = authed;
  visit(address);
  expect(state).toMatchObject(parsed);
});

test('a rewritten route replaces its history entry and keeps path and query', () => {
  const entries = history.length;
  visit('/study/?learner=K#games/c1');
  expect(location.href).toBe(`${location.origin}/study/?learner=K#library`);
  expect(history.length).toBe(entries);
});

test('a request to play an excerpt lasts only while its course is watched', () => {
  state.v3TranscriptPlayback = { ...ownerMark(), courseId: 'c1' };
  visit('/#watch/c1');
  expect(state.v3TranscriptPlayback).toBeDefined();
  visit('/#watch/c2');
  expect(state.v3TranscriptPlayback).toBeUndefined();
});

// The address holds the second id percent-encoded, so comparing it raw would never find a repeat.
test.each(['c1', '第一 课'])('going to the present route with the id %s asks for it again', (id) => {
  const repeated = vi.fn();
  onTestFinished(signals.routeRepeated.listen(repeated));
  go('content', id);
  expect(repeated).not.toHaveBeenCalled();
  go('content', id);
  expect(repeated).toHaveBeenCalledOnce();
});

// In the third case the list keeps "home", because coming back from the reader does not overwrite
// it. In the fourth the detour through the player keeps "library", as the course is still c1. In
// the fifth the course has become c2, so the reader counts as newly entered and leads back to the
// list.
test.each([
  [['#home', '#transcripts'], 'home'],
  [['#home', '#transcripts', '#transcript/c1'], 'transcripts'],
  [['#home', '#transcripts', '#transcript/c1', '#transcripts'], 'home'],
  [['#timeline', '#transcript/c1', '#watch/c1', '#transcript/c1'], 'library'],
  [['#home', '#transcript/c1', '#watch/c2', '#transcript/c2'], 'transcripts'],
])('after %j the way back is %s', (addresses, back) => {
  visit(...addresses);
  expect(transcriptBackRoute()).toBe(back);
});
