// What the main page needs for looking up words and keeping them.

import { onFirstTap, type Command } from '../../core/clicks';
import { findAll, focusIsLost, focusQuietly } from '../../core/elements';
import { renderIfShown } from '../../core/shell/idle_redraw';
import { state } from '../../core/state';
import { cueRange } from '../../player/excerpt';
import { getCurrentCues } from '../../player/learn/cues';
import { playCue } from '../../player/learn/media/playback';
import { shownPage } from '../../player/learn/shown_page';
import { speakText, speakWord, speakWordCardSentence, speakWordCardTerm } from '../../player/learn/media/speech_reader';
import { lessonDialogIsOpen } from '../../study/lesson/dialog';
import { playLessonExcerpt } from '../../study/lesson/excerpt';
import { openWordSource } from '../../vocabulary/word_page';
import { wordPickRules, wordPopupCommands } from '../../words/learn_page/popup';
import { renderCurrentWordPanelList } from '../../words/learn_page/word_panel';
import { deleteWordCard, findWordCardById } from '../../words/saved_cards';
import { installEnglishSpeech } from '../../words/speech';
import type { Wiring } from './wiring';

/**
 * Lets the learner hear, look up and delete words, both in the popup of the learn page and on
 * saved cards. Sentences play through the lesson excerpt while a lesson dialog is open, otherwise
 * through the shown learn page, and not at all without either. The card commands find their card
 * through the nearest element around the control that carries its id.
 */
const playSentence = (cueIndex: number): void => {
  const page = shownPage();
  if (lessonDialogIsOpen()) playLessonExcerpt(cueRange(getCurrentCues()[cueIndex]));
  else if (page) playCue(page, cueIndex);
};

const popupHost = { cues: getCurrentCues, playCue: playSentence, speakWord, speakText };

const cardIdOf = (control: HTMLElement): string =>
  control.closest<HTMLElement>('[data-word-card-id]')?.dataset.wordCardId ?? '';

/**
 * Turns a function of a card id into a click command. The id is read at the click, so one command
 * serves all cards.
 */
const onCard =
  (act: (cardId: string) => unknown): Command =>
  (control) =>
    act(cardIdOf(control));

const buttonsOfCards = (action: string) => findAll(document, `.vw-card [data-action="${action}"]`);

const removeCard: Command = async (button) => {
  // Noted before the wait, because the learner may have gone to another view by the time the
  // deletion is done.
  const { view } = state;
  // The place has to be found while the card still exists. With the second of three cards it is 1,
  // and after the redraw place 1 belongs to the former third card.
  const place = buttonsOfCards('deleteWordCard').indexOf(button);
  if (!(await deleteWordCard(cardIdOf(button)))) return;
  // A redraw of the learn page would stop its film.
  if (state.view === 'learn') renderCurrentWordPanelList();
  else renderIfShown(view);
  // The next card has taken this one's place, and gets the focus.
  if (focusIsLost()) focusQuietly(buttonsOfCards('speakWordCardTerm')[place]);
};

export const wordsWiring = {
  clickRules: wordPickRules(popupHost),
  commands: [
    wordPopupCommands(popupHost),
    {
      speakWordCardTerm: onCard(speakWordCardTerm),
      speakWordCardSentence: onCard(speakWordCardSentence),
      playWordCardSource: onCard((id) => openWordSource(findWordCardById(id))),
      deleteWordCard: onFirstTap(removeCard),
    },
  ],
  listen: installEnglishSpeech,
} satisfies Wiring;
