// Works the app's player as a learner does, and a bare video element with the same film.

import { publishedContent, readCatalogPayload, type Course } from '../../../src/catalogue/course';
import { summitCourse } from '../../../src/catalogue/edition_scope';
import { playbackIsBlocked } from '../../../src/catalogue/media_issues';
import { partOf } from '../../../src/core/elements';
import { after, listen, wait } from '../../../src/core/lifetime';
import { apiJson } from '../../../src/core/session/transport';
import { medianTime } from '../timing';

const EPISODE = 'news-harbour-lights';
const ROUNDS = 11;
const PATIENCE = 20_000;
/** Lets requests and decoding of the step before come to an end. */
const SETTLING = 300;

/** Media events do not bubble, so they are caught on their way down. */
const nextMediaEvent = (type: string): Promise<void> =>
  new Promise((resolve, reject) => {
    const stopTimer = after(PATIENCE, () => reject(new Error(`No video said "${type}" at ${location.hash}.`)));
    const arrive = () => {
      stopTimer();
      resolve();
    };
    listen(document, type, arrive, { capture: true, once: true });
  });

/** Does something, and waits for the media event that it leads to and for the frame in which that is drawn. */
export const untilShown = async (type: string, act: () => unknown): Promise<void> => {
  const event = nextMediaEvent(type);
  act();
  await event;
  await new Promise(requestAnimationFrame);
};

/** What a tap does. `close` leaves no film loaded. */
type Controls = Record<'open' | 'close' | 'play' | 'pause' | 'ahead' | 'back', () => unknown>;

const tap = (selector: string) => () => partOf(document, selector).click();

export const navigate = (route: string): Promise<unknown> =>
  new Promise((resolve) => {
    listen(window, 'hashchange', resolve, { once: true });
    location.replace(`#${route}`);
  });

/** The player does not float over the personal centre, so going there closes it. */
const closePlayer = async (): Promise<void> => {
  await navigate('profile');
  if (document.querySelector('video')) throw new Error('The player was not closed.');
};

const appControls: Controls = {
  open: () => navigate(`watch/${EPISODE}`),
  close: closePlayer,
  play: tap('[data-source-play]'),
  pause: tap('[data-source-play]'),
  ahead: tap('[data-media-skip="10"]'),
  back: tap('[data-media-skip="-10"]'),
};

const bareControls = (address: string): Controls => {
  const video = document.body.appendChild(document.createElement('video'));
  video.style.cssText = 'position:fixed;top:0;width:100%;z-index:1000';
  return {
    open: () => Object.assign(video, { src: address }).play(),
    close: () => {
      video.removeAttribute('src');
      video.load();
    },
    play: () => video.play(),
    pause: () => video.pause(),
    ahead: () => (video.currentTime += 10),
    back: () => (video.currentTime -= 10),
  };
};

const timesOf = async ({ open, close, play, pause, ahead, back }: Controls) => {
  const timeUntil = (type: string, act: () => unknown, prepare: () => unknown) =>
    medianTime(
      () => untilShown(type, act),
      ROUNDS,
      () => Promise.resolve(prepare()).then(() => wait(SETTLING)),
    );
  return {
    open: await timeUntil('playing', open, close),
    play: await timeUntil('playing', play, pause),
    seek: await timeUntil('seeked', ahead, back),
  };
};

export const measure = async () => {
  await closePlayer();
  await untilShown('playing', appControls.open);
  const { currentSrc } = partOf<HTMLVideoElement>(document, 'video');
  const ours = await timesOf(appControls);
  await closePlayer();
  return { ours, bare: await timesOf(bareControls(currentSrc)) };
};

export type PlaybackTimes = Awaited<ReturnType<typeof measure>>;

const isPlayable = (course: Course): boolean =>
  summitCourse(course) && publishedContent(course) && !playbackIsBlocked(course);

/** Goes round the catalogue; each episode is closed as soon as it plays. */
export const openAndClose = async (episodes: number): Promise<void> => {
  const catalog = readCatalogPayload(await apiJson('/api/v3/catalog?product=summit'));
  const courses = catalog?.courses.filter(isPlayable) ?? [];
  for (let count = 0; count < episodes; count += 1) {
    await untilShown('playing', () => navigate(`watch/${courses[count % courses.length]!.id}`));
    await closePlayer();
  }
  await wait(SETTLING);
};
