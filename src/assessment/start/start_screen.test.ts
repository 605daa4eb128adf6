// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { readLearnerProfileReply } from '../../accounts/profile/learner_profile';
import { partOf } from '../../core/elements';
import type { JsonRecord } from '../../core/values/outside';
import { resultAt } from '../../plans/test_plans';
import { mountAssessment } from './start_screen';

/**
 * The ten seconds of `durationSeconds` are what the end times in the tests below are measured
 * against.
 */
const question = {
  id: 'q',
  domain: 'listening',
  prompt: '',
  options: [],
  audio: { src: '/q.mp3', durationSeconds: 10 },
};
const completed = (id: string, band: number) => ({ id, revision: 9, complete: true, result: resultAt(band) });
/**
 * The same record serves the list and the profile reply, so the id in both is equal and
 * `showAttempt` can tell the latest report from an older one.
 */
const latest = completed('latest', 2);
const attempts = [
  { id: 'reading', revision: 1, maximum: 24, question: { ...question, domain: 'reading' } },
  completed('older', 1),
  latest,
  { id: 'open', revision: 1, maximum: 24, question },
];
const profileReply = { profile: { revision: 1 }, latestResult: resultAt(2), latestCompletedAssessment: latest };

/**
 * The element made last by the mocked constructor. `endAt` uses it to play the part of the
 * browser.
 */
let audio: HTMLAudioElement;

beforeEach(() => {
  vi.useFakeTimers();
  // A plain `function` is needed because the mock is called with `new`; the object it returns
  // takes the place of the new instance. Its `play` succeeds at once and makes no sound, so the
  // tests decide when a recording ends.
  vi.spyOn(window, 'Audio').mockImplementation(function () {
    return (audio = Object.assign(document.createElement('audio'), { play: async () => {} }));
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Every action takes the server one second, after which it refuses a tick, or whatever `refused` names. */
const openScreen = async (overview: JsonRecord = { attempts, newAssessment: { canStart: true } }) => {
  const actions: string[] = [];
  // The tests add to this array after the screen has opened, and the next action is checked
  // against it.
  const refused = ['familiar'];
  const api = async (address: string, body?: { action?: string; attemptId?: string }) => {
    // Requests without a body load the profile or the overview. They answer without the one-second
    // wait.
    if (!body) return address.includes('learner-profile') ? profileReply : overview;
    // Reads are left out of the record, so `actions` holds just what would change an attempt.
    if (body.action !== 'read') actions.push(body.action!);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    // The refusal also comes after the full second, so a test can look at the screen while the
    // outcome is still open.
    if (refused.includes(body.action!)) throw new Error('not saved');
    return attempts.find(({ id }) => id === body.attemptId)!;
  };
  // The root must be in the document: `isAlive` checks `isConnected`, and replies to a detached
  // screen are dropped as cancelled.
  const root = document.body.appendChild(document.createElement('div'));
  const data = readLearnerProfileReply(profileReply);
  const onResult = vi.fn();
  onTestFinished(
    mountAssessment(root, { account: '7', data, api, onResult, getCourses: () => [], getCompletedIds: () => [] }),
  );
  // The default wait equals the server's second, so by the time `press` resolves the action has
  // been answered. A shorter wait leaves it under way.
  const press = (selector: string, wait = 1000) => {
    partOf(root, selector).click();
    return vi.advanceTimersByTimeAsync(wait);
  };
  // Moves no time forward but lets pending promises settle, so the overview has been loaded before
  // a test begins.
  await vi.advanceTimersByTimeAsync(0);
  return { root, data, actions, refused, onResult, press };
};

const endAt = (currentTime: number) => Object.assign(audio, { currentTime }).dispatchEvent(new Event('ended'));

test('an older report changes neither the latest result nor the pending attempt', async () => {
  const { root, data, onResult, press } = await openScreen();
  await press('[data-assessment-read=older]');
  // This wording belongs to a historical report; the latest one invites the learner to enter the
  // plan instead.
  expect(root.textContent).toContain('查看我的计划');
  expect(data).toMatchObject({ latestResult: resultAt(2), pendingAttempt: 'open' });
  expect(onResult).not.toHaveBeenCalled();
});

test('an overview of the wrong shape keeps the start shut, and loading it again stops neither warm-up nor sound check', async () => {
  // The overview has no `newAssessment`, so loading it ends in an error message.
  const { root, press } = await openScreen({ attempts: [] });
  // Kept to compare identity at the end: the redraw must leave this very element in place, not
  // build an equal one.
  const warmUp = partOf(root, '.v3-warmup');
  await press('[data-assessment-confirm]');
  // The tick alone is not enough, because `mayStart` also needs a usable overview.
  expect(partOf<HTMLButtonElement>(root, '[data-assessment-start]').disabled).toBe(true);
  await press('[data-assessment-sound]');
  await press('[data-assessment-recover]');
  expect(root.textContent).toContain('暂时无法读取可用题目');
  expect(partOf(root, '[data-assessment-sound-status]').textContent).toBe('正在播放试听。');
  expect(partOf(root, '.v3-warmup')).toBe(warmUp);
});

// The delay counts from the moment after the press, whose own second has already seen
// `listen-start` saved. An end at 10 of 10 seconds is reported as heard, but only after 8030 ms;
// an end at 7.9 is reported as a problem within 1 ms.
test.for<[string, () => unknown, number, string]>([
  ['races to its end', () => endAt(10), 8030, 'listen-end'],
  ['ends too soon', () => endAt(7.9), 1, 'audio-issue'],
  ['stalls', () => {}, 9000, 'audio-issue'],
])('a recording that %s', async ([, happen, delay, report]) => {
  const { actions, press } = await openScreen();
  await press('[data-assessment-read=open]');
  await press('[data-assessment-play]');
  happen();
  // Stops one millisecond short, to prove that nothing is reported early. With a delay of 1 there
  // is nothing to wait for beforehand.
  if (delay > 1) await vi.advanceTimersByTimeAsync(delay - 1);
  expect(actions).toEqual(['listen-start']);
  await vi.advanceTimersByTimeAsync(1);
  expect(actions).toEqual(['listen-start', report]);
});

test('the line is silent until the recording has ended, and no longer calls it playing while that is being saved', async () => {
  const { root, refused, press } = await openScreen();
  // An end at second 1 of 10 is reported as `audio-issue`, so refusing that action leads to the
  // message about unsaved progress.
  refused.push('audio-issue');
  await press('[data-assessment-read=open]');
  const line = () => partOf(root, '[data-audio-status]');
  const status = () => line().textContent;
  await press('[data-assessment-play]');
  expect(line().getAttribute('aria-live')).toBe('off');
  endAt(1);
  await vi.advanceTimersByTimeAsync(1);
  expect([status(), line().getAttribute('aria-live')]).toEqual(['正在保存进度…', 'polite']);
  await vi.advanceTimersByTimeAsync(1000);
  expect(status()).toBe('播放已结束，进度尚未保存。');
});

test('a skip waits for the step that is under way, and pressed twice skips once', async () => {
  const { actions, press } = await openScreen();
  await press('[data-assessment-read=open]');
  // With a wait of 0, `listen-start` is still with the server when both skips are pressed.
  await press('[data-assessment-play]', 0);
  await press('[data-assessment-unavailable]', 0);
  // Twenty seconds leave ample time for a second skip, or a late report on the recording, to show
  // up in `actions`.
  await press('[data-assessment-unavailable]', 20_000);
  expect(actions).toEqual(['listen-start', 'unavailable']);
});

test('a skip that was not saved is not called under way for ever', async () => {
  const { root, refused, press } = await openScreen();
  refused.push('unavailable');
  await press('[data-assessment-read=open]');
  await press('[data-assessment-unavailable]');
  expect(partOf(root, '[data-audio-status]').textContent).toBe('本题尚未跳过。');
});

test('a control shows that it was pressed until the answer comes, and a tick that was not saved goes out', async () => {
  const { root, press } = await openScreen();
  const pressed = () => root.querySelector('button[aria-busy]')?.getAttribute('data-assessment-read');
  // One millisecond before the reply, so the control must still be marked as busy.
  await press('[data-assessment-read=open]', 999);
  expect(pressed()).toBe('open');
  // This second press falls into the running step and is dropped. Its wait of 1 ms brings the
  // reply to the first press.
  await press('[data-assessment-read=open]', 1);
  expect(pressed()).toBeUndefined();
  const box = partOf<HTMLInputElement>(root, '[data-assessment-familiar]');
  // `familiar` is refused from the start, so the box stays ticked for 999 ms and goes out with the
  // refusal.
  await press('[data-assessment-familiar]', 999);
  expect(box.checked).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect([box.checked, root.textContent]).toEqual([false, expect.stringContaining('重试刚才的提交')]);
});

test('the second tap of a double tap does not answer the question that has come under the finger', async () => {
  const { root, actions, press } = await openScreen();
  await press('[data-assessment-read=reading]');
  // `detail` is the browser's count of clicks in quick succession: 1 for a first tap and 2 for the
  // second of a double tap.
  const tap = (detail: number) =>
    partOf(root, '[data-assessment-option]').dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  tap(2);
  expect(actions).toEqual([]);
  tap(1);
  // No time has to pass, because the request is made within the click itself. Only its answer
  // takes a second.
  expect(actions).toEqual(['first']);
});
