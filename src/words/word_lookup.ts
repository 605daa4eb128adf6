// From a tap to a card: the double-tap rule, and the look-up that remembers its answers.

import type { WordCard, WordLookupSelection } from './word_card';
import type { WordApi, WordCardReply } from './word_card_service';

const DOUBLE_TAP_WINDOW = 400;
const REMEMBERED_LOOKUPS = 120;

/** Says whether the click opens its word. Has to be called for every click, also beside the words. */
export type WordActivation = (event: MouseEvent, word: Element | null | undefined) => boolean;

export const createWordActivation = (): WordActivation => {
  let armed: { word: Element; at: number } | undefined;
  return (event, word) => {
    const previous = armed;
    armed = undefined;
    if (!word) return false;
    const byKeyboard = event.detail === 0 && !(event as Partial<PointerEvent>).pointerType;
    const isSecondTap =
      previous?.word === word && (event.detail === 2 || event.timeStamp - previous.at <= DOUBLE_TAP_WINDOW);
    if (byKeyboard || isSecondTap) return true;
    armed = { word, at: event.timeStamp };
    return false;
  };
};

/**
 * Called with the first card, and later with the one that has the sentence's meaning. Returns false when the word is no
 * longer shown.
 */
type OnCard = (card: WordCard, contextOnly?: boolean) => boolean | void;

/** Only the first request of a look-up can make it fail. */
export const createSubtitleWordLookup = (api: WordApi) => {
  const replies = new Map<string, Promise<WordCardReply>>();

  const firstReply = (key: string, selection: WordLookupSelection): Promise<WordCardReply> => {
    const remembered = replies.get(key);
    if (remembered) return remembered;
    if (replies.size >= REMEMBERED_LOOKUPS) replies.delete(replies.keys().next().value!);
    const reply = api('lookup', selection);
    replies.set(key, reply);
    reply.catch(() => replies.get(key) === reply && replies.delete(key));
    return reply;
  };

  return async (selection: WordLookupSelection, onCard: OnCard): Promise<void> => {
    const { term, courseId, cueIndex, wordPosition, sentence, translation } = selection;
    const key = JSON.stringify([term.toLowerCase(), courseId, cueIndex, wordPosition, sentence, translation]);
    const first = await firstReply(key, selection);
    if (onCard(first.card) === false || !first.contextPending) return;
    const second = await api('lookup', { ...selection, phase: 'context' }).catch(() => undefined);
    if (!second?.card.contextMeaning) return;
    if (replies.has(key)) replies.set(key, Promise.resolve(second));
    onCard(second.card, true);
  };
};
