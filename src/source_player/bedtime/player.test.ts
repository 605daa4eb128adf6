// @vitest-environment happy-dom
// The player with an audio element that only pretends, under a clock that the test moves.

import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { lateReply } from '../../accounts/test_replies';
import { learnCourse } from '../../catalogue/test_courses';
import { every } from '../../core/lifetime';
import { ApiError } from '../../core/session/transport';
import { storedKeys } from '../../core/storage/storage';
import { fakeMedia } from '../../player/test_media';
import type { BedtimeRequest } from './lease';
import { createBedtimePlayer } from './player';
import { bedtimeKey } from './records';

/**
 * Seconds of pretended audio. The waits in the tests are reckoned from it, so another length moves
 * every change of story.
 */
const DURATION = 100;
/**
 * `broken` is in the catalogue but is not eligible for bedtime. Lists that offer it must drop it
 * before anything is authorised.
 */
const catalog = [...['a', 'b', 'c'].map((id) => learnCourse(id)), learnCourse('broken', { mediaIssue: true })];

/**
 * The async form also lets promises settle between timers. `pass()` without a number therefore
 * moves no time, and only lets pending answers and their follow-up run.
 */
const pass = (seconds = 0) => vi.advanceTimersByTimeAsync(seconds * 1000);

/** An audio element that moves on by a second every second, up to its end, unless it is paused. */
const pretendAudio = () => {
  const media = document.createElement('audio');
  const { facts, happen } = fakeMedia(media, DURATION);
  // The spies are set after `fakeMedia` and still call through, so they only count calls until a
  // test replaces an answer.
  const [load, play] = [vi.spyOn(media, 'load'), vi.spyOn(media, 'play')];
  onTestFinished(
    every(1000, () => {
      if (facts.paused) return;
      // `ended: false` is set at every step, because a story that plays after another has to clear
      // the end of the one before.
      happen('timeupdate', { currentTime: facts.currentTime + 1, ended: false });
      // The step that reaches 100 fires `timeupdate` first and `ended` after it, so the player's
      // `watch` still sees a sounding element before the next story is chosen.
      if (facts.currentTime >= DURATION) happen('ended', { paused: true, ended: true });
    }),
  );
  return { media, facts, happen, load, play };
};

/**
 * Players opened on the same storage and account share what is stored. Tests use a second one as
 * the next evening or as another tab.
 */
const openPlayer = (storage: Storage = localStorage, courses = catalog) => {
  const audio = pretendAudio();
  const sent: { action: string; body: Record<string, unknown> }[] = [];
  /** By action: replaces its next answer. */
  const instead = new Map<string, () => Promise<object>>();
  const request: BedtimeRequest = async (course, action, body = {}) => {
    // Recorded before the answer is known, so a request that fails counts as well. The body is
    // copied, so later changes to it cannot alter the record.
    sent.push({ action, body: { ...body } });
    const answer = instead.get(action);
    // Removed before it is awaited, so a replacement serves one request and a retry gets the good
    // answer again. Its fields override the defaults below, and a rejection fails the request.
    instead.delete(action);
    return { accountKey: 'f'.repeat(64), video: `/${course.id}.m4a`, playbackLease: 'lease', ...(await answer?.()) };
  };
  const player = createBedtimePlayer({ media: audio.media, storage, account: 'mia', request, catalog: () => courses });
  onTestFinished(player.dispose);
  const bodies = (wanted: string) => sent.filter(({ action }) => action === wanted).map(({ body }) => body);
  // Counts requests, not grants: a failed authorisation adds one that no "stop" takes away.
  const leasesHeld = () => bodies('authorize').length - bodies('stop').length;
  const heard = () => bodies('authorize').map(({ contentId }) => contentId);
  return { ...audio, player, instead, bodies, leasesHeld, heard };
};

/**
 * A bare `TypeError` carries no code that marks a lost line, so even during playback it ends in
 * "error". Compare `lineLost` below, which leads to "waiting".
 */
const lost = () => Promise.reject(new TypeError('Failed to fetch'));

// The clock must be faked before a player opens, since its ticker and deadlines use it. The
// returned function puts the real clock back after each test.
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

test('an evening runs through the list until the timer ends, and the next one goes on from there', async () => {
  const { player, facts, bodies, heard, leasesHeld } = openPlayer();
  await player.startList(['a', 'broken', 'b']);
  await pass(50);
  // Set 50 s into `a`, five minutes end at 350 s: `a` to 100, `b` to 200, `a` to 300, then 50 s of
  // `b`. That gives the four authorisations and the place found tomorrow.
  player.setTimer(5);
  await pass(400);
  expect(player.snapshot()).toMatchObject({
    state: 'paused',
    message: '定时时间已到，晚安。',
    deadline: 0,
    current: 'b',
  });
  expect([heard(), leasesHeld(), facts.paused]).toEqual([['a', 'b', 'a', 'b'], 0, true]);
  const reported = bodies('heartbeat').reduce((total, { seconds }) => total + Number(seconds), 0);
  // A precision of -1 allows a difference of less than 5 s, because the seconds are reported in
  // heartbeats and not at exact moments.
  expect(reported).toBeCloseTo(350, -1);
  await player.dispose();

  const tomorrow = openPlayer();
  expect(tomorrow.player.snapshot()).toMatchObject({ state: 'paused', time: 50, minutes: 5 });
  // `listen` arms the timer from the stored five minutes, while `play` alone would leave it off.
  // No time passes before the check, so exactly 300,000 ms remain.
  await tomorrow.player.listen();
  expect([tomorrow.heard(), tomorrow.facts.currentTime]).toEqual([['b'], 50]);
  expect(tomorrow.player.snapshot().remaining).toBe(300_000);
});

test('a shuffle plays every story once before it plays any again', async () => {
  const { player, heard } = openPlayer();
  player.order('shuffle');
  await player.startList(['a', 'b', 'c']);
  // 550 s make six plays, the last one half heard. The first three and the next three must each
  // hold all three stories, which needs `visited` to be cleared between the rounds.
  await pass(DURATION * 5.5);
  expect([new Set(heard().slice(0, 3)).size, new Set(heard().slice(3)).size]).toEqual([3, 3]);
});

test('a skip by hand from a pause sets the sleep timer as any start does', async () => {
  const { player } = openPlayer();
  await player.startList(['a', 'b']);
  // `stop` sets the deadline to 0, so the skip finds no timer and has to arm one from the
  // remembered 30 minutes.
  await player.stop();
  await player.next();
  expect(player.snapshot()).toMatchObject({ state: 'playing', current: 'b', remaining: 30 * 60_000 });
});

test('"to the end of this episode" outlasts a skip by hand, and a list without repeat ends', async () => {
  const { player, heard } = openPlayer();
  await player.startList(['a', 'b', 'c']);
  player.setTimer('end');
  // Seven is not among the offered lengths, so `setTimer` changes neither the timer nor the stored
  // minutes, and "end" stays in force.
  player.setTimer(7);
  await player.next();
  // `b` ends after 100 s, and the stop there also clears `stopAtEnd`. The second hundred seconds
  // show that nothing follows.
  await pass(DURATION * 2);
  expect(player.snapshot()).toMatchObject({ message: '本集已结束，晚安。', stopAtEnd: false, minutes: 30 });

  player.repeat(false);
  await player.play();
  // `b` is authorised again and then `c` plays. With repeat off there is no follower after `c`, so
  // 300 s are more than enough to reach the end of the list.
  await pass(DURATION * 3);
  expect([heard(), player.snapshot().message]).toEqual([['a', 'b', 'b', 'c'], '听单已播完。']);
});

test('a pause during the authorisation stays a pause, and the lease that comes is given back', async () => {
  const { player, instead, play, leasesHeld } = openPlayer();
  const { reply, send } = lateReply();
  instead.set('authorize', () => reply);
  void player.play('a');
  // Lets `play` get as far as the open authorisation. A pause before that would not test a lease
  // that arrives late.
  await pass();
  void player.pause();
  send({});
  await pass(30);
  expect([player.snapshot().state, leasesHeld(), play.mock.calls]).toEqual(['paused', 0, []]);
});

// The limit for a waiting lease is 30 s. At 29 s the tap plays the prepared audio under the first
// lease. By 31 s `watch` has paused and given that lease back, so the tap needs a second
// authorisation.
test.for([
  [29, 1],
  [31, 2],
] as const)('a browser that wants a tap gets it after %d s: %d authorisations', async ([seconds, authorisations]) => {
  const { player, play, heard, leasesHeld } = openPlayer();
  play.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  await player.play('a');
  expect(player.snapshot()).toMatchObject({ state: 'ready', message: '授权完成，再点一次播放。' });
  await pass(seconds);
  await player.play();
  expect([player.snapshot().state, heard().length, leasesHeld()]).toEqual(['playing', authorisations, 1]);
});

test.for([
  ['session', async () => ({ accountKey: 'F' }), '账号连接未完成，请重新登录。'],
  ['authorize', async () => ({ video: 'javascript:void 0' }), '本期暂时没有可播放的原声。'],
  ['heartbeat', lost, '暂时无法播放，检查网络后点重试。'],
] as const)('a bad answer to "%s" stops it, and a retry plays the same story', async ([action, answer, message]) => {
  const { player, instead, facts, leasesHeld } = openPlayer();
  instead.set(action, answer);
  await player.startList(['a', 'b']);
  // Twenty seconds are enough for a heartbeat to fall due, which happens once a lease is 10 s old.
  // The other two rows have failed by then.
  await pass(20);
  // In the "authorize" row the answer still grants a lease along with its unusable address, so a
  // count of 0 means that this lease was given back.
  expect([player.snapshot(), facts.paused, leasesHeld()]).toMatchObject([{ state: 'error', message }, true, 0]);
  await player.play();
  expect(player.snapshot()).toMatchObject({ state: 'playing', current: 'a' });
});

const lineLost = () => Promise.reject(new ApiError('断线', { code: 'SOURCE_NETWORK_UNAVAILABLE' }));

test('a line lost between two stories is tried until it is back, and the next begins at its start', async () => {
  const { player, instead, heard, facts, leasesHeld } = openPlayer();
  await player.play('b');
  // Leaves a stored place at 40 s in `b`. The check for less than 10 s at the end proves that the
  // retries did not resume from there.
  await pass(40);
  await player.startList(['a', 'b']);
  await pass(DURATION - 1);
  instead.set('authorize', lineLost);
  await pass(3);
  expect([player.snapshot(), player.retainable()]).toMatchObject([{ state: 'waiting', current: 'b' }, true]);
  instead.set('authorize', lineLost);
  // The wait began 2 s ago, so the first retry comes at 5 s, within these six, and fails. The wait
  // then doubles to 10 s, which the next twelve seconds cover.
  await pass(6);
  expect(player.snapshot().state).toBe('waiting');
  await pass(12);
  expect(player.snapshot()).toMatchObject({ state: 'playing', current: 'b', message: '' });
  // Five authorisations less two stops make 3. Two of the five failed and left nothing to give
  // back, so one lease is really held.
  expect([heard().slice(1), facts.currentTime < 10, leasesHeld()]).toEqual([['a', 'b', 'b', 'b'], true, 3]);
});

test('a lost line in the middle of a story goes on there, unless the learner or the timer has ended the evening', async () => {
  const { player, instead, facts, heard } = openPlayer();
  const loseLine = () => window.dispatchEvent(new Event('offline'));
  const findLine = () => {
    window.dispatchEvent(new Event('online'));
    return pass();
  };
  await player.listen('a');
  await pass(30);
  loseLine();
  expect([player.snapshot().state, facts.paused]).toEqual(['waiting', true]);
  // The "online" event makes the player go on at once, without waiting out the 5 s before a retry.
  await findLine();
  expect([player.snapshot().state, facts.currentTime]).toEqual(['playing', 30]);
  instead.set('heartbeat', lineLost);
  await pass(11);
  expect(player.snapshot().state).toBe('waiting');

  await player.pause();
  // `goOn` acts only while the state is "waiting", so after a pause neither the event nor the next
  // minute brings a third authorisation.
  await findLine();
  await pass(60);
  expect([player.snapshot().state, heard().length]).toEqual(['paused', 2]);

  await player.listen();
  loseLine();
  // With the browser offline, `watch` makes no retries of its own, so the count stays at 3. The
  // timer still runs from the first `listen`, as pauses do not reset it, and ends within this half
  // hour.
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => onLine.mockRestore());
  await pass(30 * 60);
  await findLine();
  expect([player.snapshot().message, heard().length]).toEqual(['定时时间已到，晚安。', 3]);
});

test.for([
  ['waiting', {}, '原声连接超时，点重试继续；不会跳过这集。', 'waiting', 1],
  ['error', { error: { code: 2 } }, '原声加载失败，检查网络后点重试。', 'playing', 2],
] as const)(
  '"%s" stops a first play with a word, and later only makes a pause: the place is kept, broken media loads anew',
  async ([type, changes, message, stateAfter, loads]) => {
    const { player, happen, load, facts, play } = openPlayer();
    // The first `play()` never settles, so the state stays "loading". A failure there follows a
    // tap, and therefore ends in "error" and not in a silent wait.
    play.mockReturnValueOnce(new Promise(() => {}));
    void player.play('a');
    await pass();
    happen(type, changes);
    await pass(26);
    expect(player.snapshot()).toMatchObject({ state: 'error', message });
    happen('emptied', { error: null });
    await player.play();
    // Long enough for a heartbeat to succeed, which clears the suspicion from the first media
    // error. Otherwise the next error would count as a repeat and end playback.
    await pass(20);
    load.mockClear();
    happen(type, { ...changes, paused: true });
    // A stalled element is given up after more than 25 s and then waits for the line. A media
    // error gets its second try at once.
    await pass(type === 'waiting' ? 26 : 1);
    expect(player.snapshot().state).toBe(stateAfter);
    await pass(6);
    // The place stays in the twenties in both rows. The stalled story goes on without a new
    // `load`, while the broken one needs exactly one.
    expect([player.snapshot().state, Math.floor(facts.currentTime / 10), load.mock.calls.length]).toEqual([
      'playing',
      2,
      loads - 1,
    ]);
  },
);

test('a broken file is passed over after a second try, and a list of nothing else ends with the true reason', async () => {
  const { player, media, happen, heard, play } = openPlayer();
  const broken = ['b'];
  const isBroken = () => broken.some((id) => media.src.endsWith(`/${id}.m4a`));
  media.addEventListener('loadedmetadata', () => {
    // The error comes shortly after the metadata, while `play()` is still pending. The player is
    // then between two stories and still "loading", and must treat that as listening.
    if (isBroken()) setTimeout(() => happen('error', { error: { code: 4 } }), 100);
  });
  play.mockImplementation(() => {
    if (isBroken()) return new Promise(() => {});
    happen('playing', { paused: false });
    return Promise.resolve();
  });
  await player.startList(['a', 'b', 'c']);
  await pass(DURATION * 1.5);
  expect([heard(), player.snapshot()]).toMatchObject([['a', 'b', 'b', 'c'], { state: 'playing', current: 'c' }]);

  // `c` is already loaded and plays to its end. Its heartbeats have cleared the suspicion against
  // `b`, so each of the three gets two tries again before the player gives up.
  broken.push('a', 'c');
  await pass(DURATION);
  expect(player.snapshot()).toMatchObject({ state: 'error', message: '原声加载失败，检查网络后点重试。' });
  await pass(DURATION);
  expect(heard().slice(4)).toEqual(['a', 'a', 'b', 'b', 'c', 'c']);
});

test('a full list says so, and keeps what it holds', () => {
  const many = Array.from({ length: 201 }, (_, index) => learnCourse(`e${index}`));
  const { player } = openPlayer(localStorage, many);
  const complaints = many.map(({ id }) => [player.add(id), player.save(id)]);
  // The 200th course still fits and the 201st is refused. An empty text means that the change was
  // stored.
  expect(complaints[199]).toEqual(['', '']);
  expect(complaints[200]).toEqual(['听单已满 200 期，请先移除几期。', '收藏已满 200 期，请先取消几期。']);
  // Saving `e7` again removes it from the favourites, which makes room for `e200`.
  expect([player.snapshot().queue.length, player.save('e7'), player.save('e200')]).toEqual([200, '', '']);
});

test('a seek while paused is where listening goes on, and a play from outside is undone', async () => {
  const { player, media, facts } = openPlayer();
  await player.play('a');
  await pass(20);
  await player.pause();
  // This stands for headphones or system controls. The state is "paused", so the `playing` handler
  // pauses the element again.
  await media.play();
  expect(facts.paused).toBe(true);
  // The element claims to be still seeking, so the place asked for has to hold although the seek
  // never reports its end.
  vi.spyOn(media, 'seeking', 'get').mockReturnValue(true);
  player.seek(60);
  await player.play();
  expect(facts.currentTime).toBe(60);
});

test('the place can be changed before the first play of an evening', async () => {
  const yesterday = openPlayer().player;
  await yesterday.play('a');
  await pass(50);
  await yesterday.dispose();

  const { player, facts } = openPlayer();
  // Nothing is loaded yet, so both the place of 50 s and the duration come from what the first
  // player stored. 50 less 15 gives 35.
  player.seek(player.snapshot().time - 15);
  expect(player.snapshot()).toMatchObject({ time: 35, duration: DURATION });
  await player.play();
  expect(facts.currentTime).toBe(35);
});

test.for<[string, typeof catalog, string]>([
  ['has gone from the catalogue', catalog, '这期内容已不可用，请从听单移除或选择其他故事。'],
  ['cannot be looked up without one', [], '暂时无法播放，检查网络后点重试。'],
])('a story that %s does not play', async ([, courses, message]) => {
  const { player } = openPlayer(localStorage, courses);
  // With a catalogue the reason is that the story is gone. With an empty one `play` passes no
  // error, so the general text appears.
  await player.play('gone');
  expect(player.snapshot()).toMatchObject({ state: 'error', message });
});

test('a link seeds only an empty queue, and removing the current story leaves none', async () => {
  const { player } = openPlayer();
  player.select('b', ['broken', 'a', 'b']);
  // The queue already holds `b` and `a`, so only `c` is added and the related list is ignored.
  // Selecting `broken` then changes nothing.
  player.select('c', ['a']);
  player.select('broken');
  player.move('c', -1);
  expect(player.snapshot()).toMatchObject({ queue: ['b', 'c', 'a'], current: 'c', state: 'paused' });
  player.remove('c');
  expect(player.snapshot()).toMatchObject({
    queue: ['b', 'a'],
    current: '',
    message: '已移出当前故事，请选择下一集。',
  });
});

test('a damaged list is set aside, and a full device is told of while the story plays', async () => {
  localStorage.setItem('bcnBedtimeV1:mia', '{"saved":["a"');
  openPlayer().player.save('b');
  // The damaged text must survive a write by the new player. All keys are searched, so the test
  // does not depend on the name it is kept under.
  expect(storedKeys(localStorage).map((key) => localStorage.getItem(key))).toContain('{"saved":["a"');

  const full: Partial<Storage> = {
    getItem: () => null,
    setItem: () => {
      throw new Error('full');
    },
  };
  const { player, instead } = openPlayer(full as Storage);
  expect(player.save('b')).toBe('手机空间不足，听单暂未保存。');
  // The change counts in memory even when it cannot be stored, so the story can be queued and
  // played.
  player.add('a');
  expect(player.snapshot()).toMatchObject({ queue: ['a'], message: '手机空间不足，听单暂未保存。' });
  await player.play();
  await pass(10);
  expect(player.snapshot()).toMatchObject({ state: 'playing', message: '手机空间不足，播放位置暂未保存。' });
  // Coming to rest saves the place, which fails here and sets the storage message. The reason for
  // the stop must replace it.
  instead.set('heartbeat', lost);
  await pass(10);
  expect(player.snapshot()).toMatchObject({ state: 'error', message: '暂时无法播放，检查网络后点重试。' });
});

test('what another tab has saved and queued outlasts the next write of this one', async () => {
  const [{ player }, other] = [openPlayer(), openPlayer().player];
  other.save('b');
  other.add('c');
  const key = bedtimeKey('mia');
  // A window gets no storage event for its own writes, so the test sends it. Without adopting it,
  // the first player would write its own empty lists over these.
  window.dispatchEvent(new StorageEvent('storage', { key, newValue: localStorage.getItem(key) }));
  await player.play('a');
  expect(openPlayer().player.snapshot()).toMatchObject({ saved: ['b'], queue: ['c', 'a'] });
});

test('eight hours leave no timer behind', async () => {
  const { player, leasesHeld } = openPlayer();
  const timers = vi.getTimerCount();
  // Zero is also remembered as the chosen length, so `startList` does not arm the usual 30
  // minutes.
  player.setTimer(0);
  await player.startList(['a', 'b']);
  await pass(8 * 3600);
  // The count was taken after opening, so it includes the running tickers. Some 288 stories later
  // it must be the same, and only the current lease may be held.
  expect([player.snapshot().state, leasesHeld(), vi.getTimerCount()]).toEqual(['playing', 1, timers]);
});
