// The choices for the subtitles on the learn page's picture. Style values only come from these tables.

import { showStyle } from '../../../core/controls';
import { state } from '../../../core/state';
import type { Preference } from '../../../core/storage/preferences';

/**
 * These names are also keys of state, which is how applyCaptionLook finds the current choice for
 * each table.
 */
export type CaptionField = 'subtitleMode' | 'subtitleFont' | 'subtitleSize' | 'subtitleColor' | 'subtitleBoxColor';

/**
 * The value is CSS text. It is missing for subtitleMode, whose choice selects languages and not a
 * style.
 */
export interface CaptionOption {
  label: string;
  value?: string;
}

/**
 * The mapped type ties each table to its preference: a new allowed value without an entry here, or
 * an entry for a value that is not allowed, fails to compile. Thus a lookup by a valid preference
 * finds its option.
 */
export const captionOptions: { [Field in CaptionField]: Record<Preference<Field>, CaptionOption> } = {
  subtitleMode: { off: { label: '关闭' }, en: { label: '英文' }, zh: { label: '中文' }, both: { label: '双语' } },
  subtitleFont: {
    system: { label: '系统黑体', value: "-apple-system, BlinkMacSystemFont, 'Segoe UI', sans-serif" },
    song: { label: '宋体', value: 'SimSun, STSong, serif' },
    hei: { label: '黑体', value: "SimHei, 'Microsoft YaHei', sans-serif" },
    arial: { label: 'Arial', value: 'Arial, Helvetica, sans-serif' },
    georgia: { label: 'Georgia', value: "Georgia, 'Times New Roman', serif" },
  },
  subtitleSize: {
    small: { label: '小', value: '12px' },
    normal: { label: '标准', value: '20px' },
    large: { label: '大', value: '24px' },
    xlarge: { label: '特大', value: '30px' },
    huge: { label: '超大', value: '36px' },
  },
  subtitleColor: {
    white: { label: '白', value: '#ffffff' },
    yellow: { label: '黄', value: '#ffe66d' },
    green: { label: '绿', value: '#8ff0b2' },
    blue: { label: '蓝', value: '#8fc7ff' },
    black: { label: '黑', value: '#111111' },
  },
  subtitleBoxColor: {
    black: { label: '黑', value: 'rgba(0, 0, 0, 0.48)' },
    transparent: { label: '透明', value: 'rgba(0, 0, 0, 0)' },
    white: { label: '白', value: 'rgba(255, 255, 255, 0.78)' },
    brown: { label: '棕', value: 'rgba(68, 42, 24, 0.62)' },
    blue: { label: '蓝', value: 'rgba(19, 45, 82, 0.62)' },
  },
};

/** Sets the four custom properties whose names begin with `prefix`. */
export const applyCaptionLook = (caption: HTMLElement, prefix: '--subtitle' | '--native-subtitle'): void => {
  // The keys are the endings of the custom property names, so renaming one here breaks the style
  // rules that read it. Note that bg takes its value from subtitleBoxColor.
  const look = {
    color: captionOptions.subtitleColor[state.subtitleColor],
    bg: captionOptions.subtitleBoxColor[state.subtitleBoxColor],
    font: captionOptions.subtitleFont[state.subtitleFont],
    size: captionOptions.subtitleSize[state.subtitleSize],
  };
  // With the prefix --native-subtitle and the size "large", this sets --native-subtitle-size to
  // 24px. The empty default satisfies the optional type; all entries in these four tables have a
  // value.
  for (const [name, { value = '' }] of Object.entries(look)) showStyle(caption, `${prefix}-${name}`, value);
};
