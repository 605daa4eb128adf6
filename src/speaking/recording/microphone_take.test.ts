// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { settle } from '../../core/test_clock';
import { createPracticeRecording, recordingQuality, type PracticeRecording } from './microphone_take';
import { fakeMicrophone, steadyAudio, type FakeMicrophone } from './test_microphone';

test('a take is metered, ends before the service would refuse it, and leaves nothing open', async () => {
  const microphone = fakeMicrophone();
  const [onState, onLevel] = [vi.fn(), vi.fn()];
  const { done } = createPracticeRecording({ onState, onLevel });
  await microphone.grant();
  // One millisecond short of `RECORDING_LIMIT`, so the state must still be "recording". The next
  // step crosses the limit.
  await settle(28_999);
  expect(onState.mock.calls.flat()).toEqual(['preparing', 'recording']);
  // The meter multiplies by 8, so 0.4 means a root mean square of 0.05.
  expect(onLevel).toHaveBeenLastCalledWith(expect.closeTo(0.4));
  await settle(10);
  // The duration is that of the decoded audio, not the 29 s that passed on the clock.
  expect(await done).toMatchObject({ status: 'valid', durationMs: 2000, blob: { type: 'audio/mp4' } });
  expect([microphone.isOpen(), microphone.openContexts(), vi.getTimerCount()]).toEqual([false, 0, 0]);
});

/**
 * What goes wrong in a row of the table below. It may act on the device or on the recording.
 */
type Mishap = (microphone: FakeMicrophone, recording: PracticeRecording) => unknown;

/**
 * Grants the microphone first, so that the mishap strikes a running recording and not its
 * preparation.
 */
const whileRecording =
  (mishap: Mishap): Mishap =>
  (microphone, recording) =>
    microphone.grant().then(() => mishap(microphone, recording));

test.for<[string, Mishap, string]>([
  ['a refused permission', ({ refuse }) => refuse(), '麦克风权限未开启'],
  ['a missing microphone', ({ refuse }) => refuse('NotFoundError'), '当前设备暂不支持录音'],
  ['a grant after 45 s', ({ grant }) => settle(45_000).then(grant), '录音准备超时'],
  ['a grant after a stop', ({ grant }, { stop }) => Promise.resolve(stop()).then(grant), '录音准备已中断'],
  ['an interruption', whileRecording((_, { stop }) => stop('interrupted')), '录音已被设备或系统中断'],
  ['a track that ends', whileRecording(({ tracks }) => tracks[0]!.dispatchEvent(new Event('ended'))), '设备或系统中断'],
  ['a stop that nobody asked for', whileRecording(({ recorders }) => recorders[0]!.stop()), '设备或系统中断'],
  ['an error of the recorder', whileRecording(({ recorders }) => recorders[0]!.tell('error')), '录音设备发生错误'],
  [
    'a recorder that never stops',
    whileRecording(({ recorders }, { stop }) => {
      // Without a stop event `checkTake` is not reached, and the limit that `stop` has set must
      // end the take.
      recorders[0]!.stop = () => {};
      stop();
    }),
    '录音结束超时',
  ],
])('%s ends the take with its line, and the microphone is closed', async ([, mishap, line]) => {
  const microphone = fakeMicrophone();
  const recording = createPracticeRecording();
  await mishap(microphone, recording);
  // Long enough for the step limit of 10 s. In the other rows the outcome is settled before.
  await settle(10_000);
  expect(await recording.done).toEqual({ status: 'error', error: expect.stringContaining(line) });
  expect([microphone.isOpen(), microphone.openContexts()]).toEqual([false, 0]);
});

test.for([
  [0.35, [0.1], { durationMs: 350 }],
  [1, [0, 0.01], { durationMs: 1000 }],
  [0.34, [0.1], { error: '录音过短，请准备好后完整读出这一段。' }],
  [30.01, [0.1], { error: '录音超过 30 秒，请分段练习。' }],
  [1, [0.005], { error: '没有检测到足够清晰的声音，请靠近麦克风后重录。' }],
] as const)('the quality of %s s at the levels %j', ([seconds, levels, verdict]) => {
  expect(recordingQuality(steadyAudio(seconds, [...levels]))).toMatchObject(verdict);
});
