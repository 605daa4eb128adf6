// Small questions to the document that many screens ask.

/** The event's target or its nearest ancestor that matches. */
export const closestTo = <Found extends Element = HTMLElement>(event: Event, selector: string): Found | null =>
  event.target instanceof Element ? event.target.closest<Found>(selector) : null;

/** An input method also uses Enter to confirm a word. Some report that only by this key code. */
export const isComposing = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229;

export const findAll = <Found extends Element = HTMLElement>(root: ParentNode, selector: string): Found[] =>
  Array.from(root.querySelectorAll<Found>(selector));

/** For an element that the widget's own markup always holds. */
export const partOf = <Found extends Element = HTMLElement>(root: ParentNode, selector: string): Found => {
  const part = root.querySelector<Found>(selector);
  if (!part) throw new Error(`The markup has no ${selector}`);
  return part;
};

/** Compares values, because a value from outside must never become part of a selector. */
export const findByAttribute = (root: ParentNode, attribute: string, value: string): HTMLElement | undefined =>
  findAll(root, `[${attribute}]`).find((element) => element.getAttribute(attribute) === value);

/** What an observer of `childList` has seen arriving. */
export const addedElements = (changes: readonly MutationRecord[]): Element[] =>
  changes.flatMap(({ addedNodes }) => [...addedNodes]).filter((node): node is Element => node instanceof Element);

/** Call it in the task that has changed the page, and the next frame only has to paint. */
export const layOutNow = (): void => void document.body.getBoundingClientRect();

export const focusQuietly = (element: HTMLElement | null | undefined): void => element?.focus({ preventScroll: true });

/** A control that is disabled, hidden or removed lets the focus fall to the body. */
export const focusIsLost = (): boolean => document.activeElement === document.body;

/** For a part of the page that is no control: the Tab key goes on from there. */
export const focusSection = (section: HTMLElement | null | undefined): void => {
  if (section) section.tabIndex = -1;
  focusQuietly(section);
};

/** Brings a part of the page to the top of the screen and gives it the focus. A disclosure opens for that. */
export const revealSection = (section: HTMLElement | null): void => {
  if (!section) return;
  const disclosure = section.closest('details');
  if (disclosure) disclosure.open = true;
  focusSection(section);
  section.scrollIntoView({ block: 'start' });
};

/** Whether the learner is in a field, which a redraw would take away. */
export const isEditing = (): boolean => {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.matches('input, textarea, select') || focused.isContentEditable);
};

/** Scrolls the page until the element's top edge is at that height of the screen. */
export const scrollToHeight = (element: Element, height: number): void =>
  window.scrollBy({ top: element.getBoundingClientRect().top - height, behavior: 'instant' });

export const jumpTo = (top: number): void => window.scrollTo({ top, left: 0, behavior: 'instant' });
