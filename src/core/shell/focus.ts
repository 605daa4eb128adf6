// Where the focus goes on a new screen and after the focused control's markup was replaced, and how the Tab key is kept
// inside an overlay.

import { findAll, focusIsLost, focusQuietly, focusSection } from '../elements';
import { nextFrame } from '../lifetime';

const FOCUSABLE = 'button, a[href], input, textarea, select, summary, [tabindex]:not([tabindex="-1"])';

const describe = (element: HTMLElement) => {
  const { action = '', route = '', course = '', supportOrigin = '' } = element.dataset;
  return { id: element.id, action, route, course, supportOrigin, text: element.textContent.trim() };
};

/** What a control is known by. A field is empty when the control lacks it. */
export type FocusDescriptor = ReturnType<typeof describe>;

export const isRendered = (element: HTMLElement): boolean => element.getClientRects().length > 0;

const focusables = (root: ParentNode): HTMLElement[] =>
  findAll(root, FOCUSABLE).filter((element) => !element.matches(':disabled') && isRendered(element));

const fits = (element: HTMLElement, wanted: FocusDescriptor): boolean => {
  const found: Record<string, string> = describe(element);
  return Object.entries(wanted).every(([field, value]) => !value || found[field] === value);
};

export const captureFocusDescriptor = (element = document.activeElement): FocusDescriptor | null =>
  element instanceof HTMLElement && element.closest('#app') ? describe(element) : null;

export const findDescribed = (root: ParentNode, descriptor: FocusDescriptor): HTMLElement | undefined =>
  focusables(root).find((element) => fits(element, descriptor));

/** Falls back to the selector, then to the current tab, so that the focus is never dropped on the body. */
export const restoreFocusDescriptor = (descriptor: FocusDescriptor | null, fallbackSelector?: string): void => {
  nextFrame(() => {
    const app = document.getElementById('app');
    if (!app) return;
    const target =
      (descriptor?.id && document.getElementById(descriptor.id)) ||
      (descriptor && findDescribed(app, descriptor)) ||
      (fallbackSelector && findAll(app, fallbackSelector).find(isRendered)) ||
      focusables(app).find((element) => element.matches('[aria-current="page"]')) ||
      focusables(app)[0];
    target?.focus();
  });
};

/** A control that outlasts a drawing, by what it is for and its place among those for the same. */
interface KeptControl {
  purpose: string;
  place: number;
  selection?: [start: number, end: number | null];
}

/** The data attributes say what a control does, and to what. Fields may have none, and are told apart by their name. */
const purposeOf = (control: HTMLElement): string => {
  const { id, localName, dataset } = control;
  const { type, name } = control as HTMLInputElement;
  return id || JSON.stringify([localName, type, name, dataset]);
};

const controlsFor = (purpose: string): HTMLElement[] =>
  findAll(document, FOCUSABLE).filter((control) => purposeOf(control) === purpose);

const keepControl = (control: HTMLElement): KeptControl => {
  const purpose = purposeOf(control);
  const { selectionStart, selectionEnd } = control as HTMLInputElement;
  return {
    purpose,
    place: controlsFor(purpose).indexOf(control),
    selection: typeof selectionStart === 'number' ? [selectionStart, selectionEnd] : undefined,
  };
};

/** A control that lost the focus because it is disabled until an answer comes. */
let awaited: KeptControl | undefined;

/**
 * Call it before the surface is drawn, and the result afterwards. The control that had the focus gets it back, if it is
 * disabled by then as soon as another drawing enables it. Otherwise the Tab key would begin at the top of the page again,
 * and the keyboard of a phone would close.
 */
export const keepFocusedControl = (surface: Element): (() => void) => {
  const focused = surface.querySelector<HTMLElement>(':focus');
  // The browser takes the focus from a disabled control a moment later.
  const isLost = focusIsLost() || document.activeElement?.matches(':disabled');
  const kept = focused?.matches(FOCUSABLE) ? keepControl(focused) : isLost ? awaited : undefined;
  return () => {
    const control = kept && controlsFor(kept.purpose)[kept.place];
    awaited = control?.matches(':disabled') ? kept : undefined;
    if (!control || awaited || !focusIsLost()) return;
    focusQuietly(control);
    if (kept.selection) (control as HTMLInputElement).setSelectionRange(...kept.selection);
  };
};

/** What names a screen, the best first: some have only the title in their header. */
const SCREEN_TITLES = ['h1', '.v3-page-title'];

/** A screen reader says where the learner has come to, and the Tab key goes on from there. */
export const focusScreenTitle = (): void => {
  const title = SCREEN_TITLES.flatMap((selector) => findAll(document, `#app ${selector}`)).find(isRendered);
  focusSection(title);
};

/** Returns how to give the focus back, if a title has it, once its screen has been redrawn. */
export const keepFocusedTitle = (): (() => void) | undefined =>
  document.activeElement?.matches(SCREEN_TITLES.join()) ? focusScreenTitle : undefined;

/** True when the key was a Tab, and has been kept inside the overlay. */
export const trapModalFocus = (event: KeyboardEvent, overlaySelector: string): boolean => {
  const overlay = event.key === 'Tab' && document.querySelector(overlaySelector);
  const stops = overlay ? focusables(overlay) : [];
  if (stops.length === 0) return false;
  if (event.shiftKey) stops.reverse();
  const position = stops.findIndex((stop) => stop === document.activeElement);
  if (position === -1 || position === stops.length - 1) {
    event.preventDefault();
    stops[0]?.focus();
  }
  return true;
};
