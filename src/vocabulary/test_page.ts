// For tests: the word page in a document.

import { onTestFinished, vi } from 'vitest';
import { findAll, partOf } from '../core/elements';
import { cleanLabel } from '../core/values/labels';
import { settle } from '../core/test_clock';
import { wordServices } from './test_services';
import { createVocabularyFeature } from './vocabulary_feature';
import type { WordWorkshopSession } from './workshop/session';

/**
 * Ends in the `owner` that `wordServices` sets by default. `set` reads the running set under this
 * key and gets null if nothing is stored there.
 */
export const SET_KEY = 'bcnWordWorkshopV2:me';

export const openWordPage = (...given: Parameters<typeof wordServices>) => {
  const { services, ...memory } = wordServices(...given);
  const { data, texts } = memory;
  const go = vi.fn();
  const feature = createVocabularyFeature({ ...services, go });
  const root = document.body.appendChild(document.createElement('div'));
  feature.mount(root);
  // Registered with the test, so it also runs when the test fails. It must be called while a test
  // is running. The real timers come back here because `wordServices` installs fake ones.
  onTestFinished(() => {
    feature.detach();
    root.remove();
    vi.useRealTimers();
  });

  const text = (selector = '.vw-page') => cleanLabel(root.querySelector(selector)?.textContent ?? '');
  /** Presses buttons, each named by its command or the beginning of its text. */
  const press = async (...names: string[]) => {
    // One at a time, because a press may redraw the page and the next button has to be looked up
    // in the new one.
    for (const name of names) {
      // The first enabled match wins, so a short name such as "A" can also hit an earlier button
      // whose text begins with it.
      const button = findAll<HTMLButtonElement>(root, 'button:not([disabled])').find(
        ({ dataset, textContent }) => [dataset.ws, dataset.vw].includes(name) || textContent?.trim().startsWith(name),
      );
      if (!button) throw new Error(`No button "${name}" in: ${text()}`);
      button.click();
      await settle();
    }
  };
  /** Sends the second tap of a double tap to the command's button. */
  const tapAgain = (command: string) =>
    partOf(root, `[data-ws="${command}"], [data-vw="${command}"]`).dispatchEvent(
      new MouseEvent('click', { bubbles: true, cancelable: true, detail: 2 }),
    );
  const fill = (selector: string, value: string | boolean) => {
    const field = partOf<HTMLInputElement>(root, selector);
    Object.assign(field, typeof value === 'string' ? { value } : { checked: value });
    // Setting `value` or `checked` from code fires no events, so both are sent by hand.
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
    // `options` is checked before the mode. The choice buttons are found by letter: an answer at
    // index 2 presses "C" and then `check-choice`. For tiles, "cat" presses c, a and t in turn.
    if (options) await press('ABCD'[options.indexOf(answer)]!, 'check-choice');
    else if (mode === 'recall') await press('reveal', 'self-yes');
    else if (mode === 'tiles') await press(...term.split(''), 'check-tiles');
    else await submit('workshop-answer', term);
  };
  /** Plays from the present card to the report. The first `misses` answers are "还没记住". */
  const finishSet = async (misses = 0) => {
    // The set is read from storage again on each pass. Study cards use up no miss, because
    // `continue` skips the countdown. With `misses` at 1, the first question is forgotten and the
    // rest are answered rightly.
    for (let left = misses; set().stage !== 'report';) {
      if (set().stage === 'study') {
        await press('study-next');
        continue;
      }
      await (left > 0 ? press('forgot') : answerRightly());
      left -= 1;
      await press('next');
    }
  };

  const steps = { text, press, tapAgain, fill, submit, set, question, answerRightly, finishSet };
  return { ...services, go, ...memory, ...steps, feature, root };
};
