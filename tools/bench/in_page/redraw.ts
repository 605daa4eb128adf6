// Opens each view through the app's router, and again by only writing its finished markup.

import { partOf } from '../../../src/core/elements';
import { replaceHash } from '../../../src/core/routing/page_address';
import { median } from '../timing';

export interface RedrawTimes {
  route: string;
  ours: number;
  bare: number;
}

// The watch view is missing because its player outlives redraws, and the greetings because nobody who is signed in
// gets to see them.
const routes = [
  'login',
  'register',
  'forgot',
  'learner-info',
  'home',
  'my-plan',
  'assessment-entry',
  'library',
  'timeline',
  'content/news-harbour-lights',
  'learning',
  'review',
  'course-records',
  'levels',
  'level-route/progress',
  'profile',
  'profile-archive',
  'course-records/playback',
  'terms',
  'privacy',
  'inbox',
  'checkin',
];

/** Every round starts from this small view. */
const startRoute = 'about';
const rounds = 15;

const surface = () => partOf(document, '[data-route-surface]');

const followAddress = () => void window.dispatchEvent(new HashChangeEvent('hashchange'));

/** As a tap does, which opens an entry of the history that has no state yet. */
const changeAddress = (route: string) => {
  replaceHash(route);
  history.replaceState(null, '');
};

const navigate = (route: string) => {
  changeAddress(route);
  followAddress();
};

/** The milliseconds of `draw` and of the layout that it makes necessary. */
const timeDrawing = async (route: string, draw: () => void): Promise<number> => {
  navigate(startRoute);
  changeAddress(route);
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const start = performance.now();
  draw();
  surface().getBoundingClientRect();
  return performance.now() - start;
};

/** Throws unless the view opens, and in one writing. */
const finishedMarkup = (route: string): string => {
  // A first visit also draws whatever has arrived in the background since.
  [route, startRoute].forEach(navigate);
  const observer = new MutationObserver(() => {});
  observer.observe(surface(), { childList: true });
  navigate(route);
  const writings = observer.takeRecords().filter(({ removedNodes }) => removedNodes.length > 0).length;
  observer.disconnect();
  if (document.body.dataset.view !== route.split('/')[0]) throw new Error(`The view "${route}" did not open.`);
  if (writings !== 1) throw new Error(`The view "${route}" wrote its markup ${writings} times.`);
  return surface().innerHTML;
};

const measureRoute = async (route: string): Promise<RedrawTimes> => {
  const markup = finishedMarkup(route);
  const { view } = document.body.dataset;
  const write = () => {
    document.body.dataset.view = view;
    surface().innerHTML = markup;
  };
  const [ours, bare]: [number[], number[]] = [[], []];
  // In turns, so that a busy moment of the machine meets both alike.
  for (let round = 0; round < rounds; round += 1) {
    ours.push(await timeDrawing(route, followAddress));
    bare.push(await timeDrawing(route, write));
  }
  return { route, ours: median(ours), bare: median(bare) };
};

export const measure = async (): Promise<RedrawTimes[]> => {
  const times: RedrawTimes[] = [];
  for (const route of routes) times.push(await measureRoute(route));
  return times;
};
