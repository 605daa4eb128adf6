// The word page with its workshop. It is created once, and keeps its state when it is mounted again.

import { createLifetime, createSlot } from '../core/lifetime';
import { isOneOf } from '../core/values/outside';
import { listenToPage } from './page/page_input';
import { blank, openSection, queueEntry, wordsOf, type Page, type VocabularyFeatureOptions } from './page/page_state';
import { createPageSurface, type PageSurface } from './page/page_surface';
import { pageView } from './page/page_view';
import { syncBox } from './page/sync_box';
import { restoreGroup } from './page/training_group';
import { followScreens } from './page/way_back';
import { notes, wordContent } from './page/word_content';
import { createWordWorkshop } from './workshop/workshop';

/** Milliseconds. Words may fall due while the page is open. */
const REDRAW_EVERY = 30_000;

/**
 * Mounting and detaching bring the screen and its listeners in and out, while the page state and
 * the workshop live on in the closure of createVocabularyFeature. A word set begun before detach
 * is therefore still there after the next mount.
 */
export interface VocabularyFeature {
  mount: (root: HTMLElement) => void;
  detach: () => void;
  /** This and the next two functions prepare the page. The caller then navigates to it. */
  enter: (mode: string) => void;
  restoreFromSource: () => void;
  openVideoPack: (courseId: string) => void;
  /** Call it when the cards, the journal or its status have changed. */
  refresh: () => void;
}

/**
 * Called at the start of a render and before the entering functions do their work. If the account
 * has changed, page.ui is replaced by a new object, not emptied, so a reference to the old ui
 * taken before this call is stale. restoreGroup comes last, because a blank ui set after it would
 * discard whatever it had put there.
 */
const syncOwner = (page: Page): void => {
  const { owner } = page.options.getData();
  page.workshop.syncOwner();
  if (owner === page.ui.owner) return;
  page.ui = blank(owner);
  restoreGroup(page);
};

/**
 * A queued entry waits here until the data is ready, since a render before that leaves it in
 * place. It is cleared before it is handled, so a second render cannot run it twice. If a session
 * is still short of its report, the entry is dropped and that session is resumed instead.
 */
const consumeEntry = ({ ui, options, workshop }: Page): void => {
  const { entry, session } = ui;
  if (!entry || !options.getData().ready) return;
  ui.entry = undefined;
  if (!session || session.stage === 'report') workshop.enter(entry);
  else Object.assign(ui, { paused: false, message: '继续上次未完成的小组。' });
};

/**
 * Learning and review are queued, because they need loaded data, and consumeEntry picks them up in
 * a later render. The plain sections open at once. A mode that is in neither list and is not
 * 'tools' changes nothing.
 */
const enter = (page: Page, mode: string): void => {
  if (isOneOf(['learn', 'review'] as const, mode)) queueEntry(page, mode);
  else if (isOneOf(['home', 'list', 'lookup'] as const, mode)) openSection(page, mode);
  else if (mode === 'tools') {
    openSection(page, 'home');
    page.workshop.openTools();
  }
};

export const createVocabularyFeature = (options: VocabularyFeatureOptions): VocabularyFeature => {
  const mounted = createSlot();
  let surface: PageSurface | undefined;
  let showScreens: ReturnType<typeof followScreens>;
  /** The cards and their state at the last redraw. */
  let drawn: { cards: unknown; loading: boolean } | undefined;

  // The order counts: the owner is settled first, then the workshop catches up with the journal,
  // then a waiting entry is consumed. Each step may change what is drawn, so page.ui is read only
  // after them. Without a surface, as after detach, the call does nothing.
  const render = () => {
    if (!surface) return;
    syncOwner(page);
    workshop.followRecords();
    consumeEntry(page);
    const { session, paused } = page.ui;
    const inGroup = !!session && !paused;
    const words = wordsOf(page);
    drawn = { cards: words.cards, loading: words.loading };
    document.body.dataset.wordFocus = String(workshop.active() || inGroup);
    surface.draw(pageView(page, words));
    const { section, detail } = page.ui;
    // Passes the number of screens above the home section, from 0 to 2. The list with a word's
    // detail open gives 2, the home section with the workshop open gives 1, and the bare home
    // section gives 0.
    showScreens([section !== 'home', workshop.isOpen() || inGroup || detail !== ''].filter(Boolean).length);
  };

  const workshop = createWordWorkshop({
    ...options,
    render,
    // The arrow function delays the reading of `page`, which is declared after the workshop and
    // would throw if it were read here directly.
    wordContent: (row, shown) => wordContent(page, row, shown),
    notes,
  });
  const page: Page = { options, ui: blank(''), workshop, render };

  const isIdle = () => !workshop.active() && !page.ui.session && !surface?.isTypedIn();

  // Decides how much a change of data may redraw. While the learner is typing or in a set, a full
  // render could disturb them, so then just the sync box is drawn. A waiting entry, newly arrived
  // cards or journal changes that the workshop has to follow still force a full render.
  const paintSync = () => {
    if (!surface) return;
    const data = options.getData();
    // After a reload, the set is drawn before the cards have come.
    const cardsHaveCome = data.cards !== drawn?.cards || data.loading !== drawn.loading;
    if (page.ui.entry || cardsHaveCome || isIdle() || workshop.followRecords()) render();
    else surface.drawSyncBox(syncBox(data));
  };

  const mount = (root: HTMLElement) => {
    const lifetime = createLifetime();
    // Held before the surface is assigned. The cleanup below sets `surface` to undefined, so if an
    // earlier mount ended any later, it would wipe out the new one.
    mounted.hold(lifetime.end);
    surface = createPageSurface(root, lifetime);
    showScreens = followScreens(root, lifetime);
    document.body.dataset.vocabularyPage = '';
    listenToPage(page, root, lifetime);
    lifetime.every(REDRAW_EVERY, () => isIdle() && render());
    lifetime.listen(window, 'pagehide', workshop.stop);
    lifetime.listen(window, 'qlw:media-interrupted', () => {
      workshop.interrupt();
      render();
    });
    lifetime.listen(window, 'bcn:speech-stopped', () => workshop.silenced() && render());
    lifetime.listen(window, 'storage', () => workshop.followOtherTabs() && render());
    lifetime.add(() => {
      surface = undefined;
      workshop.stop();
      delete document.body.dataset.vocabularyPage;
      delete document.body.dataset.wordFocus;
    });
    // Storage events are not heard while the page is detached, so changes made by other tabs are
    // caught up with before the first draw.
    workshop.followOtherTabs();
    render();
  };

  // Settles the account before the work runs. Otherwise an entry queued on the previous account's
  // ui would be lost when the next render replaced that ui.
  const forCurrentOwner =
    <Details extends unknown[]>(work: (...details: Details) => void) =>
    (...details: Details) => {
      syncOwner(page);
      work(...details);
    };

  return {
    mount,
    detach: mounted.clear,
    enter: forCurrentOwner((mode: string) => enter(page, mode)),
    restoreFromSource: forCurrentOwner(workshop.restoreFromSource),
    openVideoPack: forCurrentOwner((courseId: string) => {
      Object.assign(page.ui, { section: 'home', detail: '' });
      workshop.openVideoPack(courseId);
    }),
    refresh: paintSync,
  };
};
