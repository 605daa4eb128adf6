// Reads the word book aloud, word after word. The learner can also read each word after the voice, into a recorder.

import { selectOptions } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import type { SpeechOptions } from '../../words/speech';
import { speakOfCard } from '../card_voice';
import type { Collection } from '../collection';
import { back, backLabel, playLabel, primary, recorderPlace, statusLine, workshopAction } from '../pieces';
import {
  collectionOf,
  putSetAside,
  showFailure,
  stop,
  type WordListenList,
  type Workshop,
  type WorkshopChanges,
  type WorkshopCommands,
} from './workshop_state';

/**
 * The values are strings because listenView's select compares them with String(list.rate): 0.8
 * gives '0.8' and 1 gives '1'. Writing '1.0' here would leave the default rate unselected.
 */
const RATES = ['0.8', '1', '1.2'].map((rate) => [rate, `${rate}×`] as const);

/**
 * `marker` is an attribute name, and listenChanges has its handler under the same name.
 */
const checkBox = (marker: string, label: string, checked: boolean): Markup =>
  html`<label class="v3-check"><input type="checkbox" ${marker} ${checked && 'checked'}>${label}</label>`;

/**
 * The outer buttons stop at both ends of the list, even when it loops. Looping applies to playback
 * alone.
 */
const transport = ({ ids, pos, playing }: WordListenList): Markup => html`
  <div class="ws-transport">
    ${workshopAction('listen-prev', '上一词', { disabled: pos === 0 })}
    ${workshopAction('listen-play', playing ? '暂停' : playLabel('播放'), primary)}
    ${workshopAction('listen-next', '下一词', { disabled: pos === ids.length - 1 })}
  </div>`;

const listeningControls = (list: WordListenList): Markup => html`
  <p class="ws-guide">按当前词本顺序读单词${list.examples && '和英文例句'}，播放结束后切到下一个。</p>
  ${checkBox('data-ws-examples', '同时播放英文例句', list.examples)}
  ${transport(list)}
  <label class="v3-field"><span>倍速</span><select data-ws-rate>${selectOptions(RATES, String(list.rate))}</select></label>
  ${checkBox('data-ws-loop', '循环词表', list.loop)}`;

/**
 * Has no rate, loop or example controls, because playList stops after a single word in this mode
 * and skips the sentence.
 */
const readingControls = (list: WordListenList, cardId: string): Markup => html`
  <p class="ws-guide">听原声后录一遍，再回放比较。这里不生成发音分数。</p>
  ${recorderPlace(cardId)}${transport(list)}`;

export const listenView = ({ host, message }: Workshop, list: WordListenList, { rowOf, cards }: Collection): Markup => {
  const { ids, pos, read } = list;
  const close = workshopAction('listen-close', backLabel('返回词本'), back);
  const row = rowOf(ids[pos]);
  // The ids were copied when the list was opened, so a card may have been removed since. The way
  // back has to remain in that case.
  if (!row)
    return html`<section class="ws-listen">${close}<div class="v3-empty"><p>当前词卡已移除。</p></div></section>`;
  const terms = new Map(cards.map(({ id, term }) => [id, term]));
  // The option values are positions, not card ids, and 'data-ws-jump' turns them back into
  // numbers. Removed cards keep their place, so that the positions still match `ids`.
  const places = ids.map((id, index) => [String(index), `${index + 1}. ${terms.get(id) ?? '词卡已移除'}`] as const);
  return html`
    <section class="ws-listen">
      <header class="vw-training-head">${close}<span>${read ? '跟读自检' : '随身听'} · ${pos + 1}/${ids.length}</span></header>
      ${host.wordContent(row)}
      ${read ? readingControls(list, row.card.id) : listeningControls(list)}
      <label class="v3-field"><span>跳到单词</span><select data-ws-jump>${selectOptions(places, String(pos))}</select></label>
      ${statusLine(message)}
    </section>`;
};

/**
 * Speaks the word at the current position and goes on by calling itself from moveOn. Whatever was
 * playing is stopped before `playing` is set for the new word. If the card is gone, the list is
 * drawn as not playing and stays where it is.
 */
const playList = (workshop: Workshop, list: WordListenList): void => {
  stop(workshop);
  const { ids, pos, rate, read, examples } = list;
  const card = collectionOf(workshop).rowOf(ids[pos])?.card;
  list.playing = card !== undefined;
  workshop.host.render();
  if (!card) return;

  const say = (
    text: string,
    onEnd: () => void,
    onError: SpeechOptions['onError'] = (failure) => showFailure(workshop, failure),
  ) => speakOfCard(card, text, { rate, onEnd, onError });
  // Reading aloud ends after one word, to leave time for the recording. Otherwise the list goes
  // on, and at its last word it ends unless it loops. In a looping list of 5 words, position 4
  // leads to (4 + 1) % 5 = 0.
  const moveOn = () => {
    if (read || (pos + 1 === ids.length && !list.loop)) {
      list.playing = false;
      return workshop.host.render();
    }
    list.pos = (pos + 1) % ids.length;
    playList(workshop, list);
  };
  /** Words have clips of their own, but sentences need a voice. */
  const goOnWithoutSentences = () => {
    // Switched off for the rest of the list, so that the same failure does not come back at the
    // next word. The word itself has been spoken already, so the list moves on instead of
    // stopping.
    list.examples = false;
    workshop.message = '这台设备现在读不了英文例句，先只听单词。';
    moveOn();
  };
  // For a text of blanks, a voice never reports its end.
  const sentence = examples && !read && card.sentence?.trim();
  // The sentence starts from the end of the word, so the two do not overlap. Without a sentence,
  // the end of the word leads straight to moveOn. A failure of the word itself goes to showFailure
  // and does not advance the list.
  say(card.term, sentence ? () => say(sentence, moveOn, goOnWithoutSentences) : moveOn);
};

/**
 * Takes the words of the book in their present order, and later changes to the book do not alter
 * the list. An empty book returns before the current set is put aside, so nothing is lost.
 * Playback waits for the play button.
 */
const openList = (workshop: Workshop, read: boolean): void => {
  const ids = collectionOf(workshop)
    .bookRows()
    .map(({ card }) => card.id);
  if (ids.length === 0) return;
  putSetAside(workshop);
  workshop.listening = { ids, pos: 0, playing: false, examples: true, rate: 1, loop: false, read };
};

/**
 * Stops first, because a running playList works on this same object and would otherwise go on from
 * its old position or at its old rate. The new values take effect at the next play.
 */
const stopAndSet = (workshop: Workshop, change: Partial<WordListenList>): void => {
  stop(workshop);
  if (workshop.listening) Object.assign(workshop.listening, change);
};

/**
 * A step beyond either end finds no id and keeps the position: from 0, a step of -1 looks up
 * ids[-1], which is undefined. Playback stops all the same.
 */
const moveBy = (workshop: Workshop, words: number): void => {
  const { ids = [], pos = 0 } = workshop.listening ?? {};
  stopAndSet(workshop, { pos: ids[pos + words] ? pos + words : pos });
};

export const listenCommands: WorkshopCommands = {
  'listen-list': (workshop) => openList(workshop, false),
  'read-aloud': (workshop) => openList(workshop, true),
  'listen-close': (workshop) => {
    stop(workshop);
    workshop.listening = undefined;
  },
  'listen-play': (workshop) => {
    // One button serves both ways. While the list is playing it stops the voice and keeps the
    // position, so the next press begins the same word again.
    const list = workshop.listening;
    if (list && !list.playing) playList(workshop, list);
    else stop(workshop);
  },
  'listen-prev': (workshop) => moveBy(workshop, -1),
  'listen-next': (workshop) => moveBy(workshop, 1),
};

export const listenChanges: WorkshopChanges = {
  'data-ws-rate': (workshop, { value }) => stopAndSet(workshop, { rate: Number(value) }),
  'data-ws-examples': (workshop, { checked }) => stopAndSet(workshop, { examples: checked }),
  'data-ws-jump': (workshop, { value }) => stopAndSet(workshop, { pos: Number(value) }),
  // A running list checks this when it reaches its end.
  'data-ws-loop': ({ listening }, { checked }) => {
    // Changed in place without a stop. moveOn reads `loop` from the list itself, not from a copy
    // made when the word began, so the change counts even during the last word.
    if (listening) listening.loop = checked;
  },
};
