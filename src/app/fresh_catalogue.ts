// The main page's one catalogue refresher, and the redraw after a change, which waits until the learner is idle.

import { createCatalogRefresh, isSameCatalog, mergeCatalogRefresh, reuseUnchanged } from '../catalogue/catalog_refresh';
import type { CatalogPayload } from '../catalogue/course';
import type { RefreshCatalog } from '../catalogue/discovery/input';
import { PRODUCT_SCOPE, summitCatalog } from '../catalogue/edition_scope';
import { loadTranscriptIndex } from '../catalogue/transcripts/transcript_index';
import { v3Enabled } from '../core/shell/appearance';
import { pageIsShown, renderIfShown, renderWhenIdle } from '../core/shell/idle_redraw';
import { deviceHeaders } from '../core/session/device';
import { catalogCourse } from '../core/learning/courses';
import { isCurrentOwner, ownerMark, rememberOwner, type OwnerMark } from '../core/late_answers';
import { accountStateKey, browserLearnerId } from '../core/session/learner_scope';
import { pageMayWork } from '../core/storage/restore_guard';
import { state } from '../core/state';
import { fetchJsonPayload, uncachedRequest } from '../core/session/transport';
import { startActionPlan } from '../plans/current_plan';
import { bedtimePlaysOn } from '../source_player/bedtime/host';
import { restoreScopedPlaybackRecords } from '../source_player/playback_progress';
import { vocabularyFeature } from '../vocabulary/word_page';

/** The owner of the catalogue in the state. */
let appliedFor: OwnerMark | undefined;

/** A redraw would disturb what plays, and clear the learner's search in the plan. */
const newerCanWait = (): boolean =>
  state.view === 'my-plan' || document.querySelector('[data-source-player]') !== null || bedtimePlaysOn();

/** Only newer courses can wait. Without any, the learner is waiting for them. */
const drawWhenIdle = (hadCourses = true): void => {
  renderWhenIdle('courses', hadCourses ? newerCanWait : undefined);
  if (hadCourses) return;
  // Until now the player has said that it waits, or that there is no such episode.
  renderWhenIdle('watch');
  // The word page leaves a practice that has begun as it is.
  vocabularyFeature().refresh();
};

const refreshTranscripts = async (): Promise<void> => {
  const sameOwner = rememberOwner();
  await loadTranscriptIndex();
  if (sameOwner()) drawWhenIdle();
};

const applyCatalog = (payload: CatalogPayload): void => {
  const held = { courses: state.v3Catalog ?? [], events: state.v3Events ?? [], sync: state.v3CatalogSync };
  const sameOwner = appliedFor && isCurrentOwner(appliedFor);
  const merged = mergeCatalogRefresh(sameOwner ? held : undefined, summitCatalog(payload), state.authed);
  const next = reuseUnchanged(held, merged);
  const lackedOpened = !catalogCourse(state.currentId);
  appliedFor = ownerMark();
  state.v3CatalogSync = next.sync;
  if (state.v3Catalog && !state.v3Error && isSameCatalog(held, next)) return;

  state.v3Catalog = next.courses;
  state.v3Events = next.events;
  state.v3Error = false;
  restoreScopedPlaybackRecords();
  // The start makes the plan itself, from the catalogue that comes first.
  if (!state.v3Booting) startActionPlan();
  drawWhenIdle(held.courses.length > 0);
  // The player's page has said that there is no such episode.
  if (lackedOpened && catalogCourse(state.currentId)) renderWhenIdle('watch', newerCanWait);
  if (state.authed && next.sync?.status === 'current') void refreshTranscripts();
};

const noteFailure = (): void => {
  const hasCourses = Boolean(state.v3Catalog?.length);
  if (!hasCourses) state.v3Error = true;
  state.v3CatalogSync = { ...state.v3CatalogSync, status: 'unavailable' };
  drawWhenIdle(hasCourses);
};

export const catalogFreshness = createCatalogRefresh({
  read: ({ force, signal }) =>
    fetchJsonPayload(`/api/v3/catalog?product=${PRODUCT_SCOPE}${force ? '&refresh=1' : ''}`, {
      ...uncachedRequest(deviceHeaders()),
      signal,
    }),
  apply: applyCatalog,
  fail: noteFailure,
  scope: () => JSON.stringify([state.authed ? accountStateKey() : 'anonymous', browserLearnerId()]),
  // A server on the same device needs no network.
  online: () => location.hostname === '127.0.0.1' || navigator.onLine,
  active: () => v3Enabled() && pageIsShown() && pageMayWork(),
});

export const refreshCatalog: RefreshCatalog = async (request) => {
  await catalogFreshness.refresh(request);
  // The learner has asked for the list, so it is drawn even if something plays over the library.
  if (request?.force) renderIfShown('library', 'timeline');
};
