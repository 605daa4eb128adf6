// The word page over a real journal in the device's storage, which holds schedule, tally and note of each word.

import { createJournalClient, journalStatusTexts } from '../../../src/accounts/journal/journal_client';
import { wordReviewKey } from '../../../src/accounts/journal/journal_reviews';
import { partOf } from '../../../src/core/elements';
import { createOperationId } from '../../../src/core/values/ids';
import { nextPractice, practiceKey } from '../../../src/vocabulary/rules/practice_records';
import { wordNoteKey } from '../../../src/vocabulary/rules/word_rows';
import { answered, cardOf, DAY, fieldsOf } from '../../../src/vocabulary/test_words';
import { createVocabularyFeature } from '../../../src/vocabulary/vocabulary_feature';
import type { WordCard } from '../../../src/words/word_card';
import { medianTime } from '../timing';

/**
 * Times drawing the word page, searching its list and answering a word, on a page built by
 * openPage from made-up cards and a journal kept in localStorage. The journal's first request is
 * answered with the prepared fields, and requests that carry edits stay unanswered. The steps of
 * measure share one mounted page, so their order matters: the search needs the page left by the
 * last mount, and the answers start from the word home.
 */
export interface WordPracticeTimes {
  page: number;
  search: number;
  answer: number;
}

const makeCards = (count: number): WordCard[] =>
  Array.from({ length: count }, (_, index) =>
    cardOf(`word${index}`, {
      id: createOperationId(),
      courseId: `course-${index % 40}`,
      basicMeaning: `第${index}个词义`,
      sentence: `This sentence holds word${index} among several others.`,
    }),
  );

const valuesOf = (card: WordCard, index: number): [string, unknown][] => {
  // Spreads the last answers over twenty days: word 0 was answered now, word 19 nineteen days ago
  // and word 20 now again.
  const at = Date.now() - (index % 20) * DAY;
  // Words 0, 7, 14 and so on were answered wrongly. It is a function so that the three answers
  // below get separate attempt ids.
  const answer = () => ({ correct: index % 7 > 0, attemptId: `${createOperationId()}:1` });
  return [
    [wordReviewKey(card), answered({ ...answer(), at: at - 3 * DAY }, { ...answer(), at })],
    [practiceKey(card), nextPractice(undefined, answer(), at)],
    [wordNoteKey(card), { unfamiliar: false, note: '', meaning: '' }],
  ];
};

const openPage = async (wordCount: number) => {
  const owner = `bench-${wordCount}`;
  const cards = makeCards(wordCount);
  // flatMap removes one level, which leaves the key and value pairs whole: 2,000 cards give 6,000
  // pairs.
  const fields = fieldsOf(Object.fromEntries(cards.flatMap(valuesOf)));
  // Never settles, so no reply can set off further work while an answer is being timed.
  const unanswered = () => new Promise<never>(() => {});
  const journal = createJournalClient({
    storage: () => localStorage,
    request: (edits) => (edits ? unanswered() : Promise.resolve({ fields, accepted: [], conflicts: [] })),
    // feature is declared further down, so this must not be called before that line has run; bind
    // and sync therefore come after it.
    changed: () => feature.refresh(),
  });
  const cardsFacts = { cardsReady: true, cardsFailed: false, loading: false };
  const standing = { ...cardsFacts, ready: true, status: journalStatusTexts.synced };
  const feature = createVocabularyFeature({
    getData: () => ({
      owner,
      cards,
      ...standing,
      catalog: [],
      seenCues: [],
      conflicts: [],
      // A getter, so that the journal's view is worked out when fields is read and not at each
      // call of getData.
      get fields() {
        return journal.view();
      },
    }),
    save: () => false,
    saveAll: (edits) => {
      journal.setAll(edits);
      return true;
    },
    storage: () => localStorage,
    api: unanswered,
    refresh: unanswered,
    go: () => {},
  });
  journal.bind(owner);
  await journal.sync();
  return feature;
};

/** Outside the app, which may redraw its page at any moment. */
const main = document.body.appendChild(partOf(document, '.v3-main').cloneNode() as HTMLElement);

const click = (selector: string) => main.querySelector<HTMLElement>(selector)?.click();

/**
 * Reading offsetHeight forces the layout that the work has made necessary, so its cost falls
 * within the measured time.
 */
const laidOut = (work: () => void) => () => {
  work();
  return main.offsetHeight;
};

const timeOfAnswer = (): Promise<number> => {
  for (const step of ['[data-ws="more"]', '[data-ws="skills"]', '[data-mode="spelling"]']) click(step);
  return medianTime(
    laidOut(() => partOf(main, '[data-ws="forgot"]').click()),
    11,
    () => click('[data-ws="next"]'),
  );
};

/** What an answer with its save takes for a learner with so many practised words. */
export const measureAnswer = async (wordCount: number): Promise<number> => {
  const feature = await openPage(wordCount);
  feature.mount(main);
  const time = await timeOfAnswer();
  feature.detach();
  return time;
};

export const measure = async (): Promise<WordPracticeTimes> => {
  const feature = await openPage(2000);

  const page = await medianTime(
    laidOut(() => feature.mount(main)),
    21,
    () => (main.textContent = ''),
  );

  click('[data-vw="word-list"]');
  // Counts up so that successive searches differ: round 1 asks for word11, round 9 for word19 and
  // round 10 for word10.
  let round = 0;
  const search = await medianTime(
    laidOut(() => click('[data-vw-form="search"] button')),
    21,
    () => (partOf<HTMLInputElement>(main, '[name="query"]').value = `word1${(round += 1) % 10}`),
  );

  // Leaves the word list, since timeOfAnswer opens the spelling practice from the home view.
  click('[data-vw="word-home"]');
  return { page, search, answer: await timeOfAnswer() };
};
