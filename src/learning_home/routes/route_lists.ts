// The ten courses that a route shows. The device remembers them, so a list changes only when the learner asks.

import type { ProgressMap } from '../../core/learning/progress_merge';
import { asRecord, asTexts } from '../../core/values/outside';
import { accountStateKey, browserLearnerId } from '../../core/session/learner_scope';
import { state } from '../../core/state';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { routeCandidates, routeMembers } from './route_candidates';
import { learningRouteCatalog, routeCourseStarted, type RouteCourse } from './route_progress';
import { routesOfKind, type RouteDefinition, type RouteKind } from './route_tables';

const LIST_LENGTH = 10;

export interface RouteList {
  rows: RouteCourse[];
  ids: string[];
  /** The number of all candidates. */
  total: number;
  /** Whether an exchange would bring in a course that is not shown yet. */
  canReplace: boolean;
  /** Whether the list differs from the saved one. */
  changed: boolean;
  storageUnavailable?: true;
}

interface Selection {
  saved?: readonly string[];
  progress?: ProgressMap;
  replace?: boolean;
  limit?: number;
}

export const selectRouteList = (
  candidates: readonly RouteCourse[],
  { saved = [], progress = {}, replace = false, limit = LIST_LENGTH }: Selection = {},
): RouteList => {
  const isStarted = (course: RouteCourse) => routeCourseStarted(course, progress);
  const isFreshBeside = (shown: RouteCourse[]) => (course: RouteCourse) =>
    !shown.includes(course) && !isStarted(course);
  const byId = new Map(candidates.map((course) => [course.id, course]));
  const old = [...new Set(saved)].flatMap((id) => byId.get(id) ?? []).slice(0, limit);
  const preferred = replace ? [...old.filter(isStarted), ...candidates.filter(isFreshBeside(old))] : [];
  const rows = [...new Set([...preferred, ...old, ...candidates])].slice(0, limit);
  return {
    rows,
    ids: rows.map(({ id }) => id),
    total: candidates.length,
    canReplace: !rows.every(isStarted) && candidates.some(isFreshBeside(rows)),
    changed: rows.some((course, place) => course !== old[place]),
  };
};

const routeListKey = (owner: string, learner: string, { kind, id }: RouteDefinition) =>
  recordKey('qlwRouteListV1', [owner || 'anonymous', learner, kind, id]);

/** Lists that the storage has refused, by key. Without them the next redraw would undo an exchange. */
const unsavedLists = new Map<string, string[]>();

const audience = () => ({ age: state.v3Profile?.profile?.age ?? undefined });

export const currentLearningRouteList = (route: RouteDefinition, replace = false): RouteList => {
  const key = routeListKey(accountStateKey(), browserLearnerId(), route);
  const saved = unsavedLists.get(key) ?? readStored(deviceStorage(), key, (record) => asTexts(asRecord(record).ids));
  const candidates = learningRouteCatalog(routeCandidates(state.v3Catalog ?? [], route, audience()));
  const list = selectRouteList(candidates, { saved, progress: state.progress, replace });
  const { ids } = list;
  if (ids.length === 0 || !(list.changed || unsavedLists.has(key))) return list;

  if (tryStore(deviceStorage(), key, JSON.stringify({ ids, updatedAt: new Date().toISOString() }))) {
    unsavedLists.delete(key);
    return list;
  }
  unsavedLists.set(key, ids);
  return { ...list, storageUnavailable: true };
};

/** For a route without courses for this learner: whether older learners have some. */
export const isForOlderLearners = (route: RouteDefinition): boolean =>
  routeMembers(state.v3Catalog ?? [], route).length > 0;

/** The number of candidates, by route id. */
export const learningRouteCounts = (kind: RouteKind): Record<string, number> =>
  Object.fromEntries(
    routesOfKind(kind).map((route) => [route.id, routeMembers(state.v3Catalog ?? [], route, audience()).length]),
  );
