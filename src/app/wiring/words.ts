// What the main page needs for looking up words and keeping them.

import type { Command } from '../../core/clicks';
import { cueRange } from '../../player/excerpt';
import { getCurrentCues } from '../../player/learn/cues';
import { playCue } from '../../player/learn/media/playback';
import { shownPage } from '../../player/learn/shown_page';
import { speakText, speakWord, speakWordCardSentence, speakWordCardTerm } from '../../player/learn/media/speech_reader';
import { lessonDialogIsOpen } from '../../study/lesson/dialog';
import { playLessonExcerpt } from '../../study/lesson/excerpt';
import { openWordSource } from '../../vocabulary/word_page';
import { wordPickRules, wordPopupCommands } from '../../words/learn_page/popup';
import { deleteWordCard, findWordCardById } from '../../words/saved_cards';
import { installEnglishSpeech } from '../../words/speech';
import type { Wiring } from './wiring';

const playSentence = (cueIndex: number): void => {
  const page = shownPage();
  if (lessonDialogIsOpen()) playLessonExcerpt(cueRange(getCurrentCues()[cueIndex]));
  else if (page) playCue(page, cueIndex);
};

const popupHost = { cues: getCurrentCues, playCue: playSentence, speakWord, speakText };

const onCard =
  (act: (cardId: string) => unknown): Command =>
  (control) =>
    act(control.closest<HTMLElement>('[data-word-card-id]')?.dataset.wordCardId ?? '');

export const wordsWiring = {
  clickRules: wordPickRules(popupHost),
  commands: [
    wordPopupCommands(popupHost),
    {
      speakWordCardTerm: onCard(speakWordCardTerm),
      speakWordCardSentence: onCard(speakWordCardSentence),
      playWordCardSource: onCard((id) => openWordSource(findWordCardById(id))),
      deleteWordCard: onCard(deleteWordCard),
    },
  ],
  listen: installEnglishSpeech,
} satisfies Wiring;
