// Steps that the journeys through the word page share.

import type { WordWorkshopSession } from '../../../src/vocabulary/workshop/session';
import type { WordCard } from '../../../src/words/word_card';
import type { Device } from './harness';

/** Clicks the workshop's buttons of these commands, one after the other. */
export const workshop = async (device: Device, ...commands: string[]): Promise<void> => {
  for (const command of commands) await device.click(`[data-ws="${command}"]`);
};

export const synchronised = async (device: Device): Promise<void> => {
  await device.waitForSelector('.vw-sync.is-quiet', { state: 'attached' });
};

export const savedCards = async (device: Device): Promise<WordCard[]> =>
  ((await (await device.request.get('/api/word-cards')).json()) as { cards: WordCard[] }).cards;

const storedSet = (device: Device): Promise<WordWorkshopSession> =>
  device.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.startsWith('bcnWordWorkshopV2:'));
    return JSON.parse(localStorage.getItem(key ?? '') ?? 'null');
  });

/** The next card may have to wait for new words. */
const nextCard = async (device: Device): Promise<void> => {
  await workshop(device, 'next');
  await device.waitForSelector('.ws-feedback', { state: 'detached' });
};

/** Answers rightly until the set has come to the question at `place`, or to its report. */
export const answerUpTo = async (device: Device, place = Infinity): Promise<void> => {
  const cards = await savedCards(device);
  for (let set = await storedSet(device); set.stage !== 'report' && set.pos < place; set = await storedSet(device)) {
    const { id, mode, options, answer = '' } = set.questions[set.pos]!;
    if (set.stage === 'study') await workshop(device, 'study-next');
    else {
      if (mode === 'recall') await workshop(device, 'reveal', 'self-yes');
      else if (options) {
        await device.click(`[data-ws="choice"][data-index="${options.indexOf(answer)}"]`);
        await workshop(device, 'check-choice');
      } else {
        await device.fill('#ws-answer', cards.find((card) => card.id === id)?.term ?? '');
        await device.press('#ws-answer', 'Enter');
      }
      await nextCard(device);
    }
  }
};
