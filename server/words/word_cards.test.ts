/*
 * Drives the word-card routes through a registered client, from the lookup of a tapped word to
 * saving, deleting and the spoken clips. `tapped` builds the request body from a real sentence of
 * an episode, so the expectations depend on the wording and the cue order of those episodes.
 * `lookUp` and `save` post such a body and hand back the reply's body alone. The tests that need
 * the status or the headers call the client directly.
 */
import { expect } from 'vitest';
import { clipAddresses } from '../../src/words/clips';
import { getVideoWordPack } from '../../src/words/video_packs';
import { requireEpisode } from '../catalogue/episodes';
import { addChild, outcome, registeredClient, test, type Client } from '../test_client';

const tapped = (term: string, courseId: string, cueIndex: number) => {
  // `cueIndex` counts from 0, so 4 takes the fifth sentence of the episode.
  const { en: sentence, zh: translation, start, end } = requireEpisode('learn', courseId).sentences[cueIndex]!;
  return { term, sentence, translation, courseId, courseTitle: courseId, channel: '频道', cueIndex, start, end };
};

const lookUp = async (client: Client, body: object) => (await client.post('/api/word-cards/lookup', body)).body;
const save = async (client: Client, body: object) => (await client.post('/api/word-cards/add', body)).body;

test('a meaning that was written for the sentence comes with the second request', async ({ server }) => {
  const client = await registeredClient(server);
  const selection = tapped('took', 'story-last-keeper', 4);
  const first = await lookUp(client, selection);
  expect(first).toMatchObject({ contextPending: true, card: { term: 'took', phrase: { term: 'take over' } } });
  // The list holds one matcher, so the negated check fails as soon as a single key of the card
  // begins with "context", "cour" or "cue".
  expect(Object.keys(first.card)).not.toEqual(expect.arrayContaining([expect.stringMatching(/^(context|cour|cue)/)]));
  // The same selection with the phase `context` gets the meaning that the first reply held back.
  expect((await lookUp(client, { ...selection, phase: 'context' })).card.contextMeaning).toBe('接替');

  // This sentence has no written meaning, so nothing is pending and the phrase comes from the
  // phrasal verb alone.
  const elsewhere = await lookUp(client, { term: 'woke', sentence: 'She woke up.', courseId: 'story-last-keeper' });
  expect(elsewhere).toMatchObject({ contextPending: false, card: { phrase: { term: 'wake up' } } });
});

test('a word is saved once, graded, and gathers the sentences in which it was met', async ({ server }) => {
  const client = await registeredClient(server);
  const first = tapped('Neighbours', 'news-harbour-lights', 4);
  const again = tapped('neighbours', 'bcn-magazine-issue-7', 5);
  const { card } = await save(client, first);
  // The card keeps the place where the word was tapped, but its term is the base form instead of
  // the tapped "Neighbours".
  expect(card).toMatchObject({ ...first, term: 'neighbour', basicMeaning: '邻居', gradeStatus: 'reviewed' });
  expect(card.levelReason).toContain('估计');
  // One of these four adds a source. `first` repeats the card's own place, the second `again`
  // repeats the source just added, and the last body names no course.
  for (const body of [first, again, again, { term: ' NEIGHBOURS ' }]) await save(client, body);
  // The tapped spelling goes into the source as `writtenAs`, since the card itself has a single
  // term.
  const { term: writtenAs, ...source } = again;
  expect((await client.get('/api/word-cards')).body.cards).toEqual([{ ...card, sources: [{ ...source, writtenAs }] }]);
});

test('the forms of a word are one card, and a key word is saved as it is taught, whatever its form', async ({
  server,
}) => {
  const client = await registeredClient(server);
  // Six forms make three cards: "went" and "goes" share "go", "is" and "were" share "be", and
  // "walks" and "walked" share "walk".
  for (const term of ['went', 'is', 'goes', 'walks', 'walked', 'were']) await save(client, { term });
  await save(client, tapped('architects', 'bcn-magazine-issue-7', 1));
  const { card, cards } = await save(client, tapped('took', 'story-last-keeper', 4));
  // The cards stand in the order in which they were first saved. The tapped "took" became "take
  // over", the phrase that the episode teaches.
  expect(cards.map(({ term }: { term: string }) => term)).toEqual(['go', 'be', 'walk', 'architect', 'take over']);
  expect(card).toMatchObject({ basicMeaning: '接替', practiceSentence: expect.stringContaining('___') });
  // The first three were saved without a sentence, so there is no written form to keep. The other
  // two show how their sentence has the term.
  expect(cards.map(({ writtenAs }: { writtenAs?: string }) => writtenAs)).toEqual([
    ...[undefined, undefined, undefined],
    'architects',
    'took over',
  ]);
});

test('an authored sense has one card, however it is saved, and another sense its own', async ({ server }) => {
  const client = await registeredClient(server);
  const [market, garden, nap] = ['news-market-without-plastic', 'kids-slow-a1-garden', 'topic-short-nap'].map(
    (id) => getVideoWordPack(id)!.id,
  );
  // The same sense arrives by three ways: tapped in its sentence, by its pack and by the core
  // list. Each has to lead to the card that the first one made.
  await save(client, tapped('borrow', 'news-market-without-plastic', 2));
  await save(client, { videoPackId: market, videoWordId: 'borrow-take' });
  await save(client, { coreWordId: 'core-l1-borrow-take' });
  // The bare word takes the sense `water-drink`, so the core word in the next line finds its card.
  await save(client, { term: 'water' });
  await save(client, { coreWordId: 'core-l0-water-drink' });
  // This has the spelling of the card before it but another `senseId`. Authored words are not
  // compared by spelling, so it gets its own card.
  await save(client, { videoPackId: garden, videoWordId: 'water-plants' });
  await save(client, tapped('matter', 'topic-short-nap', 5));
  const { cards } = await save(client, { videoPackId: nap, videoWordId: 'matter-be-important' });
  // Eight saves end as four cards. An array in `toMatchObject` must also have the same length, so
  // a surplus card would fail here.
  expect(cards).toMatchObject([
    { senseId: 'borrow-take', videoPackId: market, practiceSentence: expect.stringContaining('___') },
    { senseId: 'water-drink', wordLevel: 0 },
    { senseId: 'water-plants', wordLevel: 1, basicMeaning: '给……浇水' },
    { senseId: 'matter-be-important', sentence: expect.stringContaining('A late nap') },
  ]);
});

test('each learner deletes from a list of his own', async ({ server }) => {
  const client = await registeredClient(server);
  // The header makes the same client act for the child. Requests without it act for the account's
  // first learner.
  const child = { 'x-bcn-learner': await addChild(client) };
  // The schema has no `id` or `wordLevel`, so both are dropped from the body and the server
  // chooses the id.
  const { card } = await save(client, { term: 'tide', id: 'chosen', wordLevel: 9 });
  expect(card).not.toMatchObject({ id: 'chosen' });
  // The child names an id from the other list. The reply is the child's own empty list, and the
  // next line shows that the card is still there.
  expect((await client.post('/api/word-cards/delete', { id: card.id }, child)).body.cards).toEqual([]);
  expect((await client.get('/api/word-cards')).body.cards).toEqual([card]);
  expect((await client.post('/api/word-cards/delete', { id: card.id })).body.cards).toEqual([]);
});

test('what is no word is refused', async ({ server }) => {
  const client = await registeredClient(server);
  // The first two have the right shape and fail when the word is looked up. "constructor" is a
  // name that plain objects inherit, so it must not pass for an entry. "42" has no letter, and the
  // empty body fits no member of the union.
  const bodies = [{ coreWordId: 'constructor' }, { videoPackId: 'a', videoWordId: 'b' }, { term: '42' }, {}];
  const answers = await Promise.all(bodies.map((body) => client.post('/api/word-cards/add', body)));
  expect(answers.map(outcome)).toEqual(
    ['UNKNOWN_WORD', 'UNKNOWN_WORD', 'INVALID_REQUEST', 'INVALID_REQUEST'].map((code) => `400 ${code}`),
  );
});

test('a class that taps the same new word at once hears it', { timeout: 120_000 }, async ({ server }) => {
  const client = await registeredClient(server);
  // All thirty requests for one clip are sent before the first reply is awaited.
  const answers = await Promise.all(
    Array.from({ length: 30 }, () => client.get('/api/word-cards/audio/us-harbour-a.mp3')),
  );
  // The set folds equal outcomes into one, so a single refusal among the thirty would show as a
  // second member.
  expect(new Set(answers.map(outcome))).toEqual(new Set(['ok']));
});

test('every clip that a card offers is spoken, and no other name is', { timeout: 120_000 }, async ({ server }) => {
  const client = await registeredClient(server);
  const { card } = await lookUp(client, { term: 'doesn’t' });
  const { word, syllables, phones } = clipAddresses(card.pronunciation[0]);
  const clips = new Set<string>();
  for (const address of [word!, ...syllables, ...phones]) {
    const { body, headers } = await client.get(address);
    expect([headers.get('content-type'), body.length > 1000]).toEqual(['audio/mpeg', true]);
    clips.add(body);
  }
  // One word, two syllables and six phones. The set holds the bodies, so the count is nine just
  // when no two clips sound the same.
  expect(clips.size).toBe(1 + 2 + 6);

  // The first name decodes to a path that leads upwards. The others look like clip names: next to
  // `us-harbour-a`, which the test above receives, another prefix, another ending or an added
  // number is enough for a 404.
  for (const name of [
    '..%2F..%2Fpackage',
    'uk-harbour-a',
    'us-zzxq-a',
    'us-harbour-b',
    'us-harbour-a-3',
    'us-phone-53',
  ]) {
    expect(outcome(await client.get(`/api/word-cards/audio/${name}.mp3`))).toBe('404 NOT_FOUND');
  }
});
