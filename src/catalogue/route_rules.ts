// What the router has to know about the catalogue: the routes that lead elsewhere, and the course to begin with.

import { replaceHash } from '../core/routing/page_address';
import type { RouteRules } from '../core/routing/router';
import type { RouteInfo } from '../core/routing/routes';
import { state } from '../core/state';
import { publishedMagazineCourse, resetDiscoveryGroup } from './discovery/discovery_rules';
import { summitRoute } from './edition_scope';
import { sortCourses } from './legacy_library';

/** Older links still name the magazine's own pages, and listening as a study mode. */
const currentForm = (route: RouteInfo): RouteInfo => {
  if (route.view === 'magazines') return { ...route, view: 'library', id: 'magazine' };
  const issue = route.view === 'magazine' && publishedMagazineCourse(state.v3Catalog, route.id);
  if (issue) return { ...route, view: 'watch', id: issue.id };
  return route.view === 'watch' && route.studyMode === 'audio' ? { ...route, view: 'bedtime' } : route;
};

const rewrite = (asked: RouteInfo): RouteInfo => {
  const route = currentForm(asked);
  if (route.view === 'library' && route.id === 'magazine') {
    state.v3Library = resetDiscoveryGroup({}, 'magazine');
    state.v3Timeline = {};
  }
  return { ...route, ...summitRoute(route.view, route.id, state.v3Catalog) };
};

/**
 * Call it when the library is left. The magazine's address would choose that group again for a learner who comes back.
 */
export const forgetMagazineRoute = (): void => {
  if (location.hash === '#library/magazine') replaceHash('library');
};

export const catalogueRouteRules: RouteRules = { rewrite, firstCourseId: () => sortCourses()[0]?.id ?? '' };
