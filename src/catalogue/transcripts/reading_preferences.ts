// Type size, line spacing and paper of the transcript reader. The choice belongs to the device, not to an account.

import { findAll } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { asRecord, isOneOf, type JsonRecord } from '../../core/values/outside';
import { anyRecord } from '../../core/values/readers';
import { v3Theme } from '../../core/shell/appearance';
import { deviceStorage, readStored, tryStore } from '../../core/storage/storage';

const PREFERENCES_KEY = 'bcn.transcript.reading.v1';

type Value = string | number;

interface Setting {
  name: string;
  caption: string;
  preset: Value;
  labels: Map<Value, string>;
}

const settings = {
  size: {
    name: '正文字号',
    caption: '字号',
    preset: 20,
    labels: new Map([18, 20, 22, 24].map((size) => [size, `${size}`])),
  },
  spacing: {
    name: '正文行距',
    caption: '行距',
    preset: 1.85,
    labels: new Map([
      [1.6, '紧凑'],
      [1.85, '舒适'],
      [2.1, '宽松'],
    ]),
  },
  palette: {
    name: '阅读底色',
    caption: '底色',
    preset: 'light',
    labels: new Map([
      ['light', '白色'],
      ['paper', '纸色'],
      ['dark', '深色'],
    ]),
  },
} satisfies Record<string, Setting>;

type Field = keyof typeof settings;

type ReadingPreferences = { [Name in Field]: (typeof settings)[Name]['preset'] };

const fields = Object.keys(settings) as Field[];

/** Unless the learner has chosen a paper, the page is dark in the dark theme. */
const presetOf = (field: Field): Value => (field === 'palette' && v3Theme() === 'D' ? 'dark' : settings[field].preset);

const choicesOf = (field: Field): Value[] => [...settings[field].labels.keys()];

/** Values are compared exactly: the text "22" is not the size 22. */
export const normalizeReadingPreferences = (value: unknown): ReadingPreferences => {
  const told = asRecord(value);
  const kept = fields.map((field) => [field, isOneOf(choicesOf(field), told[field]) ? told[field] : presetOf(field)]);
  return Object.fromEntries(kept) as ReadingPreferences;
};

const storedChoices = (): JsonRecord => asRecord(readStored(deviceStorage(), PREFERENCES_KEY, anyRecord));

const readingPreferences = (): ReadingPreferences => normalizeReadingPreferences(storedChoices());

export const readingStyle = ({ size, spacing } = readingPreferences()): string =>
  `--reading-size:${size}px;--reading-zh-size:${size - 2}px;--reading-line:${spacing}`;

const settingGroup = (field: Field, chosen: Value): Markup => {
  const { name, caption, labels }: Setting = settings[field];
  const buttons = [...labels].map(
    ([value, label]) => html`
      <button type="button" data-action="setTranscriptTypography" data-reading-${field}="${value}"
        aria-pressed="${String(value === chosen)}">${label}</button>`,
  );
  return html`<div role="group" aria-label="${name}"><span>${caption}</span>${buttons}</div>`;
};

export const readingSettingsMarkup = (preferences = readingPreferences()): Markup => html`
  <details class="transcript-reading-settings">
    <summary>Aa 阅读设置</summary>
    ${fields.map((field) => settingGroup(field, preferences[field]))}
  </details>`;

/** Marks the root element, from which the sheets and the hosts' bars take their colours. A PDF lies on light paper. */
export const syncReadingSurface = (surface: 'text' | 'pdf' | undefined): void => {
  const { dataset } = document.documentElement;
  const palette = surface && (surface === 'text' ? readingPreferences().palette : 'light');
  if (dataset.readingSurface === surface && dataset.readingPalette === palette) return;
  if (surface) {
    Object.assign(dataset, { readingSurface: surface, readingPalette: palette });
  } else {
    delete dataset.readingSurface;
    delete dataset.readingPalette;
  }
  window.BcnAppearance?.apply();
};

/** Applies the pressed choice to the open page without a redraw, so that the settings stay open. */
export const updateReadingPreferences = (button: HTMLElement): void => {
  const choiceOf = (element: Element, field: Field) =>
    choicesOf(field).find((choice) => String(choice) === element.getAttribute(`data-reading-${field}`));
  const choices = storedChoices();
  for (const field of fields) choices[field] = choiceOf(button, field) ?? choices[field];
  const preferences = normalizeReadingPreferences(choices);
  // Only chosen values are stored, so that the paper still follows the theme.
  tryStore(deviceStorage(), PREFERENCES_KEY, JSON.stringify(choices));

  const page = button.closest('.transcript-reader-document');
  if (!page) return;
  page.setAttribute('style', readingStyle(preferences));
  syncReadingSurface('text');
  for (const other of findAll(page, '[data-action="setTranscriptTypography"]')) {
    other.setAttribute('aria-pressed', String(fields.some((field) => choiceOf(other, field) === preferences[field])));
  }
};
