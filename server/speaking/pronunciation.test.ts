/*
 * Sends synthetic speech through the HTTP routes and checks what the learner's history makes of
 * it. `take` builds the body of a request, and the scores come from the real answers, so the tests
 * compare them with each other instead of expecting fixed numbers. The cases cover adding up,
 * repeated and refused takes, and clearing. One test starts its own server twice on the same data
 * folder, to show that records survive a restart.
 */
import { expect } from 'vitest';
import { playableEpisodes } from '../catalogue/episodes';
import { startServer } from '../start';
import { addChild, outcome, registeredClient, sampleClient, temporaryFolder, test } from '../test_client';
import { silence, spokenWav, wavOf } from './test_speech';

const HISTORY = '/api/pronunciation/history';
const SENTENCE = '/api/v3/source/learn/pronunciation';
const WORD = '/api/v3/source/learn/word-pronunciation';
const episode = playableEpisodes('learn')[0]!;

/**
 * By default the recording says exactly the reference text. Another `wav` makes the reading differ
 * from it, which is how a poor score or a second, distinct recording is produced.
 */
const take = async (referenceText: string, wav = spokenWav(referenceText)) => ({
  courseId: episode.id,
  cueIndex: 3,
  referenceText,
  translation: '我们养蜂。',
  start: 7.5,
  audioBase64: (await wav).toString('base64'),
});

test('attempts add up for each sentence and word, and outlast a restart', { timeout: 120_000 }, async () => {
  const dataFolder = temporaryFolder();
  const first = await startServer({ testing: true, dataFolder });
  const client = await registeredClient(first);
  const good = (await client.post(SENTENCE, await take('We keep bees here.'))).body;
  // The legacy route scores for the learn source, so this reading lands in the same record as the
  // one before. It leaves out two of the four words and has to score lower.
  const poor = (await client.post('/api/pronunciation/assess', await take('We keep bees here.', spokenWav('We keep.'))))
    .body;
  const word = (await client.post(WORD, await take('bees'))).body;
  await first.close();

  const [best, latest] = [good.result.scores.overall, poor.result.scores.overall];
  expect(latest).toBeLessThan(best);
  expect(poor.record).toMatchObject({
    courseTitle: episode.titleZh,
    attempts: 2,
    bestScore: best,
    latestScore: latest,
  });
  // Only answers about words name their kind.
  expect([good.kind, word.kind]).toEqual([undefined, 'word']);
  // Two attempts at the sentence and one at the word make 3. The average equals the best sentence
  // score, as there is just one sentence and words are left out.
  expect(word.summary).toMatchObject({ practicedSentences: 1, totalAttempts: 3, averageBestScore: best });

  const second = await startServer({ testing: true, dataFolder });
  // The client keeps its session and only changes the address.
  client.origin = second.origin;
  const { body } = await client.get(HISTORY);
  await second.close();
  // The word was practised last and so comes first.
  expect(body).toEqual({ records: [word.record, poor.record], summary: word.summary });
});

test(
  'a take that is sent again, because its answer was lost, counts once',
  { timeout: 120_000 },
  async ({ server }) => {
    const client = await registeredClient(server);
    const spoken = await take('We keep bees here.');
    // The client sees a failure although the take has been scored and recorded. It then sends the
    // same audio, which has the same digest and is not counted again.
    server.switches.drop(SENTENCE);
    await expect(client.post(SENTENCE, spoken)).rejects.toThrow();
    expect((await client.post(SENTENCE, spoken)).body).toMatchObject({
      record: { attempts: 1 },
      summary: { totalAttempts: 1 },
    });
    // The same sentence in a different recording has another digest, so it is a further attempt.
    const next = await take('We keep bees here.', spokenWav('We keep bees.'));
    expect((await client.post(SENTENCE, next)).body.record.attempts).toBe(2);
  },
);

test('a refused take counts as no attempt', async ({ server }) => {
  const client = await registeredClient(server);
  const silent = await take('bees', wavOf(silence(1)));
  expect(outcome(await client.post(SENTENCE, silent))).toBe('422 NO_SPEECH');
  // The take is still silent, but the episode is looked up before anything is scored, so the
  // missing course is what gets reported.
  expect(outcome(await client.post(WORD, { ...silent, courseId: 'gone' }))).toBe('422 CONTENT_UNAVAILABLE');
  expect(outcome(await client.post(WORD, { ...silent, cueIndex: -1 }))).toBe('400 INVALID_REQUEST');
  await client.post('/api/v3/source/learn/disconnect');
  expect(outcome(await client.post(SENTENCE, silent))).toBe('401 SOURCE_AUTH_REQUIRED');
  // The history needs no connection to a source, so it can still be read after the disconnect.
  expect((await client.get(HISTORY)).body.summary.totalAttempts).toBe(0);
});

test("clearing takes one learner's records and no other's", async ({ server }) => {
  const client = await sampleClient(server.origin);
  await client.post(SENTENCE, await take('We keep bees.'));
  const before = (await client.get(HISTORY)).body;
  expect(before.records).toHaveLength(1);
  // The header makes the child the learner of this request. Its history is cleared, and that of
  // the first learner has to stay as it was.
  await client.post(`${HISTORY}/clear`, {}, { 'x-bcn-learner': await addChild(client) });
  expect((await client.get(HISTORY)).body).toEqual(before);

  const empty = {
    records: [],
    summary: { practicedSentences: 0, totalAttempts: 0, averageBestScore: 0, latestPracticedAt: '' },
  };
  // Clearing answers with the new, empty history, so the app needs no second request.
  expect((await client.post(`${HISTORY}/clear`)).body).toEqual(empty);
  expect((await client.get(HISTORY)).body).toEqual(empty);
});
