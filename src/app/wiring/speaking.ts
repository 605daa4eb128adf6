// What the main page needs for speaking practice.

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
import type { Wiring } from './wiring';

export const speakingWiring = {
  clickRules: sentencePanelRules,
  commands: [scoreArchiveCommands, sentencePanelCommands],
  listen: () => {
    listen(document, 'keydown', handlePronunciationDialogKey);
    listen(window, 'qlw:media-interrupted', interruptSentencePanel);
    signals.routeRead.listen(({ view, id, previousId }) => {
      if (view !== 'learn' || id !== previousId) closePronunciationPanel();
    });
  },
} satisfies Wiring;
