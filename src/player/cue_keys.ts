// The names under which work on subtitles is stored. They have to come out the same on every device.

import { stableHash } from '../core/values/ids';
import { asNumber, asText } from '../core/values/outside';
import { cleanCue } from './cue_lists';

/** A cue, a bilingual row, or a stored record of either. */
export interface CueLike {
  start?: unknown;
  end?: unknown;
  en?: unknown;
  text?: unknown;
  zh?: unknown;
}

export const englishOf = ({ en, text }: CueLike): string => asText(en) || asText(text);

/** Changes whenever a time or a text of the rows does. */
export const cueFingerprint = (rows: readonly CueLike[] = []): string =>
  stableHash(JSON.stringify(rows.map((row) => [row.start, row.end, row.en || row.text, row.zh || '']))).toString(36);

/** Identifies a sentence across marks, notes and recordings. Empty for a cue without sound times or without English. */
export const difficultCueKey = (cue: CueLike | undefined): string => {
  if (!cue) return '';
  const start = asNumber(cue.start, NaN);
  const from = Math.round(start * 1000);
  const to = Math.round(asNumber(cue.end, NaN) * 1000);
  const english = cleanCue(englishOf(cue));
  const isSound = start >= 0 && to > from && Number.isSafeInteger(to) && english !== '';
  return isSound ? `cue:${encodeURIComponent(JSON.stringify([from, to, english]))}` : '';
};
