// @vitest-environment happy-dom
// What no sample episode brings about in a browser: media that breaks or sticks, passages, and the tools of other
// folders.

import { expect, onTestFinished, test, vi } from 'vitest';
import { findAll, partOf } from '../core/elements';
import { setMarkup } from '../core/markup';
import type { Position } from '../core/learning/resume_positions';
import { ApiError } from '../core/session/transport';
import { settle } from '../core/test_clock';
import { awaitNextFilm, endGap } from './background/between_films';
import { sourcePlayerView } from './player_view';
import { course, openPlayer } from './test_player';

// The first case reaches `reconnect` through the "error" listener, the second through
// `finishEpisode`, since 20 s is far from the end of the film. Each has its own message for when
// reconnecting is refused.
test.for([
  ['error', { error: { code: 2 } }, '视频暂时无法播放，请重试。播放位置已保留。'],
  ['ended', { ended: true }, '视频提前中断，播放位置已保留，请重试。'],
] as const)('an "%s" in mid-film reconnects once in half a minute', async ([type, changes, failure]) => {
  const { facts, happen, text, actions, onEpisodeEnd } = await openPlayer();
  happen('timeupdate', { currentTime: 20 });
  happen(type, changes);
  expect(text('[data-source-status]')).toBe('正在重新连接，播放位置已保留。');
  await settle();
  expect(facts).toMatchObject({ currentTime: 20, paused: false });
  // The first "authorize" opened the film. The reconnect distrusts that lease, so it is given back
  // and a new one is fetched before the film goes on at 20 s.
  expect(actions()).toEqual(['session', 'authorize', 'stop', 'authorize']);

  // Less than the 30 seconds of `RECONNECT_INTERVAL` have passed, so the same break is now
  // reported. A broken film must not count as a finished episode either.
  happen(type, changes);
  expect(text('[data-source-error]')).toBe(failure);
  expect(onEpisodeEnd).not.toHaveBeenCalled();
});

test('the connection is checked while the last lease ends, and only then the film is asked for', async () => {
  const requestMedia = vi.fn(async (_action: string) => ({ accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt' }));
  const actions = () => requestMedia.mock.calls.map(([action]) => action);
  // A placeholder for the type checker. The promise below runs its function at once, so the real
  // `resolve` is in place before anything calls this.
  let endLastLease = () => {};
  const lastLeaseEnded = new Promise<void>((resolve) => (endLastLease = resolve));
  const opening = openPlayer({ requestMedia, beforeStart: () => lastLeaseEnded });
  await settle();
  // `beforeStart` is still pending. An "authorize" here would ask for a new lease before the old
  // one had ended.
  expect(actions()).toEqual(['session']);
  endLastLease();
  await opening;
  expect(actions()).toEqual(['session', 'authorize']);
});

test('media that sticks at its end has ended, once', async () => {
  const { happen, onEpisodeEnd, saveCloudPosition } = await openPlayer();
  // No "ended" is sent. With a duration of 60 s the end begins at 59.995, so 59.999 lies within
  // it.
  happen('timeupdate', { currentTime: 59.999 });
  // The first check notes the time and the next, a second later, is past the 900 ms. The checks
  // after that must not call the host again.
  await settle(5000);
  expect(onEpisodeEnd).toHaveBeenCalledOnce();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 60, ended: true });
});

// The last value is how often the host is told to stop. The callback itself decides it: it runs
// before the "ended" listener asks whether another film is awaited.
test.for([
  ['lets go of a film that ends when nothing follows', () => {}, 1],
  ['shows a film that ends until the next one follows', awaitNextFilm, 0],
] as const)('the lock screen %s', async ([, onEpisodeEnd, stops]) => {
  // The wait for a next film is not tied to one player, so it would reach into the tests that
  // follow.
  onTestFinished(() => void endGap());
  const host = { setState: vi.fn(), setAudioState: vi.fn(), stop: vi.fn() };
  vi.stubGlobal('BcnListening', host);
  const { happen } = await openPlayer({ onEpisodeEnd });
  // Browsers also send "pause" before "ended" when the media runs out, so the player sees a paused
  // film first.
  happen('pause', { currentTime: 60, paused: true, ended: true });
  happen('ended');
  expect([host.setState.mock.calls.length > 0, host.stop.mock.calls.length]).toEqual([true, stops]);
});

// The account holds a place in mid-film in one case and a finished film in the other. Neither may
// be overwritten by a short visit to the passage.
test.for([300, 600])('a passage leaves the place at %i s, until the film is watched on for a minute', async (time) => {
  const readCloudPosition = () => ({ time, duration: 600, updatedAt: new Date().toISOString() });
  const passage = { startAt: 10, endAt: 14, readCloudPosition };
  const { facts, happen, root, text, saveCloudPosition } = await openPlayer(passage);
  facts.duration = 600;
  expect(facts.currentTime).toBe(10);
  // The passage stops 0.05 s before its end, which is at 13.95 s, and 13.96 is the first report
  // behind that.
  happen('timeupdate', { currentTime: 13.96 });
  expect(text('[data-source-status]')).toContain('本段播放完毕');
  expect([facts.paused, saveCloudPosition.mock.calls]).toEqual([true, []]);

  partOf(root, '[data-source-play]').click();
  await settle();
  // Steps of one second look like steady watching and not like jumps. The pause at the end gives
  // the player an occasion to save, and "playing" lets it go on.
  const watch = (from: number, to: number) => {
    for (let currentTime = from; currentTime <= to; currentTime += 1) happen('timeupdate', { currentTime });
    happen('pause', { paused: true });
    happen('playing', { paused: false });
  };
  // These are 56 seconds, still short of the minute. That the film is not paused also shows that
  // the passage stops it only once.
  watch(14, 70);
  expect([facts.paused, saveCloudPosition.mock.calls]).toEqual([false, []]);
  // The ten further seconds take the watching past a minute, and from then on the new place
  // replaces the old one.
  watch(70, 80);
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 80 });
});

test('who goes on from another sentence of a passage is stopped nowhere, and keeps the place', async () => {
  const { facts, happen, click, player, saveCloudPosition } = await openPlayer({ startAt: 10, endAt: 14 }, [
    [5, 7, 'Bees dance.'],
    [10, 14, 'They talk.'],
  ]);
  // Row 0 starts at 5 s, before the passage ends. A seek to there does not by itself lift the stop
  // at 13.95 s, so continuing has to drop it.
  click('[data-v3-practice-select="0"]');
  click('[data-v3-practice-continue="0"]');
  await settle();
  happen('timeupdate', { currentTime: 13.98 });
  expect(facts.paused).toBe(false);
  // The place is read after the player has been closed, when its last save has been made.
  await player();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 13.98 });
});

test('a passage that ends in the small player takes it along, and one that is only paused does not', async () => {
  const onMiniClose = vi.fn();
  const { happen, click, player } = await openPlayer({ startAt: 10, endAt: 14, onMiniClose });
  player.setFloating(true);
  // At 12 s the passage has two seconds left, so the toggle below is an ordinary pause and the
  // small player stays.
  happen('timeupdate', { currentTime: 12 });
  click('[data-mini-toggle]');
  await settle();
  expect([player.retainable(), onMiniClose.mock.calls.length]).toEqual([true, 0]);
  click('[data-mini-toggle]');
  await settle();
  // Now the passage itself halts the film, 0.04 s before its end. There is nothing left to take
  // along, and the small player closes.
  happen('timeupdate', { currentTime: 13.96 });
  await settle();
  expect([player.retainable(), onMiniClose.mock.calls.length > 0]).toEqual([false, true]);
});

test('an episode that is paused on the way to its place goes on from there', async () => {
  const { facts, happen } = await openPlayer({ startAt: 10 });
  // The seek to the start is broken off by the pause, and the element reports 0 when it lands. The
  // player must send it to 10 again and not accept the beginning as the place.
  happen('seeking');
  happen('pause', { paused: true });
  happen('seeked', { currentTime: 0 });
  expect(facts.currentTime).toBe(10);
});

test('a sentence that is being practised does not run on as the film over another page', async () => {
  const { facts, happen, click, player } = await openPlayer({}, [[10, 14, 'Bees dance.']]);
  click('[data-v3-practice-listen="0"]');
  await settle();
  // The sentence would stop by itself only at 13.98 s, so the pause below comes from the floating
  // alone.
  happen('timeupdate', { currentTime: 11 });
  expect(facts.paused).toBe(false);
  player.setFloating(true);
  expect(facts.paused).toBe(true);
});

test.for(['[data-source-next]', '[data-source-cue="20"]', '[data-v3-practice-continue="1"]'])(
  'who leaves a passage by %s is not stopped behind its end',
  async (control) => {
    const { facts, happen, click } = await openPlayer({ startAt: 10, endAt: 14 }, [
      [10, 14, 'Bees dance.'],
      [20, 22, 'They talk.'],
    ]);
    // With the last row chosen, "next" finds no later one and stays on it. So all three controls
    // lead to 20 s, behind the passage.
    click('[data-v3-practice-select="1"]');
    click(control);
    await settle();
    // If the passage still had its end, any time from 13.95 s on would halt the film here.
    happen('timeupdate', { currentTime: 20.1 });
    expect(facts.paused).toBe(false);
  },
);

test('a watched sentence is shown as text and reported to the host', async () => {
  const onWatchedCue = vi.fn();
  const { happen, text } = await openPlayer({ onWatchedCue });
  // The samples begin before the sentence, which runs from 1 to 3 s, and reach almost to its end.
  // The clock moves on between them, because the tracker compares film time with wall time.
  for (const currentTime of [0.75, 1.25, 1.75, 2.25, 2.75, 2.99]) {
    await settle(500);
    happen('timeupdate', { currentTime });
  }
  // The tag in the subtitle has to appear as typed characters. If it were taken as markup, it
  // would be missing from the text.
  expect(text('[data-source-current-caption]')).toBe('Bees <b> now.');
  // The outer list has one entry, so a second report of the same sentence would fail too.
  expect(onWatchedCue.mock.calls).toMatchObject([[{ courseId: 'bees', cueIndex: 0, start: 1, end: 3 }]]);
});

test('without its tool a control is left out, and every mode is watching', async () => {
  const { root } = await openPlayer({ mode: 'understand' });
  expect(root.dataset.studyMode).toBe('watch');
  expect(root.querySelector('[data-source-panel="shadow"]')).toBeNull();
});

test('the voice reads the sentence in place of the film, and its failure is shown', async () => {
  // The failure is thrown at once. One tap therefore shows both that the film has made way for the
  // voice and that the message reaches the learner.
  const speak = vi.fn(() => {
    throw new Error('没有可用的英语语音。');
  });
  vi.stubGlobal('BcnVoice', { speak });
  const { facts, root, text } = await openPlayer();
  partOf(root, '[data-player-point]').click();
  await settle();
  expect(speak).toHaveBeenCalledWith(expect.any(String), 'Bees <b> now.');
  expect([facts.paused, text('[data-source-error]')]).toEqual([true, '没有可用的英语语音。']);
});

// If both ways back are given, the transcript wins over the plan. The plan belongs to no single
// course, so its button carries no course id.
test.for([
  [{}, 'content', 'bees'],
  [{ returnToPlan: true }, 'my-plan', undefined],
  [{ returnToPlan: true, returnToTranscript: true }, 'transcript', 'bees'],
] as const)('the back button for %o leads to %s', ([wayBack, route, id]) => {
  setMarkup(document.body, sourcePlayerView(course, wayBack));
  const { dataset } = partOf(document, '.v3-player-heading button');
  expect([dataset.route, dataset.course]).toEqual([route, id]);
});

test.for([
  ['play and pause', ['[data-source-play]', '[data-source-play]'], true],
  ['play', ['[data-source-play]'], false],
] as const)('a retry that is interrupted by %s never plays without a lease', async ([, presses, paused]) => {
  const { facts, happen, click, actions, requestMedia } = await openPlayer();
  // The first break uses up the reconnect. The second comes within half a minute, so it ends in
  // the error that offers the retry.
  for (let breaks = 0; breaks < 2; breaks += 1) {
    happen('error', { error: { code: 2 } });
    await settle();
  }
  // This call also lands in the list of actions, which does no harm because only the last action
  // is compared.
  const reply = await requestMedia('session');
  // The next request takes half a second, so the presses fall while the retry is still waiting for
  // its lease. The 600 ms below outlast it.
  requestMedia.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 500, reply)));
  click('[data-source-retry]');
  await settle();
  presses.forEach(click);
  await settle(600);
  // One press starts the film, which needs a lease. The second press takes that back, so the late
  // lease must be returned and the film must stay paused.
  expect([facts.paused, actions().pop()]).toEqual([paused, paused ? 'stop' : 'authorize']);
});

/**
 * The code is what marks a lost connection, in contrast to a refusal by the service. As a function
 * it gives each request a rejection of its own.
 */
const lineLost = () => Promise.reject(new ApiError('暂时无法连接课程服务', { code: 'SOURCE_NETWORK_UNAVAILABLE' }));

test('a film whose speed was set by the browser goes along to another page', async () => {
  const { happen, player, root } = await openPlayer();
  // The speed is set on the element itself, past the controls of the player, as a browser menu
  // would do it.
  player.media.playbackRate = 1.1;
  happen('ratechange');
  player.setFloating(true);
  expect(root.dataset.miniPlayer).toBe('true');
});

test('a call that comes while a film opens keeps it silent until the learner taps', async () => {
  // The call comes before anything plays, so there is no film to pause. The player has to remember
  // it and hold back the start that follows.
  const call = async () => window.dispatchEvent(new Event('qlw:native-interruption'));
  const { facts, click, text } = await openPlayer({ beforeStart: call });
  expect([facts.paused, text('[data-source-status]')]).toEqual([true, '已暂停，可继续播放。']);
  click('[data-source-play]');
  await settle();
  expect(facts.paused).toBe(false);
});

test('the end of a session that was closed before does not silence the film that opens', async () => {
  // The token belongs to no session of this player, so the command must be ignored.
  const detail = { token: 'listen-before', command: 'pause' };
  const lateWord = async () => window.dispatchEvent(new CustomEvent('bcn:listening', { detail }));
  const { facts } = await openPlayer({ beforeStart: lateWord });
  expect(facts.paused).toBe(false);
});

test('what the host says late about an ended film does not silence the one that the learner opens next', async () => {
  const host = { setState: vi.fn(), setAudioState: vi.fn(), stop: vi.fn() };
  vi.stubGlobal('BcnListening', host);
  const { happen, player } = await openPlayer();
  happen('ended', { ended: true, paused: true, currentTime: 60 });
  await player();
  // The first argument of `setState` is the token of the session. It is read after the first
  // player has closed, so it names a session that is over.
  const detail = { token: host.setState.mock.lastCall?.[0] as unknown, command: 'stale' };
  const lateWord = () => window.dispatchEvent(new CustomEvent('bcn:listening', { detail }));
  const { facts } = await openPlayer({ beforeStart: async () => lateWord() });
  // The same word comes once while the second film opens and once more while it plays. Neither may
  // reach it.
  lateWord();
  expect(facts.paused).toBe(false);
});

type Opened = Awaited<ReturnType<typeof openPlayer>>;

// The number is how many minutes the line stays away. Four and six lie on either side of the time
// after which a film no longer starts by itself. The cases with one minute are well within it, so
// there only what the learner does meanwhile decides.
test.for<[string, number, (opened: Opened) => void, boolean]>([
  ['plays on when the line is back', 4, () => {}, true],
  ['plays on after a retry that came too early', 1, ({ click }) => click('[data-source-retry]'), true],
  ['stays silent when that took too long', 6, () => {}, false],
  ['stays silent when it was paused meanwhile', 1, ({ click }) => click('[data-source-play]'), false],
  ['stays silent over another page', 1, ({ player }) => player.setFloating(true), false],
])('a film that has lost its lease with the line %s', async ([, minutes, meanwhile, plays]) => {
  const opened = await openPlayer();
  const { facts, happen, text, requestMedia } = opened;
  // Kept so that the line can come back later with the same replies as before.
  const answer = requestMedia.getMockImplementation()!;
  happen('timeupdate', { currentTime: 20 });
  requestMedia.mockImplementation(lineLost);
  // The lease comes up for renewal within these 20 seconds and cannot be renewed, so the film
  // stops although its media is intact.
  await settle(20_000);
  expect([facts.paused, text('[data-source-error]')]).toEqual([true, '网络已断开，连接恢复后自动继续播放。']);
  meanwhile(opened);
  await settle(minutes * 60_000);
  requestMedia.mockImplementation(answer);
  await settle(10_000);
  // The place is kept in all five cases, whether or not the film plays on.
  expect([facts.currentTime, !facts.paused]).toEqual([20, plays]);
});

test.for<[string, number, () => void, boolean]>([
  ['by itself when the line is back', 4, () => {}, true],
  ['only at a tap after a call', 1, () => window.dispatchEvent(new Event('qlw:native-interruption')), false],
  ['only at a tap when that took too long', 6, () => {}, false],
])('the next film of a queue, which has found no line, plays %s', async ([, minutes, meanwhile, plays]) => {
  let isLost = true;
  const reply = { accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt' };
  // Marks the film as one that follows another, so it may start without a tap.
  awaitNextFilm();
  // The opening does not finish while the line is away. It is awaited only at the end, and until
  // then the elements are looked up in the document.
  const opening = openPlayer({ requestMedia: async () => (isLost ? lineLost() : reply) });
  await settle();
  expect(partOf(document, '[data-source-error]').textContent).toBe('网络已断开，连接恢复后自动继续播放。');
  meanwhile();
  await settle(minutes * 60_000);
  isLost = false;
  await settle(10_000);
  expect(!partOf<HTMLVideoElement>(document, 'video').paused).toBe(plays);
  // Where the film has stayed silent, nothing but this tap lets the opening finish.
  if (!plays) partOf(document, '[data-source-retry]').click();
  expect((await opening).facts.paused).toBe(false);
});

test('a film of a queue that is disconnected without a line stays silent when that is back', async () => {
  awaitNextFilm();
  const { facts, click, text, requestMedia } = await openPlayer();
  const answer = requestMedia.getMockImplementation()!;
  requestMedia.mockImplementation(lineLost);
  click('[data-source-disconnect]');
  await settle();
  // This is the plain message of the failed request, not the one that promises to go on by itself.
  // The learner has ended the connection, so the player must not wait for the line.
  expect(text('[data-source-error]')).toBe('暂时无法连接课程服务');
  requestMedia.mockImplementation(answer);
  await settle(10_000);
  expect(facts.paused).toBe(true);
});

test('a pause on the lock screen holds also for the next film of a queue, which loses its line afterwards', async () => {
  const host = { setState: vi.fn(), setAudioState: vi.fn(), stop: vi.fn() };
  vi.stubGlobal('BcnListening', host);
  let loseLine = () => {};
  // Stays pending until `loseLine` is called and then fails like any request without a line.
  const lost = new Promise<void>((resolve) => (loseLine = resolve)).then(lineLost);
  const reply = { accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt' };
  const requestMedia = vi.fn(async (_action: string) => reply);
  // The session is confirmed at once, but the authorisation hangs. The commands from the lock
  // screen thus arrive while the film is still opening. Later requests get the normal reply.
  requestMedia.mockResolvedValueOnce(reply).mockReturnValueOnce(lost);
  awaitNextFilm();
  const opening = openPlayer({ requestMedia });
  await settle(2000);
  const tell = async (command: string) => {
    // The token is read anew for each command, so that it fits the session which the host was told
    // of last.
    const detail = { token: host.setState.mock.lastCall?.[0] as unknown, command };
    window.dispatchEvent(new CustomEvent('bcn:listening', { detail }));
    await settle();
    return partOf(document, '[data-source-error]').textContent;
  };
  expect(await tell('started')).toBe('');
  expect(await tell('pause')).toBe('播放已暂停，返回页面可继续。');
  loseLine();
  await settle(60_000);
  // A minute after the loss there is still no third request. Without the pause, the player would
  // have tried to get the line back.
  expect(requestMedia.mock.calls.map(([action]) => action)).toEqual(['session', 'authorize']);
  partOf(document, '[data-source-retry]').click();
  expect((await opening).facts.paused).toBe(false);
});

test('a film that waits for the line stays silent when another device has gone on with it', async () => {
  // Empty at first, so the film opens without a place from the account.
  let place: Position | undefined;
  const { facts, happen, player, requestMedia } = await openPlayer({
    readCloudPosition: () => place,
    // `player` is read only when this runs. During the opening it would not be assigned yet.
    refreshPosition: async () => player.followAccountPlace(),
  });
  const answer = requestMedia.getMockImplementation()!;
  happen('timeupdate', { currentTime: 20 });
  requestMedia.mockImplementation(lineLost);
  await settle(60_000);
  // The later time and the high revision make this place newer than the one at 20 s.
  place = { time: 45, duration: 60, ended: false, updatedAt: new Date().toISOString(), revision: 9 };
  requestMedia.mockImplementation(answer);
  await settle(10_000);
  // The film moves to where the other device was, but it does not start there.
  expect([facts.currentTime, facts.paused]).toEqual([45, true]);
});

// The second and fourth cue last 10 ms and repeat the text before them. They stay in the list, so
// the rows keep the numbers 0 and 2, but the count below shows two sentences.
test('the echoes of rolling captions are neither shown, nor counted, nor stepped onto', async () => {
  const { facts, happen, click, root } = await openPlayer({}, [
    [1, 3, 'bees dance'],
    [3, 3.01, 'bees dance'],
    [3.01, 5, 'to talk'],
    [5, 5.01, 'to talk'],
  ]);
  const rows = findAll(root, '[data-v3-practice-row]');
  expect(rows.map((row) => row.dataset.v3PracticeRow)).toEqual(['0', '2']);
  happen('timeupdate', { currentTime: 4 });
  expect(root.querySelector('[data-media-cue-count]')?.textContent).toBe('2 / 2');
  // From row 2 the step back passes over the echo at 3 s and lands on 1. The step forward passes
  // over it again and lands on 3.01.
  for (const [button, time] of [
    ['prev', 1],
    ['next', 3.01],
  ] as const) {
    click(`[data-source-${button}]`);
    await settle();
    expect(facts.currentTime).toBe(time);
  }
});

/**
 * Leaves a pause from 3 to 5 s and a long stretch without sentences after 7 s. The tests below use
 * 4 s for the pause and 40 s for a place outside any sentence.
 */
const TWO_CUES = [
  [1, 3, 'Bees dance.'],
  [5, 7, 'They talk.'],
] as const;

test('a loop outlasts resuming in the pause after its sentence', async () => {
  const { facts, happen, click } = await openPlayer({}, TWO_CUES);
  happen('timeupdate', { currentTime: 4 });
  // Pauses, switches the loop on and resumes. At 4 s the loop takes the earlier sentence. The
  // resuming seek goes less than 0.1 s, so it keeps that loop instead of taking the next sentence.
  for (const control of ['[data-source-play]', '[data-source-loop]', '[data-source-play]']) click(control);
  // Enough for several looks of 25 ms. The loop ends at 2.92 s, so a film at 4 s is sent back to
  // 1.
  await settle(100);
  expect(facts).toMatchObject({ currentTime: 1, paused: false });
});

test('a sentence that is heard again leaves the saved place alone', async () => {
  const { facts, happen, click, player, saveCloudPosition } = await openPlayer({}, TWO_CUES);
  happen('timeupdate', { currentTime: 40 });
  click('[data-source-play]');
  click('[data-v3-practice-listen="0"]');
  await settle();
  // A sentence played alone stops at 2.98 s. The place to keep is the 40 s where the film was
  // left, not the end of this replay.
  happen('timeupdate', { currentTime: 2.99 });
  expect(facts.paused).toBe(true);
  await player();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 40 });
});

// The film is left at 40 s, and row 1 is then heard to its end. In all three cases the element
// last reports 6 s, but only continuing from the row or stepping back makes that the new place.
test.for<[string, number, string]>([
  ['plays on', 40, '[data-source-play]'],
  ['asks to go on from there', 6, '[data-v3-practice-continue="1"]'],
  ['goes back to the one before', 6, '[data-source-prev]'],
])('whoever hears a sentence again and then %s leaves the film at %i s', async ([, place, control]) => {
  const { happen, click, player, saveCloudPosition } = await openPlayer({}, TWO_CUES);
  happen('timeupdate', { currentTime: 40 });
  for (const practice of ['[data-source-play]', '[data-v3-practice-select="1"]', '[data-v3-practice-listen="1"]'])
    click(practice);
  await settle();
  happen('timeupdate', { currentTime: 6.99 });
  click(control);
  await settle();
  happen('timeupdate', { currentTime: 6 });
  await player();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: place });
});

test('whoever hears each sentence again, and never watches on for long, goes on where that was', async () => {
  const { happen, click, player, saveCloudPosition } = await openPlayer({}, TWO_CUES);
  // Each stretch lasts only three seconds on the clock, so no single one is long enough to prove
  // steady watching.
  const watchOnTo = async (currentTime: number) => {
    happen('timeupdate', { currentTime });
    await settle(3000);
  };
  await watchOnTo(2);
  // Each round replays a sentence to its end and then watches on, first to 6 s and then to 10. The
  // place has to move along with these short stretches, or it would stay at 2.
  for (const [end, time] of [
    [2.99, 6],
    [6.99, 10],
  ] as const) {
    click('[data-player-repeat]');
    await watchOnTo(end);
    click('[data-source-play]');
    await settle();
    await watchOnTo(time);
  }
  click('[data-player-repeat]');
  await player();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 10 });
});

test('the place is kept while the film plays on beside a chosen row', async () => {
  const { happen, click, saveCloudPosition } = await openPlayer({}, TWO_CUES);
  // Choosing a row plays nothing. The film runs on, and its time counts as the place although the
  // chosen sentence lies at 1 s.
  click('[data-v3-practice-select="0"]');
  happen('timeupdate', { currentTime: 40 });
  click('[data-source-play]');
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 40 });
});

test('a loop that is switched on at the end repeats the last sentence', async () => {
  const { facts, happen, click } = await openPlayer({}, TWO_CUES);
  // In the mode "watch", the end of the film does not lead back to the first row. The sentence
  // that started last is the one at 5 s, and the loop takes it.
  happen('ended', { currentTime: 60, ended: true, paused: true });
  for (const control of ['[data-source-loop]', '[data-source-play]']) click(control);
  await settle(100);
  expect(facts).toMatchObject({ currentTime: 5, paused: false });
});

/**
 * The times always fit the cue from 5 to 7 s. Only the sentence varies, so a test can make it
 * disagree with the subtitles.
 */
const wordPractice = (sentence: string) => ({
  wordPracticeContext: { start: 5, end: 7, sentence, practice: '单词练习', onReturn: vi.fn() },
});

test('word practice stays inside its sentence, and neither saves nor floats', async () => {
  const practice = await openPlayer(wordPractice('They talk.'), [[5, 7, 'They talk.']]);
  const { facts, happen, click, text, player, saveCloudPosition } = practice;
  expect(facts).toMatchObject({ currentTime: 5, paused: false });
  // The range of word practice ends 0.03 s early, at 6.97 s.
  happen('timeupdate', { currentTime: 6.98 });
  expect([facts.paused, text('[data-source-status]')]).toEqual([true, '原句播放完毕，返回继续单词练习。']);
  click('[data-source-play]');
  await settle();
  // Playing again starts from the beginning of the sentence, not from where it stopped.
  expect([facts.currentTime, player.retainable(), saveCloudPosition.mock.calls]).toEqual([5, false, []]);
});

test('word practice does not play a sentence that the subtitles no longer hold', async () => {
  // The times match a cue, but its text is another. Playing it would let the learner hear the
  // wrong sentence.
  const { facts, text } = await openPlayer(wordPractice('They sing.'), [[5, 7, 'They talk.']]);
  expect([facts.paused, text('[data-source-error]')]).toEqual([true, expect.stringContaining('暂缺准确时间')]);
});

test("following comes back three seconds after the learner's scrolling, whatever the browser adjusts", async () => {
  const { root, text } = await openPlayer();
  const list = partOf(root, '[data-source-transcript]');
  const scrollAfter = async (milliseconds: number) => {
    await settle(milliseconds);
    list.dispatchEvent(new Event('scroll'));
  };
  list.dispatchEvent(new WheelEvent('wheel', { deltaY: 100 }));
  // The list glides on after the wheel. These scrolls still belong to the learner, so the three
  // seconds count from the last of them.
  for (const glide of [100, 100]) await scrollAfter(glide);
  // This scroll comes 3.1 s after the wheel but 2.9 s after the last glide, so following is still
  // paused. It stands for an adjustment by the browser and must not begin the wait anew.
  await scrollAfter(2900);
  expect(text('[data-source-follow]')).toBe('自动跟随 · 暂停');
  // Now 3.1 s have passed since the last glide. If the late scroll had counted, only 0.2 s would
  // have.
  await settle(200);
  expect(text('[data-source-follow]')).toBe('自动跟随 · 开');
});
