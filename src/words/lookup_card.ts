// The details of a word that a player has opened: its meaning, its sounds, and a status line.

import { closestTo } from '../core/elements';
import { listen } from '../core/lifetime';
import { elementFrom, html, setMarkup, type MarkupValue } from '../core/markup';
import { hasKey } from '../core/values/outside';
import { clipAddresses } from './clips';
import { coreWordByTerm, phoneticLabel } from './core_words';
import type { SpeechOptions } from './speech';
import type { PronunciationVariant, WordCard, WordLookupSelection } from './word_card';

/**
 * Compared with a card's `contextProvider`. Only an exact match adds the note that AI helped with
 * the meaning.
 */
const AI_PROVIDER = 'deepseek-word-card-cache';

const NO_MEANING = '暂未收录这个词的释义';
/**
 * Also serves as a signal: `meaningTexts` compares `missing` with it to tell a running look-up
 * from a finished one.
 */
const LOOKING_UP = '正在查词…';

/**
 * The keys decide which variants are shown as well, because a variant with another accent is
 * skipped.
 */
const accentLabels = { uk: '英音', us: '美音' };

type PlayAudio = (address: string, options: Pick<SpeechOptions, 'onError'>) => void;

export interface WordLookupCard {
  update: (
    selection: WordLookupSelection,
    card?: WordCard,
    flags?: { busy?: boolean; failed?: boolean; preservePronunciation?: boolean },
  ) => void;
  /** An empty text hides the line. */
  message: (text: string) => void;
}

/** `missing` is the text for a word without a meaning. */
const meaningTexts = ({ term, translation }: WordLookupSelection, card: WordCard, missing: string) => {
  // The main line takes the first text there is: the meaning in this sentence, the phrase's, the
  // word's, then `missing`. If a context meaning is shown and the word has a different basic one,
  // the basic one moves down to the glosses; if it is the main line already, it is not repeated.
  const { contextMeaning: context, phrase, partOfSpeech } = card;
  const basic = card.basicMeaning || card.meaning || coreWordByTerm(term.toLowerCase())?.basicMeaning;
  const shown = context || phrase?.basicMeaning || basic || missing;
  // Entries that do not apply are false or empty and are filtered out below. The sentence's
  // translation is a last resort, for a word with neither a context nor a basic meaning, and it
  // waits until the look-up has ended.
  const glosses = [
    phrase?.term && phrase.term.toLowerCase() !== term.toLowerCase() && `短语 ${phrase.term}`,
    context && (card.contextProvider === AI_PROVIDER ? '句中义 · AI 辅助辨析' : '句中义'),
    basic && basic !== shown && `词典义 · ${basic}`,
    !context && partOfSpeech,
    missing !== LOOKING_UP && !context && !basic && translation && `整句 · ${translation}`,
  ];
  return { shown, glosses: glosses.filter(Boolean) };
};

/**
 * The button carries only its clip's address. The one listener on the sounds area does the
 * playing.
 */
const chip = (address: string, text: string, name: string) =>
  html`<button type="button" class="v3-chip" data-word-clip="${address}" aria-label="${name}">${text}</button>`;

const variantMarkup = (variant: PronunciationVariant, accent: string) => {
  const { ipa, syllables, phones } = variant;
  const clips = clipAddresses(variant);
  const wholeWord =
    clips.word &&
    html`<button type="button" data-word-clip="${clips.word}" aria-label="播放${accent}整词示范">试听</button>`;
  // The clips run parallel to `syllables`, so the same index finds both, and the `!` relies on
  // that. The stress mark is printed on the chip but left out of its spoken name, and the count in
  // the name starts at 1.
  const syllableChips = clips.syllables.map((address, index) => {
    const { stress, ipa: sounds } = syllables[index]!;
    return chip(address, stress + sounds, `${accent}第 ${index + 1} 音节 ${sounds}`);
  });
  const phoneChips = clips.phones.map((address, index) =>
    chip(address, phones[index]!, `${accent}音素 ${phones[index]}`),
  );
  // The row is made for each variant that gets here, the group only if there are phone clips.
  // Syllable clips alone make no group.
  return {
    row: html`<div class="v3-word-accent"><span>${accent}</span><span>${ipa}</span>${wholeWord}</div>`,
    group:
      phoneChips.length > 0 &&
      html`
        <div role="group" aria-label="${accent} ${ipa}">
          <strong>${accent} ${ipa}</strong><div>${syllableChips}</div><div>${phoneChips}</div>
        </div>
      `,
  };
};

/**
 * Without variants the phonetic label stands in, with `missing` passed on as the text for a word
 * that has none.
 */
const pronunciationMarkup = (term: string, card: WordCard, missing?: string): MarkupValue => {
  if (!card.pronunciation?.length) {
    const phonetic = phoneticLabel(term, card, missing);
    return phonetic && html`<div class="v3-word-accent">${phonetic}</div>`;
  }
  // `flatMap` lets an unusable variant vanish by giving an empty list. A sense is joined to the
  // accent, so two British variants of one word can be told apart.
  const variants = card.pronunciation.flatMap((variant) => {
    const { accent, ipa, sense } = variant;
    if (!ipa || !hasKey(accentLabels, accent)) return [];
    return variantMarkup(variant, [accentLabels[accent], sense].filter(Boolean).join(' · '));
  });
  const groups = variants.map(({ group }) => group).filter(Boolean);
  const breakdown = html`
    <details class="v3-word-lookup-breakdown v3-fold">
      <summary>音标拆分点读</summary>
      <p>ˈ 主重音 · ˌ 次重音 · 合成语音示范</p>
      ${groups}
    </details>
  `;
  // The foldable part is left out if no variant has a group, as it would open onto nothing.
  return [variants.map(({ row }) => row), groups.length > 0 && breakdown];
};

/** Adds its lines after `meaning`. There is nothing to dispose, because all listeners are on those lines. */
export const mountWordLookupCard = (meaning: HTMLElement, playAudio: PlayAudio): WordLookupCard => {
  const gloss = elementFrom(html`<div class="v3-word-gloss"></div>`);
  const sounds = elementFrom(html`<div class="v3-word-sounds"></div>`);
  const status = elementFrom(html`<p class="v3-word-status" role="status" aria-live="polite" hidden></p>`);
  meaning.setAttribute('aria-live', 'polite');
  meaning.after(gloss, sounds, status);

  const message = (text: string) => {
    status.textContent = text;
    status.hidden = !text;
  };

  // One listener on the container, so the buttons that `update` puts in later work without
  // listeners of their own.
  listen(sounds, 'click', (event) => {
    const address = closestTo(event, '[data-word-clip]')?.dataset.wordClip;
    if (!address) return;
    // Clears the failure of an earlier clip before the new one is tried.
    message('');
    playAudio(address, { onError: (failure) => message(failure.message) });
  });

  const update: WordLookupCard['update'] = (selection, card = {}, { busy, failed, preservePronunciation } = {}) => {
    // Three cases for a word without a meaning: still looking, failed, or not recorded. A failed
    // look-up gives an empty text, so that the card does not claim the word is unknown.
    const { shown, glosses } = meaningTexts(selection, card, busy ? LOOKING_UP : failed ? '' : NO_MEANING);
    meaning.textContent = shown;
    setMarkup(
      gloss,
      glosses.map((line) => html`<p>${line}</p>`),
    );
    // With `preservePronunciation` the buttons stay as they are, so one that has the focus is not
    // replaced. Passing undefined is like leaving the argument out, so `phoneticLabel` falls back
    // to its own default.
    if (!preservePronunciation)
      setMarkup(sounds, pronunciationMarkup(selection.term, card, busy ? '正在查音标…' : failed ? '' : undefined));
  };

  return { update, message };
};
