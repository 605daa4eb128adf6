// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { readCourses, type MediaGrant } from '../catalogue/course';
import { noteServerTime } from '../core/session/server_clock';
import { signals } from '../core/signals';
import { startAppState, state } from '../core/state';
import {
  courseMediaNeedsRefresh,
  ensureCourseMedia,
  refreshCourseMedia,
  resetCourseMedia,
  scheduleCourseMediaRefresh,
  stopCourseMediaTimers,
} from './course_media';
import { answerWith, lateReply, refusal } from './test_replies';

const MEDIA = '/api/courses/c/media';
/**
 * The faked clock starts here, and the expiry times are counted from it.
 */
const START = Date.UTC(2024, 0, 1);

/**
 * An expiry the given number of seconds after START; a negative number lies in the past.
 */
const signed = (seconds: number, refreshAfterSeconds?: number): MediaGrant => ({
  transport: 'signed-cdn',
  expiresAt: new Date(START + seconds * 1000).toISOString(),
  refreshAfterSeconds,
});

/**
 * The id matches currentId, so the course counts as shown and its timers may be set. The object
 * returned is the one in the state, which a load changes in place.
 */
const showCourse = (members = {}) => {
  state.courses = readCourses([{ id: 'c', title: 'Harbour', ...members }]);
  return state.courses[0]!;
};

/** Lets the next timer fire, and says how many seconds it had been set to. */
const nextTimer = async () => {
  // Date is faked too, so it moves with the timer. With no timer pending it stands still, and the
  // result is 0.
  const before = Date.now();
  vi.advanceTimersToNextTimer();
  const seconds = (Date.now() - before) / 1000;
  // A timer starts its request without waiting for it. The loading id is emptied when that request
  // has ended, so the caller sees the outcome.
  await vi.waitUntil(() => !state.mediaLoadingCourseId, { interval: 0 });
  return seconds;
};

// The retry times and timers belong to the module and would reach into the next test, so the
// teardown resets them, and does so while the fake clearTimeout is still in place.
beforeEach(() => {
  vi.useFakeTimers({ now: START, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, view: 'learn', currentId: 'c' });
  return () => {
    resetCourseMedia();
    vi.useRealTimers();
  };
});

// The delay is the smaller of the requested time and the time left less 45 s, but at least 30 s.
// With 600 s left, a request for 3600 s gives 555 and one for 300 s gives 300. A missing expiry
// counts as long past, while an unreadable one sets no timer. The renewal itself fails here, and
// in the background that leaves the old address and shows no error.
test.for<[MediaGrant, boolean, number]>([
  [{ ...signed(-1), transport: 'local' }, false, 0],
  [signed(40), true, 30],
  [signed(50), false, 30],
  [signed(600), false, 30],
  [signed(600, 300), false, 300],
  [signed(600, 3600), false, 555],
  [{ transport: 'signed-cdn' }, true, 30],
  [{ transport: 'signed-cdn', expiresAt: 'soon' }, true, 0],
])('the grant %j needs a load: %s; its renewal is in %i s', async ([mediaGrant, needed, seconds]) => {
  const received = answerWith({});
  const course = showCourse({ videoPath: 'old.mp4', mediaGrant });
  expect(courseMediaNeedsRefresh(course)).toBe(needed);
  scheduleCourseMediaRefresh(course);
  expect([await nextTimer(), received.length]).toEqual([seconds, seconds ? 1 : 0]);
  expect([course.videoPath, state.playbackError]).toEqual(['old.mp4', '']);
});

// The server is two hours behind the device, and the expiry is 600 s after the server's time.
// Without the clock error the grant would seem to have ended 6600 s ago.
test('a grant lasts as long on a device whose clock is fast', () => {
  const hearTime = (time: number) =>
    noteServerTime(new Response('', { headers: { date: new Date(time).toUTCString() } }));
  onTestFinished(() => hearTime(START));
  hearTime(START - 7_200_000);
  expect(courseMediaNeedsRefresh(showCourse({ videoPath: 'old.mp4', mediaGrant: signed(600 - 7200) }))).toBe(false);
});

test('a load lays the media over the course, keeps its grant, and is sent once', async () => {
  // JSON.parse makes "__proto__" a member of its own, whereas an object literal would set the
  // prototype.
  const media = JSON.parse('{"videoPath": "new.mp4", "__proto__": {"polluted": true}}');
  const received = answerWith({ [MEDIA]: { media } });
  const course = showCourse({ mediaGrant: signed(600) });
  // The first call notes the loading id before it waits, so the second returns without a request.
  // The one timer left is the renewal of the kept grant.
  await Promise.all([ensureCourseMedia(course), ensureCourseMedia(course)]);
  expect(course).toEqual({ id: 'c', title: 'Harbour', videoPath: 'new.mp4', mediaGrant: signed(600) });
  expect(['polluted' in course, received.length, vi.getTimerCount()]).toEqual([false, 1, 1]);
  stopCourseMediaTimers();
  expect(vi.getTimerCount()).toBe(0);
});

// The delay is held between 3 and 600 s, so 1 becomes 3 and 3600 becomes 600; a reply without
// usable media gives the usual 5. The second call falls within the delay and sends nothing. When
// the timer fires, the time left is 0, which no longer blocks the request.
test.for([
  [refusal(429, { error: '请稍候', retryAfter: 1 }), '请稍候', 3],
  [refusal(429, { error: '请稍候', retryAfter: 3600 }), '请稍候', 600],
  [{ videoPath: ' ' }, '课程媒体地址暂不可用，请稍后重试。', 5],
  [{ videoPath: '../secret' }, '课程媒体地址暂不可用，请稍后重试。', 5],
] as const)('failure %# is shown, and nothing is asked before its delay is over', async ([reply, message, seconds]) => {
  const received = answerWith({ [MEDIA]: [reply, { videoPath: 'new.mp4' }] });
  const course = showCourse();
  await ensureCourseMedia(course);
  await ensureCourseMedia(course);
  expect([state.playbackError, state.mediaErrorCourseId, received.length]).toEqual([message, 'c', 1]);
  expect(await nextTimer()).toBe(seconds);
  expect([course.videoPath, state.playbackError, state.mediaErrorCourseId]).toEqual(['new.mp4', '', '']);
});

// The timer still fires after 5 s, but it looks again at which course is shown before it asks.
test('a retry that falls due on another screen asks nothing', async () => {
  const received = answerWith({});
  await ensureCourseMedia(showCourse());
  state.view = 'home';
  expect([await nextTimer(), received.length]).toEqual([5, 1]);
});

test.for([true, false])('a missing local file is announced unless in the background (%s)', async (background) => {
  answerWith({ [MEDIA]: refusal(404, { code: 'LIVE_LOCAL_MEDIA_MISSING', error: '视频未就绪' }) });
  const skip = vi.fn();
  onTestFinished(signals.localMediaMissing.listen(skip));
  await refreshCourseMedia(showCourse(), { background });
  expect(skip.mock.calls).toEqual(background ? [] : [['视频未就绪']]);
});

// The owner changes while the reply is under way. The media is dropped, yet the loading id is
// still emptied, or this course could not be asked for again.
test('an address granted to a former account is not used', async () => {
  const late = lateReply();
  answerWith({ [MEDIA]: late.reply });
  const course = showCourse();
  const loading = refreshCourseMedia(course);
  state.account = { userId: 'b', phone: '' };
  late.send({ videoPath: 'new.mp4' });
  expect([await loading, course.videoPath, state.mediaLoadingCourseId]).toEqual([false, undefined, '']);
});
