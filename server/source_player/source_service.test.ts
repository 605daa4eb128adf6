// The course service over HTTP: who may play, what an authorisation holds, and the life of a lease.

import { describe, expect } from 'vitest';
import { playableEpisodes } from '../catalogue/episodes';
import { createClient, outcome, registeredClient, sampleClient, test, verifiedClient } from '../test_client';
import type { Client } from '../test_client';
import { leaseLifetime, leaseLog } from './leases';

const learn = '/api/v3/source/learn';
const contentId = 'news-harbour-lights';

/**
 * The extra fields are spread last, so a test can replace `contentId` as well as add `reuseVideo`.
 */
const authorize = (client: Client, fields: object = {}) => client.post(`${learn}/authorize`, { contentId, ...fields });

/**
 * Authorises once and returns two reporters tied to that one lease. A reporter sends as the
 * playing client unless it is given another `sender`, which lets a test report on somebody else's
 * lease. Without `seconds` the schema's default of 0 applies.
 */
const play = async (client: Client) => {
  const { playbackLease, video } = (await authorize(client)).body;
  const report =
    (action: string) =>
    async (seconds?: number, sender = client) =>
      outcome(await sender.post(`${learn}/${action}`, { contentId, playbackLease, seconds }));
  return { video, heartbeat: report('heartbeat'), stop: report('stop') };
};

describe('the connection', () => {
  test('opens the session, the authorisation and the files until it is disconnected', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const { video, heartbeat, stop } = await play(client);
    // The heartbeat reports on the lease granted before, whoever asks. So the same four requests
    // can be repeated by a stranger and again after the disconnect, and only the asker's rights
    // differ.
    const attempts = async (asker: Client) => [
      outcome(await asker.get(`${learn}/session`)),
      outcome(await authorize(asker)),
      outcome(await asker.get(video, { range: 'bytes=0-9' })),
      await heartbeat(1, asker),
    ];
    expect(await attempts(client)).toEqual(Array(4).fill('ok'));
    // A client without a session fails earlier than one without a connection, hence
    // `AUTH_REQUIRED` here and `SOURCE_AUTH_REQUIRED` below.
    expect(await attempts(createClient(server.origin))).toEqual(Array(4).fill('401 AUTH_REQUIRED'));

    expect((await client.post(`${learn}/disconnect`)).body).toEqual({});
    expect(await attempts(client)).toEqual(Array(4).fill('401 SOURCE_AUTH_REQUIRED'));
    // The stop asks for a session only, so the lease can still be given back.
    expect(await stop(2)).toBe('ok');
    // Disconnecting concerns a single source: the same session still reaches kids.
    expect((await client.get('/api/v3/source/kids/session')).body.accountKey).toMatch(/^[a-f\d]{64}$/);
  });

  // The last id holds a slash. `encodeURIComponent` keeps it within one path segment, so that the
  // request reaches the asset route instead of missing it.
  test.for(['news-new-tram-line', 'news-old-ferry', 'slow-a1-garden', '../episodes.json'])(
    'to the learn source does not open %s',
    async (id, { server }) => {
      const client = await sampleClient(server.origin);
      expect(outcome(await authorize(client, { contentId: id }))).toBe('404 CONTENT_UNAVAILABLE');
      expect((await client.get(`${learn}/asset/${encodeURIComponent(id)}`)).status).toBe(404);
      // The episode is looked up before the lease is granted, so a refused id leaves no row
      // behind.
      expect(leaseLog(server.store)).toEqual([]);
    },
  );
});

describe('an authorisation', () => {
  test('names media with its index in front, and subtitles that hold every anchor', async ({ server }) => {
    const client = await sampleClient(server.origin);
    for (const { source, id } of playableEpisodes()) {
      const { video, both, study } = (await client.post(`/api/v3/source/${source}/authorize`, { contentId: id })).body;
      // In an MP4 file `moov` is the index. Finding it within the first 64 bytes means that a
      // player can start before it has loaded the rest. The `s` flag lets the dot match line
      // breaks, which may occur among the binary bytes.
      expect((await client.get(video, { range: 'bytes=0-63' })).body, id).toMatch(/ftyp.*moov/s);
      const subtitles = (await client.get(both)).body;
      const { comprehension, sentenceNotes } = study.studyGuide;
      for (const { anchor } of [...comprehension, ...sentenceNotes]) expect(subtitles).toContain(anchor);
      // The index and the English answer are stored separately and have to agree.
      for (const { choices, correctIndex, answerEn } of comprehension) expect(choices[correctIndex]).toBe(answerEn);
    }
  });

  test('offers each language apart, unless the episode has the bilingual file only', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const { en, zh } = (await authorize(client)).body;
    // The blank line directly after the text shows that the cue holds one language. In a bilingual
    // cue the translation would stand in between.
    expect((await client.get(en)).body).toContain('\nThe storm passed early this morning.\n\n');
    expect((await client.get(zh)).body).toContain('\n风暴已于今天清晨过去。\n\n');
    const bilingual = (await authorize(client, { contentId: 'work-ask-for-more-time' })).body;
    expect(['en', 'zh', 'both'].filter((track) => track in bilingual)).toEqual(['both']);
  });

  test('names media that is served in byte ranges', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const { video } = await play(client);
    const { status, headers } = await client.get(video, { range: 'bytes=100-199' });
    // Both ends of a range are included, so 100 to 199 makes 100 bytes.
    expect([status, headers.get('content-type'), headers.get('content-length')]).toEqual([206, 'video/mp4', '100']);
    expect(headers.get('content-range')).toMatch(/^bytes 100-199\/\d+$/);
    // A range that begins behind the end of the file cannot be served even in part, which is 416
    // and not a shortened 206.
    expect((await client.get(video, { range: 'bytes=99999999-' })).status).toBe(416);
  });

  test('hands back the loaded address, unless it is foreign or the media has moved', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const renewed = async (reuseVideo: string) => (await authorize(client, { reuseVideo })).body.video;
    const first = await renewed('');
    expect(await renewed(first)).toBe(first);
    // An asset with another id, the right address with a suffix, and another host: each is
    // ignored, and the answer is the episode's own address.
    for (const foreign of [`${learn}/asset/story-night-train`, `${first}--en`, '//elsewhere.test/film.mp4']) {
      expect(await renewed(foreign)).toBe(first);
    }

    server.switches.moveMedia();
    // Once the media has moved, the address sent along is no longer considered, so even one that
    // was valid a moment ago is replaced.
    const moved = await renewed(first);
    expect(moved).not.toBe(first);
    expect(await renewed(moved)).toBe(moved);
    expect((await client.get(moved, { range: 'bytes=0-9' })).headers.get('content-type')).toBe('video/mp4');
  });
});

describe('a lease', () => {
  test('lives on heartbeats and lapses without them', async ({ server }) => {
    const { heartbeat } = await play(await sampleClient(server.origin));
    const outcomes = [];
    // Shares of the 45 s lifetime. The first two silences last 27 s each, 54 s together, so the
    // second heartbeat passes only because the first renewed the lease. A silence of the full 45 s
    // is too long, since the expiry has to lie after the present. The last heartbeat follows at
    // once and shows that a lapsed lease is not revived.
    for (const silence of [0.6, 0.6, 1, 0]) {
      server.switches.shiftClock(silence * leaseLifetime);
      outcomes.push(await heartbeat(10));
    }
    expect(outcomes).toEqual(['ok', 'ok', '409 LEASE_EXPIRED', '409 LEASE_EXPIRED']);
  });

  test('logs every reported second, also of a heartbeat that its stop overtook', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const { heartbeat, stop } = await play(client);
    // The late heartbeat is refused and yet booked: 10 + 3 + 9 = 22 seconds and two heartbeats on
    // the first lease.
    expect([await heartbeat(10), await stop(3), await heartbeat(9)]).toEqual(['ok', 'ok', '409 LEASE_EXPIRED']);
    expect(await (await play(client)).stop()).toBe('ok');
    expect(leaseLog(server.store)).toMatchObject([
      { contentId, seconds: 22, heartbeats: 2, stops: 1 },
      { contentId, seconds: 0, heartbeats: 0, stops: 1 },
    ]);
  });

  test('takes no impossible report, and none from another account', async ({ server }) => {
    const { heartbeat, stop } = await play(await sampleClient(server.origin));
    // One value for each rule of the schema: below 0, not whole, above 3600. The schema refuses
    // them before the lease is touched.
    for (const seconds of [-1, 1.5, 86_400]) expect(await heartbeat(seconds)).toBe('400 INVALID_REQUEST');
    const stranger = await registeredClient(server);
    // A report has to match the lease's account and device, so the stranger's finds no row, and
    // neither does the stop after it. The log stays at zero.
    expect(await heartbeat(5, stranger)).toBe('409 LEASE_EXPIRED');
    await stop(5, stranger);
    expect(leaseLog(server.store)).toMatchObject([{ seconds: 0, heartbeats: 0, stops: 0 }]);
  });

  test('is refused to a third device until another stops or falls silent', async ({ server }) => {
    const phone = await registeredClient(server);
    const furtherDevice = () => {
      // The next SMS is sent only after a minute.
      server.switches.shiftClock(61_000);
      return verifiedClient(server);
    };
    // All three devices sign in before the first one plays. Each sign-in moves the clock by 61 s,
    // which would outlast a lease of 45 s.
    const tablet = await furtherDevice();
    const laptop = await furtherDevice();
    const onPhone = await play(phone);
    await play(tablet);
    expect(outcome(await authorize(laptop))).toBe('409 PLAYBACK_LIMIT');
    // A device does not count against itself. For the tablet only the phone is another playing
    // device, which is below the limit of two.
    expect(outcome(await authorize(tablet))).toBe('ok');

    await onPhone.stop(0);
    expect(outcome(await authorize(laptop))).toBe('ok');
    // The laptop has taken the free place, so now the phone is the third.
    expect(outcome(await authorize(phone))).toBe('409 PLAYBACK_LIMIT');
    // No heartbeat was sent, so a full lifetime ends the leases of both tablet and laptop.
    server.switches.shiftClock(leaseLifetime);
    expect(outcome(await authorize(phone))).toBe('ok');
  });
});
