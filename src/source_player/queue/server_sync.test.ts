// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answerWith, lateReply, refusal, type Reply } from '../../accounts/test_replies';
import { state } from '../../core/state';
import {
  flushPlaylistSync,
  pushPlaylistNow,
  refreshPlaylistState,
  resetPlaylistServerSync,
  schedulePlaylistSync,
  syncPlaylistState,
} from './server_sync';
import { queueBeforeEdit } from './waiting_edit';

const playlist = (queue: unknown[], more: object = {}) => ({
  playlist: { queue, index: -1, mode: 'sequential', panelOpen: true, profileOpen: true, ...more },
});

/** Returns the queues that were sent. */
const serve = (...replies: Reply[]) => {
  const received = answerWith({ '/api/learning/playlist': replies });
  return () => received.flatMap(({ body }) => (body ? [body.queue] : []));
};

const edit = (...queue: string[]) => {
  state.playlistQueue = queue;
  schedulePlaylistSync();
};

const settle = () => vi.advanceTimersByTimeAsync(1000);

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  resetPlaylistServerSync();
  Object.assign(state, { authed: true, account: { userId: 'mia', phone: '' }, playlistMode: 'sequential' });
  edit('own');
});
afterEach(() => void vi.useRealTimers());

test.for<[string, Reply[], string[], string[][]]>([
  ['a stored list wins', [playlist(['a', 'b'])], ['a', 'b'], []],
  ['odd ids are dropped', [playlist(['a', 7, null, 'a', '', { id: 'b' }])], ['a'], []],
  ['without one the device sends its own', [{}, playlist(['own'])], ['own'], [['own']]],
  ['a list of only odd ids is none', [playlist([7]), {}], ['own'], [['own']]],
])('at the pull %s', async ([, replies, queue, pushes]) => {
  const sent = serve(...replies);
  await syncPlaylistState();
  await settle();
  expect([state.playlistQueue, sent()]).toEqual([queue, pushes]);
});

test.for([refusal(500), new Response('<html>')])(
  'after a pull that failed nothing is sent, until it succeeds and finds the edit',
  async (reply) => {
    const sent = serve(reply, playlist(['a']), {});
    await expect(syncPlaylistState()).rejects.toBeInstanceOf(Error);
    edit('more', 'own');
    await settle();
    expect(sent()).toEqual([]);
    await refreshPlaylistState();
    await settle();
    expect([state.playlistQueue, sent()]).toEqual([['a', 'more'], [['a', 'more']]]);
  },
);

test.for<[string, () => unknown, string[], string[][]]>([
  ['an edit of the list is kept', () => edit('new', 'own'), ['a', 'new'], [['a', 'new']]],
  ['a new mode costs no stored list', () => (state.playlistMode = 'loop'), ['a'], [['a']]],
  ['another owner gets nothing of it', () => (state.account = { userId: 'tom', phone: '' }), ['own'], []],
])('during the pull %s', async ([, meanwhile, queue, pushes]) => {
  const { reply, send } = lateReply();
  const sent = serve(reply, {});
  const pull = syncPlaylistState();
  meanwhile();
  send(playlist(['a']));
  await pull;
  await settle();
  expect([state.playlistQueue, sent()]).toEqual([queue, pushes]);
});

test('a burst makes one push, edits during it one more, and a failed one waits for the next save', async () => {
  const first = lateReply();
  const sent = serve(playlist(['a']), first.reply, refusal(500), {});
  await syncPlaylistState();
  for (const id of ['b', 'c']) edit(id);
  await settle();
  for (const id of ['d', 'e']) edit(id);
  await settle();
  expect(sent()).toEqual([['c']]);

  first.send({});
  await settle();
  expect(sent()).toEqual([['c'], ['e']]);
  for (let save = 0; save < 2; save += 1) {
    schedulePlaylistSync();
    await settle();
  }
  expect(sent()).toEqual([['c'], ['e'], ['e']]);
});

test('a page that is left sends its change at once, and hears of a failure', async () => {
  const sent = serve(playlist(['a']), refusal(500));
  await syncPlaylistState();
  await flushPlaylistSync();
  edit('b');
  await expect(flushPlaylistSync()).rejects.toMatchObject({ status: 500 });
  expect(sent()).toEqual([['b']]);
});

test('an edit is undone on the server too when its push had no answer', async () => {
  const sent = serve(playlist(['a']), refusal(504), {});
  await syncPlaylistState();
  edit('b', 'a');
  await settle();
  edit('a');
  await settle();
  expect(sent()).toEqual([['b', 'a'], ['a']]);
});

test.for<[string, () => unknown, string[], string[][]]>([
  ["another device's list is taken over", () => undefined, ['b'], []],
  ['an edit wins that is sent before the answer comes', () => edit('own', 'a'), ['own', 'a'], [['own', 'a']]],
])('on a page that was left open %s', async ([, meanwhile, queue, pushes]) => {
  const { reply, send } = lateReply();
  const sent = serve(playlist(['a']), reply, {});
  await syncPlaylistState();
  const refresh = refreshPlaylistState();
  meanwhile();
  await settle();
  send(playlist(['b']));
  await refresh;
  await settle();
  expect([state.playlistQueue, sent()]).toEqual([queue, pushes]);
});

test("an edit made without a connection outlives the page, and takes nothing from another device's", async () => {
  const sent = serve(playlist(['a', 'b']), refusal(500), playlist(['c', 'a', 'b']), {});
  await syncPlaylistState();
  edit('new', 'b');
  await settle();
  resetPlaylistServerSync();
  await syncPlaylistState();
  await settle();
  expect([state.playlistQueue, sent()]).toEqual([
    ['c', 'new', 'b'],
    [
      ['new', 'b'],
      ['c', 'new', 'b'],
    ],
  ]);
  expect(queueBeforeEdit()).toBeUndefined();
});

test('the tap that brings a window back edits the list that another device has made meanwhile', async () => {
  const { reply, send } = lateReply();
  const sent = serve(playlist(['a']), reply, {});
  await syncPlaylistState();
  const refresh = refreshPlaylistState();
  edit('new', 'a');
  send(playlist(['b', 'a']));
  await refresh;
  await settle();
  expect([state.playlistQueue, sent()]).toEqual([['b', 'new', 'a'], [['b', 'new', 'a']]]);
});

test('a page that is put away sends its edit at once, and again one that has failed', async () => {
  const sent = serve(playlist(['a']), refusal(500), {});
  await syncPlaylistState();
  edit('b');
  for (const time of [1, 2, 3]) {
    pushPlaylistNow();
    await vi.advanceTimersByTimeAsync(time);
  }
  expect(sent()).toEqual([['b'], ['b']]);
});
