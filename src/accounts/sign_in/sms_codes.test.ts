// @vitest-environment happy-dom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { findAll } from '../../core/elements';
import { setMarkup } from '../../core/markup';
import { signals } from '../../core/signals';
import { state } from '../../core/state';
import { cooldownEnd, cooldownSeconds, requestSmsCode, smsSendButton } from './sms_codes';
import { answerWith, lateReply } from '../test_replies';

// Checks the wait before the next SMS code on a clock that the test moves, and that an answer
// arriving after a change of page causes no redraw. Each test turns on fake timers for itself, and
// this hook brings the real ones back even after a failure.
afterEach(() => void vi.useRealTimers());

// A wait of 0 counts as none named, so the usual 60 seconds apply. 0.4 is raised to the minimum of
// 1, and 1.2 is rounded up to 2.
test.for([
  [0, 60],
  [0.4, 1],
  [1.2, 2],
] as const)('a wait of %d seconds shows as %d', ([named, shown]) => {
  vi.useFakeTimers();
  expect(cooldownSeconds(cooldownEnd(named))).toBe(shown);
});

test("the profile's two buttons count down together, and the ticker stops by itself", async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  answerWith({ '/send': { cooldownSeconds: 3 } });
  setMarkup(document.body, [smsSendButton('profile', 'one'), smsSendButton('profile', 'other')]);
  const buttons = () => findAll<HTMLButtonElement>(document, 'button').map((one) => [one.textContent, one.disabled]);

  await requestSmsCode('profile', { path: '/send', body: { phone: '1' }, errorLine: 'deleteError' });
  vi.advanceTimersByTime(1000);
  expect(buttons()).toEqual(Array(2).fill(['2 秒后重发', true]));
  vi.advanceTimersByTime(2000);
  expect(buttons()).toEqual(Array(2).fill(['获取验证码', false]));
  expect(vi.getTimerCount()).toBe(0);
});

test('a late answer does not redraw the film that the learner has gone on to', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const late = lateReply();
  answerWith({ '/send': late.reply });
  state.view = 'profile-archive';
  const sending = requestSmsCode('profile', { path: '/send', body: { phone: '1' }, errorLine: 'deleteError' });
  state.view = 'learn';
  // Listening starts after the request, because requestSmsCode calls render at its very beginning,
  // and that redraw is wanted.
  onTestFinished(signals.redrawWanted.listen(() => expect.fail('redrawn')));
  late.send({});
  await sending;
  expect(state.profileSmsNotice).toContain('已发送');
});
