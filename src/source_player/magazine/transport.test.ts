/*
 * Runs the magazine transport against a stubbed `fetch` and compares what each action answers or
 * how it fails.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { SourceAction } from '../session/source_requests';
import { magazineMediaRequest } from './transport';

/**
 * Any address but the account's answers with the status `film`. A failure is returned as a value,
 * so one matcher serves both outcomes.
 */
const ask = (action: SourceAction, { film = 200, user = {}, contentId = 'issue-3' }) => {
  vi.stubGlobal('fetch', async (address: string) =>
    address === '/api/auth/me' ? Response.json({ user }) : new Response(null, { status: film }),
  );
  const request = { headers: {}, signal: new AbortController().signal, keepalive: false };
  return magazineMediaRequest('issue-3')(action, { contentId }, request).catch((failure: unknown) => failure);
};

afterEach(() => void vi.unstubAllGlobals());

// An empty `sourceAccountId` gives way to `userId`, and the number 7 becomes text. 'a b' fails for
// its space. 'stop' shows that the issue is compared before the action is looked at.
test.for([
  ['session', { user: { sourceAccountId: '', userId: 7 } }, { accountKey: 'magazine-7' }],
  ['session', { user: { id: 'a b' } }, { message: '请重新登录后播放本期。', status: 401 }],
  ['authorize', {}, { video: '/api/v3/magazine/issue-3/player185/episode.mp4', burnedInCaption: 'en' }],
  ['authorize', { film: 401 }, { message: '请登录后播放本期。', status: 401 }],
  ['authorize', { film: 404 }, { message: '本期暂时无法播放，请重试。', status: 404 }],
  ['stop', { contentId: 'issue-2' }, { message: '外刊期号不一致。' }],
] as const)('%s with %j gives %j', async ([action, world, outcome]) => {
  expect(await ask(action, world)).toMatchObject(outcome);
});
