// For unit tests: a mounted player on a fake clock, whose film only moves when told to.

import { afterEach, beforeEach, vi } from 'vitest';
import type { Course } from '../catalogue/course';
import { partOf } from '../core/elements';
import { ownerMark } from '../core/late_answers';
import { setMarkup } from '../core/markup';
import { settle } from '../core/test_clock';
import { fakeMedia } from '../player/test_media';
import { mountSourcePlayer, type SourcePlayer } from './mount_player';
import type { SourcePlayerOptions } from './player_record';
import { sourcePlayerView } from './player_view';

export const course: Course = { id: 'bees', sourceSystem: 'learn', sourceId: 'bees', title: 'Bees' };

type TestCue = readonly [start: number, end: number, text: string];
/**
 * The text mixes a bare tag with character entities, so both the reading of the subtitle file and
 * the escaping on the page are put to work by default.
 */
const ONE_CUE: TestCue = [1, 3, 'Bees <dance>&lt;b&gt; now.'];

/**
 * Cuts the time of day out of an ISO date counted from 1970: 1.5 becomes "00:00:01.500". It holds
 * for times from 0 to below 24 hours.
 */
const clock = (seconds: number) => new Date(seconds * 1000).toISOString().slice(11, 23);

/**
 * The cues become WebVTT blocks with an empty line between them, which is what separates one cue
 * from the next.
 */
const subtitleFile = (cues: readonly TestCue[]) =>
  ['WEBVTT', ...cues.map(([start, end, text]) => `${clock(start)} --> ${clock(end)}\n${text}`)].join('\n\n');

let mounted: SourcePlayer | undefined;

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(async () => {
  // The player ends first, while the fake clock and the stubbed fetch still stand, so its clean-up
  // meets the same surroundings as the test did.
  await mounted?.();
  localStorage.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

export const openPlayer = async (options: Partial<SourcePlayerOptions> = {}, cues: readonly TestCue[] = [ONE_CUE]) => {
  // Each request gets a Response of its own, because a body can be read only once.
  vi.stubGlobal('fetch', async () => new Response(subtitleFile(cues)));
  setMarkup(document.body, sourcePlayerView(course, options));
  const root = partOf(document, '[data-source-player]');
  const media = fakeMedia(partOf(root, 'video'));
  const hooks = { onLogin: vi.fn(), onEpisodeEnd: vi.fn(), saveCloudPosition: vi.fn() };
  const requestMedia = vi.fn(async (_action: string) => ({ accountKey: 'key', video: '/bees.mp4', en: '/bees.vtt' }));
  // The options of the test are spread last, so they replace any of these defaults, the course
  // included.
  const player = mountSourcePlayer(root, {
    ...ownerMark(),
    ...hooks,
    course,
    deviceHeaders: () => ({}),
    requestMedia,
    ...options,
  });
  mounted = player;
  // Mounting goes on after the call returns. On a fake clock, waitFor also moves the timers on at
  // each check, so work that waits for a timer can finish.
  await vi.waitFor(() => partOf(root, '[data-v3-practice-row]'), { timeout: 20_000 });
  await settle();
  return {
    ...media,
    ...hooks,
    root,
    player,
    requestMedia,
    click: (selector: string) => partOf(root, selector).click(),
    actions: () => requestMedia.mock.calls.map(([action]) => action),
    text: (selector: string) => partOf(root, selector).textContent,
  };
};
