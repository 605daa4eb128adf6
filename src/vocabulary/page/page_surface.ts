// Puts the word page into the document. It is redrawn while it is in use, so only what differs is changed: typed text,
// open folds and a recording stay as long as the screen does.

import { findAll, focusIsLost, focusQuietly, focusSection, jumpTo } from '../../core/elements';
import { createSlot, type Lifetime } from '../../core/lifetime';
import { elementFrom, type Markup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import { mountRecorder } from '../../speaking/recording/recorder';
import { recorderView } from '../../speaking/recording/recorder_view';

const SCREEN = '.vw-page > section';

/** Where the focus goes on a new screen: to the first of these that is there. */
const NEXT_STEPS = [
  'section:not(.ws-panel):not(.vw-detail) .ws-foot > .v3-primary, .ws-turn > .v3-primary, .ws-note textarea',
  '.vw-found > .v3-secondary',
  '.ws-question button, .ws-write input',
  `${SCREEN} button:not([disabled])`,
];

export interface PageSurface {
  draw: (page: Markup) => void;
  drawSyncBox: (box: Markup) => void;
  isTypedIn: () => boolean;
}

const updateWithFolds = (element: Element, markup: Markup): void => {
  const openFolds = findAll<HTMLDetailsElement>(element, 'details[open]');
  updateMarkup(element, markup);
  for (const fold of openFolds) fold.open = true;
};

const noticeIn = (root: HTMLElement) => root.querySelector('.v3-notice');

/** On a screen longer than the phone, the message may be out of sight. */
export const revealNotice = (root: HTMLElement): void => noticeIn(root)?.scrollIntoView({ block: 'nearest' });

export const createPageSurface = (root: HTMLElement, lifetime: Lifetime): PageSurface => {
  const recording = createSlot();
  let recorder: { place: Element; widget: HTMLElement } | undefined;
  lifetime.add(recording.clear);

  /** The markup has only an empty place for the recorder, so the widget is put back after every redraw. */
  const placeRecorder = () => {
    const place = root.querySelector('[data-vw-recorder]');
    if (place !== recorder?.place) {
      recorder = place ? { place, widget: elementFrom(recorderView()) } : undefined;
      recording.hold(recorder && mountRecorder(recorder.widget));
    }
    recorder?.place.append(recorder.widget);
  };

  /** A control that was disabled while it had the focus. It gets the focus back when it is enabled. */
  let waiting: HTMLElement | undefined;

  const draw = (page: Markup) => {
    const screen = root.querySelector(SCREEN);
    const said = noticeIn(root)?.textContent;
    const active = document.activeElement as HTMLElement;
    const focused = focusIsLost() ? waiting : root.contains(active) && active;
    updateWithFolds(root, page);
    placeRecorder();
    if (screen && !screen.isConnected) jumpTo(0);
    if (noticeIn(root)?.textContent !== said) revealNotice(root);
    waiting = focused && focused.isConnected && focused.matches(':disabled') ? focused : undefined;
    if (!focused || focused === document.activeElement) return;
    if (focused.isConnected) return focusQuietly(focused);
    const next = NEXT_STEPS.map((step) => root.querySelector<HTMLElement>(step)).find((control) => control);
    // On a phone the keyboard would cover the question, so the field does not get the focus by itself.
    if (next?.matches('input, textarea') && !matchMedia('(hover: hover)').matches)
      focusSection(next.closest('article'));
    else focusQuietly(next);
  };

  return {
    draw,
    drawSyncBox: (box) => findAll(root, '[data-vw-sync-zone]').forEach((zone) => updateWithFolds(zone, box)),
    isTypedIn: () => root.querySelector('input:not([type="checkbox"]):focus, textarea:focus') !== null,
  };
};
