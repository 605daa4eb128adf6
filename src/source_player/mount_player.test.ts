// @vitest-environment happy-dom
// What no sample episode brings about in a browser: media that breaks or sticks, passages, and the tools of other folders.

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Course } from '../catalogue/course';
import { partOf } from '../core/elements';
import { ownerMark } from '../core/late_answers';
import { html, setMarkup } from '../core/markup';
import { mountSourcePlayer, type SourcePlayer } from './mount_player';
import type { SourcePlayerOptions, SourcePlayerTools } from './player_record';
import { sourcePlayerView } from './player_view';

const course: Course = { id: 'bees', sourceSystem: 'learn', sourceId: 'bees', title: 'Bees' };
const SUBTITLES = 'WEBVTT\n\n00:00:01.000 --> 00:00:03.000\nBees <dance>&lt;b&gt; now.\n';

let mounted: SourcePlayer | undefined;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async () => new Response(SUBTITLES));
});

afterEach(async () => {
  await mounted?.();
  localStorage.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Makes the element a film of a minute that loads at once and moves only when told to. */
const fakeMedia = (video: HTMLVideoElement) => {
  const facts = {
    duration: 60,
    currentTime: 0,
    readyState: 0,
    paused: true,
    ended: false,
    error: null as object | null,
  };
  const happen = (type: string, changes: Partial<typeof facts> = {}) => {
    Object.assign(facts, changes);
    video.dispatchEvent(new Event(type));
  };
  for (const name of Object.keys(facts) as (keyof typeof facts)[]) {
    Object.defineProperty(video, name, {
      get: () => facts[name],
      set: (value) => {
        Object.assign(facts, { [name]: value });
      },
    });
  }
  video.load = () => happen('loadedmetadata', { readyState: 4, currentTime: 0, ended: false, error: null });
  video.play = async () => happen('playing', { paused: false });
  video.pause = () => facts.paused || happen('pause', { paused: true });
  return { facts, happen };
};

const settle = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

const openPlayer = async (options: Partial<SourcePlayerOptions> = {}) => {
  setMarkup(document.body, sourcePlayerView(course, options));
  const root = partOf(document, '[data-source-player]');
  const media = fakeMedia(partOf(root, 'video'));
  const hooks = { onLogin: vi.fn(), onEpisodeEnd: vi.fn(), saveCloudPosition: vi.fn() };
  const requestMedia = vi.fn(async (_action: string) => ({ accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt' }));
  const player = mountSourcePlayer(root, {
    ...ownerMark(),
    ...hooks,
    course,
    deviceHeaders: () => ({}),
    requestMedia,
    ...options,
  });
  mounted = player;
  await vi.waitFor(() => partOf(root, '[data-v3-practice-row]'));
  return {
    ...media,
    ...hooks,
    root,
    player,
    actions: () => requestMedia.mock.calls.map(([action]) => action),
    text: (selector: string) => partOf(root, selector).textContent,
  };
};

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
  expect(actions()).toEqual(['session', 'authorize', 'stop', 'authorize']);

  happen(type, changes);
  expect(text('[data-source-error]')).toBe(failure);
  expect(onEpisodeEnd).not.toHaveBeenCalled();
});

test('media that sticks at its end has ended, once', async () => {
  const { happen, onEpisodeEnd, saveCloudPosition } = await openPlayer();
  happen('timeupdate', { currentTime: 59.999 });
  await settle(5000);
  expect(onEpisodeEnd).toHaveBeenCalledOnce();
  expect(saveCloudPosition.mock.lastCall?.[0]).toMatchObject({ time: 60, ended: true });
});

test('a passage pauses at its end, may be watched on, and saves no position', async () => {
  const { facts, happen, root, text, saveCloudPosition } = await openPlayer({ startAt: 10, endAt: 14 });
  expect(facts.currentTime).toBe(10);
  happen('timeupdate', { currentTime: 13.96 });
  expect(text('[data-source-status]')).toContain('本段播放完毕');
  expect(facts.paused).toBe(true);

  partOf(root, '[data-source-play]').click();
  await settle();
  happen('timeupdate', { currentTime: 30 });
  expect(facts.paused).toBe(false);
  await mounted?.();
  expect(saveCloudPosition).not.toHaveBeenCalled();
});

test('a watched sentence is shown as text and reported to the host', async () => {
  const onWatchedCue = vi.fn();
  const { happen, text } = await openPlayer({ onWatchedCue });
  for (const currentTime of [0.75, 1.25, 1.75, 2.25, 2.75, 2.99]) {
    await settle(500);
    happen('timeupdate', { currentTime });
  }
  expect(text('[data-source-current-caption]')).toBe('Bees <b> now.');
  expect(onWatchedCue.mock.calls).toMatchObject([[{ courseId: 'bees', cueIndex: 0, start: 1, end: 3 }]]);
});

test('with the study tools a reading mode shrinks the playing film, and closing that pauses it', async () => {
  const study: SourcePlayerTools['study'] = {
    navigation: () => html`<nav></nav>`,
    panels: () => html`<section data-source-panel="understand" hidden></section>`,
    mount: (_root, { onMode }) => ({ setMode: onMode, dispose: () => undefined }),
  };
  const { facts, root, player } = await openPlayer({ tools: { study } });
  player.setMode('understand');
  expect(partOf(root, '[data-source-panel]:not([hidden])').dataset.sourcePanel).toBe('understand');
  expect(root.dataset.miniPlayer).toBe('true');

  partOf(root, '[data-mini-close]').click();
  expect([facts.paused, root.dataset.miniPlayer, player.retainable()]).toEqual([true, 'false', false]);
  player.setMode('challenge');
  expect([root.dataset.activePanel, player.retainable()]).toEqual(['transcript', true]);
});

test('without its tool a control is left out, and every mode is watching', async () => {
  const { root } = await openPlayer({ mode: 'understand' });
  expect(root.dataset.studyMode).toBe('watch');
  expect(root.querySelector('[data-player-point]')).toBeNull();
});

test('the voice reads the sentence in place of the film, and its failure is shown', async () => {
  const speech = { speak: vi.fn().mockRejectedValue(new Error('没有可用的英语语音。')), stop: vi.fn() };
  const { facts, root, text } = await openPlayer({ tools: { speech } });
  partOf(root, '[data-player-point]').click();
  await settle();
  expect(speech.speak).toHaveBeenCalledWith('Bees <b> now.');
  expect([facts.paused, text('[data-source-error]')]).toEqual([true, '没有可用的英语语音。']);
});

test.for([
  [{}, 'content', 'bees'],
  [{ returnToPlan: true }, 'my-plan', undefined],
  [{ returnToPlan: true, returnToTranscript: true }, 'transcript', 'bees'],
] as const)('the back button for %o leads to %s', ([wayBack, route, id]) => {
  setMarkup(document.body, sourcePlayerView(course, wayBack));
  const { dataset } = partOf(document, '.v3-player-heading button');
  expect([dataset.route, dataset.course]).toEqual([route, id]);
});
