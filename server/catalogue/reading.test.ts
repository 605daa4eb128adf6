// Transcripts, downloads and magazine issues, asked over HTTP.

import { describe, expect } from 'vitest';
import { createClient, outcome, registeredClient, sampleClient, test, type Client } from '../test_client';
import { TICKETS_A_DAY } from './downloads';

const courseId = 'story-last-keeper';
/**
 * The handout's path has no kind in its name, unlike those of the other documents.
 */
const handout = { courseId, path: `documents/${courseId}.pdf` };
/**
 * Longer than the four minutes for which a ticket lasts.
 */
const FIVE_MINUTES = 5 * 60_000;

const askTicket = (client: Client, wish: object = handout) => client.post('/api/downloads/ticket', wish);

test('every course of the legacy list has its text and its PDFs, as the index tells them', async ({ server }) => {
  const client = await sampleClient(server.origin);
  const { documents: index } = (await client.get('/api/upgrade/transcripts')).body;
  expect(index).toHaveLength((await client.get('/api/courses')).body.courses.length);
  // The index is compared with what is really sent: the segments of the text, and the page count
  // that stands in plain text inside each PDF. The message names the course and document that
  // differ.
  for (const { courseId: id, segmentCount, documents } of index) {
    expect((await client.get(`/api/upgrade/transcripts/${id}`)).body.segments).toHaveLength(segmentCount);
    for (const { kind, pageCount } of documents) {
      const { body } = await client.get(`/api/v3/source/learn/document?courseId=${id}&kind=${kind}`);
      expect(body, `${id} ${kind}`).toContain(`/Type /Pages\n/Count ${pageCount}\n`);
    }
  }
});

describe('a download', () => {
  test('of each listed resource arrives once, and only for the account that asked', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const stranger = await registeredClient(server);
    const { items } = (await client.get(`/api/downloads/resources?courseId=${courseId}`)).body;
    const types = [];
    for (const { path } of items) {
      const { downloadUrl } = (await askTicket(client, { courseId, path })).body;
      // The stranger goes first, to show that a refused attempt does not use up the owner's
      // ticket.
      expect(outcome(await stranger.get(downloadUrl))).toBe('410 DOWNLOAD_TICKET_INVALID');
      types.push((await client.get(downloadUrl)).headers.get('content-type'));
      expect(outcome(await client.get(downloadUrl))).toBe('410 DOWNLOAD_TICKET_INVALID');
    }
    // The order is that of resourcesOf: the documents, then the film, then the subtitles.
    expect(types).toEqual(['application/pdf', 'application/pdf', 'video/mp4', 'text/vtt; charset=utf-8']);
  });

  test('is refused when its ticket has lapsed', async ({ server }) => {
    const client = await sampleClient(server.origin);
    const { downloadUrl } = (await askTicket(client)).body;
    server.switches.shiftClock(FIVE_MINUTES);
    expect(outcome(await client.get(downloadUrl))).toBe('410 DOWNLOAD_TICKET_INVALID');
  });

  // The paths stand for three cases: a file in the sample folder that belongs to no episode, a
  // path that leads out of the folder, and a film that is not this course's own.
  test.for(['episodes.json', '../episode.ts', 'videos/news-harbour-lights.mp4'])(
    'of %s, which the course does not list, gets no ticket',
    async (path, { server }) => {
      const client = await sampleClient(server.origin);
      expect(outcome(await askTicket(client, { courseId, path }))).toBe('403 DOWNLOAD_NOT_OFFERED');
    },
  );

  test('counts against a quota that begins again each day', async ({ server }) => {
    // Four o'clock UTC is noon in China, where the quota's day is reckoned. The requests below
    // thus cannot run past midnight, whenever the test is started.
    server.switches.shiftClock(Date.parse('2031-03-01T04:00:00Z') - Date.now());
    const client = await sampleClient(server.origin);
    for (let count = 0; count < TICKETS_A_DAY; count += 1) expect(outcome(await askTicket(client))).toBe('ok');
    expect(outcome(await askTicket(client))).toBe('429 DOWNLOAD_QUOTA_REACHED');
    // A full day later it is noon again, on the next day, and the count starts from 1.
    server.switches.shiftClock(24 * 60 * 60_000);
    expect(outcome(await askTicket(client))).toBe('ok');
  });
});

test('each issue of the archive can be read by a visitor, and heard and saved by a member', async ({ server }) => {
  const visitor = createClient(server.origin);
  const member = await sampleClient(server.origin);
  const { issues } = (await visitor.get('/api/v3/magazine/issues')).body;
  // Newest first, which for these issues means falling numbers.
  expect(issues.map(({ number }: { number: number }) => number)).toEqual([7, 6, 5, 4]);
  for (const { id } of issues) {
    const { audio, articles, download } = (await visitor.get(`/api/v3/magazine/${id}`)).body.issue;
    expect(articles).toHaveLength(4);
    // The issue's own download entry is posted as it came, so this also checks that the two routes
    // agree on its form.
    expect(outcome(await askTicket(member, download))).toBe('ok');
    for (const narrator of Object.keys(audio)) {
      // Ten bytes are enough to show that the reading exists. Status 206 also proves that the
      // server answers ranges, which players need for seeking.
      expect((await member.get(`/api/v3/magazine/${id}/${narrator}`, { range: 'bytes=0-9' })).status).toBe(206);
    }
  }
  expect(outcome(await visitor.get('/api/v3/magazine/issue-8'))).toBe('404 ISSUE_UNPUBLISHED');
});
