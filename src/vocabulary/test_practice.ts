// For tests that bundle the app's own code: the learner of `accounts/`, who also reviews words and keeps a play queue.

import { syncWordCards } from '../accounts/account_syncs';
import { journalFields, journalSet, learningJournal } from '../accounts/journal/journal';
import { journalKey } from '../accounts/journal/journal_rules';
import { learner as accountLearner } from '../accounts/test_learner';
import { accountStateKey } from '../core/session/learner_scope';
import { signals } from '../core/signals';
import { state } from '../core/state';
import { addToPlaylist, removeFromPlaylist } from '../source_player/queue/play_queue';
import { schedulePlaylistSync, syncPlaylistState } from '../source_player/queue/server_sync';
import { playerWordApi } from '../words/word_card_service';
import { nextWordReview, type WordMemory } from './rules/word_memory';

const scheduleKey = (word: string) => journalKey('vocabulary', 'word', word);

/**
 * Reads the journal anew at each call. A word without an entry gives an empty value, which
 * `nextWordReview` accepts as never answered.
 */
const schedule = (word: string) => (journalFields()[scheduleKey(word)]?.value ?? {}) as WordMemory;

/**
 * A schedule without a date counts as 0 and so loses to one that has a date.
 */
const dueAtOf = (value: unknown) => (value as WordMemory).dueAt ?? 0;

export const learner = {
  ...accountLearner,
  start: () => {
    // Listening begins before the account starts, so that a save made during the start is not
    // missed by the play queue.
    signals.savedOnDevice.listen(schedulePlaylistSync);
    accountLearner.start();
    void syncWordCards();
    void syncPlaylistState();
  },
  /** Says whether the server has the card. */
  saveCard: async (term: string) =>
    Boolean(await playerWordApi(accountStateKey())?.('add', { term }).catch(() => null)),
  // Makes the word due ten minutes after `now`. Throws if `now` is before the word's last answer.
  forgetWord: (word: string, now: number) =>
    journalSet(scheduleKey(word), nextWordReview(schedule(word), 'again', now)),
  /** Keeps the later of two schedules. Says whether there were two. */
  settleSchedule: (word: string) => {
    const conflict = learningJournal.conflicts().find(({ key }) => key === scheduleKey(word));
    // The flag is true only if the local date is strictly later, so equal dates pass false.
    if (conflict) learningJournal.resolve(conflict.key, dueAtOf(conflict.local) > dueAtOf(conflict.remote));
    return conflict !== undefined;
  },
  enqueue: addToPlaylist,
  dequeue: removeFromPlaylist,

  schedule,
  // A function, so that each call sees the cards of that moment and not those present when the
  // module was loaded.
  savedTerms: () => state.wordCards.map(({ term }) => term),
  queue: () => state.playlistQueue,
};

export type Learner = typeof learner;
