// Opening, completing, saving and closing the learn page's word popup.

import { currentCourse } from '../../catalogue/legacy_library';
import { onFirstTap, type ClickRule, type Commands } from '../../core/clicks';
import { closestTo, findAll, findByAttribute, focusQuietly } from '../../core/elements';
import { createTurns, rememberOwner } from '../../core/late_answers';
import { decodeAttr, insertMarkup } from '../../core/markup';
import { clamp } from '../../core/values/numbers';
import { asNumber } from '../../core/values/outside';
import { coverPage, uncoverPage } from '../../core/routing/covers';
import { accountStateKey } from '../../core/session/learner_scope';
import { failureMessage } from '../../core/session/transport';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import type { LearnCue } from '../../player/learn/cues';
import { buildDictionaryCard } from '../dictionary';
import type { WordCard } from '../word_card';
import { playerWordApi, requestWordCard } from '../word_card_service';
import { createWordActivation } from '../word_lookup';
import { renderWordPopup } from './popup_view';
import { renderCurrentWordPanelList } from './word_panel';

/** What the popup needs of the page. */
interface PopupHost {
  /**
   * A function, asked at each pick, so the rules need not be made again when the cues change.
   */
  cues: () => readonly LearnCue[];
  playCue: (cueIndex: number) => unknown;
  speakWord: (word: string) => unknown;
  speakText: (text: string) => unknown;
}

/**
 * Each shown card is a turn, so that a late answer for an earlier card is dropped. The server may spell the word
 * differently, so the term cannot tell.
 */
const shownCards = createTurns();

/**
 * Draws the popup anew from the state instead of patching it. Whoever changes a popup field in the
 * state has to call this afterwards, or the page keeps showing the old card.
 */
const refreshWordPopup = (): void => {
  // Read before the old popup is removed, because the focus is lost together with the focused
  // button.
  const focusedAction = document.querySelector<HTMLElement>('[data-word-popover] :focus')?.dataset.action ?? '';
  for (const popup of findAll(document, '[data-word-popover]')) popup.remove();
  const dialog = document.querySelector('.lt-dialog');
  // Only what lies inside a fullscreen player can be seen.
  const host = dialog ?? document.querySelector('.study-video.is-fullscreen') ?? document.querySelector('.study-shell');
  if (host) insertMarkup(host, 'beforeend', renderWordPopup());
  if (!dialog) return;
  // The same button gets the focus back if it can still take it. The add button is disabled during
  // a save, so the focus then moves to the close button. Once the popup is gone there is no close
  // button either, and the pressed lesson mode takes the focus.
  const control = findByAttribute(dialog, 'data-action', focusedAction);
  focusQuietly(
    control?.matches(':enabled')
      ? control
      : (dialog.querySelector<HTMLElement>('[data-action="closeWordPopup"]') ??
          dialog.querySelector<HTMLElement>('[data-lesson-mode][aria-pressed="true"]')),
  );
};

const isShown = (): boolean => document.querySelector('[data-word-popover]') !== null;

/**
 * Ends the turn of the earlier card first, so its late answers are dropped. A dropped look-up
 * returns without clearing `wordLookupBusy`, which is why the flag is cleared here. `wordCardBusy`
 * is left alone, since a running save goes on and clears it itself.
 */
export const showWordPopup = (card: WordCard | null, notice = ''): void => {
  shownCards.cancel();
  Object.assign(state, { wordPopup: card, wordCardNotice: notice, wordLookupBusy: false });
  refreshWordPopup();
  if (card) coverPage(showWordPopup, { isOpen: isShown, close: closeWordPopup });
  else uncoverPage();
};

/**
 * Closing is showing no card, so it ends the turn and the wait in the same way as opening another
 * word.
 */
export const closeWordPopup = (): void => showWordPopup(null);

/**
 * Builds the card from what the device knows, before any request. Gives null without an open
 * course or a usable term. An index beyond the cues is pulled back: with 10 cues, 12 becomes 9.
 */
const buildWordPopup = (word: string, askedIndex: number, cues: readonly LearnCue[]): WordCard | null => {
  const course = currentCourse();
  const cueIndex = clamp(askedIndex, 0, cues.length - 1);
  const { term, meaning, basicMeaning, partOfSpeech, collocations, sentence, translation } = buildDictionaryCard(
    word,
    cues[cueIndex],
  );
  if (!course || !term) return null;
  const { id: courseId, title: courseTitle = '', channel = '' } = course;
  const source = { sentence, translation, courseId, courseTitle, channel, cueIndex, start: cues[cueIndex]?.start ?? 0 };
  return { term, meaning, basicMeaning, partOfSpeech, collocations, ...source };
};

/** Tells no failure, since the card already shows what the device knows. */
const enrichWordPopupFromServer = async (card: WordCard): Promise<void> => {
  // Taken before the request, so that it belongs to the card that is shown now.
  const stillShown = shownCards.join();
  state.wordLookupBusy = true;
  refreshWordPopup();
  // A failure becomes undefined. Nothing is then merged into the card below, but the waiting line
  // still goes away.
  const reply = await requestWordCard('lookup', card).catch(() => undefined);
  if (!stillShown()) return;
  // Fields of the reply win over those of the device, the term included. Fields that the reply
  // lacks keep their local value.
  Object.assign(state, { wordPopup: { ...card, ...reply?.card }, wordLookupBusy: false });
  refreshWordPopup();
};

const addWordCard = async (): Promise<void> => {
  const card = state.wordPopup;
  const request = playerWordApi(accountStateKey());
  // One save at a time, whichever card it is for: the busy flag belongs to the page and not to a
  // card.
  if (!card?.term || !request || state.wordCardBusy) return;
  const stillShown = shownCards.join();
  const sameOwner = rememberOwner();
  Object.assign(state, { wordCardBusy: true, wordCardNotice: '' });
  refreshWordPopup();
  const notice = await request('add', card).then(
    () => '已加入我的词卡',
    (failure: unknown) => failureMessage(failure, '词卡保存失败'),
  );
  // Cleared before the owner is checked. After a change of learner the function ends early, and
  // the add button would otherwise stay disabled.
  state.wordCardBusy = false;
  if (!sameOwner()) return;
  // If another card is shown by now, or none, the notice would be read as being about the wrong
  // word, so it goes to a toast.
  if (stillShown()) state.wordCardNotice = notice;
  else showToast(notice);
  renderCurrentWordPanelList();
  // Needed even when another card has replaced this one, because its add button was drawn as
  // disabled while the save ran.
  refreshWordPopup();
};

export const wordPopupCommands = (host: PopupHost): Commands => ({
  closeWordPopup,
  // After three quick taps on a word, the third one lands on this button.
  addWordCard: onFirstTap(addWordCard),
  speakWordPopupTerm: () => host.speakWord(state.wordPopup?.term ?? ''),
  // A card without a sentence has its word read instead, so the button still does something.
  speakWordPopupSentence: () => {
    const { sentence, term = '' } = state.wordPopup ?? {};
    return sentence ? host.speakText(sentence) : host.speakWord(term);
  },
  playWordPopupSentence: () => host.playCue(state.wordPopup?.cueIndex ?? 0),
});

/**
 * The two rules share `opens`: the first sets it for each click and the second reads it for the
 * same click. They therefore have to run in this order. Both `opens` and the activation are made
 * once per call, so they last from one click to the next.
 */
export const wordPickRules = (host: PopupHost): ClickRule[] => {
  const activateSubtitleWord = createWordActivation();
  let opens = false;
  const pick = async ({ dataset }: HTMLElement, event: MouseEvent) => {
    // Even the first tap is taken, or the card beneath the word would answer it.
    event.preventDefault();
    event.stopPropagation();
    if (!opens) return;
    // A word without a cue index of its own belongs to the sentence that is active now.
    const card = buildWordPopup(decodeAttr(dataset.wordPick), asNumber(dataset.wordCue, state.activeCue), host.cues());
    // A null card is passed on as well, which closes a popup that is still open from an earlier
    // word.
    showWordPopup(card);
    if (card) await enrichWordPopupFromServer(card);
  };
  return [
    {
      name: 'word-tap-test',
      selector: '*',
      passes: true,
      act: (_control, event) => (opens = activateSubtitleWord(event, closestTo(event, '[data-word-pick]'))),
    },
    { name: 'word-pick', selector: '[data-word-pick]', act: pick },
  ];
};
