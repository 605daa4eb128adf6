// What the controls of the discovery page do. Most change the filters or the timeline record and draw the page again.

import { isMonth } from '../../core/values/beijing_days';
import type { ClickRule } from '../../core/clicks';
import { disable } from '../../core/controls';
import { catalogCourse } from '../../core/learning/courses';
import { closestTo, findAll, findByAttribute, focusIsLost, focusQuietly } from '../../core/elements';
import { listen } from '../../core/lifetime';
import { isOneOf } from '../../core/values/outside';
import { trySaveLocal } from '../../core/storage/persistence';
import { preferenceChoices } from '../../core/storage/preferences';
import { forgetPlace } from '../../core/routing/places';
import { go } from '../../core/routing/router';
import { focusScreenTitle } from '../../core/shell/focus';
import { render } from '../../core/signals';
import { state } from '../../core/state';
import { BROWSE_SORTS, prepareBrowseSearch } from './browse';
import { coverLoadMarker, discoveryCoverError, openCoursePreview } from '../cards/course_card';
import { showLegacyLayout } from '../legacy/input';
import {
  currentV3LibraryFilters,
  PAGE_SIZE,
  resetDiscoveryGroup,
  resetDiscoverySection,
  type DiscoveryTimeline,
} from './discovery_rules';
import type { FilterKey } from './filter_controls';

const MORE_CARDS = 24;
const FILTER_PANEL = '.v3-browse-filters';
const SEARCH_FIELD = '[data-v3-search-form] [name="query"]';

/** Asks for the catalogue. With `force`, the new one has been drawn when the promise settles. */
export type RefreshCatalog = (request?: { force?: boolean }) => Promise<void>;

const redrawWith = (changes: DiscoveryTimeline): void => {
  state.v3Timeline = { ...state.v3Timeline, ...changes };
  render();
};

const focusInView = (control: HTMLElement | null | undefined): void => {
  focusQuietly(control);
  control?.scrollIntoView({ block: 'nearest' });
};

const layoutButton = (layout: string) => findByAttribute(document, 'data-library-layout', layout);

const closeDiscoveryTools = (): void => {
  document.querySelector(FILTER_PANEL)?.removeAttribute('open');
  currentV3LibraryFilters().toolsOpen = false;
};

const chooseLayout = (asked: string | undefined, refreshCatalog: RefreshCatalog): void => {
  const layout = isOneOf(preferenceChoices.libraryLayout, asked) ? asked : 'grid';
  state.libraryLayout = layout;
  trySaveLocal();
  if (!document.querySelector('.v3-discovery-panel')) {
    showLegacyLayout();
    focusQuietly(layoutButton(layout));
  } else if (layout === 'timeline') {
    redrawWith({ date: '', limit: PAGE_SIZE });
    focusInView(layoutButton(layout));
    void refreshCatalog();
  } else {
    render();
    focusQuietly(layoutButton(layout));
  }
};

/** The toolbar above the results. */
export const discoveryClickRules = (refreshCatalog: RefreshCatalog): ClickRule[] => [
  {
    name: 'unlearned-toggle',
    selector: '[data-v3-unlearned-toggle]',
    act: () => redrawWith({ unlearned: !state.v3Timeline?.unlearned }),
  },
  {
    name: 'library-layout',
    selector: '[data-library-layout]',
    act: (control) => chooseLayout(control.dataset.libraryLayout, refreshCatalog),
  },
];

const clearFilters = (): void => {
  state.v3Library = {};
  redrawWith({ date: '', limit: PAGE_SIZE, unlearned: false });
};

const openSlowEnglish = (): void => {
  state.v3Library = resetDiscoverySection({}, 'slow');
  state.v3Timeline = {};
  // The library was left at a place in another list.
  forgetPlace('#library');
  go('library');
};

const chooseGroup = ({ v3Group = '' }: DOMStringMap): void => {
  state.v3Library = resetDiscoveryGroup(currentV3LibraryFilters(), v3Group);
  redrawWith({ limit: PAGE_SIZE });
};

const togglePrograms = (): void => {
  const filters = currentV3LibraryFilters();
  filters.programsExpanded = !filters.programsExpanded;
  render();
};

const setFilter = ({ v3FilterKey: key, v3FilterValue: value = '' }: DOMStringMap): void => {
  if (!isOneOf<FilterKey>(['query', 'level', 'program'], key)) return;
  const filters = currentV3LibraryFilters();
  state.v3Library = key === 'level' ? resetDiscoverySection(filters, value) : { ...filters, [key]: value };
  closeDiscoveryTools();
  redrawWith({ limit: PAGE_SIZE });
};

/** The day's header counts all of its episodes, so no filter may hide one. */
const openDay = ({ v3DayOpen: date = '' }: DOMStringMap): void => {
  state.v3Library = {};
  redrawWith({ date, month: date.slice(0, 7), unlearned: false });
  focusInView(document.querySelector<HTMLElement>('[data-v3-day-back]'));
};

const leaveDay = (): void => {
  redrawWith({ date: '' });
  focusInView(layoutButton('timeline'));
};

/** The focus goes to the first new card, so that the keyboard need not pass all cards again. */
const showMore = (): void => {
  const shown = findAll(document, '.v3-course').length;
  redrawWith({ limit: (state.v3Timeline?.limit ?? PAGE_SIZE) + MORE_CARDS });
  focusQuietly(findAll(document, '.v3-course .v3-cover')[shown]);
};

const toggleCalendar = (): void => {
  currentV3LibraryFilters().toolsOpen = true;
  redrawWith({ calendarExpanded: !state.v3Timeline?.calendarExpanded });
};

const filterClicks: Record<string, (data: DOMStringMap) => void> = {
  '[data-v3-clear-filters]': clearFilters,
  '[data-summit-slow]': openSlowEnglish,
  '[data-v3-group]': chooseGroup,
  '[data-v3-programs-more]': togglePrograms,
  '[data-v3-filter-key]': setFilter,
  '[data-v3-day-open]': openDay,
  '[data-v3-day-back]': leaveDay,
  '[data-v3-date]': ({ v3Date: date }) => redrawWith(date ? { date, month: date.slice(0, 7) } : { date: '' }),
  '[data-v3-more]': showMore,
  '[data-v3-calendar-toggle]': toggleCalendar,
  '[data-v3-browse-retry]': () => location.reload(),
};

const followFilterPanel = (event: Event): void => {
  const panel = document.querySelector<HTMLDetailsElement>(FILTER_PANEL);
  if (!panel) return;
  // The toggle event comes a task later, and a redraw in between would shut the panel again.
  if (closestTo(event, `${FILTER_PANEL} > summary`)) currentV3LibraryFilters().toolsOpen = !panel.open;
  else if (!closestTo(event, '.v3-discover-actions')) closeDiscoveryTools();
};

const refreshOnRequest = async (button: HTMLButtonElement, refreshCatalog: RefreshCatalog): Promise<void> => {
  if (button.disabled) return;
  const enable = disable(button);
  button.textContent = '正在更新…';
  await refreshCatalog({ force: true });
  button.textContent = '刷新节目';
  enable();
  // Once the page has its programmes, the button is gone.
  if (!button.isConnected && focusIsLost()) focusScreenTitle();
};

const discoveryToolsClick = (app: HTMLElement, refreshCatalog: RefreshCatalog, event: Event): void => {
  const title = closestTo(event, '[data-v3-course-preview]');
  const previewed = title && catalogCourse(title.dataset.v3CoursePreview ?? '');
  if (previewed) return openCoursePreview(app, previewed, title);

  const refreshButton = closestTo<HTMLButtonElement>(event, '[data-v3-catalog-refresh]');
  if (refreshButton) return void refreshOnRequest(refreshButton, refreshCatalog);

  followFilterPanel(event);
  for (const [selector, act] of Object.entries(filterClicks)) {
    const control = closestTo(event, selector);
    if (!control) continue;
    act(control.dataset);
    // The button that removes a filter is removed with it.
    if (focusIsLost()) focusQuietly(document.querySelector<HTMLElement>('[data-v3-group][aria-pressed="true"]'));
    return;
  }
};

const discoveryToolsChange = (event: Event): void => {
  const sort = closestTo<HTMLSelectElement>(event, '[data-v3-library-sort]')?.value;
  if (isOneOf(BROWSE_SORTS, sort)) {
    state.v3Library = { ...state.v3Library, sort, toolsOpen: true };
    render();
  }
  const month = closestTo<HTMLInputElement>(event, '[data-v3-month]')?.value;
  if (month !== undefined) redrawWith(isMonth(month) ? { month, date: '' } : {});
};

const discoveryToolsToggle = ({ target }: Event): void => {
  if (target instanceof HTMLDetailsElement && target.isConnected && target.matches(FILTER_PANEL)) {
    currentV3LibraryFilters().toolsOpen = target.open;
  }
};

/** Notes the text of the search field without a redraw, so that a later redraw or a visit elsewhere keeps it. */
export const keepTypedSearch = (): void => {
  const field = document.querySelector<HTMLInputElement>(SEARCH_FIELD);
  if (field) currentV3LibraryFilters().query = field.value;
};

/** Prepares the search while the learner begins to type. */
const expectSearch = (event: Event): void => {
  if (closestTo(event, SEARCH_FIELD)) prepareBrowseSearch(state.v3Catalog ?? []);
};

const discoverySearchSubmit = (event: Event): void => {
  if (!closestTo(event, '[data-v3-search-form]')) return;
  event.preventDefault();
  // Without the focus, the on-screen keyboard closes and shows the results.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  keepTypedSearch();
  render();
  focusQuietly(document.querySelector<HTMLElement>('.v3-course .v3-cover, .v3-empty button'));
};

/** The listeners stay as long as the page. A click has to reach the app's click chain before them. */
export const listenToDiscovery = (app: HTMLElement, refreshCatalog: RefreshCatalog): void => {
  listen(app, 'click', (event) => discoveryToolsClick(app, refreshCatalog, event));
  listen(app, 'change', discoveryToolsChange);
  listen(app, 'focusin', expectSearch);
  listen(app, 'input', keepTypedSearch);
  listen(app, 'submit', discoverySearchSubmit);
  // These events do not bubble.
  listen(app, 'load', coverLoadMarker, { capture: true });
  listen(app, 'error', discoveryCoverError, { capture: true });
  listen(app, 'toggle', discoveryToolsToggle, { capture: true });
};
