// Saving several words as cards. They go one request at a time, so that a failure leaves a clean count.

import { failureMessage } from '../../core/session/transport';
import type { WordCard } from '../../words/word_card';
import type { Workshop } from './workshop_state';

type CardRequest = Pick<WordCard, 'term' | 'coreWordId' | 'videoPackId' | 'videoWordId'>;

interface Outcomes {
  /** The cards have been read anew by now. */
  saved: (cardIds: string[]) => void;
  /** `reason` is empty when the failure gave none. The words saved before it stay saved. */
  failed: (savedCount: number, reason: string) => void;
}

/** Keeps the workshop busy meanwhile. After a change of owner it ends without a word and calls neither outcome. */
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
