/*
 * Studies and signs days on a server whose clock the tests push forward, so that minutes or a
 * whole day pass at once. Study reports go in through the client, and the seconds earned are read
 * back from the membership status. What a report earns depends on the clock shifts between
 * reports, so their order matters.
 */
import { expect } from 'vitest';
import { DAY } from '../../src/core/values/beijing_days';
import { calendarModel } from '../../src/onboarding/checkin/calendar';
import { CHECKIN_ENROLLMENT_VERSION, MEMBERSHIP_RULE_VERSION } from '../../src/onboarding/checkin/status';
import { outcome, registeredClient, test, type Client } from '../test_client';
import { studyFor, waitForNoon } from './test_study';

const status = async (client: Client) => (await client.get('/api/membership/status')).body;
const join = (client: Client) =>
  client.post('/api/membership/join', { accepted: true, ruleVersion: CHECKIN_ENROLLMENT_VERSION });
const sign = (client: Client, day: string) =>
  client.post('/api/membership/checkin', { manual: true, day, ruleVersion: MEMBERSHIP_RULE_VERSION });
/**
 * Bound to its client first, so that `studyFor` can be handed a function that takes just the
 * report.
 */
const reporter = (client: Client) => (report: object) => client.post('/api/membership/study', report);

test('a day cannot be signed before joining, early, twice, or on the next day', async ({ server }) => {
  waitForNoon(server);
  const client = await registeredClient(server);
  const { today } = await status(client);
  expect(outcome(await sign(client, today))).toBe('409 NOT_ENROLLED');
  await join(client);
  await studyFor(server, 540, reporter(client));
  // 540 are too few and 60 more are enough, so the requirement lies above 540.
  expect(outcome(await sign(client, today))).toBe('409 STUDY_REQUIRED');
  await studyFor(server, 60, reporter(client));
  expect((await sign(client, today)).body).toMatchObject({ duplicate: false, checkin: { count: 1, signed: true } });
  // Joining again must not erase the signature: the next signing is a duplicate and the count
  // stays 1.
  await join(client);
  expect((await sign(client, today)).body).toMatchObject({ duplicate: true, checkin: { count: 1 } });

  server.switches.shiftClock(DAY);
  // `today` still names the day before the shift, which can no longer be signed.
  expect(outcome(await sign(client, today))).toBe('409 DAY_CHANGED');
  expect((await status(client)).checkin).toMatchObject({ todaySeconds: 0, signed: false, days: [today] });
});

test('a newcomer has missed no day, and is offered a period that begins today', async ({ server }) => {
  // 04:00 UTC is noon in Beijing, well away from a change of day.
  server.switches.shiftClock(Date.parse('2030-05-20T04:00:00Z') - Date.now());
  const { today, checkin } = await status(await registeredClient(server));
  const states = calendarModel(checkin, today)?.days.map(({ state }) => state);
  // Indexes 18 to 20 are the 19th, 20th and 21st of May; the day before joining is 'outside', not
  // missed.
  expect(states?.slice(18, 21)).toEqual(['outside', 'today', 'future']);
});

test('two devices at once, a repeated report and a long silence earn no more than the time studied', async ({
  server,
}) => {
  waitForNoon(server);
  const client = await registeredClient(server);
  const send = reporter(client);
  // Both senders report the same stretch, which may count once, as 120 and not 240.
  await studyFor(server, 120, send, send);
  // Twenty minutes pass between the first and the last of these reports, yet the bounds below
  // admit less than 60 seconds for them.
  for (const seq of [0, 1, 1]) {
    await send({ session: 'slow', seq, kind: 'reading' });
    server.switches.shiftClock(600_000);
  }
  const { todaySeconds } = (await status(client)).checkin;
  // The real seconds of the test itself come on top.
  expect(todaySeconds).toBeGreaterThanOrEqual(150);
  expect(todaySeconds).toBeLessThan(180);
});

test('study in short takes counts, and a break between two takes does not', async ({ server }) => {
  waitForNoon(server);
  const client = await registeredClient(server);
  // Each take is a session of its own. The three pauses of 20 add up to 60, and the 300 must add
  // nothing.
  for (const [take, pause] of [0, 20, 20, 300, 20].entries()) {
    server.switches.shiftClock(pause * 1000);
    await reporter(client)({ session: `take-${take}`, seq: 0, kind: 'video' });
  }
  const { todaySeconds } = (await status(client)).checkin;
  expect(todaySeconds).toBeGreaterThanOrEqual(60);
  expect(todaySeconds).toBeLessThan(90);
});
