// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readAiStatus } from '../accounts/account_syncs';
import { elementFrom } from '../core/markup';
import { emptyOwnerState, startAppState, state } from '../core/state';
import { aiStarterDraft, aiStatusLine, renderAiV2, sendAiMessage, writeQuestion } from './assistant';

const settings = { providerConfigured: true };

/**
 * Writes the question into the box, sends it, and resolves with the request body that went to the
 * server. Each call has its own `fetch` mock, so overlapping questions read their own request. It
 * needs a request to have gone out: a blank question, or one asked while `aiBusy` is set, would
 * leave `lastCall` undefined.
 */
const ask = (question: string, reply: object, status = 200) => {
  const fetch = vi.fn(async (_address: string, _request: { body: string }) => Response.json(reply, { status }));
  vi.stubGlobal('fetch', fetch);
  writeQuestion(question);
  return sendAiMessage().then(() => JSON.parse(fetch.mock.lastCall![1].body) as { history: { content: string }[] });
};

// Without `authed`, `aiStatusLine` would stop at the line that asks the learner to sign in.
beforeEach(() => {
  startAppState();
  state.authed = true;
});

afterEach(() => vi.unstubAllGlobals());

// The rows also fix the order of the checks. A used-up quota wins over a stopped budget, a stopped
// budget wins over the remaining count, and a count of 0 is still shown.
test.for([
  [{}, '正在准备中'],
  [{ settings, quota: { limited: true, resetAt: 'midnight' }, budget: { limited: true } }, '明天自动恢复'],
  [{ settings, quota: { remaining: 3 }, budget: { limited: true } }, '已暂停使用'],
  [{ settings, quota: { remaining: 0 } }, '还可使用 0 次'],
] as const)('the status %j reads "%s"', ([status, line]) => {
  state.aiStatus = readAiStatus(status);
  expect(aiStatusLine()).toContain(line);
});

// The second row passes a sentence that `speak` leaves out, so the draft ends in an empty line for
// the learner's own words.
test.for([
  ['words', { sentence: 'Hi.' }, /例句：\nHi\.$/],
  ['speak', { sentence: 'Hi.' }, /场景：\n$/],
  ['words', { draft: '我的话' }, /^我的话$/],
  ['words', { maxChars: 3 }, /^请解释$/],
] as const)('the starter "%s" with %j', ([id, told, draft]) => {
  expect(aiStarterDraft(id, told)).toMatch(draft);
});

// Six rounds leave twelve entries, a question and an answer each. The seventh question makes
// thirteen, of which the last eleven are sent, and its answer brings the list back to twelve.
test('a long talk sends its last eleven entries, and keeps the allowance that a reply does not name', async () => {
  state.aiStatus = readAiStatus({ settings, quota: { remaining: 9 } });
  for (let round = 0; round < 6; round += 1) await ask(`question ${round}`, { message: 'answer' });
  const { history } = await ask('last', {});
  expect([history.length, history.pop()?.content, state.aiMessages.length]).toEqual([11, 'last', 12]);
  expect([state.aiMessages.pop()?.content, state.aiStatus?.quota.remaining]).toEqual(['AI 暂时没有返回内容。', 9]);
});

// `third` can only be sent if the change of owner has also released `aiBusy`. The late answer to
// `second` must then leave the new list and its busy flag alone.
test('neither a failure nor a late answer reaches the next account, which need not wait for it', async () => {
  await ask('first', { error: '出错了' }, 502);
  expect(state.aiError).toBe('出错了');
  expect(elementFrom(renderAiV2()).querySelector('textarea')?.value.trim()).toBe('first');
  Object.assign(state, emptyOwnerState());
  expect([state.aiError, state.aiRetryMessage]).toEqual(['', '']);

  const asking = ask('second', { message: 'private' });
  Object.assign(state, emptyOwnerState());
  await Promise.all([asking, ask('third', { message: 'for me' })]);
  expect([state.aiMessages.map(({ content }) => content), state.aiBusy]).toEqual([['third', 'for me'], false]);
});

// The box is drawn empty while an answer is awaited, so `second` is only looked for afterwards.
test('an answered question leaves the box, and one that was written there meanwhile stays', async () => {
  const questionInBox = () => elementFrom(renderAiV2()).querySelector('textarea')?.value.trim();
  const asking = ask('first', { message: 'answer' });
  writeQuestion('second');
  await asking;
  expect(questionInBox()).toBe('second');
  await ask('second', { message: 'answer' });
  expect(questionInBox()).toBe('');
});
