// The built-in words in the page: packs, core words, dictionary and examples. They are no part of the script, and come
// soon after the first view. Until then, and where they cannot be loaded, the tables are empty.

import { deepFreeze } from '../core/values/frozen';
import { asList, asRecord } from '../core/values/outside';
import { fetchJsonPayload, requireJson } from '../core/session/transport';
import type { CoreWord } from './content/core_words';
import type { DictionaryEntry } from './content/dictionary_entries';
import { packOfCourse, type VideoWordPack } from './video_packs';

export const WORD_TABLES_FILE = 'assets/word-tables.json';

export interface WordTables {
  readonly packs: readonly VideoWordPack[];
  readonly coreWords: readonly CoreWord[];
  readonly dictionary: Readonly<Record<string, DictionaryEntry>>;
  /** One for each starter word. */
  readonly examples: readonly { readonly term: string; readonly sentence: string; readonly translation: string }[];
}

let tables: WordTables = { packs: [], coreWords: [], dictionary: {}, examples: [] };
let loading: Promise<void> | undefined;
let settled = false;

export const wordTables = (): WordTables => tables;

export const getVideoWordPack = (courseId: string | null | undefined): VideoWordPack | null =>
  packOfCourse(tables.packs, courseId);

/** Whether word practice can begin: the tables have been loaded, or could not be. */
export const wordTablesSettled = (): boolean => settled;

export const keepWordTables = (loaded: WordTables): void => {
  tables = deepFreeze(loaded);
  loading = Promise.resolve();
  settled = true;
};

const fetchTables = async (): Promise<void> => {
  try {
    const reply = requireJson(await fetchJsonPayload(new URL(WORD_TABLES_FILE, document.baseURI).href));
    keepWordTables({
      packs: asList(reply.packs) as VideoWordPack[],
      coreWords: asList(reply.coreWords) as CoreWord[],
      dictionary: asRecord(reply.dictionary) as WordTables['dictionary'],
      examples: asList(reply.examples) as WordTables['examples'],
    });
  } catch {
    // The next screen that needs the tables asks for them again.
    settled = true;
    loading = undefined;
  }
};

/** Never fails: without the tables, callers leave out what needs them. */
export const loadWordTables = (): Promise<void> => (loading ??= fetchTables());
