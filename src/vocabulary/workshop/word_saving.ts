// Saves several words as cards, with one request at a time. After a failure it is then clear how many are saved.

import { failureMessage } from '../../core/session/transport';
import type { WordCard } from '../../words/word_card';
import type { Workshop } from './workshop_state';

type CardRequest = Pick<WordCard, 'term' | 'coreWordId' | 'videoPackId' | 'videoWordId'>;

interface Outcomes {
  /** Called when the cards have been read again. */
  saved: (cardIds: string[]) => void;
  /** `reason` is empty if the failure has none. The words that were saved before stay saved. */
  failed: (savedCount: number, reason: string) => void;
}

/** The workshop is busy until the end. After a change of owner, neither function of `outcomes` is called. */
export const saveWords = async (workshop: Workshop, requests: CardRequest[], outcomes: Outcomes): Promise<void> => {
  const { host, owner, ownerGeneration } = workshop;
  const stillCounts = () => host.getData().owner === owner && workshop.ownerGeneration === ownerGeneration;
  workshop.busy = true;
  host.render();

  const cardIds: string[] = [];
  let reason: string | undefined;
  try {
    for (const request of requests) {
      const { card } = await host.api('add', request);
      if (!stillCounts()) return;
      cardIds.push(card.id ?? '');
    }
  } catch (failure) {
    reason = failureMessage(failure, '');
  }
  if (stillCounts()) await host.refresh();
  if (!stillCounts()) return;

  workshop.busy = false;
  if (reason === undefined) outcomes.saved(cardIds);
  else outcomes.failed(cardIds.length, reason);
  host.render();
};
