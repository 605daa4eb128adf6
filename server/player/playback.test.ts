/*
 * Drives the learn page's playback routes with several devices and a clock that the test moves.
 * The first test follows one lease through renewal, stop and expiry; the second checks the limit
 * on devices across both players.
 */
import { expect } from 'vitest';
import { leaseLifetime } from '../source_player/leases';
import { outcome, registeredClient, test, verifiedClient, type Client } from '../test_client';

const id = 'story-last-keeper';

const ask = async (client: Client, operation: string, courseId = id) =>
  outcome(await client.post(`/api/playback/${operation}`, { courseId }));

test('a lease lives on heartbeats, and one stop ends it however often it was started', async ({ server }) => {
  const phone = await registeredClient(server);
  expect(await ask(phone, 'start', 'no-such-course')).toBe('404 CONTENT_UNAVAILABLE');
  // The clock moves half a lifetime after each step but the stop, two lifetimes in all, so the
  // lease survives only because each step renews it.
  for (const operation of ['start', 'start', 'heartbeat', 'heartbeat', 'stop']) {
    expect(await ask(phone, operation)).toBe('ok');
    if (operation !== 'stop') server.switches.shiftClock(leaseLifetime / 2);
  }
  expect(await ask(phone, 'heartbeat')).toBe('409 LEASE_EXPIRED');

  await ask(phone, 'start');
  // Exactly one lifetime without a heartbeat is already too long.
  server.switches.shiftClock(leaseLifetime);
  expect(await ask(phone, 'heartbeat')).toBe('409 LEASE_EXPIRED');
});

test('both players count towards the two devices, and neither ends the lease of the other', async ({ server }) => {
  const phone = await registeredClient(server);
  const furtherDevice = () => {
    server.switches.shiftClock(61_000);
    return verifiedClient(server);
  };
  const [tablet, laptop] = [await furtherDevice(), await furtherDevice()];
  await ask(phone, 'start');
  await tablet.post('/api/v3/source/learn/authorize', { contentId: id });
  // The tablet's lease belongs to the source player, so this stop must leave it alone. With the
  // phone's it fills both places, and the laptop is refused.
  await ask(tablet, 'stop');
  expect(await ask(laptop, 'start')).toBe('409 PLAYBACK_LIMIT');

  await ask(phone, 'stop');
  expect(await ask(laptop, 'start')).toBe('ok');
});
