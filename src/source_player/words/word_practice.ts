// A player that replays the sentence of a saved word. Every way out leads back to the practice.

import { answerClicks } from '../../core/clicks';
import { showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import type { PlayerParts } from '../player_parts';
import type { Player } from '../player_record';

const RETURN = '[data-source-word-return]';
/**
 * Matches only a button that is the very first child of the heading.
 */
const BACK = '.v3-player-heading > button:first-child';

/** The controls that would lead beyond the sentence. */
const HIDDEN_CONTROLS = `.bcn-study-navigation, .v3-player-home, [data-player-repeat], [data-source-prev], [data-source-next],
  [data-source-player] > .v3-card`;

export const wordReturnButton = (): Markup => html`<button type="button" data-source-word-return hidden></button>`;

export const mountWordPractice = ({ root, options, signals, lifetime }: Player, { engine }: PlayerParts): void => {
  const context = options.wordPracticeContext;
  // Written for every player, as "true" or "false", before the normal player leaves this function.
  root.dataset.wordPractice = String(context !== undefined);
  if (!context) return;
  // Guards against a second press while the return is under way. It stays set after success and is
  // taken back only after a failure, so the learner can try again.
  let returning = false;

  const returnToWords = async () => {
    if (returning) return;
    returning = true;
    engine.silence();
    try {
      await context.onReturn();
    } catch {
      returning = false;
      // A player that has ended in the meantime has no place left to show the message.
      if (!lifetime.ended) signals.complaint.announce('未能返回练习，请重试。');
    }
  };

  const backButton = partOf(root, BACK);
  // The button loses the data that names a route and a course, so its click is left to
  // returnToWords.
  delete backButton.dataset.route;
  delete backButton.dataset.course;
  const label = `返回${context.practice}`;
  backButton.setAttribute('aria-label', label);
  // These buttons are drawn hidden and appear only in a practice, all with the same label as the
  // back button.
  for (const button of findAll(root, RETURN)) {
    button.hidden = false;
    showText(button, label);
  }
  for (const control of findAll(root, HIDDEN_CONTROLS)) control.hidden = true;
  showText(partOf(root, '[data-source-progress]'), '回看原句不会改动整集播放进度。');
  // Both ways out share one handler and therefore one guard: pressing one and then the other still
  // returns once.
  answerClicks(root, lifetime, { [`${RETURN}, ${BACK}`]: returnToWords });
};
