// The media address of a legacy course: asked for when the course is opened, and renewed before its signature expires.
// Both timers serve only the course that the learn page shows.

import { readCourseMembers, readMediaGrant, type Course } from '../catalogue/course';
import { currentCourse } from '../catalogue/legacy_library';
import { mediaUrl } from '../catalogue/media_address';
import { rememberOwner } from '../core/late_answers';
import { after, createSlot, listen } from '../core/lifetime';
import { clamp } from '../core/values/numbers';
import { asNumber, asRecord, isPlainName } from '../core/values/outside';
import { signals } from '../core/signals';
import { clockError } from '../core/session/server_clock';
import { state } from '../core/state';
import { apiJson, failureCode, failureMessage } from '../core/session/transport';

/**
 * These three are in milliseconds, the retry limits below in seconds. A signed grant with 45 s or
 * less to run already counts as due for a new address.
 */
const EXPIRY_MARGIN = 45_000;
const SHORTEST_RENEWAL = 30_000;
const SHORTEST_RETRY_TIMER = 1000;
const retrySeconds = { usual: 5, least: 3, most: 600 };

/** By course id, the time before which its media must not be asked for again. */
const courseMediaRetryAt = new Map<string, number>();
const retryTimer = createSlot();
const renewalTimer = createSlot();

/**
 * Ids are compared and not objects, so a course read anew still counts as the one on screen.
 */
const isShown = (course: Course): boolean => state.view === 'learn' && currentCourse()?.id === course.id;

/**
 * The loading id serves as the lock against a second request for the same course. It must be set
 * before the first wait.
 */
const mayRequest = (course: Course): boolean => state.authed && state.mediaLoadingCourseId !== course.id;

const isSigned = (course: Course): boolean => course.mediaGrant?.transport === 'signed-cdn';

/** NaN when the expiry is unreadable. A grant without one counts as expired. */
const timeLeft = ({ mediaGrant }: Course): number =>
  (mediaGrant?.expiresAt ? Date.parse(mediaGrant.expiresAt) : 0) + clockError() - Date.now();

/**
 * The comparison is negated so that NaN, from an unreadable expiry, asks for a new address too. A
 * course with a path and an unsigned grant needs none.
 */
export const courseMediaNeedsRefresh = (course: Course): boolean =>
  !course.videoPath || (isSigned(course) && !(timeLeft(course) > EXPIRY_MARGIN));

const scheduleCourseMediaRetry = (course: Course, delay: number): void => {
  if (!isShown(course)) return;
  retryTimer.hold(
    after(Math.max(SHORTEST_RETRY_TIMER, delay), () => {
      // The learner may have left the course during the delay, so this is checked again when the
      // timer fires.
      if (isShown(course)) void ensureCourseMedia(course);
    }),
  );
};

/**
 * After a success nothing is left to do here, since acceptMedia has set the next renewal. False
 * also comes back when nothing was sent, for instance while another load of this course runs, and
 * the timer then keeps the renewal going.
 */
const renew = async (course: Course): Promise<void> => {
  if (!isShown(course) || (await refreshCourseMedia(course, { background: true }))) return;
  if (isShown(course)) renewalTimer.hold(after(SHORTEST_RENEWAL, () => scheduleCourseMediaRefresh(course)));
};

/**
 * The old timer goes first, even when no new one follows, so a course that is unsigned or off
 * screen leaves none behind. NaN must be turned away here, because Math.min and Math.max would
 * pass it on as the delay.
 */
export const scheduleCourseMediaRefresh = (course: Course): void => {
  renewalTimer.clear();
  if (!isShown(course) || !isSigned(course) || Number.isNaN(timeLeft(course))) return;
  const requested = (course.mediaGrant?.refreshAfterSeconds ?? 0) * 1000;
  // With 600 s left, a request for 3600 s is cut to 555 s and one for 300 s stands. Without a
  // request the value is 0, and the floor makes it 30 s.
  const delay = Math.max(SHORTEST_RENEWAL, Math.min(requested, timeLeft(course) - EXPIRY_MARGIN));
  renewalTimer.hold(after(delay, () => void renew(course)));
};

/** The members that the reply adds to the course. */
const requestMedia = async (course: Course): Promise<Partial<Course>> => {
  const reply = await apiJson(`/api/courses/${encodeURIComponent(course.id)}/media`);
  // The members may stand under "media" or directly in the reply.
  const media = readCourseMembers(reply.media ?? reply) ?? {};
  // Thrown before the course is touched, so an unusable address ends like a failed request: the
  // old members stay and a retry is set.
  if (!mediaUrl(media.videoPath?.trim())) throw new Error('课程媒体地址暂不可用，请稍后重试。');
  // The names are filtered because the result goes through Object.assign. The grant comes last and
  // so wins over a member of that name in the media; without a readable new one the old grant
  // stays.
  return {
    ...Object.fromEntries(Object.entries(media).filter(([name]) => isPlainName(name))),
    mediaGrant: readMediaGrant(reply.mediaGrant) ?? course.mediaGrant,
  };
};

/**
 * The members must be in place before the renewal is scheduled, since that reads the new grant.
 * Members that the reply lacks keep their values.
 */
const acceptMedia = (course: Course, media: Partial<Course>): void => {
  Object.assign(course, media);
  courseMediaRetryAt.delete(course.id);
  retryTimer.clear();
  state.mediaErrorCourseId = '';
  scheduleCourseMediaRefresh(course);
};

const backOff = (course: Course, failure: unknown): void => {
  // A missing or zero delay becomes the usual 5 s before the limits apply, so it does not end up
  // at the least of 3.
  const asked = asNumber(asRecord(failure).retryAfter) || retrySeconds.usual;
  const delay = clamp(asked, retrySeconds.least, retrySeconds.most) * 1000;
  // Noted even when the course is not on screen, so that opening it again within the delay sends
  // nothing.
  courseMediaRetryAt.set(course.id, Date.now() + delay);
  scheduleCourseMediaRetry(course, delay);
};

const showPlaybackError = (message: string): void => {
  state.playbackError = message;
  state.playbackErrorKind = 'error';
};

const reportFailure = (course: Course, failure: unknown): void => {
  showPlaybackError(failureMessage(failure, '无法加载课程媒体'));
  state.mediaErrorCourseId = course.id;
  if (failureCode(failure) === 'LIVE_LOCAL_MEDIA_MISSING') {
    signals.localMediaMissing.announce(failureMessage(failure, '该课程的本地视频尚未准备完成'));
  }
};

/** Says whether an address was loaded. In the `background` the learner hears of no failure. */
export const refreshCourseMedia = async (course: Course, { background = false } = {}) => {
  if (!mayRequest(course)) return false;
  // Taken before the wait, so that an answer for a former account can be told apart afterwards.
  const sameOwner = rememberOwner();
  state.mediaLoadingCourseId = course.id;
  if (!background) showPlaybackError('');
  try {
    const media = await requestMedia(course);
    if (sameOwner()) acceptMedia(course, media);
    return sameOwner();
  } catch (failure) {
    // A failure that belongs to the former account must not make the new one wait or see its
    // message.
    if (!sameOwner()) return false;
    backOff(course, failure);
    if (!background) reportFailure(course, failure);
    return false;
  } finally {
    // Another course may have started loading in the meantime, and its id must stay.
    if (state.mediaLoadingCourseId === course.id) state.mediaLoadingCourseId = '';
    // Comes after the loading id is emptied, so listeners find the request finished. It follows
    // failures and background loads as well.
    if (isShown(course)) signals.courseMediaAsked.announce();
  }
};

/**
 * A delay that still runs is respected before the grant is looked at, and its timer is set again,
 * since leaving the page may have stopped it. An address that is still good only gets its renewal
 * timer.
 */
export const ensureCourseMedia = async (course: Course): Promise<void> => {
  if (!mayRequest(course)) return;
  const retryIn = (courseMediaRetryAt.get(course.id) ?? 0) - Date.now();
  if (retryIn > 0) return scheduleCourseMediaRetry(course, retryIn);
  courseMediaRetryAt.delete(course.id);
  if (courseMediaNeedsRefresh(course)) await refreshCourseMedia(course);
  else scheduleCourseMediaRefresh(course);
};

/**
 * The noted retry times stay, so stopping the timers does not shorten a delay.
 */
export const stopCourseMediaTimers = (): void => {
  retryTimer.clear();
  renewalTimer.clear();
};

/** Another account need not wait for the delays that this one was told. */
export const resetCourseMedia = (): void => {
  stopCourseMediaTimers();
  courseMediaRetryAt.clear();
};

export const installCourseMediaRenewal = (): void => {
  listen(window, 'pagehide', stopCourseMediaTimers);
  // Timers sleep while the app is in the background, and the signature does not.
  listen(document, 'visibilitychange', () => {
    const course = !document.hidden && state.view === 'learn' && currentCourse();
    if (!course) return;
    // In the background, so a failure on return does not cover the page with an error while the
    // old address may still play.
    if (courseMediaNeedsRefresh(course)) void refreshCourseMedia(course, { background: true });
    else scheduleCourseMediaRefresh(course);
  });
};
