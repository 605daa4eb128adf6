// Bringing what is on screen up to date with new markup. The result is that of `setMarkup`, but every element that is
// still wanted stays: it keeps its focus, its scroll position and a half-composed word, and needs no new layout.

import { fragmentFrom, type MarkupValue } from './markup';
import { keepFocusedControl } from './shell/focus';

/** An element is known by its tag, its first class and its first data attribute, which says what it stands for. */
const identityOf = (element: Element): string => {
  const mark = element.getAttributeNames().find((name) => name.startsWith('data-'));
  return `${element.tagName} ${element.classList[0]} ${mark && mark + element.getAttribute(mark)}`;
};

/** A new element gives a picture that has failed another try. */
const isBroken = (node: Node): boolean => node instanceof HTMLImageElement && node.complete && !node.naturalWidth;

/** The node, from `first` on, that can become the wanted one. A text is not worth passing over elements for. */
const findTwin = (first: ChildNode | null, wanted: Node): ChildNode | undefined => {
  if (!(wanted instanceof Element)) return first?.nodeType === wanted.nodeType ? first : undefined;
  const identity = identityOf(wanted);
  for (let node = first; node; node = node.nextSibling) {
    if (node instanceof Element && identityOf(node) === identity && !isBroken(node)) return node;
  }
  return undefined;
};

/** A heading takes the focus only by a tabindex, which no markup holds, and would lose both at once. */
const holdsFocus = (element: Element, attribute: string): boolean =>
  attribute === 'tabindex' && element === document.activeElement;

const updateAttributes = (shown: Element, wanted: Element): void => {
  for (const name of shown.getAttributeNames()) {
    if (!wanted.hasAttribute(name) && !holdsFocus(shown, name)) shown.removeAttribute(name);
  }
  for (const name of wanted.getAttributeNames()) {
    const value = wanted.getAttribute(name) ?? '';
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value);
  }
};

const FIELDS = 'input, select, textarea';

const isField = (element: Element): element is HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement =>
  element.matches(FIELDS);

const holdsField = (element: Element): boolean => isField(element) || element.querySelector(FIELDS) !== null;

export const updateElement = (shown: Element, wanted: Element): void => {
  if (shown.isEqualNode(wanted) && !holdsField(shown)) return;
  const value = isField(wanted) ? wanted.value : '';
  updateAttributes(shown, wanted);
  updateChildren(shown, wanted);
  // A field that has been used no longer follows its markup. Writing even the same text would end a composition.
  if (isField(shown) && shown.value !== value) shown.value = value;
  if (shown instanceof HTMLInputElement) shown.checked = (wanted as HTMLInputElement).checked;
};

const removeUpTo = (first: ChildNode | null, end: ChildNode | null): void => {
  for (let node = first; node && node !== end;) {
    const unwanted = node;
    node = node.nextSibling;
    unwanted.remove();
  }
};

const updateChildren = (parent: Element, wantedParent: ParentNode): void => {
  let next = parent.firstChild;
  for (const wanted of Array.from(wantedParent.childNodes)) {
    const twin = findTwin(next, wanted);
    if (!twin) {
      parent.insertBefore(wanted, next);
      continue;
    }
    removeUpTo(next, twin);
    next = twin.nextSibling;
    if (twin instanceof Element && wanted instanceof Element) updateElement(twin, wanted);
    else if (twin.nodeValue !== wanted.nodeValue) twin.nodeValue = wanted.nodeValue;
  }
  removeUpTo(next, null);
};

/** Only for screens without widgets, because an element that stays also keeps its listeners. */
export const updateMarkup = (element: Element, markup: MarkupValue): void => {
  const restoreFocus = keepFocusedControl(element);
  updateChildren(element, fragmentFrom(markup));
  restoreFocus();
};
