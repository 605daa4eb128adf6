// Answers from the browsers' support data whether our oldest Chromium lacks a piece of CSS.
// What the data does not know (a keyword of the first days, a name of our own) is not lacking.

import { createRequire } from 'node:module';
import type { CompatData, Identifier } from '@mdn/browser-compat-data';
import { oldestChromium } from '../built_in';

const { css }: CompatData = createRequire(import.meta.url)('@mdn/browser-compat-data');

const versionOf = (text: string | false | undefined): number => (text ? parseFloat(text.replace('≤', '')) : Infinity);

const lacks = (feature: Identifier | undefined): boolean => {
  const statements = feature?.__compat?.support.chrome;
  if (!statements) return false;
  return ![statements]
    .flat()
    .some(
      (statement) =>
        !statement.prefix &&
        !statement.flags &&
        !statement.alternative_name &&
        versionOf(statement.version_added) <= oldestChromium &&
        versionOf(statement.version_removed) > oldestChromium,
    );
};

/** A name with a vendor's prefix is meant for the engines that know it, and harms no other. */
const lacksNamed = (group: Identifier | undefined, name: string): boolean =>
  !name.startsWith('-') && lacks(group?.[name]);

const featuresNamed = (group: Identifier, name: string): Identifier[] =>
  Object.keys(group)
    .filter((key) => key !== '__compat')
    .flatMap((key) => (key === name ? [group[key]!] : featuresNamed(group[key]!, name)));

/** The data lists these units by family. */
const unitFamilies: [RegExp, string][] = [
  [/^dv/, 'viewport_percentage_units_dynamic'],
  [/^lv/, 'viewport_percentage_units_large'],
  [/^sv/, 'viewport_percentage_units_small'],
  [/^cq/, 'container_query_length_units'],
];

export const lacksProperty = (name: string): boolean => lacksNamed(css.properties, name);

export const lacksKeyword = (property: string, keyword: string): boolean =>
  lacksNamed(css.properties?.[property], keyword) || lacksNamed(css.types?.['global_keywords'], keyword);

export const lacksFunction = (name: string): boolean => {
  const features = css.types ? featuresNamed(css.types, name) : [];
  return features.length > 0 && features.every((feature) => lacks(feature));
};

export const lacksUnit = (unit: string): boolean =>
  lacksNamed(css.types?.['length'], unitFamilies.find(([pattern]) => pattern.test(unit))?.[1] ?? unit);

export const lacksPseudo = (name: string): boolean => lacksNamed(css.selectors, name);

export const lacksAtRule = (name: string): boolean => lacksNamed(css['at-rules'], name);

export const lacksMediaFeature = (name: string): boolean =>
  lacksNamed(css['at-rules']?.['media'], name.replace(/^(min|max)-/, ''));
