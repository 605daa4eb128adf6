// For tests: the word page in a document, with cards and journal held in memory.

import { onTestFinished, vi } from 'vitest';
import { journalStatusTexts, type JournalEdit } from '../accounts/journal/journal_client';
import { validateJournalOperation } from '../accounts/journal/journal_rules';
import { findAll, partOf } from '../core/elements';
import { cleanLabel } from '../core/values/labels';
import { settle } from '../core/test_clock';
import { CORE_WORDS } from '../words/content/core_words';
import { authoredWords, VIDEO_WORD_PACKS } from '../words/authored_words';
import { keepWordTables } from '../words/word_tables';
import type { WordCard } from '../words/word_card';
import type { WordApi } from '../words/word_card_service';
import type { VocabularyData } from './collection';
import { packWord } from './rules/word_level';
import { cardOf, NOW } from './test_words';
import { createVocabularyFeature } from './vocabulary_feature';
import type { WordWorkshopSession } from './workshop/session';

export const SET_KEY = 'bcnWordWorkshopV2:me';

const cardFor = ({ term = '', coreWordId, videoWordId }: WordCard): WordCard => {
  const filmWords = VIDEO_WORD_PACKS.flatMap((pack) => pack.words.map((word) => packWord(pack, word)));
  return [...CORE_WORDS, ...filmWords].find(({ id }) => id === (coreWordId ?? videoWordId)) ?? cardOf(term);
};

/** The clock stands at `NOW`. The journal stays synchronised unless a test says otherwise. */
export const openWordPage = (given: Partial<VocabularyData> = {}, stored: Record<string, unknown> = {}) => {
  vi.useFakeTimers({ now: NOW });
  keepWordTables(authoredWords);
  const texts = new Map(Object.entries(stored).map(([key, value]) => [key, JSON.stringify(value)]));
  const storage = { getItem: (key: string) => texts.get(key) ?? null, setItem: vi.fn(texts.set.bind(texts)) };
  const data: VocabularyData = {
    owner: 'me',
    catalog: VIDEO_WORD_PACKS.map(({ courseId }) => ({ id: courseId })),
    seenCues: [],
    cards: [],
    cardsReady: true,
    loading: false,
    fields: {},
    status: journalStatusTexts.synced,
    ready: true,
    conflicts: [],
    ...given,
  };
  const write = (key: string, value: unknown) => {
    validateJournalOperation({ key, value, base: 0, id: '' });
    data.fields = { ...data.fields, [key]: { value, revision: 1 } };
    return true;
  };
  const serve: WordApi = async (action, body) => {
    const card = cardFor(body);
    if (action === 'add') data.cards = [...data.cards, card];
    return { card, contextPending: false };
  };
  const saveAll = vi.fn((edits: JournalEdit[]) => edits.every(({ key, value }) => write(key, value)));
  const services = { save: vi.fn(write), saveAll, api: vi.fn(serve), go: vi.fn() };
  const feature = createVocabularyFeature({
    ...services,
    getData: () => data,
    refresh: async () => {},
    storage: () => storage as unknown as Storage,
  });
  const root = document.body.appendChild(document.createElement('div'));
  feature.mount(root);
  onTestFinished(() => {
    feature.detach();
    root.remove();
    vi.useRealTimers();
  });

  const text = (selector = '.vw-page') => cleanLabel(root.querySelector(selector)?.textContent ?? '');
  /** Each name is a button's command, or the beginning of its text. */
  const press = async (...names: string[]) => {
    for (const name of names) {
      const button = findAll<HTMLButtonElement>(root, 'button:not([disabled])').find(
        ({ dataset, textContent }) => [dataset.ws, dataset.vw].includes(name) || textContent?.trim().startsWith(name),
      );
      if (!button) throw new Error(`No button "${name}" in: ${text()}`);
      button.click();
      await settle();
    }
  };
  /** The second tap of a double tap on that command. */
  const tapAgain = (command: string) =>
    partOf(root, `[data-ws="${command}"], [data-vw="${command}"]`).dispatchEvent(
      new MouseEvent('click', { bubbles: true, cancelable: true, detail: 2 }),
    );
  const fill = (selector: string, value: string | boolean) => {
    const field = partOf<HTMLInputElement>(root, selector);
    Object.assign(field, typeof value === 'string' ? { value } : { checked: value });
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
    return field;
  };
  const submit = async (name: string, value: string) => {
    fill(`[name="${name}"]`, value).form?.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settle();
  };
  const set = () => JSON.parse(texts.get(SET_KEY) ?? 'null') as WordWorkshopSession;
  const question = () => set().questions[set().pos]!;

  const answerRightly = async () => {
    const { id, mode, options, answer = '' } = question();
    const term = data.cards.find((card) => card.id === id)?.term ?? '';
    if (options) await press('ABCD'[options.indexOf(answer)]!, 'check-choice');
    else if (mode === 'recall') await press('reveal', 'self-yes');
    else if (mode === 'tiles') await press(...term.split(''), 'check-tiles');
    else await submit('workshop-answer', term);
  };
  /** From wherever the set stands to its report. The first `misses` answers are "还没记住". */
  const finishSet = async (misses = 0) => {
    while (set().stage === 'study') await press('study-next');
    for (let count = 0; set().stage === 'practice'; count += 1) {
      await (count < misses ? press('forgot') : answerRightly());
      await press('next');
    }
  };

  const steps = { text, press, tapAgain, fill, submit, set, question, answerRightly, finishSet };
  return { ...services, ...steps, feature, root, data, storage, texts, write, serve };
};
