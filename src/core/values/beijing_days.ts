// Days as the service counts them: in China's calendar, written "YYYY-MM-DD", wherever the device is.

export const DAY = 86_400_000;
/** China has one time zone and no summer time, so adding is enough. A date formatter would be far slower. */
const CHINA_OFFSET = 8 * 3_600_000;

/** Empty for a time that no date can hold. */
export const utcDay = (time: number): string => {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().slice(0, 10);
};

/** The day of epoch milliseconds or of a time text; empty when that cannot be read. */
export const beijingDay = (moment: number | string = ''): string =>
  utcDay((typeof moment === 'number' ? moment : Date.parse(moment)) + CHINA_OFFSET);

/** Epoch milliseconds of the day's midnight. */
export const beijingDayStart = (day: string): number => Date.parse(day) - CHINA_OFFSET;

export const isMonth = (text: string): boolean => /^\d{4}-(0[1-9]|1[0-2])$/.test(text);
