// WebKit stores two bytes for each character of a text in which a single one is above U+00FF. Our records have a little
// Chinese in much English, so an iPhone holds nearly twice as many of them with the Chinese as escapes.

import { parseJson } from '../values/outside';
import { storedKeys, tryStore } from './storage';

/** Chromium's user agent names WebKit, too, and a host may give any. The vendor is the engine's. */
const isWebKit = (): boolean => globalThis.navigator?.vendor === 'Apple Computer, Inc.';

const WIDE = /[\u0100-\uffff]/g;

const escapeOf = (character: string): string => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`;

/** The JSON in the form that takes the least room in this browser's storage. It is parsed like the given one. */
export const narrowJson = (json: string): string => {
  if (!isWebKit()) return json;
  const escaped = json.replace(WIDE, escapeOf);
  if (escaped.length >= 2 * json.length) return json;
  // What was made from a wide text stays wide, whatever is in it, until it is decoded anew.
  return new TextDecoder().decode(new TextEncoder().encode(escaped));
};

const LARGE_RECORDS = /^(bcnCourseStudyV1|qlwLearningJournalV1|quillonAccountStateV1|quillonSiteState)\b/;

/** For what older scripts have stored. A damaged record stays as it is. */
export const narrowStoredRecords = (storage: Storage): void => {
  const keys = isWebKit() ? storedKeys(storage).filter((key) => LARGE_RECORDS.test(key)) : [];
  for (const key of keys) {
    const text = storage.getItem(key) ?? '';
    // Most starts find nothing wide, and should not have to parse hundreds of lessons for that.
    if (text.search(WIDE) >= 0 && parseJson(text) !== undefined) tryStore(storage, key, narrowJson(text));
  }
};
