// Markup as a value of its own, and the only ways to put it into the document.

// A symbol cannot come out of JSON, so no reply or stored record can pose as markup.
const trusted = Symbol('markup');

export interface Markup {
  readonly [trusted]: string;
}

/** `true` is missing on purpose: `aria-pressed="${String(pressed)}"` has to say "false" too, and false is left out. */
export type MarkupValue = Markup | string | number | false | null | undefined | readonly MarkupValue[];

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#039;' };

// Few texts hold such a sign, and looking for one takes a fraction of the time of replacing none.
const escapeHtml = (text: string): string =>
  /[&<>"']/.test(text) ? text.replace(/[&<>"']/g, (sign) => entities[sign]!) : text;

/** The text that the browser will parse. */
export const markupText = (value: MarkupValue): string => {
  if (value === false || value === null || value === undefined) return '';
  if (typeof value !== 'object') return escapeHtml(String(value));
  if (trusted in value) return value[trusted];
  return Array.isArray(value) ? value.map(markupText).join('') : '';
};

/** Only text written in a template is trusted; every inserted value is escaped unless it is markup itself. */
export const html = (parts: TemplateStringsArray, ...values: MarkupValue[]): Markup => {
  let text = parts[0]!;
  for (let index = 0; index < values.length; index += 1) text += markupText(values[index]) + parts[index + 1];
  return { [trusted]: text };
};

/** Cuts as `split` does. The pattern has to cut between tags, so that every piece is markup again. */
export const splitMarkup = (markup: MarkupValue, pattern: RegExp): Markup[] =>
  markupText(markup)
    .split(pattern)
    .map((piece) => ({ [trusted]: piece }));

/** For a text area. The parser drops a line break after its opening tag, so one is written to spare the writer's own. */
export const boxText = (text = ''): string => `\n${text}`;

/** The names that hold, for a `class` attribute. */
export const classes = (...names: (string | false | null | undefined)[]): string => names.filter(Boolean).join(' ');

// The browser asks the host for an image as soon as it has parsed it, before the page's image observer gets its turn.
const withBuiltInPictures = (text: string): string =>
  text.replace(/ src="(?:\.?\/)?(assets\/[^"]+)"/g, (attribute, path: string) => {
    const address = window.BcnBundledAvatars?.[path.replace('assets/v3/', '')];
    return address ? ` src="${address}"` : attribute;
  });

export const setMarkup = (element: Element, markup: MarkupValue): void => {
  element.innerHTML = withBuiltInPictures(markupText(markup));
};

export const insertMarkup = (element: Element, position: InsertPosition, markup: MarkupValue): void =>
  element.insertAdjacentHTML(position, withBuiltInPictures(markupText(markup)));

/** Builds the outermost element of the markup, not yet part of the document. */
export const elementFrom = <Built extends Element = HTMLElement>(markup: Markup): Built => {
  const holder = document.createElement('div');
  setMarkup(holder, markup);
  return holder.removeChild(holder.firstElementChild as Built);
};

/** The nodes of the markup, which load no picture until they are put into the document. */
export const fragmentFrom = (markup: MarkupValue): DocumentFragment => {
  const template = document.createElement('template');
  setMarkup(template, markup);
  return template.content;
};

/** For values that travel URI-encoded in a data attribute. */
export const encodeAttr = (value: string | number | null | undefined): string => encodeURIComponent(value || '');

export const decodeAttr = (value: string | null | undefined): string => {
  try {
    return decodeURIComponent(value || '');
  } catch {
    return value || '';
  }
};
