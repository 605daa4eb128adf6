// The catalogue, the legacy list and the magazine service, asked over HTTP.

import { describe, expect, onTestFinished, vi } from 'vitest';
import type { CatalogPayload, Course } from '../../src/catalogue/course';
import { discoveryCourses, discoveryGroups } from '../../src/catalogue/discovery/discovery_rules';
import { summitSections } from '../../src/catalogue/edition_scope';
import { publicCoverUrl } from '../../src/catalogue/media_address';
import { createClient, outcome, sampleClient, test, type Client } from '../test_client';

const catalogueOf = async (client: Client): Promise<CatalogPayload> =>
  (await client.get('/api/v3/catalog?product=summit')).body;

const legacyListOf = async (client: Client): Promise<Course[]> => (await client.get('/api/courses')).body.courses;

describe('the catalogue', () => {
  // Midnight in Beijing is 16:00 UTC. The first time is therefore 23:59 on 28 February there, and
  // the second is one second into 1 March.
  test.for([
    ['2031-02-28T15:59:00Z', '2031-02-28'],
    ['2031-02-28T16:00:01Z', '2031-03-01'],
  ] as const)('at %s ends on %s, with no release ahead', async ([time, today], { server }) => {
    // The shift is the distance from the real clock, so the server's time lands on the time of the
    // case and runs on from there.
    server.switches.shiftClock(Date.parse(time) - Date.now());
    const { courses, events, sync } = await catalogueOf(createClient(server.origin));
    // Several courses can share a day, so the set keeps each once. Dates written as year, month
    // and day sort correctly as text.
    const days = [...new Set(courses.filter(({ hasMedia }) => hasMedia).map(({ publishDate }) => publishDate!))].sort();
    expect(days.length).toBeGreaterThanOrEqual(8);
    expect([days.at(-1), sync?.latestProgramDate]).toEqual([today, today]);
    // Measured against the time of the case and not just its day, so a release later on the same
    // day would fail too.
    expect(events.filter(({ siteReleasedAt }) => Date.parse(siteReleasedAt!) > Date.parse(time))).toEqual([]);
  });

  test('is current for a visitor and for a member', async ({ server }) => {
    expect((await catalogueOf(createClient(server.origin))).sync?.status).toBe('current');
    expect((await catalogueOf(await sampleClient(server.origin))).sync?.status).toBe('current');
  });

  test('fills every group and level of the library, with courses that play and have a cover', async ({ server }) => {
    // Node has no global `location`. The browser code called below then works as if its page came
    // from this server.
    vi.stubGlobal('location', new URL(server.origin));
    // Registered before the first request, so the global is removed even if an expectation fails,
    // and does not reach other tests.
    onTestFinished(() => void vi.unstubAllGlobals());
    const { courses } = await catalogueOf(createClient(server.origin));
    expect(discoveryGroups(courses, {}).filter(({ count }) => count === 0)).toEqual([]);
    // The second argument of `expect` names the level in a failure, which the loop would otherwise
    // hide.
    for (const { id: level } of summitSections) expect(discoveryCourses(courses, { level }), level).not.toEqual([]);
    expect(discoveryCourses(courses, {}).filter((course) => !course.hasMedia || !publicCoverUrl(course))).toEqual([]);
  });

  test('announces no draft and no withdrawn course', async ({ server }) => {
    const { courses, events } = await catalogueOf(createClient(server.origin));
    const unannounced = courses.filter(({ id }) => !events.some(({ contentId }) => contentId === id));
    // Lists must match in length and order, so exactly these two courses lack an event. The second
    // is still marked published, and only `isPublished` shows that it was withdrawn.
    expect(unannounced).toMatchObject([{ status: 'draft' }, { status: 'published', isPublished: false }]);
  });

  test('shows a visitor a cover of its own for every playable course', async ({ server }) => {
    const visitor = createClient(server.origin);
    const playable = (await catalogueOf(visitor)).courses.filter(({ hasMedia }) => hasMedia);
    const pictures = new Set<string>();
    for (const { id, poster } of playable) {
      const cover = await visitor.get(`/api/v3/cover?course=${id}`);
      expect(cover.headers.get('content-type')).toContain('image/svg+xml');
      // The poster named in the catalogue and the cover address must lead to the same picture.
      expect((await visitor.get(poster!)).body).toBe(cover.body);
      pictures.add(cover.body);
    }
    // Equal pictures fall together in the set, so the sizes agree only if no two courses share
    // one.
    expect(pictures.size).toBe(playable.length);
  });
});

describe('the legacy list', () => {
  test('holds the playable learn courses, and each of their files can be fetched', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const legacy = await legacyListOf(client);
    const edition = (await catalogueOf(client)).courses.filter((c) => c.sourceSystem === 'learn' && c.hasMedia);
    // Compares the ids as lists, so the order must agree as well as the selection.
    expect(legacy.map(({ id }) => id)).toEqual(edition.map(({ id }) => id));

    for (const { id, subtitleEnPath, subtitleZhPath, officialDocuments = [] } of legacy) {
      const { videoPath } = (await client.get(`/api/courses/${id}/media`)).body.media;
      for (const path of [videoPath, subtitleEnPath, subtitleZhPath, ...officialDocuments.map((one) => one.path)]) {
        // A status of 206 shows that the file exists and that the server honours ranges, which
        // players need for seeking. Only ten bytes of each file are fetched.
        expect((await client.get(`/media/${path}`, { range: 'bytes=0-9' })).status, path).toBe(206);
      }
    }
  });

  test('has every course that a learning path names', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const legacy = await legacyListOf(client);
    const { paths } = (await client.get('/api/upgrade/learning-paths')).body;
    // With no paths at all the loop below would check nothing and pass.
    expect(paths).not.toEqual([]);
    for (const { courses, channels } of paths) {
      const found = legacy.filter(({ id }) => courses.includes(id));
      // Sets compare without regard to order: the channels of the courses found must be the ones
      // the path states, with none left over.
      expect(new Set(found.map(({ channel }) => channel))).toEqual(new Set(channels));
    }
  });

  test.for([
    '/api/courses',
    '/api/courses/news-harbour-lights/media',
    '/api/upgrade/learning-paths',
    '/media/videos/news-harbour-lights.mp4',
    '/media/documents/story-last-keeper.pdf',
  ])('keeps %s from a visitor', async (path, { server }) => {
    expect(outcome(await createClient(server.origin).get(path))).toBe('401 AUTH_REQUIRED');
  });
});

// Asked by a member, so that 404 speaks of the address itself and not of a missing sign-in. In one
// case `%2F` is an encoded slash, which would lead out of the covers folder once decoded.
test.for([
  '/api/v3/cover',
  '/api/v3/cover?course=../episodes',
  '/api/courses/news-new-tram-line/media',
  '/api/v3/magazine/issue-999/cover',
  '/media/episodes.json',
  '/media/covers/..%2Fepisodes.json',
  '/media/audio/slow-a1-garden.m4a',
  '/media/documents/news-harbour-lights.pdf',
])('even a member finds nothing at %s', async (path, { server }) => {
  expect((await (await sampleClient(server.origin)).get(path)).status).toBe(404);
});

test('the home page gets the newest issue with its cover, and no made-up weather', async ({ server }) => {
  const visitor = createClient(server.origin);
  const { issue } = (await visitor.get('/api/v3/magazine/latest')).body;
  expect(issue).toMatchObject({ id: 'issue-7', number: 7 });
  expect((await visitor.get(`/api/v3/magazine/${issue.id}/cover`)).body).toMatch(/^<svg/);
  // The weather request succeeds and says null, so the page can leave the weather out without
  // handling an error.
  expect((await visitor.get('/api/v3/magazine/weather?city=shanghai')).body).toEqual({ weather: null });
});
