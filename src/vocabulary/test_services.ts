// For tests: what the word page needs of the app, with cards and journal held in memory.

import { vi } from 'vitest';
import { journalStatusTexts, type JournalEdit } from '../accounts/journal/journal_client';
import { validateJournalOperation } from '../accounts/journal/journal_rules';
import { coreWords } from '../words/content/core_words';
import { videoWordPacks } from '../words/video_packs';
import type { WordCard } from '../words/word_card';
import type { WordApi } from '../words/word_card_service';
import type { VocabularyData } from './collection';
import { packWord } from './rules/word_level';
import { cardOf, NOW } from './test_words';

/**
 * Finds the ready-made word by its id, with `coreWordId` going before `videoWordId`. If neither
 * leads to a word, the card is made from the bare term.
 */
const cardFor = ({ term = '', coreWordId, videoWordId }: WordCard): WordCard => {
  const filmWords = videoWordPacks().flatMap((pack) => pack.words.map((word) => packWord(pack, word)));
  return [...coreWords(), ...filmWords].find(({ id }) => id === (coreWordId ?? videoWordId)) ?? cardOf(term);
};

/** The clock stands at `NOW`. The journal stays synchronised unless a test says otherwise. */
export const wordServices = (given: Partial<VocabularyData> = {}, stored: Record<string, unknown> = {}) => {
  // Nothing in this function restores the real timers. `openWordPage` does so for its tests.
  vi.useFakeTimers({ now: NOW });
  const texts = new Map(Object.entries(stored).map(([key, value]) => [key, JSON.stringify(value)]));
  // `set` has to be bound, since it fails without its Map as `this`. Values are kept as JSON text,
  // as in a browser's storage.
  const storage = { getItem: (key: string) => texts.get(key) ?? null, setItem: vi.fn(texts.set.bind(texts)) };
  const data: VocabularyData = {
    owner: 'me',
    catalog: videoWordPacks().map(({ courseId }) => ({ id: courseId })),
    seenCues: [],
    cards: [],
    cardsReady: true,
    cardsFailed: false,
    loading: false,
    status: journalStatusTexts.synced,
    ready: true,
    conflicts: [],
    ...given,
    fields: { ...given.fields },
  };
  const writeAll = (edits: JournalEdit[]) => {
    // A separate pass before any write: if one edit is refused with an error, none of the batch is
    // stored.
    for (const { key, value } of edits) validateJournalOperation({ key, value, base: 0, id: '' });
    // Changes `data.fields` in place, which is why `data` holds its own copy of the given fields.
    for (const { key, value } of edits) data.fields[key] = { value, revision: 1 };
    return true;
  };
  const write = (key: string, value: unknown) => writeAll([{ key, value }]);
  const serve: WordApi = async (action, body) => {
    const card = cardFor(body);
    // Builds a new list, so an array handed in by a test stays as it was. Actions other than `add`
    // return the card without saving it.
    if (action === 'add') data.cards = [...data.cards, card];
    return { card, contextPending: false };
  };
  const services = {
    getData: () => data,
    save: vi.fn(write),
    saveAll: vi.fn(writeAll),
    api: vi.fn(serve),
    refresh: async () => {},
    // Only `getItem` and `setItem` exist behind this cast; calling any other storage method would
    // throw.
    storage: () => storage as unknown as Storage,
  };
  // `write` and `serve` are also returned without their mocks, so a test can use them without
  // adding to the calls recorded on `save` and `api`.
  return { services, data, storage, texts, write, serve };
};
