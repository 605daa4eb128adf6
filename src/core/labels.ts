// Durations, clock times and lines of facts as the learner reads them.

export const minutesLabel = (minutes = 0): string =>
  minutes >= 60 ? `${(minutes / 60).toFixed(1)} 小时` : `${Math.max(1, Math.round(minutes) || 0)} 分钟`;

export const twoDigits = (number: number): string => String(number).padStart(2, '0');

/** Minutes and seconds; the minutes go on past 59. */
export const timeLabel2 = (seconds = 0): string => {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0;
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
};

export const joinMeta = (parts: (string | number | false | null | undefined)[]): string =>
  parts.filter((part) => part && String(part).trim()).join(' · ');

/** 32-bit FNV-1a over the first code unit of each character. */
export const stableHash = (text = ''): number => {
  let hash = 0x811c9dc5;
  for (const character of text) hash = Math.imul(hash ^ character.charCodeAt(0), 0x01000193);
  return hash >>> 0;
};

/** Empty for an unknown length. */
export const durationLabel = (minutes = 0): string =>
  minutes > 0 && Number.isFinite(minutes) ? `约 ${Math.max(1, Math.round(minutes))} 分钟` : '';

/** The device's calendar day, as "YYYY-MM-DD". */
export const deviceDay = (time: number): string => {
  const date = new Date(time);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
};

/** A date is taken as it stands; a time gives the device's day. Empty for neither. */
export const dayOf = (text = ''): string => {
  if (/^\d{4}-\d\d-\d\d$/.test(text.trim())) return text.trim();
  const time = Date.parse(text);
  return Number.isNaN(time) ? '' : deviceDay(time);
};

export const cleanLabel = (label = ''): string => label.replace(/\s+/g, ' ').trim();

/** By character codes, which is enough for ids and ISO dates. */
export const compareCodes = (one = '', other = ''): number => Number(one > other) - Number(one < other);

// A collator is slow to make, and most visits never need one.
let chineseCollator: Intl.Collator | undefined;

export const compareChinese = (one = '', other = ''): number =>
  (chineseCollator ??= new Intl.Collator('zh-CN')).compare(one, other);
