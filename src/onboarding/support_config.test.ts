// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import { loadSupportConfig, supportConfig } from './support_config';

afterEach(() => void vi.unstubAllGlobals());

test('the request names no learner, and only a plain yes offers the preview sign-in', async () => {
  // The address names a learner on purpose, so that the header check below means something.
  history.replaceState(null, '', '/?learner=child');
  // `enabled` is the string `"false"`, which is truthy. It stays off because only a real `true`
  // counts.
  const fetch = vi.fn(async (_: string, __: RequestInit) => new Response('{"developmentLogin":{"enabled":"false"}}'));
  vi.stubGlobal('fetch', fetch);
  await loadSupportConfig();
  expect(Object.keys(fetch.mock.calls[0]![1].headers!)).not.toContain('X-BCN-Learner');
  expect(supportConfig().developmentLogin.enabled).toBe(false);
});

test('without a connection the start-up goes on with the fallback', async () => {
  // The rejection is replaced by a reply that holds nothing but the contact text, so `wechatId`
  // falls back to empty.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  await loadSupportConfig();
  expect(supportConfig()).toMatchObject({ wechatId: '', supportContact: '请联系客服' });
});
