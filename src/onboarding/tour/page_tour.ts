// The main page's one tour: whose it is, where its steps take place, and its way to the server.

import type { Course } from '../../catalogue/course';
import { publishedMagazineCourse } from '../../catalogue/discovery/discovery_rules';
import { playbackIsBlocked } from '../../catalogue/media_issues';
import { go } from '../../core/routing/router';
import { accountHeaders, sourceHeaders } from '../../core/session/device';
import { accountStateKey } from '../../core/session/learner_scope';
import { fetchJsonPayload, uncachedRequest, type JsonApi } from '../../core/session/transport';
import { v3Enabled } from '../../core/shell/appearance';
import { state } from '../../core/state';
import { vocabularyFeature } from '../../vocabulary/word_page';
import { createFirstLoginTour } from './controller';
import type { Destination } from './overlay';

const TIMEOUT = 5000;

const studyModes = ['watch', 'read', 'understand', 'write', 'think'];

const canBeShown = (course: Course): boolean => course.sourceSystem === 'learn' && !playbackIsBlocked(course);

/** For a step about an episode: the current one, or else the first that can be played. */
export const locateTourRoute = (route: string, catalog: readonly Course[], currentId: string): Destination => {
  if (route === 'magazines' || route === 'magazine') {
    const issue = route === 'magazine' && publishedMagazineCourse(catalog);
    return issue ? { view: 'watch', id: encodeURIComponent(issue.id) } : { view: 'library', id: 'magazine' };
  }
  if (![...studyModes, 'content'].includes(route)) return { view: route };
  const candidates = catalog.filter(canBeShown);
  const course = candidates.find(({ id }) => id === currentId) ?? candidates[0];
  if (!course) return { view: 'library' };
  const id = encodeURIComponent(course.id);
  return studyModes.includes(route) ? { view: 'watch', id: `${id}/${route}` } : { view: route, id };
};

/** The tour belongs to the account, so the request names no learner. It is sent even while the page closes. */
const request: JsonApi = (path, body) =>
  fetchJsonPayload(
    path,
    body ? { ...uncachedRequest(sourceHeaders(), body), keepalive: true } : uncachedRequest(accountHeaders()),
    TIMEOUT,
  );

/**
 * One step narrows the library to past issues, which must not stay so after the tour. The word page may have been left
 * on a screen without the buttons that a step points at.
 */
const navigate = (view: string, id?: string): void => {
  if (view === 'library' && !id) state.v3Library = {};
  if (view === 'words') vocabularyFeature().enter('home');
  go(view, id);
};

let firstLoginTour: ReturnType<typeof createFirstLoginTour> | undefined;

export const installFirstLoginTour = (root: HTMLElement): void => {
  firstLoginTour = createFirstLoginTour({
    root,
    account: () => (v3Enabled() && state.authed && state.account?.userId ? accountStateKey() : ''),
    platform: () => (window.__qlwPackagedFrontend ? 'app' : 'web'),
    route: () => state.view,
    ready: () =>
      !state.v3Booting && !state.startupError && state.catalogLoaded && document.body.dataset.view === state.view,
    navigate,
    locate: (route) => locateTourRoute(route, state.v3Catalog ?? [], state.currentId),
    request,
  });
};

export const syncFirstLoginTour = (): void => firstLoginTour?.sync();
