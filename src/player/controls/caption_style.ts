// The look of the caption line that the learner has chosen: its form, its values and its place on the device.

import { selectOptions } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { asRecord, asText, hasKey, parseJson } from '../../core/values/outside';
import { deviceStorage, tryStore } from '../../core/storage/storage';
import type { StorageKey } from '../../core/storage/storage_keys';

/**
 * `usual` has to be a key of `choices`, because it is the fallback whose CSS is looked up without
 * a further check.
 */
interface StyleField {
  title: string;
  usual: string;
  choices: Record<string, [label: string, css: string]>;
}

/**
 * The field names serve as `data-caption-style` values, as endings of the `--caption-` properties
 * and as keys of the stored record. Renaming a field or a choice therefore makes styles already
 * stored fall back to the usual value. The numeric size keys are listed in ascending order,
 * whatever their order here.
 */
const styleFields = {
  font: {
    title: '字体',
    usual: 'system',
    choices: {
      system: ['系统字体', 'var(--v3-font-ui)'],
      serif: ['衬线字体', 'Georgia, "Songti SC", serif'],
      arial: ['Arial', 'Arial, sans-serif'],
      georgia: ['Georgia', 'Georgia, serif'],
    },
  },
  size: {
    title: '字号',
    usual: '17',
    choices: { 14: ['小', '14px'], 17: ['标准', '17px'], 20: ['大', '20px'], 24: ['特大', '24px'] },
  },
  color: {
    title: '文字颜色',
    usual: 'white',
    choices: { white: ['白色', '#ffffff'], yellow: ['淡黄色', '#fff0ac'], dark: ['深色', '#122744'] },
  },
  background: {
    title: '字幕底色',
    usual: 'clear',
    choices: { dark: ['半透明深色', '#06132666'], clear: ['透明', 'transparent'], light: ['半透明浅色', '#ffffffdc'] },
  },
} satisfies Record<string, StyleField>;

const fields = Object.entries<StyleField>(styleFields);

/** The chosen value of each field, by the field's name. */
type CaptionStyle = Record<string, string>;

/**
 * The result has one valid choice for every field and nothing else, whatever was stored. A stored
 * `{"size":"24","more":"x"}` keeps the size, loses `more` and gets the usual font, colour and
 * background.
 */
const readCaptionStyle = (stored: unknown): CaptionStyle =>
  Object.fromEntries(
    fields.map(([name, { usual, choices }]) => {
      const value = asText(asRecord(stored)[name]);
      return [name, hasKey(choices, value) ? value : usual];
    }),
  );

/**
 * Preselects the usual choice; the stored one is set only when the form is mounted.
 */
const styleSelect = ([name, { title, usual, choices }]: [string, StyleField]): Markup => {
  const labels = Object.entries(choices).map(([value, [label]]) => [value, label] as const);
  return html`<label>${title}<select data-caption-style="${name}">${selectOptions(labels, usual)}</select></label>`;
};

export const captionAppearance = (): Markup => html`
  <div class="v3-caption-appearance">
    ${fields.map(styleSelect)}
    <button type="button" data-caption-reset>恢复默认字幕样式</button>
  </div>
`;

/**
 * Needs the caption and the markup of `captionAppearance` under `root` already. The returned
 * function removes the listeners but leaves the look as it is.
 */
export const mountCaptionStyle = (root: HTMLElement, storageKey: StorageKey): Dispose => {
  const lifetime = createLifetime();
  const caption = partOf(root, '[data-source-current-caption]');
  const selects = findAll<HTMLSelectElement>(root, '[data-caption-style]');

  // Brings selects and caption to the same corrected style. The lookups can assert their results
  // because `readCaptionStyle` lets only known choices through: size '24' selects that option and
  // sets `--caption-size` to 24px.
  const apply = (stored: unknown): CaptionStyle => {
    const style = readCaptionStyle(stored);
    for (const select of selects) select.value = style[select.dataset.captionStyle!]!;
    for (const [name, { choices }] of fields) caption.style.setProperty(`--caption-${name}`, choices[style[name]!]![1]);
    // Holds the name of the choice, such as 'yellow', and not its CSS colour.
    caption.dataset.captionColor = style.color;
    return style;
  };

  // Reads all the selects, not just the changed one, so the record is always written whole.
  const storeChoices = () => {
    const style = apply(Object.fromEntries(selects.map(({ dataset, value }) => [dataset.captionStyle, value])));
    tryStore(deviceStorage(), storageKey, JSON.stringify(style));
  };

  // Only shows the stored style and writes nothing back, so an unreadable record stays until the
  // learner changes or resets something.
  apply(parseJson(deviceStorage().getItem(storageKey)));
  for (const select of selects) lifetime.listen(select, 'change', storeChoices);
  lifetime.listen(partOf(root, '[data-caption-reset]'), 'click', () => {
    // An empty record yields the usual value for each field. The stored entry is then removed, not
    // overwritten with those values.
    apply({});
    tryStore(deviceStorage(), storageKey, null);
  });
  return lifetime.end;
};
