/*
 * Checks the life of a catalogue in three parts: when it is requested, whether a reply replaces
 * the one held, and how its state is put into words. The first part drives a refresher with fake
 * time, a page whose state can be changed at will, and requests that stay open until a test
 * answers them. The others call plain functions on small catalogues.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import {
  catalogSyncLabel,
  createCatalogRefresh,
  isSameCatalog,
  mergeCatalogRefresh,
  reuseUnchanged,
} from './catalog_refresh';
import type { CatalogPayload, CatalogSync } from './course';
import { learnCourse, release } from './test_courses';

const MINUTE = 60_000;

/**
 * Builds new records on every call, so a test for identity cannot pass just because two catalogues
 * share their courses.
 */
const catalogue = (sync?: CatalogSync, ids = ['a']): CatalogPayload => ({
  courses: ids.map((id) => learnCourse(id)),
  events: [],
  sync,
});

/** The refresher's requests wait until the test answers them. */
const createRefresher = () => {
  // Read afresh through the functions below, so a test can change the owner or go offline while a
  // request is in flight.
  const page = { owner: 'anonymous', online: true, active: true };
  const requests: { force: boolean; signal: AbortSignal; answer: (reply: unknown) => void }[] = [];
  const apply = vi.fn();
  const fail = vi.fn();
  const refresher = createCatalogRefresh({
    read: (request) => new Promise((answer) => requests.push({ ...request, answer })),
    apply,
    fail,
    scope: () => page.owner,
    online: () => page.online,
    active: () => page.active,
  });
  // Answers the very first request only, and relies on refresh calling read before it returns. Use
  // it before any other request is made.
  const loadFirst = (reply: unknown) => {
    const result = refresher.refresh({ initial: true });
    requests[0]?.answer(reply);
    return result;
  };
  const window = new EventTarget();
  // One event target plays both parts that bind expects. What bind returns undoes it at the end of
  // the test, so no listener or timer outlives its test.
  const bind = () => onTestFinished(refresher.bind(window, window));
  const signal = (name: string) => window.dispatchEvent(new Event(name));
  // The local bind comes after the spread and so replaces the refresher's own.
  return { ...refresher, page, requests, apply, fail, loadFirst, bind, signal };
};

describe('when the catalogue is asked for', () => {
  beforeEach(() => {
    // Noon in China keeps the waits of a few minutes well clear of midnight, which has a rule of
    // its own. The function returned below is run by Vitest after each test.
    vi.useFakeTimers({ now: Date.parse('2026-03-01T12:00+08:00') });
    return () => void vi.useRealTimers();
  });

  // Only a catalogue that was checked earns five minutes; the other replies are followed by one.
  test.for([
    ['a fresh one', catalogue({ status: 'current' }), 5 * MINUTE],
    ['one that asks for a sign-in', catalogue({ status: 'sign-in' }), MINUTE],
    ['one that could not be checked', catalogue({ status: 'unavailable' }), MINUTE],
    ['a reply that is none', {}, MINUTE],
  ] as const)('after %s the next request waits its time', async ([, reply, pause]) => {
    const { loadFirst, refresh, requests } = createRefresher();
    await loadFirst(reply);
    // One millisecond before the pause ends, refresh gives false and sends nothing.
    vi.advanceTimersByTime(pause - 1);
    expect(await refresh()).toBe(false);
    vi.advanceTimersByTime(1);
    // Not awaited, because nobody answers this request. It is sent as forced although the call did
    // not ask for that; the initial one was not.
    void refresh();
    expect(requests.map(({ force }) => force)).toEqual([false, true]);
  });

  // Loaded at 23:58, the catalogue still counts at 23:59, and at 0:00 the second request goes out.
  // No one calls refresh for it: it comes from what bind has set up.
  test('freshness ends at midnight in China', async () => {
    vi.setSystemTime(Date.parse('2026-03-01T23:58+08:00'));
    const { loadFirst, bind, requests } = createRefresher();
    await loadFirst(catalogue());
    bind();
    vi.advanceTimersByTime(MINUTE);
    expect(requests).toHaveLength(1);
    vi.advanceTimersByTime(MINUTE);
    expect(requests).toHaveLength(2);
  });

  test('a forced request does not wait, but joins one in flight', async () => {
    const { loadFirst, refresh, requests } = createRefresher();
    await loadFirst(catalogue());
    // The first call sends the request, and the two others, forced or not, wait for the same
    // answer. It is at index 1, after the initial one.
    const results = [refresh({ force: true }), refresh({ force: true }), refresh()];
    requests[1]?.answer(catalogue());
    expect(await Promise.all(results)).toEqual([true, true, true]);
    expect(requests).toHaveLength(2);
  });

  // Force does not help an inactive page, while the initial request passes. Offline, even both
  // together are refused, so the count stays at 1.
  test('an inactive page makes only the initial request, and one that is offline none', async () => {
    const { page, refresh, loadFirst, requests } = createRefresher();
    page.active = false;
    expect(await refresh({ force: true })).toBe(false);
    expect(await loadFirst(catalogue())).toBe(true);
    page.online = false;
    expect(await refresh({ initial: true, force: true })).toBe(false);
    expect(requests).toHaveLength(1);
  });

  // The bad reply goes to fail, and refresh resolves to false instead of rejecting. Within the
  // wait that follows, pageshow asks for nothing, but online does so at once.
  test('a failure is reported, and a returning connection lifts the wait after it', async () => {
    const { loadFirst, bind, signal, requests, fail } = createRefresher();
    expect(await loadFirst({ courses: [] })).toBe(false);
    expect(fail).toHaveBeenCalledExactlyOnceWith(new Error('Invalid catalogue'));
    bind();
    signal('pageshow');
    expect(requests).toHaveLength(1);
    signal('online');
    expect(requests).toHaveLength(2);
  });

  type Refresher = ReturnType<typeof createRefresher>;
  // Changes the owner without any event, so the refresher can learn of it only by asking for the
  // scope again.
  const signIn = ({ page }: Refresher) => void (page.owner = 'member');

  // The number counts the requests made by the end: a change of source sends a new one straight
  // away, the other two leave it at one.
  test.for<[string, (refresher: Refresher) => void, number]>([
    ['a sign-in', signIn, 1],
    ['a change of source', ({ signal }) => signal('personal:catalog'), 2],
    ['the end of the refresher', ({ dispose }) => dispose(), 1],
  ])('an answer that comes after %s is dropped', async ([, interrupt, requestsMade]) => {
    const refresher = createRefresher();
    refresher.bind();
    const result = refresher.refresh();
    interrupt(refresher);
    refresher.requests[0]?.answer(catalogue());
    expect(await result).toBe(false);
    // A dropped answer is not a failure: neither callback hears of it.
    expect([...refresher.apply.mock.calls, ...refresher.fail.mock.calls]).toEqual([]);
    expect(refresher.requests).toHaveLength(requestsMade);
  });

  // No time passes between the two calls. The first request is aborted, and the second, made for
  // the new owner, stays open.
  test("a new owner's request does not wait, and ends that of the one before", () => {
    const refresher = createRefresher();
    void refresher.refresh();
    signIn(refresher);
    void refresher.refresh();
    expect(refresher.requests.map(({ signal }) => signal.aborted)).toEqual([true, false]);
  });
});

describe('which catalogue is held', () => {
  const verified = catalogue({ status: 'current', latestProgramDate: '2026-03-01' }, ['a', 'b']);

  // Merged twice on purpose: after the first time the held catalogue no longer has the status
  // "current", yet it must still count as verified. The new status is shown, a missing one as
  // "unavailable", while courses and date stay those of the verified catalogue.
  test.for([['sign-in'], ['snapshot'], ['unavailable'], [undefined]])('a verified one outlasts "%s"', ([status]) => {
    const once = mergeCatalogRefresh(verified, catalogue({ status }), true);
    expect(mergeCatalogRefresh(once, catalogue({ status }), true)).toEqual({
      ...verified,
      sync: { status: status ?? 'unavailable', latestProgramDate: '2026-03-01', retained: true },
    });
  });

  // Each row gives the held catalogue, the sync of the reply and whether someone is signed in,
  // which is the default. The reply itself must come back, not a copy.
  test.for<[string, CatalogPayload, CatalogSync, boolean?]>([
    ['it is checked too', verified, { status: 'current' }],
    ['nobody is signed in', verified, { status: 'sign-in' }, false],
    ['it is all that is published', verified, { status: 'unavailable', catalogScope: 'published' }],
    ['it comes from a disk', verified, { status: 'snapshot', localState: 'cache-only' }],
    ['the held one came from a disk', catalogue({ status: 'current', localState: 'connected' }), {}],
    ['the held one was never checked', catalogue({ status: 'snapshot' }), {}],
    ['the held one is empty', catalogue({ status: 'current' }, []), {}],
  ])('the reply is taken when %s', ([, held, sync, signedIn = true]) => {
    const reply = catalogue(sync);
    expect(mergeCatalogRefresh(held, reply, signedIn)).toBe(reply);
  });

  // Each change is laid over an equal catalogue. A new time of checking alone does not make it a
  // different one; a new status does.
  test.for<[string, Partial<CatalogPayload>, boolean]>([
    ['the time of the check', { sync: { status: 'current', checkedAt: 'later' } }, true],
    ['the status', { sync: { status: 'snapshot' } }, false],
    ['a title', { courses: [learnCourse('a', { title: 'New' })] }, false],
    ['a further course', { courses: [learnCourse('a'), learnCourse('b')] }, false],
    ['a release', { events: [release('a', '2026-03-01')] }, false],
  ])('whether it is the same but for %s', ([, change, same]) => {
    const sync = { status: 'current' };
    expect(isSameCatalog(catalogue(sync), { ...catalogue(sync), ...change })).toBe(same);
  });

  // Course b moves from second place to first and is still recognised, so position does not
  // matter. The changed course a keeps its new record.
  test('records that have not changed stay the held ones', () => {
    const changed = learnCourse('a', { title: 'New' });
    const { courses } = reuseUnchanged(verified, { courses: [learnCourse('b'), changed], events: [] });
    expect(courses[0]).toBe(verified.courses[1]);
    expect(courses[1]).toBe(changed);
  });
});

// The last column says whether someone is signed in, which changes the wording for "sign-in". A
// date that is not in full, such as "March", is left out, a retained catalogue is named before the
// sign-in, and "cache-only" outweighs "current".
test.for<[CatalogSync | undefined, string, boolean?]>([
  [undefined, '节目目录 · 等待联网核对'],
  [{ status: 'current', latestProgramDate: '2026-03-01' }, '目录更新至 2026-03-01 · 已核对'],
  [{ status: 'unavailable', latestProgramDate: 'March' }, '节目目录 · 更新连接暂不可用'],
  [{ status: 'unavailable', catalogScope: 'published' }, '节目目录 · 显示上次确认的目录'],
  [{ status: 'sign-in', retained: true }, '节目目录 · 显示上次确认的目录'],
  [{ status: 'sign-in' }, '节目目录 · 登录后检查更新'],
  [{ status: 'sign-in' }, '节目目录 · 账号连接待恢复', true],
  [{ status: 'current', localState: 'cache-only', availableCourses: 4 }, '本机缓存模式 · 仅显示 4 期缓存节目'],
  [{ localState: 'no-library' }, '请选择课程硬盘 · 暂无已缓存节目'],
  [{ localState: 'connected', status: 'current' }, '节目目录 · 已核对'],
  [
    { localState: 'connected', pendingUpdates: [], latestProgramDate: '2026-03-01' },
    '可播放节目至 2026-03-01（原节目日期）',
  ],
])('%j reads "%s"', ([sync, label, signedIn]) => {
  expect(catalogSyncLabel(sync, signedIn)).toBe(label);
});
