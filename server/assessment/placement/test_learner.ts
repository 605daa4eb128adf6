// For tests: a learner who knows the placement's answers up to a level.

import type { ListeningBankItem } from '../../../src/assessment/placement/bank';
import { LISTENING_LEVELS, type ListeningLevel } from '../../../src/core/learning/placement_records';
import type { Client } from '../../test_client';
import { placementItems } from './bank';

export const TEST_ADDRESS = '/api/assessment/listening';

/** The option that a learner of this level chooses. Without a level, a wrong one. */
export const optionAt = (level: ListeningLevel | undefined, prompt: string): string => {
  const item = placementItems.find((other) => other.prompt === prompt)!;
  const knows = level && LISTENING_LEVELS.indexOf(item.level) <= LISTENING_LEVELS.indexOf(level);
  return item.options[knows ? 0 : 1];
};

export const answersAt = (items: ListeningBankItem[], first?: ListeningLevel, final = first) =>
  Object.fromEntries(
    items.map(({ id, prompt, options }) => {
      const choose = (level?: ListeningLevel) => options.find(({ text }) => text === optionAt(level, prompt))!.id;
      return [id, { firstOptionId: choose(first), finalOptionId: choose(final) }];
    }),
  );

/** Takes a whole test. `final` is the level that the learner reaches after the second hearing. */
export const takePlacement = async (client: Client, first?: ListeningLevel, final = first, headers?: object) => {
  const post = async (step: string, body: object) => (await client.post(`${TEST_ADDRESS}/${step}`, body, headers)).body;
  const { token, bank } = await post('start', {});
  const { boundaryItems } = await post('boundary', { token, answers: answersAt(bank.items, first, final) });
  const items: ListeningBankItem[] = [...bank.items, ...boundaryItems];
  return { token, items, ...(await post('complete', { token, answers: answersAt(items, first, final) })) };
};
