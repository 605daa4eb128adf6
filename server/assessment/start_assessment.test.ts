import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { buildAssessmentRecommendations } from '../../src/assessment/recommendations/engine';
import type { AssessmentResult } from '../../src/core/learning/assessment_result';
import { practiceStartingPoint } from '../../src/plans/starting_point';
import { editionCourse } from '../catalogue/courses';
import { playableEpisodes } from '../catalogue/episodes';
import type { RunningServer } from '../start';
import { basics, outcome, sampleClient, test } from '../test_client';
import { bank, itemOf, recordingFolder, recordings } from './bank/bank';
import { recordingFile } from './recordings';
import { sampleAttempt } from './sample_attempt';
import { optionOf, startCandidate } from './test_candidate';

const newLearner = async (server: RunningServer, englishLevel = 'unsure') => {
  const client = await sampleClient(server.origin);
  const learner: string = (await client.post('/api/v3/learners', { ...basics, englishLevel, kind: 'self' })).body
    .learner.id;
  const begin = () => startCandidate(server, client, learner);
  const profile = async () => (await client.get(`/api/v3/learner-profile?learner=${learner}`)).body;
  return { client, begin, profile, candidate: await begin() };
};

test('every question has four different options, and every listening question its recording', () => {
  const items = [...bank.listening, ...bank.reading];
  expect(new Set(items.map(({ id }) => id)).size).toBe(items.length);
  expect(items.filter(({ options }) => new Set(options).size !== 4)).toEqual([]);
  for (const { id } of bank.listening) {
    expect(recordings.audioOf(id).durationSeconds).toBeGreaterThan(1);
    expect(existsSync(join(recordingFolder, recordingFile(id)))).toBe(true);
  }
});

const domainsOf = ({ domains }: AssessmentResult) => [domains.listening!, domains.reading!];

test.for(['beginner', 'unsure', 'intermediate', 'summit'])(
  'a learner who says "%s" ends at the band up to which the answers were right',
  (englishLevel) => {
    for (const band of [-1, 0, 1, 2, 3, 4]) {
      const { result } = sampleAttempt({ englishLevel, revision: 1 }, (item) => item.band <= band, 0).completion!;
      for (const domain of domainsOf(result)) {
        expect(domain).toMatchObject({
          evidenceStatus: band < 0 ? 'below-task-range' : 'repeated-task-evidence',
          confirmedBand: band < 0 ? undefined : band,
          practiceBand: Math.max(0, band),
          coverageStatus: '',
          valid: 12,
          ceilingReached: band === 4,
        });
      }
      expect(practiceStartingPoint(result).target).toBe(band < 0 ? null : Math.min(band, 3));
    }
  },
);

test.for<[string, string, string, number | undefined]>([
  ['a lucky guess in the search costs no plan', '++-- ---- ++++', 'repeated-task-evidence', 1],
  [
    'one group that the search did not reach is no starting point',
    '---- ++++ ++--',
    'single-group-evidence',
    undefined,
  ],
  ['a band that is passed and then failed is none either', '++-- ++++ ----', 'conflicting-evidence', undefined],
])('%s', ([, pattern, evidenceStatus, practiceBand]) => {
  const marks = pattern.replaceAll(' ', '').repeat(2).split('');
  const { completion } = sampleAttempt({ englishLevel: 'unsure', revision: 1 }, () => marks.shift() === '+', 0);
  for (const domain of domainsOf(completion!.result)) {
    expect(domain).toMatchObject({ evidenceStatus, practiceBand, confirmedBand: undefined });
  }
});

test.for([0, 1, 2, 3, 4])('the sample catalogue has several courses for an adult at band %d', (band) => {
  const now = Date.now();
  const courses = [...playableEpisodes('learn'), ...playableEpisodes('kids')].map((one) => editionCourse(one, now));
  const { result } = sampleAttempt({ revision: 1 }, (item) => item.band <= band, 0).completion!;
  expect(buildAssessmentRecommendations(courses, result, { age: 30 }).courseRows().length).toBeGreaterThanOrEqual(3);
});

test('no reply gives a key or the spoken words away, and the right option stands equally often in each place', async ({
  server,
}) => {
  const { candidate, client } = await newLearner(server, 'intermediate');
  const places: string[] = [];
  for (let count = 1; count <= 24; count += 1) {
    const question = candidate.question();
    const item = itemOf(question.id);
    const sent = JSON.stringify((await client.get(candidate.address)).body);
    expect(sent).not.toMatch(/"(order|keyPlaces|groups|correctOption)"/);
    if ('lines' in item) expect(sent).not.toContain(item.lines[0]!.en);
    places.push(optionOf(question, true));
    await candidate.answerUpTo(2, count);
  }
  expect(places.sort().join('')).toBe('aaaaaabbbbbbccccccdddddd');
});

test('an answer that is sent twice counts once, and a device that is behind overwrites nothing', async ({ server }) => {
  const { candidate, client } = await newLearner(server);
  await candidate.answerUpTo(4, 12);
  const answer = candidate.bodyOf('first', { selected: 'a' });
  const rival = candidate.bodyOf('first', { selected: 'b' });
  const first = await client.post(candidate.address, answer);
  expect(first.body.answered).toBe(13);
  expect((await client.post(candidate.address, answer)).body).toEqual(first.body);
  expect(outcome(await client.post(candidate.address, rival))).toBe('409 ASSESSMENT_CONFLICT');
});

test('a question must be heard through before it is answered, and again before a second answer', async ({ server }) => {
  const { candidate, client } = await newLearner(server, 'summit');
  const tryTo = async (action: string) =>
    outcome(await client.post(candidate.address, candidate.bodyOf(action, { selected: 'a' })));
  expect(await tryTo('first')).toBe('409 ASSESSMENT_STEP_REFUSED');
  await candidate.act('listen-start');
  server.switches.shiftClock(-3_600_000);
  await candidate.act('listen-end');
  expect(candidate.question()).toMatchObject({ heard: false, interrupted: true });
  await candidate.hear();
  await candidate.act('first', { selected: 'b' });
  expect([await tryTo('first'), await tryTo('supported')]).toEqual(Array(2).fill('409 ASSESSMENT_STEP_REFUSED'));
  await candidate.hear();
  expect([await tryTo('listen-start'), await tryTo('supported')]).toEqual(['409 ASSESSMENT_STEP_REFUSED', 'ok']);
});

test('skipped and familiar questions count for nothing, and a second answer stands apart', async ({ server }) => {
  const { candidate } = await newLearner(server);
  await candidate.act('unavailable');
  await candidate.act('familiar', { familiar: true });
  await candidate.answerUpTo(4, 2);
  await candidate.hear();
  await candidate.act('first', { selected: 'unsure' });
  await candidate.hear();
  await candidate.act('supported', { selected: optionOf(candidate.question(), true) });
  await candidate.act('next');
  await candidate.answerUpTo(4);
  expect(candidate.attempt.result?.domains.listening).toMatchObject({
    answered: 12,
    excluded: 2,
    valid: 10,
    correct: 9,
    replayComparison: { paired: 1, corrected: 0, regressed: 0, resolvedUnsure: 1 },
  });
});

test('a restart abandons the open attempt, once, and only for the profile that was confirmed', async ({ server }) => {
  const { candidate, client, profile } = await newLearner(server);
  await candidate.answerUpTo(4, 1);
  const restart = candidate.bodyOf('restart', candidate.confirmation);
  expect((await client.post(candidate.address, { action: 'start', ...candidate.confirmation })).status).toBe(409);
  expect((await client.post(candidate.address, { ...restart, profileRevision: 99 })).status).toBe(409);
  const { id } = (await client.post(candidate.address, restart)).body;
  expect((await client.post(candidate.address, restart)).body.id).toBe(id);
  expect((await client.get(candidate.address)).body.attempts).toMatchObject([{ abandoned: true, answered: 1 }, { id }]);
  expect((await profile()).pendingAttempt).toBe(id);
});

test('questions whose answers were shown rest for a month, and meanwhile plans keep to the earlier result', async ({
  server,
}) => {
  const { candidate, client, begin } = await newLearner(server, 'intermediate');
  await candidate.answerUpTo(2);
  const second = await begin();
  await second.answerUpTo(2);
  expect(second.attempt.result).toMatchObject({
    domains: { reading: { coverageStatus: 'incomplete-band-coverage' } },
    retainedRecommendation: { id: candidate.attempt.id },
  });
  await (await begin()).answerUpTo(2);
  await (await begin()).answerUpTo(2);
  const canStart = async () =>
    (await (await sampleClient(client.origin)).get(candidate.address)).body.newAssessment.canStart;
  expect(await canStart()).toBe(false);
  server.switches.shiftClock(31 * 86_400_000);
  expect(await canStart()).toBe(true);
});

test('a second attempt goes on above the band that the first has confirmed', async ({ server }) => {
  const { candidate, begin } = await newLearner(server);
  await candidate.answerUpTo(1);
  const second = await begin();
  expect(itemOf(second.question().id).band).toBe(2);
  await second.answerUpTo(4);
  expect(second.attempt.result?.domains.listening).toMatchObject({ confirmedBand: 4, coverageStatus: '' });
});

test('a playlist remembers its first rows and all that it has shown, and refuses a stale save', async ({ server }) => {
  const { candidate, client } = await newLearner(server);
  await candidate.answerUpTo(1);
  const save = (revision: number, id: string, feedback?: object) =>
    client.post(
      candidate.address,
      candidate.bodyOf('recommendation-save', {
        revision,
        rows: [{ id, kind: 'trial', title: id, reason: '' }],
        feedback,
      }),
    );
  await save(0, 'one');
  await save(1, 'two', { id: 'one', kind: 'hard' });
  expect((await save(1, 'three')).status).toBe(409);
  expect(
    (await client.post(candidate.address, { action: 'recommendation-read', attemptId: candidate.attempt.id })).body,
  ).toMatchObject({
    rows: [{ id: 'two' }],
    initialRows: [{ id: 'one' }],
    seenIds: ['one', 'two'],
    feedback: { one: { kind: 'hard' } },
  });
});
