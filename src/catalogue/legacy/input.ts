// What the controls of the legacy library do. A control that redraws the page gets the focus back afterwards.

import type { ClickRule } from '../../core/clicks';
import { showAttribute } from '../../core/controls';
import { findAll, findByAttribute, focusQuietly } from '../../core/elements';
import { listen } from '../../core/lifetime';
import { updateMarkup } from '../../core/markup_update';
import { hasKey } from '../../core/values/outside';
import { render } from '../../core/signals';
import { state, type AppState } from '../../core/state';
import { allTopicsLabel } from '../legacy_library';
import { filterFields } from './filter_controls';
import { unfilteredLibrary, visibleLibraryCourses } from './filtering';
import { learningScene } from './learning_scenes';
import { LIBRARY_PAGE_SIZE, renderLibraryCourseList, renderLibraryResultCount } from './page';

/**
 * Both selectors must match what the page draws. If they don't, the loops below find nothing and
 * the results silently stay as they were.
 */
const LIST = '.library-course-list';
const RESULTS_BAR = '.product-results';

/**
 * The order matters: the page is drawn from the changed state, and only then is the control looked
 * up. The redraw may have replaced the element that was pressed, so it is found again by attribute
 * and value.
 */
const redrawWith = (changes: Partial<AppState>, attribute: string, value: string): void => {
  Object.assign(state, changes);
  render();
  focusQuietly(findByAttribute(document, attribute, value));
};

/** Only writes the results anew. The search field keeps its caret, and cards that are still found stay. */
const refillResults = (): void => {
  // Worked out once, so the list and the count above it speak of the same courses.
  const courses = visibleLibraryCourses();
  for (const list of findAll(document, LIST)) updateMarkup(list, renderLibraryCourseList(courses));
  for (const bar of findAll(document, RESULTS_BAR)) updateMarkup(bar, renderLibraryResultCount(courses));
};

/**
 * `shown` is read before the count grows, so it is also the index of the first new card: with 24
 * shown, the count becomes 48 and the focus goes to index 24, the 25th card. The count grows by
 * whole pages even when fewer courses are left.
 */
const showMore = (): void => {
  const shown = state.libraryVisibleCount ?? LIBRARY_PAGE_SIZE;
  state.libraryVisibleCount = shown + LIBRARY_PAGE_SIZE;
  refillResults();
  focusQuietly(findAll(document, '.v4-course-open')[shown]);
};

/**
 * Serves the entries of the programme fold and the chip that ends the choice, whose empty value
 * becomes `all`. Choosing a programme also lifts the topic and the fine category, which could
 * otherwise hide some of its courses. The search text and the other filters stay.
 */
const chooseProgramme = ({ dataset }: HTMLElement): void => {
  state.sourceFilter = dataset.v4Program || 'all';
  if (state.sourceFilter !== 'all') Object.assign(state, { topic: allTopicsLabel, libraryCategory: 'all' });
  render();
  // Looked up after `render`, so that it is the bar now on the page. Its first button takes the
  // focus.
  const bar = document.querySelector(RESULTS_BAR);
  bar?.scrollIntoView({ block: 'start' });
  focusQuietly(bar?.querySelector('button'));
};

/** For a row of chips: `changesFor` gives what the value of the pressed one does to the state. */
const chips = (attribute: string, changesFor: (value: string) => Partial<AppState>): Omit<ClickRule, 'name'> => ({
  selector: `[${attribute}]`,
  // The value is read before the redraw and then serves twice: to change the state and to find the
  // same chip again.
  act: (control) => {
    const value = control.getAttribute(attribute) ?? '';
    redrawWith(changesFor(value), attribute, value);
  },
});

export const legacyLibraryRules: ClickRule[] = [
  { name: 'library-more', selector: '[data-library-more]', act: showMore },
  { name: 'library-programme', selector: '[data-v4-program]', act: chooseProgramme },
  {
    name: 'library-reset',
    selector: '[data-product-reset-filters]',
    // `unfilteredLibrary` includes the group, so this also ends the choice of today's courses. The
    // learning scene, the layout and the open folds aren't part of it and stay.
    act: () => redrawWith(unfilteredLibrary, 'id', 'searchInput'),
  },
  {
    name: 'library-group',
    ...chips('data-v4-library-group', (group) => ({ libraryGroup: group === 'today' ? group : 'all' })),
  },
  { name: 'learning-scene', ...chips('data-product-scene', (scene) => ({ libraryScene: learningScene(scene).id })) },
  {
    name: 'library-topic',
    ...chips('data-topic', (topic) => ({
      topic,
      libraryCategory: 'all',
      sourceFilter: 'all',
      query: '',
    })),
  },
  {
    name: 'library-channel',
    ...chips('data-source-filter', (channel) => ({ sourceFilter: channel || 'all', query: '' })),
  },
];

/** Keeps the cards, with whatever the learner has opened in them. */
export const showLegacyLayout = (): void => {
  // Only the attribute changes here; the cards themselves aren't written anew.
  for (const list of findAll(document, LIST)) list.dataset.layout = state.libraryLayout;
  for (const button of findAll(document, '[data-library-layout]')) {
    showAttribute(button, 'aria-pressed', button.dataset.libraryLayout === state.libraryLayout);
  }
};

/**
 * The listener hears every input event in the app, so all but those of the search field are let
 * pass. The text is stored as typed, because the filtering trims it and ignores case itself.
 */
const followSearch = ({ target }: Event): void => {
  if (!(target instanceof HTMLInputElement) || target.id !== 'searchInput') return;
  state.query = target.value;
  refillResults();
};

const followSelect = ({ target }: Event): void => {
  if (!(target instanceof HTMLSelectElement)) return;
  const { id, value, dataset } = target;
  const kind = dataset.libraryFilter ?? '';
  // A new fine category also lifts the channel, so a channel chosen earlier doesn't narrow it
  // further. A select that is neither this one nor named in `filterFields` changes nothing.
  if (id === 'libraryCategory') redrawWith({ libraryCategory: value, sourceFilter: 'all' }, 'id', id);
  else if (hasKey(filterFields, kind)) redrawWith({ [filterFields[kind]]: value }, 'data-library-filter', kind);
};

/**
 * Stores whether a fold is open without drawing anything, since the browser has already opened or
 * closed it. An element no longer on the page is ignored, so it can't overwrite the state of the
 * one that took its place.
 */
const followDisclosure = ({ target }: Event): void => {
  if (!(target instanceof HTMLDetailsElement) || !target.isConnected) return;
  if (target.matches('.zerin-library-filter')) state.libraryToolsOpen = target.open;
  if (target.matches('.v4-programmes')) state.libraryProgrammesOpen = target.open;
};

/** The listeners stay as long as the page. */
export const listenToLegacyLibrary = (app: HTMLElement): void => {
  listen(app, 'input', followSearch);
  listen(app, 'change', followSelect);
  // `toggle` doesn't bubble, so the app hears it only in the capture phase. The other two events
  // bubble and need no option.
  listen(app, 'toggle', followDisclosure, { capture: true });
};
