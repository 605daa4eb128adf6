// Requests to the server's word-card service, and the players' way to it.

import { wordCardAnswers } from '../accounts/account_syncs';
import { readWordCard, readWordCards } from '../accounts/word_card_reader';
import { isRecord } from '../core/values/outside';
import { accountStateKey } from '../core/session/learner_scope';
import { brokenReply, timedApiJson } from '../core/session/transport';
import { signals } from '../core/signals';
import { state } from '../core/state';
import type { WordCard } from './word_card';

export interface WordCardReply {
  card: WordCard;
  /** After a save: the whole list. */
  cards?: WordCard[];
  /** Whether the meaning in the sentence is still missing. A second look-up with the `phase` "context" brings it. */
  contextPending: boolean;
}

export type WordApi = (action: 'lookup' | 'add', body: object) => Promise<WordCardReply>;

/** Does not touch the state or check the owner. Fails for a reply without a card. */
export const requestWordCard: WordApi = async (action, body) => {
  const reply = await timedApiJson(`/api/word-cards/${action}`, body);
  const cards = readWordCards(reply.cards);
  if (!isRecord(reply.card) && !cards) throw brokenReply();
  return { card: readWordCard(reply.card) ?? {}, cards, contextPending: reply.contextPending === true };
};

/** `owner` is the `accountStateKey` for which the player is drawn. Null while nobody is signed in. */
export const playerWordApi = (owner: string): WordApi | null => {
  if (!state.authed) return null;
  return async (action, body) => {
    const isNewest = wordCardAnswers.change();
    const reply = await requestWordCard(action, body);
    if (accountStateKey() !== owner) throw new Error('学习者已切换，请重新打开词卡。');
    if (action === 'add') {
      if (reply.cards && isNewest()) state.wordCards = reply.cards;
      state.wordCardsLoadState = 'ready';
      signals.wordCardSaved.announce();
    }
    return reply;
  };
};
