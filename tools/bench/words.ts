// Looking a word up: what it costs the server, and how long the learner waits for the meaning.

import { playableEpisodes } from '../../server/catalogue/episodes';
import { lookedUpCard } from '../../server/words/new_cards';
import { createDevice, visit } from '../devices';
import { budget, type Measurement } from './measurement';
import { median } from './timing';

/**
 * The sentences, the course id and the page to visit all come from this one episode, so the
 * server's times and the page's belong to the same text.
 */
const EPISODE = 'story-last-keeper';

const serverTimes = (): number[] => {
  const { sentences } = playableEpisodes('learn').find(({ id }) => id === EPISODE)!;
  // Times each run of word characters separately, repeats included: "don't" gives two terms, "don"
  // and "t". The `!` relies on every sentence having at least one such run.
  return sentences.flatMap(({ en: sentence }) =>
    sentence.match(/\w+/g)!.map((term) => {
      const start = performance.now();
      lookedUpCard({ term, sentence, courseId: EPISODE });
      return performance.now() - start;
    }),
  );
};

const WORD = '.v3-cue-copy [data-source-word-token]';

/** In the page: from the second tap to the frame after the server's card, for the first words of the transcript. */
const cardTimes = async (selector: string): Promise<number[]> => {
  const times: number[] = [];
  const save = document.querySelector<HTMLButtonElement>('[data-source-word-save]')!;
  // Only the first 15 matches are used, in page order, so the first time in the result belongs to
  // the first look-up of the visit.
  for (const word of [...document.querySelectorAll<HTMLElement>(selector)].slice(0, 15)) {
    word.click();
    // The clock starts after the first tap, so what that tap sets off in its handlers is not
    // counted.
    const start = performance.now();
    word.click();
    // Looks once per frame whether the card has come. The button has to be disabled by the time
    // the second click returns, or this would not wait at all.
    while (save.disabled) await new Promise(requestAnimationFrame);
    // Frame callbacks run before the browser paints; a timeout queued from there lets that frame
    // go out before the clock is read.
    await new Promise((resolve) => setTimeout(resolve));
    times.push(performance.now() - start);
    document.querySelector<HTMLElement>('[data-cue-close]')!.click();
  }
  return times;
};

export const measureWordLookup: Measurement = async ({ browser, origin }) => {
  const device = await createDevice(browser, origin, { signedIn: true });
  await visit(device, `watch/${EPISODE}`);
  await device.waitForSelector(WORD);
  // Playwright sends the function to the page as text, so it can't reach this module's constants
  // and gets the selector as an argument.
  const shown = await device.evaluate(cardTimes, WORD);
  await device.context().close();
  const server = serverTimes();
  return [
    { what: 'a look-up on the server', unit: 'ms', ours: median(server), ...budget(5) },
    { what: `the slowest of ${server.length} look-ups`, unit: 'ms', ours: Math.max(...server) },
    { what: 'from the second tap to the meaning', unit: 'ms', ours: median(shown), ...budget(100) },
    { what: 'the same for the first word of a visit', unit: 'ms', ours: shown[0]! },
  ];
};
