// For tests: subtitle rows from their English alone.

import type { StudyRow } from './passages';

/** Each row lasts two seconds. A number is a pause of so many seconds before the next. */
export const rowsOf = (...lines: (string | number)[]): StudyRow[] => {
  let time = 0;
  return lines.flatMap((line) => {
    time += typeof line === 'number' ? line : 2;
    return typeof line === 'number' ? [] : { start: time - 2, end: time, en: line, zh: '' };
  });
};
