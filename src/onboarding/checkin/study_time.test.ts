// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { ApiError } from '../../core/session/transport';
import { startAppState, state } from '../../core/state';
import { studyStreak } from '../../learning_home/model/study_days';
import { ENROLLED_EVENT } from './status';
import { startMembershipStudy, type StudyContext } from './study_time';

const reading: StudyContext = { owner: 'A', kind: 'reading', courseId: 'c1' };

/**
 * Without getContext, startMembershipStudy falls back on its own reading of state and the page.
 * Date.now is looked up after the fake timers are in, so the clock moves with the ticks.
 */
const startStudy = (getContext?: () => StudyContext) => {
  vi.useFakeTimers();
  const api = vi.fn(async (_report: object) => ({ day: '2028-01-01', canSign: true }));
  const onEligible = vi.fn();
  onTestFinished(startMembershipStudy({ api, onEligible, getContext, clock: Date.now }));
  onTestFinished(() => void vi.useRealTimers());
  /** The sequence numbers of the reports that go out in so many seconds. */
  const reportsIn = async (seconds: number) => {
    // Drops the recorded calls but keeps the answer or rejection that a test has set, so each
    // result covers its own stretch alone.
    api.mockClear();
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return api.mock.calls.map(([report]) => (report as { seq: number }).seq);
  };
  return { api, onEligible, reportsIn };
};

const startReading = () => {
  // A copy, because a test changes it in place. The getter hands out this same object, so the next
  // tick sees the change.
  const context = { ...reading };
  return { context, ...startStudy(() => context) };
};

test('a reader is reported until a minute after the last touch, and told once that the day is earned', async () => {
  const { reportsIn, onEligible } = startReading();
  // The ticks at 1, 16, 31 and 46 seconds report. At 61 the last input is more than 60 seconds
  // old, and the session ends.
  expect(await reportsIn(120)).toEqual([0, 1, 2, 3]);
  window.dispatchEvent(new Event('scroll'));
  expect(await reportsIn(20)).toEqual([0, 1]);
  expect(onEligible).toHaveBeenCalledOnce();
});

test.for<[string, Partial<StudyContext>, string, number[]]>([
  ['another course begins a new session', { courseId: 'c2' }, '', [0, 1]],
  ['a film that does not play is no study', { kind: 'video' }, '<video></video>', []],
  ['an open dialog is a break', {}, '<dialog open></dialog>', []],
  ['a sign-out ends it', { owner: '' }, '', []],
])('%s', async ([, change, markup, reports]) => {
  const { reportsIn, context } = startReading();
  await reportsIn(5);
  // The first session sent 0 at second 1. A new course changes the scope, so seconds 6 and 21 send
  // 0 and 1; the old session would have sent only 1, at second 16.
  Object.assign(context, change);
  document.body.innerHTML = markup;
  expect(await reportsIn(20)).toEqual(reports);
});

test.for<[string, string, string, number]>([
  ['a start assessment counts while a question is shown', 'assessment-entry', '<p data-assessment-question></p>', 3],
  ['a dictation counts while the film rests', 'watch', '<section data-study-mode="write"></section>', 3],
  ['a read-along counts on without a tap', 'learn', '<dialog open class="cr-full" data-stage="recording">', 6],
])('%s', async ([, view, exercise, reports]) => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, view });
  const { api, reportsIn } = startStudy();
  document.body.innerHTML = '<section data-study-mode="watch"></section>';
  expect([await reportsIn(20), studyStreak({})]).toEqual([[], 0]);
  document.body.innerHTML = exercise;
  // The exercise appears at second 20, so 21, 36 and 51 report before the minute without input is
  // over. A recording renews the input on each tick, which adds 66, 81 and 96.
  expect(await reportsIn(80)).toHaveLength(reports);
  expect(api).toHaveBeenLastCalledWith(expect.objectContaining({ kind: 'reading' }));
  expect(studyStreak({})).toBe(1);
});

test('a fault starts a new session after ten seconds, a refusal after a longer wait that an enrolment lifts', async () => {
  const { reportsIn, api } = startReading();
  api.mockRejectedValue(new ApiError('', { status: 500 }));
  // Each failure drops the session and holds reports back for ten seconds, so seconds 1, 11 and 21
  // each send 0.
  expect(await reportsIn(25)).toEqual([0, 0, 0]);
  api.mockRejectedValueOnce(new ApiError('', { status: 503 })).mockResolvedValue({ day: '', canSign: false });
  // Second 31 meets the 503, whose wait of 120 seconds outlasts this stretch.
  expect(await reportsIn(40)).toEqual([0]);
  window.dispatchEvent(new Event(ENROLLED_EVENT));
  expect(await reportsIn(1)).toEqual([0]);
});

test('a day without a connection is a study day, too', async () => {
  localStorage.clear();
  startAppState();
  Object.assign(state, { authed: true, account: { userId: 'a' }, view: 'transcript' });
  const { reportsIn, api } = startStudy();
  api.mockRejectedValue(new TypeError('Failed to fetch'));
  await reportsIn(10);
  // The day is kept at the fifteenth second of study. Failed reports do not set that count back.
  expect(studyStreak({})).toBe(0);
  await reportsIn(10);
  expect(studyStreak({})).toBe(1);
});
