// Where the learner stands in the learning centre: tab, scope and round, the place on each of their pages, and the
// way back from a course. It all belongs to one account, and only the tab is kept on the device.

import { findAll, findByAttribute, focusQuietly, jumpTo } from '../../core/elements';
import { go, type RouteEntry } from '../../core/routing/router';
import { readHash } from '../../core/routing/routes';
import { state } from '../../core/state';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import { recordKey } from '../../core/storage/storage_keys';
import { fillArchive } from './review_archive';

export type LearningTab = 'courses' | 'review';

export const COURSES_PER_PAGE = 8;
export const SCOPE_SELECTOR = '[data-learning-review-scope]';
const FRAME = '[data-learning-center]';

interface LearningPosition {
  top: number;
  /** The keys of the open disclosures. */
  open: string[];
  focusId: string;
  focusScope: boolean;
  practice: boolean;
}

interface LearningCenterUI {
  owner: string;
  tab: LearningTab;
  /** A course id, `UNLINKED_REVIEW`, or empty for all courses. */
  scope: string;
  /** Whether the review shows its round instead of the preview. */
  practice: boolean;
  /** How many rows each list of courses shows. */
  limit: number;
  /** By `learningPositionKey`. */
  positions: Map<string, LearningPosition>;
  /** The course that was opened from the centre, and the centre's address at that moment. */
  returnTo: { courseId: string; hash: string } | null;
  /** The control that has caused the coming route change, and gets the focus back after it. */
  focusOnArrival: 'tab' | 'scope' | null;
}

const startOfCentre = (owner: string, tab: LearningTab): LearningCenterUI => ({
  owner,
  tab,
  scope: '',
  practice: false,
  limit: COURSES_PER_PAGE,
  positions: new Map(),
  returnTo: null,
  focusOnArrival: null,
});

export const learningCenterUI = startOfCentre('', 'courses');

const tabKey = (owner: string) => recordKey('qlwLearningCenterTabV1', owner);

export const ensureLearningCenterOwner = (): void => {
  const owner = state.account?.userId || state.account?.phone || '';
  if (owner === learningCenterUI.owner) return;
  const tab = deviceStorage().getItem(tabKey(owner)) === 'review' ? 'review' : 'courses';
  Object.assign(learningCenterUI, startOfCentre(owner, tab));
};

const rememberLearningTab = (tab: LearningTab): void => {
  learningCenterUI.tab = tab;
  tryStore(deviceStorage(), tabKey(learningCenterUI.owner), tab);
};

export const isLearningCenterView = (view = state.view): boolean => view === 'learning' || view === 'review';

export const learningPositionKey = (): string => `${learningCenterUI.tab}:${learningCenterUI.scope}`;

/** Undefined on the hub, which has no frame, and while the page still shows another tab or scope. */
const shownFrame = (): HTMLElement | undefined => {
  const frame = document.querySelector<HTMLElement>(FRAME);
  return frame && isLearningCenterView() && frame.dataset.learningKey === learningPositionKey() ? frame : undefined;
};

const disclosureKey = ({ id, dataset }: HTMLElement): string =>
  dataset.learningDisclosure ?? dataset.reviewDetails ?? id;

export const openDisclosures = (root: ParentNode): string[] => findAll(root, 'details[open]').map(disclosureKey);

export const reopenDisclosures = (root: ParentNode, keys: readonly string[]): void => {
  for (const disclosure of findAll<HTMLDetailsElement>(root, 'details')) {
    disclosure.open = keys.includes(disclosureKey(disclosure));
    fillArchive(disclosure);
  }
};

export const captureLearningPosition = (): LearningPosition | undefined => {
  const frame = shownFrame();
  if (!frame) return undefined;
  const focused = frame.querySelector(':focus');
  const position = {
    top: window.scrollY,
    open: openDisclosures(frame),
    focusId: focused?.id ?? '',
    focusScope: focused?.matches(SCOPE_SELECTOR) ?? false,
    practice: learningCenterUI.practice,
  };
  learningCenterUI.positions.set(learningPositionKey(), position);
  return position;
};

export const restoreLearningPosition = (position: LearningPosition | undefined): void => {
  const frame = shownFrame();
  if (!position || !frame) return;
  reopenDisclosures(frame, position.open);
  focusQuietly(findByAttribute(frame, 'id', position.focusId));
  if (position.focusScope) focusQuietly(frame.querySelector<HTMLElement>(SCOPE_SELECTOR));
  // Scrolling makes the browser lay out the page at once. A page that is to stand at its top can do without.
  if (position.top > 0) jumpTo(position.top);
};

const decodeScope = (id: string): string => {
  try {
    return decodeURIComponent(id);
  } catch {
    return '';
  }
};

/** Called when a route has been read. The previous screen is still there, so its place can be noted. */
export const followLearningRoute = ({ view, id, previousView }: RouteEntry): void => {
  const ui = learningCenterUI;
  captureLearningPosition();
  if (view !== 'learn' && previousView === 'learn') state.pendingJournalReview = null;
  if (view === 'learn' && previousView !== 'learn' && !isLearningCenterView(previousView)) ui.returnTo = null;
  // A visitor's request for a review lapses at the sign-in screen.
  if (!state.authed) state.pendingHomeReview = undefined;
  ensureLearningCenterOwner();
  if (!isLearningCenterView(view)) return;

  const tab = view === 'review' ? view : id;
  if (tab === 'courses' || tab === 'review') rememberLearningTab(tab);
  if (view === 'review') ui.scope = decodeScope(id);
  if (ui.tab === 'courses') ui.scope = '';
  ui.practice = Boolean(state.pendingHomeReview ?? ui.positions.get(learningPositionKey())?.practice);
};

/** Call it when the screen of a new route has been drawn. */
export const resumeLearningPosition = (): void => {
  const ui = learningCenterUI;
  const control = ui.focusOnArrival === 'tab' ? '[role="tab"][aria-selected="true"]' : SCOPE_SELECTOR;
  restoreLearningPosition(ui.positions.get(learningPositionKey()));
  if (ui.focusOnArrival) focusQuietly(shownFrame()?.querySelector<HTMLElement>(control));
  ui.focusOnArrival = null;
};

export const rememberLearningReturn = (courseId: string): void => {
  if (isLearningCenterView()) learningCenterUI.returnTo = { courseId, hash: location.hash };
};

export const returnsToLearning = (courseId: string): boolean => learningCenterUI.returnTo?.courseId === courseId;

/** Brings back the round, the open cards and the scroll position that were noted on leaving. */
export const returnToLearning = (): void => {
  const { view, id } = readHash(learningCenterUI.returnTo?.hash ?? 'review');
  go(view, id);
};
