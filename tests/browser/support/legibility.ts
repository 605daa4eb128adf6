// Finds the words of an open page that can't be read: cut off, out of the window, under other words or under a drawing.

import type { Device } from './harness';

/**
 * The device runs this function inside the page, so it can use nothing from outside its own body.
 * An empty result means that no fault was found. The set keeps a fault once, however many lines
 * show it.
 */
const findUnreadable = (): string[] => {
  interface Box {
    left: number;
    top: number;
    right: number;
    bottom: number;
  }
  interface Line extends Box {
    text: string;
    element: Element;
    layer: Element | undefined;
  }
  /** Pixels around a drawing in which there is nothing yet. */
  const AIR = 8;
  const faults = new Set<string>();
  // Cuts that end in dots wait here, and count as faults only if the same words stand whole
  // nowhere else.
  const shortened = new Set<string>();
  const lines: Line[] = [];
  const parentsOf = (element: Element): Element[] =>
    element.parentElement ? [element, ...parentsOf(element.parentElement)] : [element];
  /** Bars lie over a page that scrolls under them, so words are only compared within one layer. */
  const layerOf = (element: Element) =>
    parentsOf(element).find((parent) => /fixed|sticky/.test(getComputedStyle(parent).position));
  // Both overlaps must be greater than `least`, so boxes that only touch don't meet. Spans 0–100
  // and 95–200 share 5 pixels: enough for the default of 0, too little for 8.
  const meet = (one: Box, other: Box, least = 0) =>
    Math.min(one.right, other.right) - Math.max(one.left, other.left) > least &&
    Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > least;

  const isRead = (element: Element): boolean => {
    const { visibility, color, fontSize } = getComputedStyle(element);
    const isDrawnAway = color === 'rgba(0, 0, 0, 0)' || parseFloat(fontSize) === 0 || visibility === 'hidden';
    return !isDrawnAway && !element.closest('script, style, option, [aria-hidden="true"]');
  };

  const addText = (node: Node): void => {
    const text = node.textContent!.trim().slice(0, 24);
    const element = node.parentElement!;
    if (!text || !isRead(element)) return;
    const parents = parentsOf(element);
    const styles = parents.map((parent) => getComputedStyle(parent));
    // Opacity isn't inherited in the computed style, so a see-through ancestor is found only by
    // asking all of them.
    const isForEars = styles.some(({ opacity, clip }) => opacity === '0' || clip !== 'auto');
    if (isForEars) return;
    // What lies outside of a box that scrolls can be reached.
    const scroller = styles.findIndex(({ overflowX, overflowY }) => /auto|scroll/.test(overflowX + overflowY));
    // Parents run from the inside out, so a lower index than the scroller's means a box within it.
    // Hidden boxes further out don't count as cutting the words.
    const frames = parents
      .filter((_, index) => styles[index]!.overflowX === 'hidden' && (scroller < 0 || index < scroller))
      .map((parent) => parent.getBoundingClientRect());
    // A button without room for its words may keep its icon alone.
    const button = parents.find((parent, index) => parent.matches('button') && styles[index]!.overflowX === 'hidden');
    const iconButton = button?.querySelector('svg') && button.getBoundingClientRect();
    const range = document.createRange();
    range.selectNodeContents(node);
    // Wrapped text gives one rectangle for each line, and each is judged by itself.
    for (const { left, right, top, bottom, width } of Array.from(range.getClientRects())) {
      if (width <= 1) continue;
      // A line box is higher than its letters.
      const air = (bottom - top) * 0.22;
      // A line from 100 to 120 has 4.4 pixels of air, and so counts as 104.4 to 115.6.
      const line = { left: left + 1, right: right - 1, top: top + air, bottom: bottom - air };
      // Words that have wrapped to below the button's lower edge are hidden on purpose, as the
      // icon remains.
      if (iconButton && line.top >= iconButton.bottom) continue;
      const isCut = frames.some(
        (frame) =>
          line.left < frame.left - 3 ||
          line.right > frame.right + 3 ||
          line.top < frame.top - 1 ||
          line.bottom > frame.bottom + 1,
      );
      if (isCut) (getComputedStyle(element).textOverflow === 'ellipsis' ? shortened : faults).add(`"${text}" is cut`);
      if (scroller >= 0) continue;
      // Only the sides are tested, since a page may well go on below the window.
      if (left < -1 || right > innerWidth + 1) faults.add(`"${text}" leaves the window`);
      if (!isCut) lines.push({ ...line, text, element, layer: layerOf(element) });
    }
  };

  /** Drawings are pseudo-elements, which tell their place only by their style. */
  const drawingOf = (element: Element, pseudo: string): Box | undefined => {
    const style = getComputedStyle(element, pseudo);
    const [width, height] = [parseFloat(style.width), parseFloat(style.height)];
    if (style.position !== 'absolute' || !style.backgroundImage.includes('url(')) return undefined;
    // Written as a negation so that a size of `auto`, which parses to NaN, is turned down too.
    if (!(width > 50 && height > 40)) return undefined;
    // The search starts at the element itself, which is the frame of its own pseudo-elements if it
    // is positioned.
    const frame = parentsOf(element).find((parent) => getComputedStyle(parent).position !== 'static');
    if (!frame) return undefined;
    const area = frame.getBoundingClientRect();
    // Absolute offsets count from inside the border, hence `clientLeft`.
    const left = area.left + frame.clientLeft + parseFloat(style.left) + parseFloat(style.marginLeft);
    const top = area.top + frame.clientTop + parseFloat(style.top) + parseFloat(style.marginTop);
    const [originX, originY] = style.transformOrigin.split(' ').map(parseFloat) as [number, number];
    const { a, d, e, f } = new DOMMatrix(style.transform === 'none' ? '' : style.transform);
    // Scaling keeps the origin in place. With a width of 100, an origin at 50 and a scale of 0.5,
    // the left edge moves 25 to the right and the width becomes 50.
    const x = left + originX * (1 - a) + e;
    const y = top + originY * (1 - d) + f;
    return { left: x, top: y, right: x + width * a, bottom: y + height * d };
  };

  // All lines must be gathered before any are compared or forgiven.
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) addText(texts.currentNode);
  // A title that ends in dots can be read where it stands whole.
  for (const { text } of lines) shortened.delete(`"${text}" is cut`);
  shortened.forEach((fault) => faults.add(fault));
  lines.forEach((line, index) => {
    for (const other of lines.slice(index + 1)) {
      // Lines of one element may overlap where its line height is tight.
      if (line.element === other.element || line.layer !== other.layer || !meet(line, other)) continue;
      faults.add(`"${line.text}" lies on "${other.text}"`);
    }
  });
  for (const element of Array.from(document.querySelectorAll('body *'))) {
    for (const pseudo of ['::before', '::after']) {
      const drawing = drawingOf(element, pseudo);
      const layer = drawing && layerOf(element);
      for (const line of drawing ? lines : []) {
        // Words may reach up to 8 pixels into a drawing's box.
        if (line.layer === layer && meet(line, drawing!, AIR)) faults.add(`a drawing lies on "${line.text}"`);
      }
    }
  }
  const { scrollWidth, clientWidth } = document.documentElement;
  if (scrollWidth > clientWidth) faults.add(`${scrollWidth} px wide`);
  return Array.from(faults);
};

export const unreadableOn = (device: Device): Promise<string[]> => device.evaluate(findUnreadable);
