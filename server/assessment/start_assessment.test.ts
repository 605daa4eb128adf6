/*
 * Checks the question bank, the way answers turn into a placement, and the rules by which the
 * server accepts the steps of an attempt. The placement tests stay inside the process:
 * `sampleAttempt` puts each question to a `knows` function, and the finished result is examined.
 * The others go over HTTP, where `newLearner` creates a learner with an open attempt, and the
 * candidate carries the newest reply from one step to the next. Their steps build on one another,
 * so their order matters, and time is moved by shifting the server's clock instead of waiting.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { buildAssessmentRecommendations } from '../../src/assessment/recommendations/engine';
import type { AssessmentResult } from '../../src/core/learning/assessment_result';
import { beijingDay, DAY } from '../../src/core/values/beijing_days';
import { practiceStartingPoint } from '../../src/plans/starting_point';
import { editionCourse } from '../catalogue/courses';
import { playableEpisodes } from '../catalogue/episodes';
import type { RunningServer } from '../start';
import { basics, outcome, sampleClient, test } from '../test_client';
import { bank, itemOf, recordingFolder, recordings } from './bank/bank';
import type { Item } from './bank/item';
import { recordingFile } from './recordings';
import { sampleAttempt } from './sample_attempt';
import { optionOf, startCandidate } from './test_candidate';

/**
 * The first attempt is already open when this returns, because `candidate` awaits `begin`. Calling
 * `begin` again starts a further attempt for the same learner, which the server accepts once the
 * earlier one is finished.
 */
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
  // Comparing with an empty list makes a failure print the faulty questions themselves, where a
  // count would only say how many there are.
  expect(items.filter(({ options }) => new Set(options).size !== 4)).toEqual([]);
  for (const { id } of bank.listening) {
    expect(recordings.audioOf(id).durationSeconds).toBeGreaterThan(1);
    expect(existsSync(join(recordingFolder, recordingFile(id)))).toBe(true);
  }
});

/**
 * Both domains are optional in the result. An attempt that ran to its end has both, hence the
 * assertions.
 */
const domainsOf = ({ domains }: AssessmentResult) => [domains.listening!, domains.reading!];

const startLevels = ['beginner', 'unsure', 'intermediate', 'summit'];

// Each level runs 6 bands with 13 slip settings, which makes 78 attempts. Band -1 is a learner who
// gets every question wrong but for the slip.
test.for(startLevels)(
  'a learner who says "%s" ends at the band up to which the answers were right, one slip or none',
  (englishLevel) => {
    for (const band of [-1, 0, 1, 2, 3, 4]) {
      for (const slip of [undefined, ...Array.from({ length: 12 }, (_, place) => place)]) {
        let asked = 0;
        // The comparison binds tighter than `!==`, so this flips the answer at the slip's place.
        // `asked` runs on over both domains: slip 3 flips the 4th and the 16th question, one in
        // each dozen. An undefined slip equals no place and flips nothing.
        const knows = (item: Item) => item.band <= band !== (asked++ % 12 === slip);
        const { result } = sampleAttempt({ englishLevel, revision: 1 }, knows, 0).completion!;
        for (const domain of domainsOf(result)) {
          // A result below the range still carries practice band 0, so the status must be read
          // first. Otherwise a learner under the range would look the same as one placed at band
          // 0.
          const found = domain.evidenceStatus === 'below-task-range' ? -1 : domain.practiceBand!;
          expect(Math.abs(found - band)).toBeLessThanOrEqual(slip === undefined ? 0 : 1);
          expect(domain.valid).toBe(12);
        }
        // The target stops at 3, so a learner placed at band 4 also gets 3. Band -1 is left out,
        // as it has no band to compare with.
        if (slip === undefined && band >= 0) expect(practiceStartingPoint(result).target).toBe(Math.min(band, 3));
      }
    }
  },
);

/**
 * A linear congruential generator with a fixed seed, so a run gives the same result each time.
 * `Math.imul` and `>>> 0` keep the state an unsigned 32-bit number, and the division brings it
 * into the range from 0 up to but not including 1. Seed 1 gives 1015568748 first, about 0.236.
 */
const createDice = (state: number) => () => {
  state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
  return state / 2 ** 32;
};

/** Answers as people do: mostly right below their own band, often in it, seldom above it. */
const answersAt = (own: number, dice: () => number) => (item: Item) => {
  // For own band 2, questions of bands 0 and 1 have a chance of 0.95, band 2 has 0.85 and band 3
  // has 0.4. Band 4 falls off the end of the list and gets 0, which no roll is below.
  const chance = item.band < own ? 0.95 : ([0.85, 0.4][item.band - own] ?? 0);
  return dice() < chance;
};

test.for([0, 1, 2, 3, 4])('most learners of band %d are placed there, and nearly all others next to it', (own) => {
  const dice = createDice(own + 1);
  const placed = Array.from({ length: 1000 }, (_, index) => {
    // Every third learner is a beginner. Of the rest, those whose index divides by 4 are unsure,
    // and the others follow the remainder by 3: index 4 gives unsure, 5 summit and 7 intermediate.
    const englishLevel = index % 3 === 0 ? 'beginner' : startLevels[1 + (index % 4 === 0 ? 0 : index % 3)];
    const { result } = sampleAttempt({ englishLevel, revision: 1 }, answersAt(own, dice), 0).completion!;
    // One domain without a band is enough to leave the learner without a target.
    const isPlaced = domainsOf(result).every(({ practiceBand }) => practiceBand !== undefined);
    expect(practiceStartingPoint(result).target !== null, 'a placed learner gets a plan').toBe(isPlaced);
    // A domain without a band becomes NaN, which is not `<=` anything. It therefore stays in the
    // total and counts as a miss in both shares.
    return domainsOf(result).map(({ practiceBand = NaN }) => Math.abs(practiceBand - own));
  }).flat();
  const share = (most: number) => placed.filter((distance) => distance <= most).length / placed.length;
  // Each learner adds two distances, so there are 2000 of them: more than 1500 must be exact, and
  // more than 1900 at most one band off.
  expect(share(0)).toBeGreaterThan(0.75);
  expect(share(1)).toBeGreaterThan(0.95);
});

test('answers that fit no band are no starting point', () => {
  // Twelve marks for each domain, used up one per question, whatever its band. Right and wrong
  // answers thus come in an order that does not follow difficulty.
  const marks = '-++++---+---'.repeat(2).split('');
  const { result } = sampleAttempt({ englishLevel: 'unsure', revision: 1 }, () => marks.shift() === '+', 0).completion!;
  for (const { evidenceStatus, practiceBand } of domainsOf(result)) {
    expect([evidenceStatus, practiceBand]).toEqual(['conflicting-evidence', undefined]);
  }
});

// The profile here has no `englishLevel`, so an attempt must also work without one.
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
  // The count rises by one each turn, so `answerUpTo` finishes exactly one question and the loop
  // sees all 24.
  for (let count = 1; count <= 24; count += 1) {
    const question = candidate.question();
    const item = itemOf(question.id);
    // The whole reply is searched as text, so a forbidden name is found at whatever depth it
    // stands. It is fetched while the question is still unanswered.
    const sent = JSON.stringify((await client.get(candidate.address)).body);
    expect(sent).not.toMatch(/"(order|keyPlaces|groups|correctOption)"/);
    if ('lines' in item) expect(sent).not.toContain(item.lines[0]!.en);
    places.push(optionOf(question, true));
    await candidate.answerUpTo(2, count);
  }
  // 24 questions over four places makes six of each letter. Sorting removes the order in which
  // they came.
  expect(places.sort().join('')).toBe('aaaaaabbbbbbccccccdddddd');
});

test('an answer that is sent twice counts once, and a device that is behind overwrites nothing', async ({ server }) => {
  const { candidate, client } = await newLearner(server);
  // The twelve listening questions come first. The 13th is a reading question, which needs no
  // hearing and is done with its first answer.
  await candidate.answerUpTo(4, 12);
  const answer = candidate.bodyOf('first', { selected: 'a' });
  // Both bodies are built before either is sent, so they name the same revision and question but
  // have different operation ids. That makes the rival a second device, not a repeat.
  const rival = candidate.bodyOf('first', { selected: 'b' });
  const first = await client.post(candidate.address, answer);
  expect(first.body.answered).toBe(13);
  expect((await client.post(candidate.address, answer)).body).toEqual(first.body);
  expect(outcome(await client.post(candidate.address, rival))).toBe('409 ASSESSMENT_CONFLICT');
});

test('a question must be heard through before it is answered, and again before a second answer', async ({ server }) => {
  const { candidate, client } = await newLearner(server, 'summit');
  // Posts without storing the reply in the candidate. A refused step leaves the attempt at its
  // revision, so the candidate can carry on from what it holds.
  const tryTo = async (action: string) =>
    outcome(await client.post(candidate.address, candidate.bodyOf(action, { selected: 'a' })));
  expect(await tryTo('first')).toBe('409 ASSESSMENT_STEP_REFUSED');
  await candidate.act('listen-start');
  // Puts the clock back an hour between start and end, so the recording cannot have played
  // through. The end is accepted, yet the question counts as interrupted and not as heard.
  server.switches.shiftClock(-3_600_000);
  await candidate.act('listen-end');
  expect(candidate.question()).toMatchObject({ heard: false, interrupted: true });
  await candidate.hear();
  await candidate.act('first', { selected: 'b' });
  expect([await tryTo('first'), await tryTo('supported')]).toEqual(Array(2).fill('409 ASSESSMENT_STEP_REFUSED'));
  await candidate.hear();
  // The array's calls are awaited in turn. After the second hearing no third one may begin, but
  // the second answer is now accepted.
  expect([await tryTo('listen-start'), await tryTo('supported')]).toEqual(['409 ASSESSMENT_STEP_REFUSED', 'ok']);
});

test('skipped and familiar questions count for nothing, and a second answer stands apart', async ({ server }) => {
  const { candidate } = await newLearner(server);
  await candidate.act('unavailable');
  // This only marks the question. It stays the current one until `answerUpTo` has brought the
  // number of finished questions to two.
  await candidate.act('familiar', { familiar: true });
  await candidate.answerUpTo(4, 2);
  await candidate.hear();
  await candidate.act('first', { selected: 'unsure' });
  await candidate.hear();
  await candidate.act('supported', { selected: optionOf(candidate.question(), true) });
  await candidate.act('next');
  await candidate.answerUpTo(4);
  // Of 12 finished questions 2 are excluded, which leaves 10. The first answer `unsure` is not
  // right, so 9 are correct, and the right second answer shows only as `resolvedUnsure`.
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
  // Built once and sent several times, so its operation id stays the same. The refusal at profile
  // revision 99 does not use it up.
  const restart = candidate.bodyOf('restart', candidate.confirmation);
  expect((await client.post(candidate.address, { action: 'start', ...candidate.confirmation })).status).toBe(409);
  expect((await client.post(candidate.address, { ...restart, profileRevision: 99 })).status).toBe(409);
  const { id } = (await client.post(candidate.address, restart)).body;
  // The new attempt keeps the id of the restart that made it, so a repeat finds that attempt
  // instead of abandoning it too.
  expect((await client.post(candidate.address, restart)).body.id).toBe(id);
  expect((await client.get(candidate.address)).body.attempts).toMatchObject([{ abandoned: true, answered: 1 }, { id }]);
  expect((await profile()).pendingAttempt).toBe(id);
});

test('an assessment is only offered while every band has new questions, and the learner hears from which day on', async ({
  server,
}) => {
  const { candidate, client, begin } = await newLearner(server, 'intermediate');
  // Signs in anew for each question, so that the last one, thirty days on, does not depend on the
  // session opened at the start.
  const offer = async () => (await (await sampleClient(client.origin)).get(candidate.address)).body.newAssessment;
  await candidate.answerUpTo(2);
  const bandsFound = [];
  // Takes one assessment after another until the bank has too few new questions. Each adds two
  // bands, so at least two entries mean that at least one further assessment was possible.
  while ((await offer()).canStart) {
    const again = await begin();
    await again.answerUpTo(2);
    bandsFound.push(...domainsOf(again.attempt.result!).map(({ practiceBand }) => practiceBand));
  }
  expect(bandsFound.length).toBeGreaterThanOrEqual(2);
  expect(new Set(bandsFound)).toEqual(new Set([2]));

  // The day comes from the first attempt, whose questions are the first to be free again. `Number`
  // drops the leading zero, so `03` is expected as 3.
  const [, month, day] = beijingDay(Date.parse(candidate.attempt.completedAt!) + 30 * DAY).split('-');
  expect((await offer()).notice).toContain(`${Number(month)} 月 ${Number(day)} 日起`);
  server.switches.shiftClock(30 * DAY);
  expect((await offer()).canStart).toBe(true);
});

test('after a result below the range the earlier one is still at hand', async ({ server }) => {
  const { candidate, begin } = await newLearner(server);
  await candidate.answerUpTo(1);
  const second = await begin();
  // The second attempt begins at the band found by the first, not at the level stated in the
  // profile.
  expect(itemOf(second.question().id).band).toBe(1);
  await second.answerUpTo(-1);
  expect(second.attempt.result).toMatchObject({
    domains: { reading: { evidenceStatus: 'below-task-range', practiceBand: 0 } },
    retainedRecommendation: { id: candidate.attempt.id },
  });
});

test('a playlist remembers its first rows and all that it has shown, and refuses a stale save', async ({ server }) => {
  const { candidate, client } = await newLearner(server);
  await candidate.answerUpTo(1);
  // `bodyOf` puts the given fields last, so this `revision`, which counts saves of the playlist,
  // replaces that of the attempt.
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
  // The list has moved on to revision 2, so a save based on 1 is stale. That `three` is absent
  // from `seenIds` below shows that it left no trace.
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
