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

/** Empty for an unknown length. */
export const durationLabel = (minutes = 0): string =>
  minutes > 0 && Number.isFinite(minutes) ? `约 ${Math.max(1, Math.round(minutes))} 分钟` : '';

export const cleanLabel = (label = ''): string => label.replace(/\s+/g, ' ').trim();
