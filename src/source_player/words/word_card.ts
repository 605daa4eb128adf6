// The card of a tapped word. It stands in the words panel, or in the dialog of a transcript row if the word was tapped
// there.

import { answerClicks } from '../../core/clicks';
import { closestTo, focusIsLost, focusQuietly, partOf } from '../../core/elements';
import { createTurns, rememberOwner } from '../../core/late_answers';
import { elementFrom, html, setMarkup, type Markup } from '../../core/markup';
import { failureMessage } from '../../core/session/transport';
import { catButtonClass, catButtonContent } from '../../core/shell/control_icons';
import { translationOf } from '../../player/cue_lists';
import { mountWordLookupCard } from '../../words/lookup_card';
import { playEnglish, stopEnglishAudio, type SpeechOptions } from '../../words/speech';
import type { WordCard, WordLookupSelection } from '../../words/word_card';
import { createSubtitleWordLookup, createWordActivation } from '../../words/word_lookup';
import { speakWord } from '../../words/word_voice';
import type { PlayerParts } from '../player_parts';
import type { Player, SourcePlayerTools } from '../player_record';
import { panelOf } from '../screen/study_modes';
import { ROW } from '../screen/transcript_list';
import { answerWordKeys, SENTENCE } from '../screen/word_tokens';
import { wordsOf } from '../../words/word_pattern';

/**
 * The section can take focus itself, though not by the Tab key, since openWord focuses the whole
 * card. It starts hidden and empty, and its texts are written when a word is shown. Without
 * speaking tools the place for the recorder stays empty.
 */
export const wordCardView = ({ speaking }: SourcePlayerTools = {}): Markup => html`
  <section class="v3-source-word" data-source-word role="dialog" tabindex="-1" aria-label="单词释义与跟读" hidden>
    <h3 data-source-word-term lang="en"></h3>
    <button type="button" class="${catButtonClass()}" data-source-word-close aria-label="关闭词卡">
      ${catButtonContent('close', '关闭')}
    </button>
    <p data-source-word-meaning role="status"></p>
    <p data-source-word-sentence lang="en"></p>
    <div class="v3-word-actions">
      <button type="button" class="v3-secondary" data-source-word-speak>▶ 听单词发音</button>
      <button type="button" class="v3-primary" data-source-word-save>加入单词本</button>
    </div>
    <button type="button" data-source-word-learn data-route="words" data-word-mode="learn" hidden>进入每日学词 →</button>
    <div data-word-recorder>${speaking?.recorderView({ assessment: true })}</div>
    <div data-word-score-result></div>
  </section>`;

/** Lists each word of a sentence once, at its first place. */
const wordListView = (text: string, index: number): Markup => {
  // A Map keeps the place of a key's first entry but the value of its last. "Bees don’t sing, BEES
  // dance." therefore gives BEES, don’t, sing, dance: one button for both spellings, at the first
  // place with the later spelling.
  const words = new Map(wordsOf(text).map((word) => [word.toLowerCase(), word]));
  const button = (word: string) =>
    html`<button type="button" lang="en" data-source-word-token="${word}" data-source-word-index="${index}">${word}</button>`;
  return html`
    <div class="v3-cue-words" role="group" aria-label="选择要点读的词语">
      <small>双击一个词，听发音、看释义。</small>${[...words.values()].map(button)}
    </div>`;
};

/**
 * Reads a word button back into what the look-up needs. The index leads to the subtitle row, and a
 * missing or outdated index finds no row, which gives undefined and leaves the click without
 * effect.
 */
const selectionOf = ({ options, state }: Player, { dataset }: HTMLElement): WordLookupSelection | undefined => {
  const { sourceWordToken: word = '', sourceWordIndex: index, sourceWordPosition: position } = dataset;
  const cue = state.subtitles.rows[Number(index)];
  if (!cue) return undefined;
  // The term gets a straight apostrophe, so "don’t" is looked up as "don't", while the sentence
  // keeps its own spelling. Buttons of the word list carry no position, and it stays undefined
  // there instead of turning into NaN.
  return {
    term: word.replace(/’/g, "'"),
    sentence: cue.text,
    translation: translationOf(cue, state.subtitles.chinese),
    courseId: options.course.id,
    courseTitle: options.course.title ?? '',
    channel: options.course.channel ?? '',
    cueIndex: Number(index),
    wordPosition: position === undefined ? undefined : Number(position),
    start: cue.start,
    end: cue.end,
  };
};

/** The card itself, wherever it stands. */
const createWordCard = ({ options, state, signals, lifetime }: Player, { engine }: PlayerParts, card: HTMLElement) => {
  const { wordApi } = options;
  const saveButton = partOf<HTMLButtonElement>(card, '[data-source-word-save]');
  const learnButton = partOf(card, '[data-source-word-learn]');
  // Stays undefined without a word API. The look-up then ends in the request to sign in, and
  // saving does nothing.
  const lookUp = wordApi && createSubtitleWordLookup(wordApi);
  // The look-up and the save of one word each join and get a check that tells whether their word
  // is still shown. Choosing another word, or hiding the card, cancels both checks at once.
  const turns = createTurns();
  /** Once the learner has saved the word, a late answer of the look-up must not offer that again. */
  let saveBegun = false;
  // The save request under way. It belongs to the card and not to one word, so showing another
  // word leaves it in place and the next save can wait for it.
  let saving: Promise<unknown> | undefined;

  /** The answer of the look-up. Below, the failure of a voice that was asked before it came. */
  let found: WordCard = {};
  let unheard: { message: string } | undefined;

  // Every sound of the card goes through here, so shadowing is stopped before a word is heard.
  // With no word chosen, nothing is spoken.
  const play = (speakNow: (term: string) => void) => {
    engine.stopShadow();
    if (state.word) speakNow(state.word.term);
  };
  const meaning = partOf(card, '[data-source-word-meaning]');
  const details = mountWordLookupCard(meaning, (assetUrl, { onError }) =>
    play((term) => playEnglish(term, { assetUrl, onError })),
  );
  // May run before the look-up has answered, when the found card is still empty and has no clip to
  // fall back on. The failure is then kept in unheard as well as shown, and fill speaks again once
  // a card has come.
  const speak = () => {
    const onError: SpeechOptions['onError'] = (failure) => {
      unheard = failure;
      details.message(failure.message);
    };
    play((term) => speakWord(term, found, { onError }));
  };

  // The one place where the chosen word changes; no word hides the card. The state is written and
  // earlier requests are cancelled before the announcement, so listeners find the new word already
  // in place.
  const select = (word?: WordLookupSelection) => {
    state.word = word;
    card.hidden = !word;
    turns.cancel();
    signals.wordChanged.announce();
  };

  // Clears everything the word before has left, without waiting for anything. It must run before
  // fill, because select cancels the turns and would drop the answer of a look-up that had already
  // joined. It must also precede speak, whose failure it would otherwise wipe out.
  const show = (word: WordLookupSelection) => {
    select(word);
    setMarkup(partOf(card, '[data-word-score-result]'), '');
    partOf(card, '[data-source-word-term]').textContent = word.term;
    partOf(card, '[data-source-word-sentence]').textContent = word.sentence;
    learnButton.hidden = true;
    // Saving is possible only after the look-up has answered. If the look-up fails, the button
    // stays disabled.
    saveButton.disabled = true;
    saveBegun = false;
    found = {};
    unheard = undefined;
    details.message('');
    details.update(word, {}, { busy: true });
  };

  // Asks for the card of a word that show has already put up. It changes the page only while that
  // word is still the shown one, both for an answer and for a failure.
  const fill = async (word: WordLookupSelection) => {
    const isShown = turns.join();
    try {
      // Thrown inside the try block, so a visitor without an account sees the message in the same
      // place as any failed look-up.
      if (!lookUp) throw new Error('请先登录后查词。');
      await lookUp(word, (card, contextOnly) => {
        if (!isShown()) return false;
        found = card;
        details.update(word, card, { preservePronunciation: contextOnly });
        // The first answer enables the button. If the look-up calls back again after the learner
        // has pressed it, saveBegun keeps it disabled.
        saveButton.disabled = saveBegun;
        if (!unheard) return;
        // The device has no voice, but now there is a clip.
        unheard = undefined;
        details.message('');
        speak();
      });
    } catch (failure) {
      if (!isShown()) return;
      details.update(word, {}, { failed: true });
      details.message(failureMessage(failure, '查词失败，请双击单词重试。'));
    }
  };

  // Sends the shown word to the word book. The word is read once at the press, so a save that has
  // to wait still sends that word, even if the card shows another by then.
  const save = async () => {
    const { word } = state;
    if (!word || !wordApi) return;
    const isShown = turns.join();
    // Remembered before the wait and checked after it: if the owner has changed in between, the
    // word is not sent in the name of the new one.
    const sameOwner = rememberOwner();
    saveButton.disabled = saveBegun = true;
    try {
      // One after the other, because each reply has the whole list of saved words.
      while (saving) await saving.catch(() => {});
      if (!sameOwner()) return;
      // Two saves may wake from the same wait. The first sets this in the same step, so the second
      // finds it in the test of the loop and waits again. A failed request does not hold up the
      // next, because the wait swallows its error.
      saving = wordApi('add', word);
      await saving;
      // The word has been saved in any case, but the message and the way to the daily words belong
      // only to a card that still shows it.
      if (!isShown()) return;
      details.message('已加入单词本。');
      learnButton.hidden = false;
      learnButton.scrollIntoView({ block: 'nearest' });
      // The pressed button was disabled, which can cost it the focus. It is moved on only if it is
      // lost, so a learner who has gone elsewhere is not pulled back.
      if (focusIsLost()) focusQuietly(learnButton);
    } catch (failure) {
      if (!isShown()) return;
      details.message(failureMessage(failure, '未能保存，请重试。'));
      // Both are taken back together, so that the learner can try again and a later answer of the
      // look-up does not lock the button.
      saveButton.disabled = saveBegun = false;
      if (focusIsLost()) focusQuietly(saveButton);
    } finally {
      // Must be cleared after a failure as well. A settled promise left here would keep the loop
      // of the next save turning without end.
      saving = undefined;
    }
  };

  answerClicks(card, lifetime, { '[data-source-word-speak]': speak, '[data-source-word-save]': save });
  lifetime.add(turns.cancel);
  return { show, fill, speak, hide: () => select() };
};

/**
 * There is one card element for the whole player. It lives in the words panel and is moved into a
 * row's dialog and back, so its listeners and its look-up state go with it.
 */
export const mountWordCard = (player: Player, parts: PlayerParts): void => {
  const { root, state, signals, lifetime } = player;
  const { engine, follow, inlineCue, modes } = parts;
  const panel = partOf(root, '[data-source-panel="words"]');
  const element = partOf(panel, '[data-source-word]');
  const term = partOf(element, '[data-source-word-term]');
  const card = createWordCard(player, parts, element);
  const activateWord = createWordActivation();
  let opener: Element | null = null;

  // The place of the card is opened before the word is shown, because the listener for an opened
  // row dialog hides the card and clears the word. Speaking comes before the wait for the look-up,
  // so the learner need not wait for the meaning.
  const openWord = async (token: HTMLElement) => {
    const word = selectionOf(player, token);
    if (!word) return;
    // Both origins are read before anything opens, because the token may be taken off the page
    // with its dialog or panel.
    const isFromList = token.closest('.v3-cue-words') !== null;
    const isFromRow = token.closest(`${ROW}, .v3-cue-dialog`) !== null;
    if (isFromRow) {
      inlineCue.show({ kind: 'word', index: word.cueIndex });
    } else {
      // Noted before the panel changes, as the focus may be gone afterwards. The close button uses
      // it to lead back.
      opener = document.activeElement;
      follow.setVisible(true);
      modes.showPanel('words');
    }
    engine.silence();
    card.show(word);
    // The focused word may have gone with its panel.
    if (!isFromRow) focusQuietly(element);
    // The panel may still be scrolled to the buttons of the word before.
    if (!isFromRow) for (const part of [element, term]) part.scrollIntoView({ block: 'nearest' });
    // A word picked from the list of a row sounds at once. If the device has no voice, fill tries
    // again with the clip.
    if (isFromList) card.speak();
    await card.fill(word);
  };

  // In a row's dialog, closing the dialog is enough, since its closing signal hides the card and
  // brings it home. In the words panel the sounds, the card and the panel are each put back here.
  const close = () => {
    if (state.inlineCue?.kind === 'word') return inlineCue.close({ focus: true });
    engine.stopShadow();
    stopEnglishAudio();
    card.hide();
    modes.showPanel(panelOf(state.mode));
    // Looked up after the panel has changed, because it accepts only a panel that is not hidden.
    // If that panel has no shadowed sentence with words, the focus returns to the element the card
    // was opened from.
    const sentence = `[data-source-panel]:not([hidden]) [data-source-shadow-line] ${SENTENCE}`;
    focusQuietly(root.querySelector<HTMLElement>(sentence) ?? (opener as HTMLElement | null));
  };

  // One listener on the root also serves words that are drawn later. activateWord stands first in
  // the test, so it sees every click, even one beside a word.
  lifetime.listen(root, 'click', (event: MouseEvent) => {
    const token = closestTo(event, '[data-source-word-token]');
    // A word within a text needs a double tap, and a button that offers to practise it needs one tap.
    const wanted = activateWord(event, token) || token?.hasAttribute('data-source-word-practice');
    if (wanted && token) void openWord(token);
  });
  answerWordKeys(root, lifetime);
  answerClicks(element, lifetime, { '[data-source-word-close]': close });
  lifetime.listen(element, 'keydown', (event: KeyboardEvent) => {
    // In the dialog of a row, the key closes the dialog.
    if (event.key === 'Escape' && !state.inlineCue) close();
  });

  signals.inlineCueOpened.listen(({ kind, index }, content) => {
    if (kind !== 'word') return;
    card.hide();
    // Inside the row's dialog the card is only a part of it, so it gives up the role of a dialog
    // until it returns.
    element.setAttribute('role', 'region');
    content.append(elementFrom(wordListView(state.subtitles.rows[index]!.text, index)), element);
  });
  // Runs however the dialog was closed. The card goes back to its panel, where openWord expects it
  // for a word that was not tapped in a row.
  signals.inlineCueClosed.listen(({ kind }) => {
    if (kind !== 'word') return;
    card.hide();
    element.setAttribute('role', 'dialog');
    panel.appendChild(element);
  });
};
