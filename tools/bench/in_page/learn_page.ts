// Works the learn page as a learner does.

import type { Course } from '../../../src/catalogue/course';
import { partOf } from '../../../src/core/elements';
import { every, wait } from '../../../src/core/lifetime';
import { apiJson } from '../../../src/core/session/transport';
import { median, medianTime } from '../timing';
import { longestTask, visit } from './long_episode';
import { navigate, untilShown } from './playback';

export { playing } from './long_episode';

const ROUNDS = 7;
const SETTLING = 300;

const filmIds = async (): Promise<string[]> => {
  const courses = (await apiJson('/api/courses')).courses as Course[];
  return courses.filter(({ mediaType }) => mediaType === 'video').map(({ id }) => id);
};

const isReady = () => document.querySelector('#learningVideo[src]') && document.querySelector('.practice-cue');

const open = (id: string) => visit(`learn/${id}`, isReady);

/** The first play of a course asks whether to read along afterwards, which is declined at once. */
export const play = async (): Promise<void> => {
  const stopDeclining = every(0, () => document.querySelector<HTMLElement>('[data-cr="watch"]')?.click());
  await untilShown('playing', () => partOf(document, '.play-main').click());
  stopDeclining();
};

/** Each round takes another course, since the page keeps the subtitle files that it has read. */
export const opening = async (): Promise<number> => {
  const tasks: number[] = [];
  for (const id of (await filmIds()).slice(0, ROUNDS)) {
    await visit('profile', () => !document.querySelector('video'));
    tasks.push(await longestTask(() => open(id)));
  }
  return median(tasks);
};

export const firstFrame = async (): Promise<number> => {
  const ids = await filmIds();
  let round = 0;
  return medianTime(play, ROUNDS, () => open(ids[(round += 1) % ids.length]!));
};

/** Goes round the courses; each is left as soon as it plays. */
export const openAndClose = async (visits: number): Promise<void> => {
  const ids = await filmIds();
  for (let count = 0; count < visits; count += 1) {
    await navigate(`learn/${ids[count % ids.length]}`);
    while (!isReady()) await wait(5);
    await play();
    await navigate('profile');
  }
  await wait(SETTLING);
};
