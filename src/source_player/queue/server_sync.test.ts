// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal, type Reply } from '../../accounts/test_replies';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { addToPlaylist, changePlaylist, commitPlaylistOrder, removeFromPlaylist } from './play_queue';
import { comesFrom, readPlaylist } from './playlist_versions';
import {
  flushPlaylistSync,
  pushPlaylistNow,
  resetPlaylistServerSync,
  schedulePlaylistSync,
  syncPlaylistState,
} from './server_sync';

/**
 * Must equal the key that shared_playlist.ts builds for the account set in beforeEach, or the
 * record written by a test would not be found.
 */
const MEMORY = 'bcnEditedPlaylistV1:mia';

/**
 * On 'no way there' the request fails before the server reads it. On 'no way back' a pushed list
 * may already be stored, yet the device sees the same kind of failure.
 */
type Line = 'good' | 'no way there' | 'no way back';

/** A learning server that either compares revisions or, like older ones, stores whatever comes. */
const startServer = (queue: string[], compares = true) => {
  // A list without revisions is what makes the device treat this as an older server and read
  // before each push.
  let stored = readPlaylist({ queue, revisions: compares ? ['first'] : undefined });
  const sent: string[][] = [];
  const server = {
    line: 'good' as Line,
    sent,
    queue: () => stored.queue,
    /** What another device does. */
    change: (edit: (queue: string[]) => string[]) => {
      // The new revision goes in front of the earlier ones, and its random part keeps two changes
      // from looking alike. An older server stays without revisions.
      const revisions = stored.revisions && [`elsewhere-${Math.random()}`, ...stored.revisions];
      stored = { ...stored, queue: edit(stored.queue), revisions };
    },
  };
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    if (server.line === 'no way there') throw new TypeError('Failed to fetch');
    // Only a push has a body. It is recorded before it is judged, so `sent` also holds refused
    // lists and those whose answer is lost.
    if (typeof body === 'string') {
      const { revisions, ...playlist } = readPlaylist(JSON.parse(body));
      sent.push(playlist.queue);
      if (!compares) stored = playlist;
      else if (comesFrom(revisions!, stored.revisions!)) stored = { ...playlist, revisions };
    }
    if (server.line === 'no way back') throw new TypeError('Failed to fetch');
    // The stored list is returned even after a refusal, which is how the device learns what it has
    // to merge.
    return new Response(JSON.stringify({ playlist: stored }));
  });
  return server;
};

/**
 * Longer than the push delay of 250 milliseconds, with room for a second push when the first is
 * refused and merged.
 */
const pass = () => vi.advanceTimersByTimeAsync(1000);

/** Opens the page again. The storage stays as it was. */
const reopen = async () => {
  // Drops the timer and the running exchange, as a new page would. The queue in the state is kept
  // as well.
  resetPlaylistServerSync();
  await syncPlaylistState();
  await pass();
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  // The timer and the running exchange belong to the module, so without this they would leak from
  // one test into the next.
  resetPlaylistServerSync();
  Object.assign(state, { authed: true, account: { userId: 'mia', phone: '' }, playlistMode: 'sequential' });
  Object.assign(state, { playlistQueue: ['own'], playlistIndex: -1, view: 'library', currentId: '' });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
// Connects saves to the push timer, as these tests need for edits to be sent without an explicit
// call. Registered once, because a listener per test would pile up.
signals.savedOnDevice.listen(schedulePlaylistSync);

const playlist = (queue: unknown) => ({ playlist: { queue } });

// The last value says whether a push is expected. An empty first answer leaves the device's list
// in place as an unsent change, so it is sent in the same exchange.
test.for<[string, Reply, string[], boolean]>([
  ['a stored list wins', playlist(['a', 'b']), ['a', 'b'], false],
  ['odd ids are dropped', playlist(['a', 7, null, 'a', '', { id: 'b' }]), ['a'], false],
  ['a server without one gets that of the device', {}, ['own'], true],
  ['so does one with an empty list', playlist([]), ['own'], true],
])('the first time %s', async ([, reply, queue, isSent]) => {
  const received = answerWith({ '/api/learning/playlist': [reply, {}] });
  await syncPlaylistState();
  await pass();
  expect([state.playlistQueue, received.some(({ body }) => body)]).toEqual([queue, isSent]);
});

const bothServers = [
  ['a server that compares revisions', true],
  ['an older server', false],
] as const;

// The device adds d to a, b while the server already has c, a, b. An older server is read before
// the push; one that compares revisions answers with its newer list, and the merged list follows.
test.for(bothServers)('with %s nobody loses what another device changes meanwhile', async ([, compares]) => {
  const server = startServer(['a', 'b'], compares);
  await syncPlaylistState();
  server.change((queue) => ['c', ...queue]);
  addToPlaylist('d');
  await pass();
  expect(server.queue()).toEqual(['c', 'd', 'a', 'b']);
  expect(state.playlistQueue).toEqual(server.queue());

  // This leaves b, d, c on the server. The removal of c here is then applied to that order, which
  // gives b, d.
  server.change((queue) => queue.filter((id) => id !== 'a').reverse());
  removeFromPlaylist('c');
  await pass();
  expect(server.queue()).toEqual(['b', 'd']);

  // Unlike at the first contact, an empty list now wins: the device has a record of the earlier
  // list and can tell that the courses were removed.
  server.change(() => []);
  await reopen();
  expect([state.playlistQueue, server.queue()]).toEqual([[], []]);
});

test.for(bothServers)('with %s a course keeps the place that another device has given it', async ([, compares]) => {
  const server = startServer(['a', 'b'], compares);
  await syncPlaylistState();
  server.change((queue) => [...queue, 'late']);
  await reopen();
  // The device had changed nothing, so the reading alone brings the new course and no list is
  // sent.
  expect([state.playlistQueue, server.queue(), server.sent]).toEqual([['a', 'b', 'late'], ['a', 'b', 'late'], []]);

  server.change(() => ['a', 'later', 'b', 'late']);
  addToPlaylist('new');
  await pass();
  expect([state.playlistQueue, server.queue()]).toEqual(Array(2).fill(['new', 'a', 'later', 'b', 'late']));
});

// The edit creates a record without revisions, so even a server that compares them is read before
// the first push.
test.for(bothServers)('with %s a course that is added before the list has come leads it', async ([, compares]) => {
  state.playlistQueue = [];
  const server = startServer(['a', 'b'], compares);
  addToPlaylist('new');
  await pass();
  expect([state.playlistQueue, server.queue()]).toEqual(Array(2).fill(['new', 'a', 'b']));
});

// The index is no part of the comparison that finds unsent changes. A push here would carry the
// device's outdated a, b.
test.for(bothServers)('with %s a moved index sends no list', async ([, compares]) => {
  const server = startServer(['a', 'b'], compares);
  await syncPlaylistState();
  server.change((queue) => ['c', ...queue]);
  changePlaylist({ playlistIndex: 1 });
  await pass();
  expect([server.sent, server.queue()]).toEqual([[], ['c', 'a', 'b']]);
});

// The edits leave new, b and then later, b. With 'no way back' and revisions compared, the server
// has already stored new, b, so the undoing has to remove a course there too.
test.for<[Line, boolean]>([
  ['no way there', true],
  ['no way back', true],
  ['no way there', false],
  ['no way back', false],
])('with %s, edits outlive the page and can be undone (revisions compared: %s)', async ([line, compares]) => {
  const server = startServer(['a', 'b'], compares);
  await syncPlaylistState();
  server.line = line;
  addToPlaylist('new');
  removeFromPlaylist('a');
  await pass();
  addToPlaylist('later');
  removeFromPlaylist('new');
  await reopen();
  server.line = 'good';
  server.change((queue) => ['c', ...queue]);
  await reopen();
  expect(server.queue()).toEqual(['c', 'later', 'b']);
  expect(state.playlistQueue).toEqual(server.queue());
});

// The lost answer leaves a version unanswered, which forces a reading first. The missing course
// must then count as removed elsewhere, not as an addition still to be sent.
test('what another device has removed stays away, although the answer to its addition was lost', async () => {
  const server = startServer(['a']);
  await syncPlaylistState();
  server.line = 'no way back';
  addToPlaylist('new');
  await pass();
  server.change((queue) => queue.filter((id) => id !== 'new'));
  server.line = 'good';
  await reopen();
  expect([state.playlistQueue, server.queue()]).toEqual([['a'], ['a']]);
});

test('a list whose arrival is confirmed without a body counts as stored', async () => {
  // The replies serve the first reading, the reading before the push, and the push. With no list
  // in the last one, takeOver uses the version that was sent, so no fourth request follows.
  const received = answerWith({ '/api/learning/playlist': [playlist(['a']), playlist(['a']), new Response('')] });
  await syncPlaylistState();
  addToPlaylist('b');
  await flushPlaylistSync();
  await pass();
  expect([received.length, state.playlistQueue]).toEqual([3, ['b', 'a']]);
});

test('an edit that still waits from an earlier version of the app is sent', async () => {
  const server = startServer(['c', 'a', 'b']);
  // A bare array is the older form of the record: the queue before the unsent edits. Compared with
  // the shown new, b it means that new was added and a removed, and c, a, b becomes c, new, b.
  localStorage.setItem(MEMORY, '["a","b"]');
  state.playlistQueue = ['new', 'b'];
  await reopen();
  expect(server.queue()).toEqual(['c', 'new', 'b']);
});

test.for<[string, string, string[]]>([
  ['is kept', 'mia', ['b', 'new', 'a']],
  ['stays out of the list of another owner', 'tom', ['new', 'a']],
])('an edit made while the list is on its way %s', async ([, userId, queue]) => {
  const { reply, send } = lateReply();
  answerWith({ '/api/learning/playlist': [playlist(['a']), reply, {}] });
  await syncPlaylistState();
  // Not awaited, because the edit and the change of account must both happen before the answer
  // arrives.
  const sync = syncPlaylistState();
  addToPlaylist('new');
  state.account = { userId, phone: '' };
  send(playlist(['b', 'a']));
  await sync;
  await pass();
  expect(state.playlistQueue).toEqual(queue);
});

test('a burst makes one push, and a failed one waits for the next save', async () => {
  const server = startServer(['a']);
  await syncPlaylistState();
  for (const id of ['b', 'c']) addToPlaylist(id);
  await pass();
  server.line = 'no way there';
  // A changed mode is an unsent change like a changed queue. The failed push does not set the
  // timer again, so the restored line alone brings nothing.
  changePlaylist({ playlistMode: 'loop' });
  await pass();
  server.line = 'good';
  await pass();
  expect(server.sent).toEqual([['c', 'b', 'a']]);
  schedulePlaylistSync();
  await pass();
  expect(server.sent).toHaveLength(2);
});

test('a page that is put away or left sends its change at once, and the one that is left hears of a failure', async () => {
  const server = startServer(['a']);
  await syncPlaylistState();
  addToPlaylist('b');
  pushPlaylistNow();
  // Lets pending promises run without moving the clock, which shows that the push did not wait for
  // its delay.
  await vi.advanceTimersByTimeAsync(0);
  expect(server.sent).toEqual([['b', 'a']]);
  await flushPlaylistSync();
  commitPlaylistOrder(['a']);
  await flushPlaylistSync();
  expect(server.sent).toEqual([['b', 'a'], ['a']]);
  answerWith({ '/api/learning/playlist': refusal(500) });
  addToPlaylist('c');
  // The flush passes the failure on to its caller, whereas pushes from the timer or from
  // pushPlaylistNow swallow it.
  await expect(flushPlaylistSync()).rejects.toMatchObject({ status: 500 });
});
