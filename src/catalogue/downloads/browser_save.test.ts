// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { settings } from '../../core/settings';
import type { DownloadKind } from './authorisation';
import { redeemTicket } from './browser_save';

/**
 * Answers any request with the given body and type. `redeemTicket` does not look at `expiresAt`,
 * so 0 does no harm here.
 */
const redeem = (kind: DownloadKind, body: string, type: string) => {
  settings.mediaHost = 'media.example';
  vi.stubGlobal('fetch', async () => new Response(body, { headers: { 'content-type': type } }));
  const ticket = { url: '/api/downloads/token', kind, fileName: 'file', expiresAt: 0 };
  return redeemTicket(ticket, { headers: {}, signal: new AbortController().signal });
};

/**
 * The capital letter and the charset are deliberate: the type must be recognised in spite of both.
 */
const pointTo = (url: string, kind: DownloadKind = 'media') =>
  redeem(kind, JSON.stringify({ ok: true, url }), 'Application/vnd.bcn.authorized-download+json; charset=utf-8');

afterEach(() => void vi.unstubAllGlobals());

// For a document the address type has no special meaning, so the reply goes through the check for
// a PDF and fails by its type.
test('media may be named on the media host instead of being sent, but a document may not', async () => {
  expect(await pointTo('https://media.example/a.mp4?key=1')).toBe('https://media.example/a.mp4?key=1');
  await expect(pointTo('https://media.example/a.pdf', 'document')).rejects.toThrow('收到的文件格式不正确');
});

// In turn: another host, no HTTPS, a user name, and a scheme that would run script.
test.for([
  'https://other.example/a.mp4',
  'http://media.example/a.mp4',
  'https://me@media.example/a.mp4',
  'javascript:alert(1)',
])('%s is not offered as a link', (url) => expect(pointTo(url)).rejects.toThrow('下载地址无效'));

// The type is right, so the refusal comes from the size.
test('an empty file is no success', () =>
  expect(redeem('document', '', 'application/pdf')).rejects.toThrow('收到的文件为空'));
