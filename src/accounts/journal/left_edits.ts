// Edits that stayed on this device when their learner's space was closed, without a connection or too early. Any space
// of the account can send them.

import { learningOwnerId } from '../../core/session/learner_scope';
import { signals } from '../../core/signals';
import { isFilled, itemCount } from '../../core/values/outside';
import type { CloudConnection } from '../cloud/cloud_sync';
import { learnerAddress } from '../profile/learner_profile';
import { journalCacheKey, storedEdits } from './journal_cache';
import { createJournalClient } from './journal_client';
import { OPERATIONS_PER_EXCHANGE } from './journal_rules';
import { storedJournal } from './journal_store';

const addressOf = (account: string, learner: string): string =>
  learner
    ? learnerAddress('journal', account, learner)
    : `/api/learning/journal?account=${encodeURIComponent(account)}`;

const journalsWithEdits = ({ storage, account, learners }: CloudConnection) =>
  ['', ...learners]
    .map((learner) => ({ learner, owner: learningOwnerId(account, learner) }))
    .map((journal) => ({ ...journal, ...storedEdits(storedJournal(storage, journal.owner)) }))
    .filter(({ pending }) => isFilled(pending));

/** Also for an edit that was refused, and waits for a choice in its learner's space. */
export const hasLeftEdits = (connection: CloudConnection): boolean => journalsWithEdits(connection).length > 0;

/** The learners in whose spaces such choices are all that is left to do. Empty as long as another edit waits. */
export const learnersWithChoices = (connection: CloudConnection): string[] => {
  const journals = journalsWithEdits(connection);
  const areRefused = journals.every(({ pending, conflicts }) => itemCount(pending) === conflicts.length);
  return areRefused ? journals.map(({ learner }) => learner) : [];
};

/** Never fails. Without a learner in the address the account's holder is meant, so `api` may name none either. */
export const sendLeftEdits = async (
  connection: CloudConnection,
  openJournals: readonly unknown[] = [],
): Promise<void> => {
  const { api, storage, account, isCurrent } = connection;
  for (const { learner, owner, pending } of journalsWithEdits(connection)) {
    if (!isCurrent() || openJournals.includes(journalCacheKey(owner))) continue;
    const journal = createJournalClient({
      storage: () => storage,
      request: async (body) => {
        const reply = await api(addressOf(account, learner), body);
        if (!isCurrent()) throw new Error('The account has changed');
        return reply;
      },
    });
    journal.bind(owner);
    // Of a note that went on after a lost answer the earlier version goes first, and what was practised on two devices is
    // refused once. A service that refuses an edit for ever must not be asked for ever.
    const mostExchanges = 3 * Math.ceil(itemCount(pending) / OPERATIONS_PER_EXCHANGE);
    let before = '';
    let edits = JSON.stringify(pending);
    for (let count = 0; count < mostExchanges && edits !== '{}' && edits !== before; count += 1) {
      await journal.sync();
      before = edits;
      edits = JSON.stringify(storedEdits(storedJournal(storage, owner)).pending);
    }
    journal.bind();
    signals.journalChanged.announce();
  }
};
