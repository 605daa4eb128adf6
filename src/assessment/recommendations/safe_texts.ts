// Texts of the catalogue as the recommendations use them: as keys, and checked for addresses hidden in them.

import { beforeBar } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { cleanLabel } from '../../core/values/labels';
import { remembered } from '../../core/values/lazy';
import { asList, asText } from '../../core/values/outside';

const linkPattern = /[a-z][a-z0-9+.-]*:\/\/|(?:data|javascript|file|blob):|(?:^|\s)\/\/[a-z0-9]|\/api\//i;
const safeIdPattern = /^[A-Za-z0-9][\w:.-]{0,159}$/;
const isoDatePattern =
  /^(\d{4})-(\d\d)-(\d\d)(?:T(?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d(?:\.\d{1,3})?(?:Z|[+-]\d\d:\d\d))?$/;
// oxlint-disable-next-line no-control-regex -- They are what is looked for.
const controlCharacter = /[\u0000-\u001f\u007f]/;

const TAG_LIMIT = 24;
const TAG_LENGTH = 60;

export const normalizeKey = (text = ''): string => text.normalize('NFKC').trim().toLowerCase();

const titleKey = (title?: string): string =>
  title
    ? normalizeKey(beforeBar(title))
        .replace(/[^\p{L}\p{N}]+/gu, ' ')
        .trim()
    : '';

/** Two courses that share one of these are the same programme. */
export const titleKeys = remembered(({ title, titleZh }: Course) => [title, titleZh].map(titleKey).filter(Boolean));

/** Empty for an id that is not safe. */
export const safeId = (value: unknown): string => {
  const id = asText(value);
  return safeIdPattern.test(id) && !linkPattern.test(id) ? id : '';
};

/** Empty for a text that is not safe. */
export const safeText = (value: unknown, maximum: number): string => {
  const text = asText(value);
  if (text.length > maximum || linkPattern.test(text)) return '';
  const clean = cleanLabel(text);
  return controlCharacter.test(clean) ? '' : clean;
};

/** The tags that are safe, as keys. */
export const safeTags = (value: unknown): string[] =>
  asList(value)
    .slice(0, TAG_LIMIT)
    .map((tag) => normalizeKey(safeText(tag, TAG_LENGTH)))
    .filter(Boolean);

/** NaN for anything but an ISO date that the calendar has. Every comparison with it then fails. */
export const reviewDate = (text = ''): number => {
  const parts = isoDatePattern.exec(text);
  if (!parts) return NaN;
  const month = Number(parts[2]) - 1;
  return new Date(Date.UTC(Number(parts[1]), month, Number(parts[3]))).getUTCMonth() === month ? Date.parse(text) : NaN;
};
