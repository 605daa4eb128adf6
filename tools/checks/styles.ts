// Finds in the bundled style text what our oldest Chromium would drop without a word, and bars that Firefox lacks.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { findAll, generate, parse, walk, type CssNode, type Declaration, type Rule } from 'css-tree';
import { gatherBuiltIn, oldestChromium, styleFolder } from '../built_in';
import { filesBelow, inProject, runAsCheck } from '../project';
import {
  lacksAtRule,
  lacksFunction,
  lacksKeyword,
  lacksMediaFeature,
  lacksProperty,
  lacksPseudo,
  lacksUnit,
} from './css_support';

const everyNode = (tree: CssNode): CssNode[] => findAll(tree, () => true);

/** The old `:not()` takes one simple selector: no list, no compound, no combinator. */
const isWideNot = (node: CssNode): boolean =>
  node.type === 'PseudoClassSelector' &&
  node.name === 'not' &&
  findAll(node, ({ type }) => type === 'Selector').some(
    (selector, index) => index > 0 || (selector.type === 'Selector' && selector.children.size > 1),
  );

const lackedInPrelude = (node: CssNode): string[] => {
  if (node.type === 'Feature') return lacksMediaFeature(node.name) ? [`(${node.name})`] : [];
  if (node.type !== 'PseudoClassSelector' && node.type !== 'PseudoElementSelector') return [];
  return lacksPseudo(node.name) || isWideNot(node) ? [generate(node)] : [];
};

const lackedInValue = (property: string, node: CssNode): string[] => {
  if (node.type === 'Identifier' && lacksKeyword(property, node.name)) return [`${property}: ${node.name}`];
  if (node.type === 'Function' && lacksFunction(node.name)) return [`${node.name}()`];
  if (node.type === 'Dimension' && lacksUnit(node.unit)) return [`the unit ${node.unit}`];
  return [];
};

const worksInGridsOnly = (declaration: Declaration): boolean =>
  /^(row-|column-)?gap:|^(align|justify)-\w+:(start|end)$/.test(generate(declaration));

const lackedIn = (declaration: Declaration): string[] => {
  const { property, value } = declaration;
  if (lacksProperty(property)) return [property];
  return worksInGridsOnly(declaration) ? [] : everyNode(value).flatMap((node) => lackedInValue(property, node));
};

/** A custom property, and a value with `var()`, is judged only when it is used; by then the older one is gone. */
const hasFallback = ({ property, value }: Declaration, before: readonly Declaration[]): boolean => {
  const judgedAtOnce = !property.startsWith('--') && !generate(value).includes('var(');
  return before.some(
    (older) =>
      lackedIn(older).length === 0 &&
      (older.property === `-webkit-${property}` || (older.property === property && judgedAtOnce)),
  );
};

const declarationsOf = (rule: Rule): Declaration[] =>
  rule.block.children.toArray().filter((node) => node.type === 'Declaration');

const selectorsOf = ({ prelude }: Rule): string[] =>
  prelude.type === 'SelectorList' ? prelude.children.toArray().map((selector) => generate(selector)) : [];

const displayOf = (rule: Rule): string | undefined => {
  const display = declarationsOf(rule).findLast(({ property }) => property === 'display');
  return display && generate(display.value);
};

const isFlexBox = (rule: Rule, displays: ReadonlyMap<string, string>): boolean =>
  selectorsOf(rule).some((selector) => displays.get(selector)?.endsWith('flex'));

const lackedInFlexBox = (rule: Rule): string[] =>
  declarationsOf(rule)
    .filter((declaration) => worksInGridsOnly(declaration) && !declaration.property.endsWith('-self'))
    .map(({ property }) => `${property} in a flex box`);

const lackedInRule = (rule: Rule): string[] => [
  ...everyNode(rule.prelude).flatMap(lackedInPrelude),
  ...declarationsOf(rule).flatMap((declaration, index, all) =>
    hasFallback(declaration, all.slice(0, index)) ? [] : lackedIn(declaration),
  ),
];

/** One line for each thing that is lacking, with the rule where it stands. */
export const unsupportedIn = (styleText: string): string[] => {
  const found: string[] = [];
  // A rule that sets no display is judged by the last one that did for the same selector.
  const displays = new Map<string, string>();
  walk(parse(styleText, { parseCustomProperty: true }), (node) => {
    if (node.type === 'Atrule') {
      // What stands inside has asked the browser first.
      if (node.name === 'supports') return walk.skip;
      if (lacksAtRule(node.name)) found.push(`@${node.name}`);
      if (node.prelude) found.push(...everyNode(node.prelude).flatMap(lackedInPrelude));
    } else if (node.type === 'Rule') {
      const display = displayOf(node);
      if (display) for (const selector of selectorsOf(node)) displays.set(selector, display);
      const lacked = [...lackedInRule(node), ...(isFlexBox(node, displays) ? lackedInFlexBox(node) : [])];
      found.push(...lacked.map((piece) => `${piece} in "${generate(node.prelude)}"`));
    }
    return undefined;
  });
  // The older form of this property is a rule of its own.
  const stylesScrollbar = styleText.includes('::-webkit-scrollbar');
  return found.filter((piece) => !(stylesScrollbar && piece.startsWith('scrollbar-width')));
};

/** The last compound, which alone decides for which elements the browser tests the selector. */
const lastCompoundOf = (selector: CssNode): CssNode[] => {
  const parts = selector.type === 'Selector' ? selector.children.toArray() : [];
  return parts.slice(parts.findLastIndex(({ type }) => type === 'Combinator') + 1);
};

const isFiled = (part: CssNode): boolean =>
  ['ClassSelector', 'IdSelector', 'TypeSelector'].includes(part.type) ||
  (part.type === 'PseudoClassSelector' && part.name === 'root');

/**
 * Selectors that the oldest Chromium tests against every element of a style pass, since it files rules by class, id and
 * element name alone. Where any element is meant, a `*` says so.
 */
export const unfiledIn = (styleText: string): string[] => {
  const found: string[] = [];
  walk(parse(styleText), (node) => {
    if (node.type === 'Atrule' && node.name.endsWith('keyframes')) return walk.skip;
    if (node.type === 'Selector') {
      if (!lastCompoundOf(node).some(isFiled)) found.push(generate(node));
      return walk.skip;
    }
    return undefined;
  });
  return found;
};

/** Firefox has names of its own for what moves in a bar, and drops a rule that holds one of the others. */
const barParts = {
  '::-webkit-slider-thumb': '::-moz-range-thumb',
  '::-webkit-progress-value': '::-moz-progress-bar',
  '::-webkit-meter-optimum-value': '::-moz-meter-bar',
};

/** The selectors of bars that Firefox lacks. */
export const missingForFirefox = (styleText: string): string[] => {
  const selectors = everyNode(parse(styleText)).flatMap((node) => (node.type === 'Rule' ? selectorsOf(node) : []));
  return Object.entries(barParts)
    .flatMap(([part, twin]) => selectors.filter((one) => one.endsWith(part)).map((one) => one.replace(part, twin)))
    .filter((twin) => !selectors.includes(twin));
};

const checkStyles = async (): Promise<string[]> => {
  const { sheets, styleFiles } = await gatherBuiltIn();
  const inlineStyles = ['pages/index.html', 'waiting_notice.html'].map((file) => {
    const markup = readFileSync(inProject(`src/web/${file}`), 'utf8');
    return { file, text: /<style>(.*)<\/style>/s.exec(markup)?.[1] ?? '' };
  });
  const texts = [...Object.entries(sheets).map(([name, text]) => ({ file: `${name}.css`, text })), ...inlineStyles];
  return [
    ...texts.flatMap(({ file, text }) =>
      unsupportedIn(text).map((piece) => `${file}: Chromium ${oldestChromium} lacks ${piece}`),
    ),
    ...texts.flatMap(({ file, text }) =>
      missingForFirefox(text).map((selector) => `${file}: Firefox needs a rule for "${selector}"`),
    ),
    ...filesBelow(styleFolder, '.css').flatMap((file) =>
      unfiledIn(readFileSync(join(styleFolder, file), 'utf8')).map(
        (selector) => `${file}: "${selector}" has to end with the class, id or name of its element, or with *`,
      ),
    ),
    ...filesBelow(styleFolder, '.css')
      .filter((file) => !styleFiles.includes(file))
      .map((file) => `${file}: no page lists it in src/web/style_list.ts`),
  ];
};

await runAsCheck(import.meta.url, checkStyles);
