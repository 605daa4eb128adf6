// The word-card service: looks words up, and keeps a learner's cards. A word that is saved again gets no second card.

import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { WordCard, WordCardSource } from '../../src/words/word_card';
import { requireLearner } from '../core/guard';
import { Refusal } from '../core/failures';
import { identifier, readBody, text } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily, Services } from '../core/services';
import { cardOfCoreWord, cardOfPackWord, cardOfSighting, lookedUpCard, type Sighting } from './new_cards';

const mostCards = 10_000;
/**
 * When a card has more, the oldest sources go first. The card's own place is not counted, as it is
 * kept outside the list.
 */
const mostSources = 20;

const place = v.optional(v.pipe(v.number(), v.minValue(0)));
/**
 * Keys that are not named here are dropped, so a client cannot set such fields as `id` or
 * `wordLevel` on a card.
 */
const sightingSchema = v.object({
  term: v.pipe(text(80), v.trim(), v.regex(/[a-z]/i)),
  sentence: v.optional(text(2000)),
  translation: v.optional(text(2000)),
  courseId: v.optional(text(200)),
  courseTitle: v.optional(text(300)),
  channel: v.optional(text(200)),
  cueIndex: place,
  wordPosition: place,
  start: place,
  end: place,
  basicMeaning: v.optional(text(400)),
  contextMeaning: v.optional(text(400)),
}) satisfies v.GenericSchema<Sighting>;
const lookupSchema = v.object({ ...sightingSchema.entries, phase: v.optional(v.literal('context')) });
/**
 * The first member that fits wins, so a body with both a `coreWordId` and a `term` is read as the
 * core word and loses its term.
 */
const saveSchema = v.union([
  v.object({ coreWordId: identifier }),
  v.object({ videoPackId: identifier, videoWordId: identifier }),
  sightingSchema,
]);

const savedCards = recordsOfKind<WordCard>('word-card');

const sourceOf = (card: WordCard): WordCardSource => {
  const { courseId, courseTitle, channel, cueIndex, start, end } = card;
  const { sentence, writtenAs, translation, videoPackId, videoWordId } = card;
  const place = { courseId, courseTitle, channel, cueIndex, start, end };
  return { ...place, sentence, writtenAs, translation, videoPackId, videoWordId };
};

/** The card's own course never changes, because it is part of the keys of schedule and note. */
const withSource = (card: WordCard, met: WordCard): WordCard => {
  const { sources = [] } = card;
  // The card's own place is compared too, or saving the same sentence twice would list it as a
  // source of itself.
  const isKnown = [card, ...sources].some(
    ({ courseId, cueIndex }) => courseId === met.courseId && cueIndex === met.cueIndex,
  );
  // Returns the very same object when there is nothing to add. `saveWordCard` compares by identity
  // to decide whether to write.
  if (isKnown || !met.courseId || met.cueIndex === undefined) return card;
  // With 20 sources held, the new one makes 21 and the slice drops the first.
  return { ...card, sources: [...sources, sourceOf(met)].slice(-mostSources) };
};

/** An authored word is one of several senses. Any other word belongs to the card with the same spelling. */
const isSameWord = (saved: WordCard, word: WordCard): boolean =>
  saved.senseId === word.senseId ||
  (!word.coreWordId && !word.videoWordId && saved.term?.toLowerCase() === word.term?.toLowerCase());

/** Returns the saved card and the whole list. */
export const saveWordCard = ({ store, now }: Pick<Services, 'store' | 'now'>, owner: Owner, word: WordCard) =>
  store.transaction(() => {
    // Reading, searching and writing share one transaction, so that two savings of a new word
    // cannot both miss it and add two cards.
    const records = savedCards(store, owner);
    const cards = new Map(records.entries());
    const saved = [...cards.values()].find((card) => isSameWord(card, word));
    // The limit stops new words alone. A word that is already saved can still gain a source in a
    // full list.
    if (!saved && cards.size >= mostCards) throw new Refusal(409, 'WORD_BOOK_FULL', '单词本已满，请先删除一些词卡。');
    const time = new Date(now()).toISOString();
    const id = saved?.id ?? randomUUID();
    // `id` and the times come after the spread, so they replace whatever the new card brought
    // along.
    const card = saved ? withSource(saved, word) : { ...word, id, addedAt: time, createdAt: time };
    if (card !== saved) records.put(id, card);
    // Setting a known id keeps its position in the map, and a new one goes to the end. The list
    // thus matches the store without a second read.
    return { card, cards: [...cards.set(id, card).values()] };
  });

const cardToSave = (body: v.InferOutput<typeof saveSchema>): WordCard => {
  // Of the three shapes in the schema just the sighting has a `term`, so this test tells it from
  // the authored words.
  if ('term' in body) return cardOfSighting(body);
  const card =
    'coreWordId' in body ? cardOfCoreWord(body.coreWordId) : cardOfPackWord(body.videoPackId, body.videoWordId);
  // The ids come from the client and may name no word.
  if (!card) throw new Refusal(400, 'UNKNOWN_WORD', '没有找到这个词，请刷新后重试。');
  return card;
};

export const wordCardRoutes: RouteFamily = (app, services) => {
  const { store } = services;
  const listOf = (owner: Owner) => ({
    cards: savedCards(store, owner)
      .entries()
      .map(([, card]) => card),
  });

  app.get('/api/word-cards', (request) => listOf(requireLearner(services, request)));

  app.post('/api/word-cards/lookup', (request) => {
    // The learner is not used here, but the call still refuses a request without one.
    requireLearner(services, request);
    const { phase, ...sighting } = readBody(request, lookupSchema);
    const card = lookedUpCard(sighting);
    // A request with a phase gets the full card. Without a written meaning the first reply is
    // already complete.
    if (phase || !card.contextMeaning) return { card, contextPending: false };
    // Holds the written meaning back and announces it, so that the client asks again with the
    // phase `context`.
    return { card: { ...card, contextMeaning: undefined, contextProvider: undefined }, contextPending: true };
  });

  app.post('/api/word-cards/add', (request) => {
    const owner = requireLearner(services, request);
    return saveWordCard(services, owner, cardToSave(readBody(request, saveSchema)));
  });

  app.post('/api/word-cards/delete', (request) => {
    const owner = requireLearner(services, request);
    // The id is removed from the records of this owner, so the id of another learner's card leaves
    // that card in place.
    savedCards(store, owner).remove(readBody(request, v.object({ id: text(300) })).id);
    return listOf(owner);
  });
};
