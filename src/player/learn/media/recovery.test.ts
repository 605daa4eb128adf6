// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { claimForeground } from '../../../core/media/audio_runtime';
import { state } from '../../../core/state';
import { settle } from '../../../core/test_clock';
import { playExcerpt } from '../../excerpt';
import { shownPage } from '../shown_page';
import { addCourse, openPage, refusal, replies, requests } from '../test_page';

import { continueFromCue, togglePlay } from './playback';

/**
 * %3F and %3D are an encoded question mark and equals sign, so here the key is part of the path.
 * The other address drops the key altogether.
 */
const PREFERRED = '/media/renewed.mp4%3Fkey%3D1';
const ALTERNATE = '/media/renewed.mp4';

/**
 * Builds a new Response for each request, since a body can be read only once. The 500 ms leave
 * room for a test to act while the renewal is still on its way.
 */
const late = () =>
  new Promise<Response>((resolve) => setTimeout(() => resolve(new Response('{"videoPath":"renewed.mp4"}')), 500));

describe('after an error', () => {
  // The first error leads to the renewed path, the second to the alternate address. The third
  // stage loads whatever src the element holds, which is why the alternate appears twice.
  test('each address is tried in turn, and the film goes on at the same second', async () => {
    const page = await openPage();
    await page.playAt(42);
    for (let error = 0; error < 3; error += 1) await page.fail();
    expect(page.loads).toEqual([PREFERRED, ALTERNATE, ALTERNATE]);

    await page.arrive();
    expect([page.facts.currentTime, page.facts.paused, page.line()]).toEqual([42, false, '']);
  });

  // Here togglePlay is not called on the second page: the play event alone has to show that
  // playback is wanted.
  test("so too when the film was started by the element's own controls", async () => {
    const first = await openPage();
    await first.playAt(42);
    first.dispose();
    const page = await openPage(first.course);
    page.happen('play', { paused: false });
    for (let error = 0; error < 2; error += 1) await page.fail();
    expect(page.loads).toEqual([PREFERRED, ALTERNATE]);
  });

  // Three errors use up the stages. On the fourth, sameAgain has been entered already, so no
  // reload starts, and without local mode no skip is planned either. Only then does the error line
  // appear.
  test('the last failure is told and frees the lease, and the play button begins anew', async () => {
    const page = await openPage();
    await page.playAt(42);
    for (let error = 0; error < 4; error += 1) await page.fail();
    expect(page.line()).toBe('视频加载失败，请稍后重试或联系客服。');
    expect([state.videoPlaying, state.playbackLeaseActive]).toEqual([false, false]);

    // The place must survive the final failure: the new start goes on at 42 s, not at the
    // beginning.
    togglePlay();
    await page.arrive();
    expect([page.facts.currentTime, page.facts.paused]).toEqual([42, false]);
  });

  // The preferred stage is entered but loads nothing without a renewal, and the same call falls
  // through to the alternate stage. One error therefore gives one load, made from the course's old
  // path without its key.
  test('a refused renewal leads to the other address at once', async () => {
    replies.set('/api/courses', refusal(500));
    const page = await openPage(addCourse({ videoPath: 'film.mp4?key=0' }));
    await page.playAt(5);
    await page.fail();
    expect([page.loads, page.line()]).toEqual([['/media/film.mp4'], '']);
  });

  // The final check of the loads covers both halves: the error before any start and the one
  // without a network.
  test('nothing is loaded while offline, or when nobody has asked to play', async () => {
    const page = await openPage();
    await page.fail();
    expect(page.line()).toBe('');

    await page.playAt(5);
    // onLine is a read-only getter, so it is spied on instead of assigned.
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    await page.fail();
    expect([page.loads, page.line()]).toEqual([[], '网络已断开，连接恢复后自动继续播放。']);
  });

  // The first entry of each row fills the title, the second is the way to pause. Either one must
  // withdraw the wish to play that the reload has stored, yet leave the stored second alone.
  test.for([
    ['the play button', () => togglePlay()],
    ['an interruption', () => window.dispatchEvent(new Event('qlw:media-interrupted'))],
  ] as const)('%s during the reload keeps the film paused at its second', async ([, pause]) => {
    const page = await openPage();
    await page.playAt(42);
    await page.fail();
    // The reload has begun but cannot play yet. When the data arrives, completing the recovery
    // must not start the film again.
    pause();
    await page.arrive();
    expect(page.facts).toMatchObject({ currentTime: 42, paused: true });
    expect(state).toMatchObject({ videoPlaying: false, playbackLeaseActive: false });
  });

  // The request to play is withdrawn before the error comes, so neither the error nor data that
  // arrives later may bring the sound back.
  test('a film that was still loading when a call came stays silent', async () => {
    const page = await openPage();
    togglePlay();
    window.dispatchEvent(new Event('qlw:media-interrupted'));
    page.media.pause();
    await page.fail();
    await page.arrive();
    expect([page.loads, page.facts.paused]).toEqual([[], true]);
  });

  // The sentence with index 1 starts at 40 s. Its place must replace the 70 s that the reload has
  // stored, or the film would jump back there on arrival.
  test('a sentence that is chosen during the reload is where the film goes on', async () => {
    const page = await openPage();
    await page.playAt(70);
    await page.fail();
    continueFromCue(shownPage()!, 1);
    await page.arrive();
    expect(page.facts.currentTime).toBe(40);
  });

  test('a place that is chosen before the reloaded film can play is kept', async () => {
    const page = await openPage();
    await page.playAt(42);
    await page.fail();
    // With the metadata the length is known, so the stored 42 s are applied and deleted at this
    // point, before the film can play.
    page.happen('loadedmetadata', { readyState: 1 });
    expect(page.facts.currentTime).toBe(42);
    // Stands for the learner's own seek. If the stored place were applied again on arrival, these
    // 70 s would be lost.
    page.facts.currentTime = 70;
    await page.arrive();
    expect([page.facts.currentTime, page.facts.paused]).toEqual([70, false]);
  });

  // The learner's tap loads the element and clears its error while the renewal is pending. When
  // the reply comes after 500 ms, recovery finds no error and leaves the element alone, so the one
  // load counted is that of the tap.
  test('a late renewal leaves the film alone that the learner has started again', async () => {
    replies.set('/api/courses', late);
    const page = await openPage();
    await page.playAt(70);
    await page.fail();
    continueFromCue(shownPage()!, 1);
    await page.arrive();
    await settle(1000);
    expect([page.loads.length, page.facts.currentTime]).toEqual([1, 40]);
  });

  // The excerpt plays on the film's own element, so a recovery that resumed playback would run on
  // into the film. The second round checks this again with whatever the first has left on the
  // element.
  test('in one sentence, the whole film is not played in its place', async () => {
    const page = await openPage();
    for (let error = 0; error < 2; error += 1) {
      playExcerpt(page.media, { start: 40, end: 44 });
      await page.fail();
      await page.arrive();
      expect(page.facts.paused).toBe(true);
    }
  });

  // The error alone loads nothing, because nobody had asked to play. The excerpt must therefore
  // start the load itself and then play from its own start, 40 s.
  test('which came while nothing played, a sentence loads the film again', async () => {
    const page = await openPage();
    await page.fail();
    playExcerpt(page.media, { start: 40, end: 44 });
    await page.arrive();
    expect([page.loads.length, page.facts.currentTime, page.facts.paused]).toEqual([1, 40, false]);
  });

  // Clock and position advance together by 18 steps of one second. After that the stage is back at
  // none, so the second error begins with the preferred address again instead of going on to the
  // alternate.
  test('steady playback gives the stages back', async () => {
    const page = await openPage();
    await page.playAt(5);
    await page.fail();
    await page.arrive();
    for (let second = 6; second < 24; second += 1) {
      await settle(1000);
      page.happen('timeupdate', { currentTime: second });
    }
    await page.fail();
    expect(page.loads).toEqual([PREFERRED, PREFERRED]);
  });
});

describe('a start that brings nothing for 35 s', () => {
  test('tries the other address, while the button goes on offering the pause', async () => {
    const page = await openPage();
    // Kept before the method is replaced below, and called with the element as its this.
    const { load } = page.media;
    page.media.play = () => {
      page.happen('play', { paused: false });
      // Imitates a browser: the promise stays open while no data comes, and a new load rejects it
      // with AbortError. That rejection belongs to the reload and must not be taken for a failed
      // start, so videoPlaying stays true.
      return new Promise((_, reject) => {
        page.media.load = () => {
          load.call(page.media);
          reject(new DOMException('', 'AbortError'));
        };
      });
    };
    togglePlay();
    // One millisecond short of the limit nothing may happen yet. The next step reaches exactly 35
    // s.
    await settle(34_999);
    expect(page.loads).toEqual([]);
    await settle(1);
    expect([page.loads, state.videoPlaying]).toEqual([[ALTERNATE], true]);
  });

  // The data comes after the limit but before a renewal could answer. The last second lets the
  // delayed reply in, to show that it no longer causes a load.
  test('is left alone when it gets somewhere after all', async () => {
    replies.set('/api/courses', late);
    const page = await openPage();
    togglePlay();
    await settle(35_000);
    await page.arrive();
    await settle(1000);
    expect(page.loads).toEqual([]);
  });
});

test('a film is called waiting only while it has run out of data', async () => {
  const page = await openPage();
  const isBuffering = () => document.querySelector('.is-buffering') !== null;
  await page.playAt(5);
  // A stalled event only says that fetching has paused. The film may still have data to play, so
  // it does not count as waiting.
  page.happen('stalled');
  expect(isBuffering()).toBe(false);
  // At readyState 2 there is data for the current position but none beyond it.
  page.happen('waiting', { readyState: 2 });
  expect(isBuffering()).toBe(true);
});

describe('a film that stands still', () => {
  // Sends no timeupdate, so each 8 s pass with the film standing at one place. The line is read
  // before the data arrives, as a finished reload may change it. The third stall gets no arrival,
  // so its outcome stays in place.
  const stallThrice = async (page: Awaited<ReturnType<typeof openPage>>) => {
    const lines: string[] = [];
    await page.playAt(30);
    for (let stall = 0; stall < 3; stall += 1) {
      await settle(8000);
      lines.push(page.line());
      if (stall < 2) await page.arrive();
    }
    return lines;
  };

  test('is left alone when it comes from the media host', async () => {
    const page = await openPage();
    await stallThrice(page);
    expect(page.loads).toEqual([]);
  });

  // The queue and local mode are set before the page opens. The third line is the reason for the
  // skip joined to the announcement of the next course.
  test('is loaded again twice from a local server, and then skipped for the next in the queue', async () => {
    const [course, next] = [addCourse(), addCourse()];
    Object.assign(state, { liveLocalMode: true, playlistQueue: [course.id, next.id] });
    const page = await openPage(course);
    expect(await stallThrice(page)).toEqual([
      '检测到本地视频停止推进，正在自动恢复（1/2）…',
      '检测到本地视频停止推进，正在自动恢复（2/2）…',
      '该本地视频多次停止推进，即将跳过并播放下一集。',
    ]);
    // The length of the skip's delay, after which the queue opens the next course.
    await settle(1500);
    expect(location.hash).toBe(`#learn/${next.id}`);
  });

  test('is given up when its reloads hang too', async () => {
    state.liveLocalMode = true;
    const page = await openPage();
    await page.playAt(30);
    // Three stalls of 8 s with no arrival between them: two end in reloads, the third in giving
    // up.
    await settle(24_000);
    expect([page.loads.length, page.line()]).toEqual([2, '该本地视频多次停止推进，请切换其他课程后检查文件。']);
  });

  // Without another course in the queue no skip can be planned, so the third line asks the learner
  // to choose another course.
  test('is told of when the queue has nothing else', async () => {
    state.liveLocalMode = true;
    const lines = await stallThrice(await openPage());
    expect(lines[2]).toBe('该本地视频多次停止推进，请切换其他课程后检查文件。');
  });
});

describe('the lease', () => {
  test('that is refused pauses the film, and its reason outlasts the data that arrives afterwards', async () => {
    replies.set('playback/start', refusal(409, '已有 2 台设备正在播放'));
    const page = await openPage();
    togglePlay();
    await settle();
    // Data that becomes ready would otherwise clear the line or start the film, and the learner
    // would not learn why it stopped.
    await page.arrive();
    expect([page.facts.paused, page.line()]).toEqual([true, '已有 2 台设备正在播放']);
  });

  test('that is refused after a redraw pauses the film that has been started again', async () => {
    const refused = refusal(409, '已有 2 台设备正在播放');
    // The refusal is still on its way when the first page is disposed, so it has to take effect on
    // the element of the second page.
    replies.set('playback/start', () => new Promise((resolve) => setTimeout(() => resolve(refused()), 500)));
    const first = await openPage();
    togglePlay();
    await settle();
    first.dispose();
    const page = await openPage(first.course);
    togglePlay();
    await settle(1000);
    expect([page.facts.paused, page.line()]).toEqual([true, '已有 2 台设备正在播放']);
  });

  test('outlives a gap in the network, and is lost when that lasts', async () => {
    const page = await openPage();
    await page.playAt(5);
    replies.set('heartbeat', () => Promise.reject(new TypeError('Failed to fetch')));
    // A heartbeat may fail in this time without ending the lease. The next 30 s, with replies
    // restored, show that the film was not merely about to stop.
    await settle(21_000);
    replies.delete('heartbeat');
    await settle(30_000);
    expect([page.facts.paused, page.line()]).toEqual([false, '']);

    replies.set('heartbeat', () => Promise.reject(new TypeError('Failed to fetch')));
    // Puts up the buffering sign, which must go once the lost lease pauses the film.
    page.happen('waiting', { readyState: 1 });
    await settle(30_000);
    expect([page.facts.paused, page.line()]).toEqual([true, '网络已断开，连接恢复后自动继续播放。']);
    expect(document.querySelector('.is-buffering')).toBeNull();
  });

  // The key covers start, heartbeat and stop alike. The check inside makes sure that a test goes
  // on from a film that was really paused by the loss.
  const loseLine = async (page: Awaited<ReturnType<typeof openPage>>) => {
    replies.set('/api/playback/', () => Promise.reject(new TypeError('Failed to fetch')));
    await settle(30_000);
    expect(page.facts.paused).toBe(true);
  };

  // Each row gives the minutes without a line, what happens meanwhile, and whether the film plays
  // on. The limit lies between 4 and 6 minutes. In the third row the tap finds a film that is
  // already paused: it withdraws the wish to play on instead of starting it.
  test.for<[string, number, () => void, boolean]>([
    ['plays on when the line is back', 4, () => {}, true],
    ['stays silent when that took too long', 6, () => {}, false],
    ['stays silent when it was paused meanwhile', 1, () => togglePlay(), false],
    ['stays silent when something else has sounded since', 1, claimForeground, false],
  ])('that was lost with the line %s', async ([, minutes, meanwhile, plays]) => {
    const page = await openPage();
    await page.playAt(5);
    await loseLine(page);
    meanwhile();
    await settle(minutes * 60_000);
    replies.clear();
    await settle(10_000);
    expect([!page.facts.paused, page.line()]).toEqual([plays, plays ? '' : '网络已断开，连接恢复后请点击播放。']);
  });

  test('that was lost with the line in one sentence does not play the film in its place', async () => {
    const page = await openPage();
    await page.playAt(5);
    // Repeating keeps the 4 s excerpt going, and a stall limit of 60 s outlasts the 30 s that
    // losing the line takes, so the excerpt should not end by itself first.
    playExcerpt(page.media, { start: 40, end: 44 }, { repeat: true, stallMs: 60_000 });
    await loseLine(page);
    replies.clear();
    await settle(10_000);
    expect(page.facts.paused).toBe(true);
  });

  test('is lost by one refused heartbeat, unless the learner has paused and played since', async () => {
    const page = await openPage();
    await page.playAt(5);
    replies.set(
      'heartbeat',
      () => new Promise((resolve) => setTimeout(() => resolve(refusal(409, '授权已过期')()), 500)),
    );
    // The heartbeat is out by now, but its refusal needs another 500 ms. The two taps pause and
    // restart the film before it arrives, so it concerns a start that is over.
    await settle(20_100);
    togglePlay();
    togglePlay();
    await settle(1000);
    expect(page.facts.paused).toBe(false);

    // No tap comes between this time, so a single refusal pauses the film and shows its reason.
    await settle(20_000);
    expect([page.facts.paused, page.line()]).toEqual([true, '授权已过期']);
  });

  test('outlasts a redraw, and ends when the page is left', async () => {
    // A function, because the list of requests goes on growing and is read twice.
    const leaseRequests = () => requests.filter((address) => address.startsWith('/api/playback/'));
    const first = await openPage();
    await first.playAt(5);
    first.dispose();
    const second = await openPage(first.course);
    await second.arrive();
    expect([second.facts.currentTime, leaseRequests()]).toEqual([5, ['/api/playback/start']]);

    // The view is changed before disposal, which tells leaving the page from a redraw. The minute
    // that follows shows one stop and no further heartbeat.
    state.view = 'home';
    second.dispose();
    await settle(60_000);
    expect(leaseRequests()).toEqual(['/api/playback/start', '/api/playback/stop']);
  });
});
