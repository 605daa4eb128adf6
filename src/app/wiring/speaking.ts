// What the main page needs for speaking practice.

import type { Commands } from '../../core/clicks';
import { listen } from '../../core/lifetime';
import { signals } from '../../core/signals';
import {
  closePronunciationPanel,
  handlePronunciationDialogKey,
  interruptSentencePanel,
  sentencePanelCommands,
  sentencePanelRules,
} from '../../speaking/learn_page/sentence_panel';
import { scoreArchiveCommands } from '../../speaking/results/score_archive';
import { openTranscriptSource } from '../passage_playback';
import type { Wiring } from './wiring';

/**
 * Ties speaking practice to the main page. Clicks go through rules and commands, while keys,
 * interrupted media and route changes reach the sentence panel through listeners that stay as long
 * as the page.
 */
const playerCommands: Commands = {
  openScoredSentence: ({ dataset: { course = '', startAt, mode } }) =>
    openTranscriptSource(course, startAt, undefined, { assessment: true, mode }),
};

export const speakingWiring = {
  clickRules: sentencePanelRules,
  commands: [scoreArchiveCommands, sentencePanelCommands, playerCommands],
  listen: () => {
    listen(document, 'keydown', handlePronunciationDialogKey);
    listen(window, 'qlw:media-interrupted', interruptSentencePanel);
    signals.routeRead.listen(({ view, id, previousId }) => {
      // Reading the route again for the same lesson leaves the panel open. Going from one lesson
      // to another closes it, although the view is still `learn`.
      if (view !== 'learn' || id !== previousId) closePronunciationPanel();
    });
  },
} satisfies Wiring;
