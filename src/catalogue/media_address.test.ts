/*
 * Pins down how a stored media value becomes an address for playing, for a cover, for a document
 * or for a link to the source. Most tests are tables of a value and the exact address expected,
 * with an empty string where no address may be given. The addresses depend on the page's origin
 * and on the configured hosts, so these are set before each test. Stubbed globals are taken back
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { settings } from '../core/settings';
import {
  alternatePlaybackUrl,
  coverAddress,
  mediaUrl,
  originalContentUrl,
  originalDocumentUrl,
  preferredPlaybackUrl,
  sameOriginMediaProxyUrl,
} from './media_address';
import { kidsCourse, learnCourse } from './test_courses';

/**
 * Its query belongs to the media host, so it stays in the direct address and is dropped on the way
 * through the server.
 */
const SIGNED = 'https://media.example/v/a.mp4?auth_key=1';

beforeEach(() => {
  vi.stubGlobal('location', { origin: 'https://app.example' });
  settings.mediaHost = 'media.example';
  settings.learnSiteOrigin = 'https://learn.example';
  settings.kidsSiteOrigin = 'https://kids.example';
});
afterEach(() => void vi.unstubAllGlobals());

// Each row holds the value, its direct address and the one through the server. The "#" must become
// %23, or the rest of the name would be read as a fragment. An address on the media host without
// auth_key goes through the server in both cases.
test.for([
  ['videos/My Clip #1.mp4', '/media/videos/My%20Clip%20%231.mp4', '/media/videos/My%20Clip%20%231.mp4'],
  ['/media/a.mp4?v=2', '/media/a.mp4?v=2', '/media/a.mp4?v=2'],
  [SIGNED, SIGNED, '/media/v/a.mp4'],
  ['HTTP://Media.Example/v/a.mp4?v=2', '/media/v/a.mp4', '/media/v/a.mp4'],
  ['https://other.example/a.mp4?v=2', 'https://other.example/a.mp4?v=2', 'https://other.example/a.mp4'],
])('"%s" has a direct address and one through the server', ([value, direct, proxied]) => {
  expect([mediaUrl(value), sameOriginMediaProxyUrl(value)]).toEqual([direct, proxied]);
});

// URL parsers read %2e%2e as ".." and a backslash as a slash, so these spellings would all climb
// out of /media/ to another path of the server.
test.for(['', '../api/auth/me', '/media/../api/auth/me', '/media/%2e%2e/api/auth/me', '/media/..\\api/auth/me'])(
  '"%s" leads nowhere, since it names nothing in the media store',
  (value) => expect([mediaUrl(value), sameOriginMediaProxyUrl(value)]).toEqual(['', '']),
);

// The first two devices differ only in their touch points: a tablet can present itself as a Mac,
// and 5 touch points give it away. It then tries the server first, as the in-app browser in the
// third row does.
test.for([
  [{ userAgent: 'Macintosh', platform: 'MacIntel', maxTouchPoints: 0 }, [SIGNED, '/media/v/a.mp4']],
  [{ userAgent: 'Macintosh', platform: 'MacIntel', maxTouchPoints: 5 }, ['/media/v/a.mp4', SIGNED]],
  [{ userAgent: 'Android MicroMessenger/8' }, ['/media/v/a.mp4', SIGNED]],
])('the order in which %j tries the two', ([device, order]) => {
  vi.stubGlobal('navigator', device);
  expect([preferredPlaybackUrl(SIGNED), alternatePlaybackUrl(SIGNED)]).toEqual(order);
});

// A draft has no public page to link to, and an id with a slash gets no link either.
test.for([
  [learnCourse('a'), 'https://learn.example/#learn/a'],
  [kidsCourse('a', 'slow'), 'https://kids.example/?contentId=a'],
  [learnCourse('a', { status: 'draft' }), ''],
  [learnCourse('a/b'), ''],
] as const)('the link to the source of %j is "%s"', ([course, link]) => {
  expect(originalContentUrl(course)).toBe(link);
});

// The refused rows each differ from an accepted one in a detail: a query on a stored cover, a
// second parameter, a user name in the address, a foreign host or another source system.
test.for([
  ['learn', '/media/covers/a.jpg', true],
  ['learn', 'https://media.example/covers/a.jpg', true],
  ['learn', '/assets/posters/a.jpg', true],
  ['learn', 'https://media.example/assets/posters/a.jpg', false],
  ['learn', '/media/covers/a.jpg?v=1', false],
  ['learn', 'https://user@learn.example/covers/a.jpg', false],
  ['learn', 'https://other.example/covers/a.jpg', false],
  ['kids', '/api/content-covers/a?v=1', true],
  ['kids', '/api/content-covers/a?v=1&w=2', false],
  ['magazine', '/media/covers/a.jpg', false],
] as const)('the %s cover %s is shown: %s', ([sourceSystem, poster, shown]) => {
  // The poster only decides whether there is a cover. The address itself carries the course id,
  // whose "&" must be encoded to stay inside the parameter.
  expect(coverAddress({ id: 'a&b', sourceSystem, poster })).toBe(shown ? '/api/v3/cover?course=a%26b' : '');
});

// The three cases are the service switched on, the service switched off with a fallback, and a
// document without a pdfPath, which gets no address.
test('a document comes through the source service, else from its fallback, and only if there is a PDF', () => {
  const course = kidsCourse('a', 'slow');
  const document = { pdfPath: 'a.pdf', kind: 'a&b' };
  expect(originalDocumentUrl(course, document)).toBe('/api/v3/source/learn/document?courseId=kids-a&kind=a%26b');
  expect(originalDocumentUrl(course, document, { enabled: false, fallback: '/media/a.pdf' })).toBe('/media/a.pdf');
  expect(originalDocumentUrl(course, { kind: 'worksheet' })).toBe('');
});
