// For unit tests: a mounted learn page on a fake clock, whose media only moves and fails when told to.

import { afterEach, beforeEach, vi } from 'vitest';
import type { Course } from '../../catalogue/course';
import { partOf } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { go } from '../../core/routing/router';
import { startAppState, state } from '../../core/state';
import { settle } from '../../core/test_clock';
import { fakeMedia } from '../test_media';
import { closeLearnPage, mountLearnPage } from './mount_page';
import { renderLearn } from './page_view';
import type { LearnPorts } from './ports';

/**
 * Two sentences with a silence from 3 s to 40 s between them.
 */
const SUBTITLES = 'WEBVTT\n\n00:01.000 --> 00:03.000\nBees dance.\n\n00:40.000 --> 00:44.000\nThey rest.';

/** All members that are not given do nothing. */
const idlePort = <Port extends object>(members: Partial<Port> = {}): Port =>
  new Proxy(members, { get: (_, name) => Reflect.get(members, name) ?? (() => undefined) }) as Port;

/**
 * hardCues has to return a function, because its result is called with a cue; the idle default
 * would return undefined.
 */
const learnPorts = idlePort<LearnPorts>({
  lesson: idlePort<LearnPorts['lesson']>({ hardCues: () => () => false }),
  shadowing: idlePort(),
  words: idlePort(),
  queue: idlePort<LearnPorts['queue']>({
    // The first queued course that is neither the current one nor excluded. With none left the id
    // is empty, as the port promises.
    nextCourseId: (excluded) => state.playlistQueue.find((id) => id !== state.currentId && !excluded?.has(id)) ?? '',
    play: (courseId) => go('learn', courseId),
  }),
});

type Reply = () => Response | Promise<Response>;

/** Replies by a part of the address. Any other request succeeds. */
export const replies = new Map<string, Reply>();
/**
 * Emptied in place after each test, since importers hold this very array.
 */
export const requests: string[] = [];
let courseCount = 0;

/**
 * Builds a new Response at every call, because a body can be read only once. Without an error the
 * body is an empty object.
 */
export const refusal = (status: number, error?: string) => () => new Response(JSON.stringify({ error }), { status });

const answer = async (address: string): Promise<Response> => {
  requests.push(address);
  // The first entry whose part occurs in the address wins, in the order of insertion.
  const reply = [...replies].find(([part]) => address.includes(part))?.[1];
  if (reply) return reply();
  return new Response(address.endsWith('.vtt') ? SUBTITLES : JSON.stringify({ videoPath: 'renewed.mp4?key=1' }));
};

beforeEach(() => {
  // The clock and fetch are replaced before the state starts, so that nothing begun there uses the
  // real ones.
  vi.useFakeTimers();
  vi.stubGlobal('fetch', answer);
  startAppState();
});

afterEach(async () => {
  // The page is closed and its last work settled while clock and fetch are still fake. Restoring
  // them first could let that work reach the real ones.
  closeLearnPage();
  await settle();
  replies.clear();
  requests.length = 0;
  localStorage.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Each course has files of its own, since the page remembers files and failures. */
export const addCourse = (members: Partial<Course> = {}): Course => {
  const id = `bees${(courseCount += 1)}`;
  const course = {
    id,
    videoPath: `${id}.mp4`,
    subtitleEnPath: `${id}.en.vtt`,
    subtitleZhPath: `${id}.zh.vtt`,
    ...members,
  };
  state.courses.push(course);
  return course;
};

/** `firstRefusal` names the failure of the first request to play. */
export const openPage = async (course = addCourse(), { firstRefusal = '' } = {}) => {
  // renderLearn gets only the ports, so the course has to be in the state before.
  Object.assign(state, { authed: true, view: 'learn', currentId: course.id });
  setMarkup(document.body, renderLearn(learnPorts));
  const media = partOf<HTMLMediaElement>(document, '#learningVideo');
  const { facts, happen } = fakeMedia(media, 100);
  /** The addresses that the element was told to load. */
  const loads: (string | null)[] = [];
  // As in a browser, loading rewinds, pauses and forgets the data and the error. The element has
  // no data again until arrive runs.
  media.load = () => {
    loads.push(media.getAttribute('src'));
    happen('timeupdate', { currentTime: 0, readyState: 0, paused: true, error: null });
  };
  const play = vi.fn(async () => happen('play', { paused: false }));
  // Set before mounting, so that a first try to play by the page itself meets the refusal; later
  // calls succeed.
  if (firstRefusal) play.mockRejectedValueOnce({ name: firstRefusal });
  media.play = play;
  const dispose = mountLearnPage(document, learnPorts)!;
  await settle();

  const arrive = async () => {
    for (const type of ['loadedmetadata', 'canplay', 'seeked']) happen(type, { readyState: 4 });
    await settle();
  };
  const playAt = async (time: number) => {
    await media.play();
    await arrive();
    happen('timeupdate', { currentTime: time });
    await settle();
  };
  const fail = async () => {
    // Code 2 is the network failure of MediaError.
    happen('error', { error: { code: 2 } });
    await settle();
  };
  const line = () => partOf(document, '#playbackError').textContent;
  return { course, media, facts, happen, loads, dispose, arrive, playAt, fail, line };
};
