// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readAccountSession } from '../../core/session/account_session';
import { startAppState, state } from '../../core/state';
import { loadTranscriptIndex } from './transcript_index';

/**
 * One resolver for each request, in the order of the calls, so its length counts the requests.
 */
let waiting: ((reply: Response) => void)[] = [];

const signInAs = (userId: string) => Object.assign(state, { authed: true, account: readAccountSession({ userId }) });
/**
 * The null entry shows that anything but a record is dropped from the list.
 */
const indexOf = (courseId: string) => new Response(JSON.stringify({ documents: [null, { courseId }] }));
const listed = () => state.transcriptIndex.map(({ courseId }) => courseId);

beforeEach(() => {
  startAppState();
  signInAs('first');
  waiting = [];
  // No request is answered until a test calls its resolver, which lets the owner change in
  // between.
  vi.stubGlobal('fetch', () => new Promise((resolve) => waiting.push(resolve)));
});
afterEach(() => void vi.unstubAllGlobals());

test('loads of one owner share a request, and a later failure keeps what it brought', async () => {
  const loads = [loadTranscriptIndex(), loadTranscriptIndex()];
  expect(waiting).toHaveLength(1);
  waiting[0]!(indexOf('harbour'));
  await Promise.all(loads);

  // The first load has landed, so this one sends a second request, answered through `waiting[1]`.
  const failing = loadTranscriptIndex();
  waiting[1]!(new Response('{"error":"服务暂时不可用。"}', { status: 500 }));
  await failing;
  expect([listed(), state.transcriptError]).toEqual([['harbour'], '服务暂时不可用。']);
});

test('an index that comes after its owner has left is dropped, and nothing stays marked as loading', async () => {
  const load = loadTranscriptIndex();
  // The owner changes before the answer, which must clear the loading mark but not fill the list.
  signInAs('second');
  waiting[0]!(indexOf('harbour'));
  await load;
  expect([listed(), state.transcriptIndexLoading]).toEqual([[], false]);
});
