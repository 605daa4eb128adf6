// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { backgroundListening } from './lock_screen';

const listenTo = (kind: 'audio' | 'video', options: Partial<Parameters<typeof backgroundListening>[1]> = {}) => {
  const host = { setState: vi.fn(), setAudioState: vi.fn(), stop: vi.fn() };
  // The stub must be in place before `backgroundListening` runs, which looks for the host just
  // once, when it chooses its pulse.
  vi.stubGlobal('BcnListening', host);
  const media = document.createElement(kind);
  media.dataset.backgroundAudio = 'true';
  const [onStop, onStatus] = [vi.fn(), vi.fn()];
  const listening = backgroundListening(media, { title: () => 'Bees', onStop, onStatus, ...options });
  onTestFinished(listening.dispose);
  const play = async () => {
    await media.play();
    media.dispatchEvent(new Event('playing'));
  };
  const token = (): unknown => host.setAudioState.mock.lastCall?.[0];
  // The default is read at the time of the call, so a command goes to the newest session unless a
  // test names an older one.
  const command = (command: string, to = token()) =>
    window.dispatchEvent(new CustomEvent('bcn:listening', { detail: { token: to, command } }));
  return { ...listening, host, media, play, token, command, onStop, onStatus };
};

test.for([false, true])('a film reaches the host only where that is allowed (%s)', async (allowVideo) => {
  const { host, play } = listenTo('video', { allowVideo });
  await play();
  expect(host.setState.mock.calls.length > 0).toBe(allowVideo);
});

test('a command for an earlier session does not reach the next', async () => {
  const { host, media, play, token, command, onStop } = listenTo('audio');
  await play();
  const first = token();
  media.pause();
  await play();
  // The token no longer matches, so the late pause is dropped. `started` matches but merely
  // reports a status, and the element plays on.
  command('pause', first);
  command('started');
  expect([host.stop.mock.calls, media.paused]).toEqual([[[first]], false]);
  command('sleep');
  expect([onStop.mock.calls, media.paused]).toEqual([[['sleep']], true]);
});

// The waiting token is module state, which is how a second, separate listener can take it over.
// Taking it over also clears the first timer, so after the second film the full 30 seconds of
// `LONGEST_GAP` run anew.
test('the session of a film that has ended waits for the next film of the queue, but not for ever', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const playToEnd = async () => {
    const { host, media, play, dispose } = listenTo('video', { allowVideo: true });
    await play();
    const shown: unknown = host.setState.mock.lastCall?.[0];
    Object.defineProperty(media, 'ended', { value: true });
    media.dispatchEvent(new Event('ended'));
    dispose();
    return { shown, stopped: host.stop };
  };
  const first = await playToEnd();
  await vi.advanceTimersByTimeAsync(5000);
  const second = await playToEnd();
  await vi.advanceTimersByTimeAsync(5000);
  expect([second.shown, first.stopped.mock.calls, second.stopped.mock.calls]).toEqual([first.shown, [], []]);
  await vi.advanceTimersByTimeAsync(60_000);
  // The stop arrives at the second host because the session is ended through whatever
  // `window.BcnListening` holds when the timer fires.
  expect(second.stopped.mock.calls).toEqual([[first.shown]]);
  expect((await playToEnd()).shown).not.toBe(first.shown);
  // Lets the third film's gap run out, so that no waiting token is left in the module for the next
  // test.
  await vi.runAllTimersAsync();
});

test('a session that is kept alive ends only with its owner', async () => {
  const { host, media, play, pulse, dispose } = listenTo('audio', { keepAlive: () => true });
  await play();
  media.pause();
  pulse();
  expect(host.stop).not.toHaveBeenCalled();
  dispose();
  expect(host.stop).toHaveBeenCalledOnce();
});

test('a host that throws is left alone until the element plays again', async () => {
  const { host, media, play, pulse, onStatus } = listenTo('audio');
  await play();
  // The reset also forgets the report made by `play`, so the counts below start at zero. The first
  // pulse throws and marks the session as failed, the second returns early, and the next `playing`
  // event lifts the mark.
  host.setAudioState.mockReset().mockImplementationOnce(() => {
    throw new Error('The service is gone');
  });
  pulse();
  pulse();
  expect([onStatus.mock.calls, media.paused]).toEqual([[['后台播放未能启动，请保持此页面播放。', true]], false]);
  expect(host.setAudioState).toHaveBeenCalledOnce();
  await play();
  expect(host.setAudioState).toHaveBeenCalledTimes(2);
});
