// Which texts have a built-in recording, so that they can be heard on a device without an English voice.

import { STARTER_PACKS } from './starter_packs';

const furtherWords = 'butterfly curiosity whale hello english second language music animal advice'.split(' ');

const starterTerms = Object.values(STARTER_PACKS).flatMap(({ words }) => words.map(({ term }) => term));

/** From the text in lower case to its file in "assets/word-audio/". */
export const recordingFiles: ReadonlyMap<string, string> = new Map([
  ...[...starterTerms, ...furtherWords].map((term) => [term, `${term}.mp3`] as const),
  ['i like learning english.', 'warmup.mp3'],
]);
