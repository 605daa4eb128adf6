/*
 * Drives the playlist through its public methods against an in-memory server that keeps one saved
 * state and refuses outdated revisions. Each case opens an attempt on a catalogue of numbered clip
 * courses, waits until the playlist is idle, and then compares the ids and the message. Two
 * playlists given the same server act as two devices on one attempt.
 */
import { expect, test, vi } from 'vitest';
import { ApiError } from '../../core/session/transport';
import { resultAt } from '../../plans/test_plans';
import { readAttempt, type CompletedAttempt } from '../start/attempt';
import { createRecommendationPlaylist } from './playlist';
import {
  emptyRecommendationState,
  withSavedRows,
  type CourseFeedback,
  type SavedRecommendationRow,
} from './saved_playlist';
import { clipCourses } from './test_clips';

/**
 * A save must carry the revision that was last handed out, or it fails with the 409 that the
 * playlist treats as a conflict. A body without rows is a plain read.
 */
const createServer = () => {
  let saved = emptyRecommendationState();
  return vi.fn(async (body: { revision?: number; rows?: SavedRecommendationRow[]; feedback?: CourseFeedback }) => {
    if (body.rows && body.revision !== saved.revision) throw new ApiError('stale', { status: 409 });
    if (body.rows) saved = withSavedRows(saved, body.rows, body.feedback);
    return { ...saved };
  });
};

/**
 * Waiting for `busy` to clear matters, because an update during the first load would be dropped.
 */
const openPlaylist = async (count: number, request = createServer(), recommendationStateVersion = 1) => {
  const courses = clipCourses(count);
  const hooks = {
    getCourses: () => courses,
    getCompletedIds: () => [],
    getProfile: () => ({ age: 30 }),
    render: () => {},
  };
  const playlist = createRecommendationPlaylist({ ...hooks, request });
  const attempt = readAttempt({
    id: 'a',
    revision: 1,
    complete: true,
    result: resultAt(2),
    recommendationStateVersion,
  });
  playlist.open(attempt as CompletedAttempt);
  await expect.poll(() => playlist.view()?.busy).toBe(false);
  const ids = () => playlist.view()!.playlist!.rows.map(({ course }) => course.id);
  return { ...playlist, ids, message: () => playlist.view()?.message };
};

// A first list of clips needs two full batches of 20, so 39 falls one short.
test.for([
  [39, 'trial'],
  [40, 'reviewed'],
] as const)('with %d reviewed programmes the list is of the kind %s', async ([count, kind]) => {
  expect((await openPlaylist(count)).view()?.playlist?.kind).toBe(kind);
});

// The 55 programmes split into c00 to c19, c20 to c39, and the 15 from c40 on. The fourth request
// finds nothing unseen, so the third batch stays.
test.for([1, 0])(
  'each new batch is all unseen, as small as the catalogue leaves it (state version %d)',
  async (version) => {
    const playlist = await openPlaylist(55, createServer(), version);
    await playlist.update();
    expect([playlist.ids()[0], playlist.message()]).toEqual(['c20', '已换成未展示过的节目。']);
    await playlist.update();
    expect([playlist.ids()[0], playlist.ids().length]).toEqual(['c40', 15]);
    await playlist.update();
    expect([playlist.ids()[0], playlist.message()]).toEqual(['c40', '现在没有足够的新节目可以换批。已保留当前列表。']);
  },
);

// The removed c02 leaves 19 kept rows, and c20 fills the free place at the end. Reopening rebuilds
// exactly the saved rows, hence a single read.
test('feedback keeps the other rows in place, and the list comes back without another save', async () => {
  const server = createServer();
  const playlist = await openPlaylist(40, server);
  const before = playlist.ids();
  await playlist.update({ id: 'c02', kind: 'unavailable' });
  expect(playlist.ids()).toEqual([...before.filter((id) => id !== 'c02'), 'c20']);
  server.mockClear();
  expect((await openPlaylist(40, server)).ids()).toEqual(playlist.ids());
  expect(server.mock.calls).toEqual([[{ action: 'recommendation-read', attemptId: 'a' }]]);
});

test("a stale save shows the other device's list, and a failed one keeps the own", async () => {
  const server = createServer();
  const [here, there] = [await openPlaylist(60, server), await openPlaylist(60, server)];
  await there.update();
  await here.update({ id: 'c00', kind: 'hard' });
  expect([here.ids(), here.message()]).toEqual([there.ids(), '已载入另一台设备保存的推荐。']);
  // The empty answer makes the save fail without a 409. With 60 programmes a third batch is
  // available, so the request does get as far as saving.
  server.mockResolvedValueOnce({} as never);
  await here.update();
  expect([here.ids(), here.message()]).toEqual([there.ids(), '推荐更新暂时失败。可以重试，测评结果已保存。']);
});
