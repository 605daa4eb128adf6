// The main page's one catalogue refresher, and the redraw after a change, which waits until the learner is idle.

import { createCatalogRefresh, isSameCatalog, mergeCatalogRefresh, reuseUnchanged } from '../catalogue/catalog_refresh';
import type { CatalogPayload } from '../catalogue/course';
import type { RefreshCatalog } from '../catalogue/discovery/input';
import { PRODUCT_SCOPE, summitCatalog } from '../catalogue/edition_scope';
import { loadTranscriptIndex } from '../catalogue/transcript_index';
import { v3Enabled } from '../core/shell/appearance';
import { deviceHeaders } from '../core/session/device';
import { closestTo, isEditing, jumpTo } from '../core/elements';
import { isCurrentOwner, ownerMark, rememberOwner, type OwnerMark } from '../core/late_answers';
import { accountStateKey, browserLearnerId } from '../core/session/learner_scope';
import { after, every, listen, nextFrame } from '../core/lifetime';
import { pageMayWork } from '../core/storage/restore_guard';
import type { View } from '../core/routing/routes';
import { render } from '../core/signals';
import { state } from '../core/state';
import { fetchJsonPayload, uncachedRequest } from '../core/session/transport';
import { restoreScopedPlaybackRecords } from '../source_player/playback_progress';

const FLUSH_EVERY = 10_000;

const listViews: View[] = [
  'home',
  'library',
  'timeline',
  'transcripts',
  'transcript',
  'paths',
  'path',
  'levels',
  'level-route',
  'learning',
];

const SIGNS_OF_USE = '[data-source-player], dialog[open], .cr-dialog, .support-overlay, .v3-theme-picker[open]';

let renderPending = false;
/** Whose catalogue the state holds. */
let appliedFor: OwnerMark | undefined;
/** The finger or mouse button that is down on the discovery page. */
let heldPointer: number | undefined;

const pageIsShown = (): boolean => !state.v3Booting && !state.startupError && !document.hidden;

const learnerIsBusy = (): boolean =>
  heldPointer !== undefined || isEditing() || state.supportOpen || document.querySelector(SIGNS_OF_USE) !== null;

/** Draws a changed catalogue if this is a good moment. Otherwise the change stays pending. */
const flushCatalogRender = (): void => {
  if (!renderPending || !pageIsShown() || !listViews.includes(state.view) || learnerIsBusy()) return;
  const { scrollY } = window;
  const { hash } = location;
  renderPending = false;
  render();
  nextFrame(() => {
    if (location.hash === hash) jumpTo(scrollY);
  });
};

const drawWhenIdle = (): void => {
  // What arrives during the start-up is part of the first view.
  renderPending = !state.v3Booting;
  flushCatalogRender();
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
  appliedFor = ownerMark();
  state.v3CatalogSync = next.sync;
  if (state.v3Catalog && !state.v3Error && isSameCatalog(held, next)) return;

  state.v3Catalog = next.courses;
  state.v3Events = next.events;
  state.v3Error = false;
  restoreScopedPlaybackRecords();
  drawWhenIdle();
  if (state.authed && next.sync?.status === 'current') void refreshTranscripts();
};

const noteFailure = (): void => {
  if (!state.v3Catalog?.length) state.v3Error = true;
  state.v3CatalogSync = { ...state.v3CatalogSync, status: 'unavailable' };
  drawWhenIdle();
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
  flushCatalogRender();
};

const followPointer = (app: HTMLElement): void => {
  const press = (event: PointerEvent) => {
    if (event.isPrimary && closestTo(event, '.v3-discovery-panel')) heldPointer = event.pointerId;
  };
  // One task later, so that the click of the same gesture still meets the markup that was pressed.
  const release = ({ pointerId }: PointerEvent) =>
    after(0, () => {
      if (heldPointer !== pointerId) return;
      heldPointer = undefined;
      flushCatalogRender();
    });
  listen(app, 'pointerdown', press, { capture: true });
  listen(window, 'pointerup pointercancel', release, { capture: true });
  listen(window, 'blur', () => (heldPointer = undefined));
};

/** Call it after the route's own listener is in place: a flush has to see the new view. */
export const keepCatalogFresh = (app: HTMLElement): void => {
  followPointer(app);
  catalogFreshness.bind(window, document);
  every(FLUSH_EVERY, flushCatalogRender);
  listen(document, 'focusout', () => after(0, flushCatalogRender));
  listen(window, 'hashchange', flushCatalogRender);
};
