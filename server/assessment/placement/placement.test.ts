/*
 * Plays whole placements through the server's addresses and checks the results and the plans made
 * from them. The test learner knows the answers up to a chosen level, so the outcome of each run
 * can be predicted. takePlacement goes through start, boundary and complete in one call, while the
 * tests about resuming and repeating post single steps themselves. Each test registers its own
 * client, so no attempt or plan is carried from one test to another.
 */
import { expect } from 'vitest';
import { readBankItems } from '../../../src/assessment/placement/bank';
import { DAY } from '../../../src/core/values/beijing_days';
import { LISTENING_LEVELS } from '../../../src/core/learning/placement_records';
import { basics, outcome, registeredClient, test, uploadProgress } from '../../test_client';
import { placementItems } from './bank';
import { answersAt, takePlacement, TEST_ADDRESS } from './test_learner';

const PLAN = '/api/learning/personal-plan';

test('a learner who is right up to a level is placed there, and one who is never right at the lowest', async ({
  server,
}) => {
  const client = await registeredClient(server);
  const levels = [];
  // The run without a level answers each question wrongly. It ends at A2 like the run at the
  // lowest level, which is why A2 comes twice in the expected list.
  for (const level of [undefined, ...LISTENING_LEVELS])
    levels.push((await takePlacement(client, level)).placementResult.level);
  expect(levels).toEqual(['A2', ...LISTENING_LEVELS]);
});

test('a clear case ends after eight questions, and a close one gets two more', async ({ server }) => {
  const client = await registeredClient(server);
  const faultless = await takePlacement(client, 'C1');
  // Right at both hearings earns 0.88 + 0.12 = 1 for each question, hence the score of 100.
  expect(faultless.placementResult).toMatchObject({ score: 100, firstPass: { correct: 8, total: 8 }, weakest: [] });
  expect(faultless.personalPlan.focusSkills).toEqual([]);
  // With no right answer each skill scores 0, and only a skill above 50 can count as a strength.
  expect((await takePlacement(client)).placementResult).toMatchObject({
    score: 0,
    firstPass: { total: 8 },
    strongest: [],
  });
  // B2 is the close case: a second level stays at least half as likely as the best, so two
  // boundary questions join the eight core ones.
  expect((await takePlacement(client, 'B2')).placementResult.firstPass.total).toBe(10);
});

test('a second hearing counts for little', async ({ server }) => {
  // This learner is wrong after the first hearing and right after the second. Each question then
  // earns only 0.12, so the score and the gain are both 12, and the level stays at the lowest.
  const { placementResult } = await takePlacement(await registeredClient(server), undefined, 'C1');
  expect(placementResult).toMatchObject({ level: 'A2', score: 12, secondPass: { gain: 12 } });
});

test('the questions give nothing away, and their recordings play', async ({ server }) => {
  const client = await registeredClient(server);
  const { items } = await takePlacement(client, 'B2');
  expect(readBankItems(items)).toEqual(items);
  // Collects the spoken lines of the whole bank, not just those of the questions served. Comparing
  // the leaked lines with an empty list shows which line got out if the test fails.
  const spoken = placementItems.flatMap(({ lines }) => lines.map(({ en }) => en));
  expect(spoken.filter((line) => JSON.stringify(items).includes(line))).toEqual([]);
  for (const { audio } of items) expect((await client.get(audio.src)).headers.get('content-type')).toBe('audio/mpeg');
  expect(outcome(await client.get(`${TEST_ADDRESS}/audio/recordings.json`))).toBe('404 NOT_FOUND');

  // A C1 learner knows each answer, so the chosen option is the place of the right one. Twelve
  // visits with eight questions give 96 shuffled places, enough for all four to turn up in
  // practically every run.
  const rightPlaces = new Set<string>();
  for (let visit = 0; visit < 12; visit += 1) {
    const { bank } = (await client.post(`${TEST_ADDRESS}/start`)).body;
    for (const answer of Object.values(answersAt(bank.items, 'C1'))) rightPlaces.add(answer.firstOptionId);
  }
  expect(rightPlaces.size).toBe(4);
});

test('an open attempt is resumed with its boundary questions, and is scored only when whole', async ({ server }) => {
  const client = await registeredClient(server);
  const post = (step: string, body: object) => client.post(`${TEST_ADDRESS}/${step}`, body);
  const { token, bank } = (await post('start', {})).body;
  // These answers cover the eight core questions only. A B2 learner is used because two boundary
  // questions follow, which leaves the attempt incomplete when the same answers are sent to the
  // last step.
  const answers = answersAt(bank.items, 'B2');
  const { boundaryItems } = (await post('boundary', { token, answers })).body;
  const resumed = (await post('start', { resumeToken: token })).body;
  expect(resumed).toMatchObject({ token, bank: { items: [...bank.items, ...boundaryItems] } });
  expect(outcome(await post('complete', { token, answers }))).toBe('400 PLACEMENT_INCOMPLETE');

  // Eight days is one more than an attempt lives. The start has to come before the complete,
  // because it is the start that deletes lapsed attempts.
  server.switches.shiftClock(8 * DAY);
  expect((await post('start', { resumeToken: token })).body.token).not.toBe(token);
  expect(outcome(await post('complete', { token, answers }))).toBe('404 PLACEMENT_EXPIRED');
});

test('a completed attempt keeps its result and cannot be resumed', async ({ server }) => {
  const client = await registeredClient(server);
  const { token, items, placementResult, personalPlan } = await takePlacement(client, 'B1');
  // Sends better answers than the first time. If the attempt were scored again, the level would
  // rise from B1 and the replies would differ.
  const again = await client.post(`${TEST_ADDRESS}/complete`, { token, answers: answersAt(items, 'C1') });
  expect(again.body).toEqual({ placementResult, personalPlan });
  expect((await client.post(`${TEST_ADDRESS}/start`, { resumeToken: token })).body.token).not.toBe(token);
});

test('a plan follows the choices, leaves out what is removed or learned, and hands both on to the next test', async ({
  server,
}) => {
  const client = await registeredClient(server);
  const preferences = { goal: 'overall', dailyTime: '40', interest: 'science' };
  expect(outcome(await client.post(PLAN, { preferences }))).toBe('409 PLACEMENT_REQUIRED');
  const [removed, learned] = (await takePlacement(client, 'B1')).personalPlan.courseIds;
  // Marks the second course as learned through the progress records. The plan request below names
  // only the removed one.
  await uploadProgress(client, learned, { masteryCompleted: true }, 0);

  const chosen = (await client.post(PLAN, { preferences, excludedCourseIds: [removed] })).body.personalPlan;
  // The second test sends no preferences, so the path, the minutes and the removed course can only
  // come from the plan before it.
  const retested = (await takePlacement(client, 'B2')).personalPlan;
  expect([chosen.level, retested.level]).toEqual(['B1', 'B2']);
  for (const plan of [chosen, retested]) {
    expect(plan).toMatchObject({ pathId: 'science-ideas', dailyMinutes: 40, excludedCourseIds: [removed] });
    // Both ids are filtered out before counting: if a plan of ten still held one of them, nine
    // would be left.
    expect(plan.courseIds.filter((id: string) => id !== removed && id !== learned)).toHaveLength(10);
  }
});

test.for([
  [6, 0, 'insufficient'],
  [13, 10, 'ready'],
] as const)(
  'a learner of %d gets %d courses that were reviewed for that age',
  async ([age, count, candidateStatus], { server }) => {
    const client = await registeredClient(server);
    const { learner } = (await client.post('/api/v3/learners', { ...basics, age, kind: 'child' })).body;
    // The second level is given only to reach the headers, which name the child as the learner of
    // this test.
    const { personalPlan } = await takePlacement(client, 'A2', 'A2', { 'x-bcn-learner': learner.id });
    expect(personalPlan.courseIds).toHaveLength(count);
    expect(personalPlan).toMatchObject({ eligibilityPolicy: 'v3-verified-only', candidateStatus });
    // Without the header the request is for another learner than the child, who has no plan.
    expect((await client.get(PLAN)).body.personalPlan).toBeNull();
  },
);
