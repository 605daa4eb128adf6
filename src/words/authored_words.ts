// The built-in words for the build and the server, which import them. The page loads them through word_tables.ts.

import { deepFreeze } from '../core/values/frozen';
import { hasKey } from '../core/values/outside';
import { CORE_WORDS } from './content/core_words';
import { dictionaryEntries } from './content/dictionary_entries';
import { exampleRows } from './content/example_rows';
import packTable from './content/video_word_packs.json';
import { videoWordSourceAvailable, type VideoWordPack } from './video_packs';
import type { WordTables } from './word_tables';

/** Made by `npm run content` from tools/content/word_packs.txt. */
const VIDEO_WORD_PACK_DATA: readonly VideoWordPack[] = packTable;

export const VIDEO_WORD_PACKS: readonly VideoWordPack[] = deepFreeze(
  VIDEO_WORD_PACK_DATA.filter((pack) => videoWordSourceAvailable(pack)),
);

/** Both take the word in lower case. */
export const authoredCoreWord = (word: string) => CORE_WORDS.find(({ term }) => term === word);

export const authoredEntry = (word: string) => (hasKey(dictionaryEntries, word) ? dictionaryEntries[word] : undefined);

export const authoredWords: WordTables = {
  packs: VIDEO_WORD_PACKS,
  coreWords: CORE_WORDS,
  dictionary: dictionaryEntries,
  examples: exampleRows.split('\n').map((row) => {
    const [term = '', sentence = '', translation = ''] = row.split('|');
    return { term, sentence, translation };
  }),
};
