// Connects the one word page to the account, the journal and the router.

import { cardsHaveCome, syncWordCards } from '../accounts/account_syncs';
import {
  journalConflicts,
  journalFields,
  journalIsComplete,
  journalSet,
  journalSetAll,
  journalStatus,
  learningJournal,
} from '../accounts/journal/journal';
import { ownerMark } from '../core/late_answers';
import { lazy } from '../core/values/lazy';
import { catalogCourse, courseById, unlessAwaited } from '../core/learning/courses';
import { openLearnPage } from '../core/learning/learn_start';
import type { Dispose } from '../core/lifetime';
import { html, type Markup } from '../core/markup';
import { go } from '../core/routing/router';
import { readHash } from '../core/routing/routes';
import { accountStateKey } from '../core/session/learner_scope';
import { v3Frame } from '../core/shell/frame';
import { showToast } from '../core/shell/toast';
import { state } from '../core/state';
import { deviceStorage } from '../core/storage/storage';
import { closeRetainedPlayer } from '../source_player/retained_player';
import type { WordCard } from '../words/word_card';
import { requestWordCard } from '../words/word_card_service';
import type { VocabularyData } from './collection';
import { readSeenCues } from './rules/seen_cues';
import { createVocabularyFeature } from './vocabulary_feature';

/**
 * Builds a new object from the current state on each call, so a caller that keeps one sees old
 * values in its plain fields. `owner` is empty unless the learner is signed in and has a user id.
 * `ready` asks for more than `cardsReady`: the two word parts of the journal must be complete as
 * well.
 */
const getData = (): VocabularyData => ({
  owner: (state.authed && state.account?.userId) || '',
  profile: state.v3Profile,
  storageMode: state.supportConfig?.storageMode,
  catalog: state.v3Catalog ?? [],
  cards: state.wordCards,
  cardsReady: cardsHaveCome(),
  cardsFailed: state.wordCardsLoadState === 'unavailable',
  loading: state.wordCardsLoadState === 'loading',
  status: journalStatus(),
  ready: cardsHaveCome() && journalIsComplete('word', 'word-practice'),
  conflicts: journalConflicts(),
  // Getters, because most callers only need the owner or the status, and these two take time.
  get fields() {
    // Computed anew at each read. Spreading the object into another runs this getter and the next
    // one, and so loses what they save.
    return journalFields();
  },
  get seenCues() {
    return readSeenCues(deviceStorage(), accountStateKey());
  },
});

/** `practice` is the name of the practice to which the player leads back. */
export const openWordSource = (
  { courseId = '', start = 0, end = 0, sentence = '' }: WordCard = {},
  practice = '单词练习',
): void => {
  // A course in the catalogue opens in the player with a way back to the words. Another known
  // course opens its learning page at the start time, without that way back. For an unknown
  // course, or an empty id, a message is all that happens.
  if (catalogCourse(courseId)) {
    void closeRetainedPlayer();
    // An end that does not lie after the start is left out: start 12 with the default end 0 gives
    // no end, while start 12 and end 15 keep both.
    const stretch = { courseId, start, end: end > start ? end : undefined };
    const returnView = state.view === 'words' || state.view === 'review' ? state.view : 'learning';
    // The id in the address belongs to the present view, so it is kept only if that is also the
    // view to return to. From any view other than words, review or learning, the way back is
    // learning with an empty id.
    const returnId = returnView === state.view ? readHash(location.hash).id : '';
    // The way back and the study mode are stored before the navigation, so that they are in place
    // when the watch view opens.
    state.v3WordReturn = { ...ownerMark(), ...stretch, sentence, practice, returnView, returnId };
    state.v3StudyMode = 'watch';
    go('watch', courseId);
  } else if (courseById(courseId)) {
    openLearnPage(courseId, { at: start });
  } else {
    showToast(unlessAwaited('来源课程暂不可用，收藏和原句仍保留。'));
  }
};

/**
 * Created at the first call, when the journal and the state are really needed. mountWordPage calls
 * it twice and relies on getting the same feature both times, or it would hand back the detach of
 * another one.
 */
export const vocabularyFeature = lazy(() =>
  createVocabularyFeature({
    getData,
    save: journalSet,
    saveAll: journalSetAll,
    api: requestWordCard,
    storage: deviceStorage,
    // The page hears of the results through their signals.
    refresh: () => {
      // The journal's sync is started but not waited for. The caller gets only what syncWordCards
      // returns.
      void learningJournal.sync();
      return syncWordCards();
    },
    go: (view, card) => (view === 'source' ? openWordSource(card) : go(view)),
  }),
);

/**
 * Leaves an empty element, which mountWordPage finds by its data-vocabulary attribute and hands to
 * the feature to fill.
 */
export const wordsView = (): Markup => v3Frame('记单词', html`<div data-vocabulary></div>`, { vocabulary: true });

/** Mounts the page on any view whose markup has a place for it. */
export const mountWordPage = (surface: HTMLElement): Dispose | undefined => {
  // A view without the place gets undefined, and the feature is not created for its sake.
  const root = surface.querySelector<HTMLElement>('[data-vocabulary]');
  if (!root) return undefined;
  vocabularyFeature().mount(root);
  return vocabularyFeature().detach;
};
