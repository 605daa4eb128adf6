// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecord } from '../../core/values/outside';
import { ApiError, type JsonApi } from '../../core/session/transport';
import { createFirstLoginTour } from './controller';
import { mountGuide } from './overlay';

vi.mock('./overlay');

/**
 * Must equal the key that the controller builds for this platform and owner. With a wrong key, the
 * null check after signing out would pass without proving anything.
 */
const MARKER = 'bcnFirstLoginTourPending:v1:app:anna';
const notCompleted = { completed: false, scope: 'v1' };
const close = vi.fn<() => void>();

/**
 * A timer runs after the promise reactions already queued, so the controller's chain of awaits on
 * an answered request has finished by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

const start = async (request: JsonApi) => {
  const page = { owner: 'anna', view: 'home' };
  const { sync } = createFirstLoginTour({
    root: document.createElement('div'),
    account: () => page.owner,
    platform: () => 'app',
    route: () => page.view,
    ready: () => true,
    navigate: () => {},
    locate: (view) => ({ view }),
    request,
  });
  const redraw = (change = {}) => {
    // The callbacks above read `page` at each call, so the next `sync` sees the new owner or view.
    Object.assign(page, change);
    sync();
    return settled();
  };
  await redraw();
  return redraw;
};

beforeEach(() => {
  localStorage.clear();
  close.mockClear();
  // The mock needs a guide to return: the controller keeps it, and while it is held a redraw calls
  // `refresh` and mounts no second one.
  vi.mocked(mountGuide)
    .mockReset()
    .mockReturnValue({ close, refresh: () => {} });
});

// A 404 counts as completed, so the second redraw asks nothing. A 500 or a missing scope leaves
// the status unset, so it asks again.
test.for([
  { what: 'completed', answer: { completed: true, scope: 'v1' }, asked: 1 },
  { what: 'no such address', answer: new ApiError('', { status: 404 }), asked: 1 },
  { what: 'a failure', answer: new ApiError('', { status: 500 }), asked: 2 },
  { what: 'a status without a scope', answer: { completed: false }, asked: 2 },
])('$what opens no tour, and two redraws ask $asked times', async ({ answer, asked }) => {
  const request = vi.fn<JsonApi>(() => (answer instanceof Error ? Promise.reject(answer) : Promise.resolve(answer)));
  await (
    await start(request)
  )();
  expect(mountGuide).not.toHaveBeenCalled();
  expect(request).toHaveBeenCalledTimes(asked);
});

test('an answer waits for the home page, and counts only for the account that asked', async () => {
  const answers: ((status: JsonRecord) => void)[] = [];
  const redraw = await start(() => new Promise((resolve) => answers.push(resolve)));
  await redraw({ owner: 'ben' });
  // This is anna's answer, arriving when the current record is ben's, so it is dropped. Ben's own
  // request is still pending, which keeps the next redraw from asking again.
  answers[0]!(notCompleted);
  await redraw();
  await redraw({ view: 'library' });
  answers[1]!(notCompleted);
  await settled();
  expect(mountGuide).not.toHaveBeenCalled();
  await redraw({ view: 'home' });
  expect(mountGuide).toHaveBeenCalledOnce();
});

test('signing out closes the tour without completing it', async () => {
  const request = vi.fn<JsonApi>().mockResolvedValue(notCompleted);
  await (
    await start(request)
  )({ owner: '' });
  expect(close).toHaveBeenCalledOnce();
  expect(request).toHaveBeenCalledOnce();
  expect(localStorage.getItem(MARKER)).toBeNull();
});

test('a completion that the server has missed is sent again until it is confirmed', async () => {
  localStorage.setItem(MARKER, '1');
  // The first reply answers the status request; the rejection meets the completion sent because of
  // the marker.
  const request = vi.fn<JsonApi>().mockResolvedValueOnce(notCompleted).mockRejectedValueOnce(new TypeError());
  await start(request);
  expect(mountGuide).not.toHaveBeenCalled();
  expect(localStorage.getItem(MARKER)).toBe('1');

  request.mockResolvedValueOnce({ completed: true });
  window.dispatchEvent(new Event('online'));
  await settled();
  expect(request.mock.lastCall?.[1]).toEqual({ client: 'app', scope: 'v1' });
  expect(localStorage.getItem(MARKER)).toBeNull();
});
